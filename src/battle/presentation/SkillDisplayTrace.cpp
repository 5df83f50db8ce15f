#include "battle/presentation/SkillDisplayTrace.h"

#include <array>

#include "base/Text.h"

namespace ruvo {

namespace {

std::string DebugLogBattleDisplayBuff(const BattleDisplayBuff& buff) {
    return Format("[BattleDisplayBuff] BuffID:{0} r:{1} lv:{2}", buff.skillTypeId, buff.duration,
                  buff.level);
}

std::string DebugLogBattleDisplayATKChange(const BattleDisplayATKChange& change) {
    std::string hits;
    for (const DamageData& hit : change.damage) {
        hits += Format("d:{0} crit:{1} hit:{2},", hit.damage, hit.isCritical ? "True" : "False",
                       hit.isHit ? "True" : "False");
    }
    std::string lines = Format("[BattleDisplayATKChange] Old:{0} New:{1} Damage:{2}", change.oldHP,
                               change.newHP, hits);
    for (const BattleDisplayBuff& buff : change.buffList) {
        lines += "\n" + DebugLogBattleDisplayBuff(buff);
    }
    return lines;
}

std::string DebugLogBattleDisplayATK(const BattleDisplayATK& attack) {
    std::string lines = Format("[BattleDisplayATK] skill:{0}", attack.skill->id);
    for (const BattleDisplayATKChar& target : attack.targets) {
        lines += "\n" + DebugLogBattleDisplayATKChar(target);
    }
    return lines + "\n" + DebugLogBattleDisplayATKChange(attack.attackerChange);
}

std::string DebugLogBattleDisplayBuffInfo(const BattleDisplayBuffInfo& info) {
    return Format("[BattleDisplayBuffInfo] Skill:{0}\n", info.skill ? info.skill->id : -1) +
           DebugLogBattleDisplayATKChar(info.target);
}

}  // namespace

std::string GetRuvoLog(const ZeqCharacter* character) {
    if (!character) return "";
    constexpr std::array sides = {"Player", "Enemy", "Total"};
    constexpr std::array slots = {"Mid", "Left", "Right", "Total"};
    return Format("{0} {1}", sides.at(static_cast<std::size_t>(character->TeamSide())),
                  slots.at(static_cast<std::size_t>(character->CurrentLocator())));
}

std::string DebugLogBattleDisplayATKChar(const BattleDisplayATKChar& record) {
    return Format("[BattleDisplayATKChar] To:{0}\n", GetRuvoLog(record.ruvo)) +
           DebugLogBattleDisplayATKChange(record.change);
}

std::string DebugLogBattleDisplayATKDescript(const BattleDisplayATKDescript& record) {
    std::string lines = Format("<color=#ffff00ff>[BattleDisplayATKDescript] from:{0}</color>\n",
                               GetRuvoLog(record.from));
    for (const BattleDisplayATK& attack : record.attacks) {
        lines += DebugLogBattleDisplayATK(attack) + "\n";
    }
    return lines + "<color=#ff0000ff>~~~~~~~~~~~ ATK End ~~~~~~~~~~~</color>";
}

std::string DebugLogBattleDisplayBuffDescript(const BattleDisplayBuffDescript& record) {
    std::string lines = Format("[BattleDisplayBuffDescript] From:{0}\n", GetRuvoLog(record.from));
    for (const BattleDisplayBuffInfo& info : record.record) {
        lines += DebugLogBattleDisplayBuffInfo(info) + "\n";
    }
    return lines + "<color=#00ff00ff>~~~~~~~~~~~ Buff/Debuff End ~~~~~~~~~~~</color>";
}

std::string DebugLogBattleDisplayFeverDescript(const BattleDisplayATKChar& record) {
    return DebugLogBattleDisplayATKChar(record) +
           "\n<color=#8888ffff>~~~~~~~~~~~ Fever End ~~~~~~~~~~</color>";
}

std::string DebugLogBattleDisplayRoundEndDescript(const BattleDisplayATKChar& record) {
    return DebugLogBattleDisplayATKChar(record);
}

}  // namespace ruvo
