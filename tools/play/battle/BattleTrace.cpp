#include "tools/play/battle/BattleTrace.h"

#include <cstdio>

#include "base/Numbers.h"

namespace ruvo {

namespace {

std::string FormatInteger(float value) {
    return std::to_string(Truncate<int64_t>(value));
}

/// Calls `write` for each element, and joins the results with commas. Empty results are left out.
template <class List, class Write>
std::string JoinParts(const List& list, Write write) {
    std::string text;
    for (const auto& element : list) {
        const std::string part = write(element);
        if (!part.empty() && !text.empty()) text += ',';
        text += part;
    }
    return text;
}

template <class List, class Write>
std::string JsonArray(const List& list, Write write) {
    return '[' + JoinParts(list, write) + ']';
}

std::string JsonNumbers(std::initializer_list<int64_t> numbers) {
    return JsonArray(numbers, [](int64_t number) { return std::to_string(number); });
}

std::string Id(const ZeqCharacter* character, int32_t none) {
    return std::to_string(character ? character->BattleUID() : none);
}

/// Returns the changes to a creature as JSON, or an empty string if there are none.
std::string Change(DisplayType step, const std::string& from, int32_t skill,
                   const ZeqCharacter& target, const BattleDisplayATKChange& change) {
    const std::string oldHP = FormatInteger(change.oldHP), newHP = FormatInteger(change.newHP);
    if (oldHP == newHP && change.damage.empty() && change.buffList.empty()) return "";
    const auto damage = JsonArray(change.damage, [](const DamageData& hit) {
        return '[' + FormatInteger(hit.damage) + (hit.isCritical ? ",1" : ",0") +
               (hit.isHit ? ",1]" : ",0]");
    });
    const auto buffs = JsonArray(change.buffList, [](const BattleDisplayBuff& buff) {
        return JsonNumbers({buff.skillTypeId, buff.duration, buff.level});
    });
    return '[' + std::to_string(static_cast<int32_t>(step)) + ',' + from + ',' +
           std::to_string(skill) + ',' + Id(&target, 0) + ',' + oldHP + ',' + newHP + ',' + damage +
           ',' + buffs + ']';
}

std::string ChangesToJson(const BattleDisplayDetailData& record) {
    const auto attack = [&](const BattleDisplayATKDescript& attacker) {
        const std::string from = Id(attacker.from, 0);
        return JoinParts(attacker.attacks, [&](const BattleDisplayATK& action) {
            std::string text = JoinParts(action.targets, [&](const BattleDisplayATKChar& target) {
                return Change(record.type, from, action.skill->id, *target.ruvo, target.change);
            });
            const std::string attackerChange =
                Change(record.type, from, action.skill->id, *attacker.from, action.attackerChange);
            if (!attackerChange.empty() && !text.empty()) text += ',';
            return text + attackerChange;
        });
    };
    const auto buff = [&](const BattleDisplayBuffDescript& caster) {
        return JoinParts(caster.record, [&](const BattleDisplayBuffInfo& action) {
            return Change(record.type, Id(caster.from, -1), action.skill->id, *action.target.ruvo,
                          action.target.change);
        });
    };
    const auto change = [&](const BattleDisplayATKChar& character) {
        return Change(record.type, "0", 0, *character.ruvo, character.change);
    };
    // Only one of the lists is filled.
    return JoinParts(record.attacks, attack) + JoinParts(record.buffs, buff) +
           JoinParts(record.changes, change);
}

std::string NameOf(Battle::ResultState result) {
    switch (result) {
        case Battle::ResultState::Victory:
            return "Victory";
        case Battle::ResultState::Defeat:
            return "Defeat";
        case Battle::ResultState::Draw:
            return "Draw";
        case Battle::ResultState::NotYet:
            break;
    }
    return "NotYet";
}

std::string QueueEntryToJson(const BattleActionClipData& entry) {
    char time[64];
    std::snprintf(time, sizeof(time), "%.3f", static_cast<double>(entry.time));
    const auto skills =
        JsonArray(entry.skills, [](auto* skill) { return std::to_string(skill->id); });
    return "{\"side\":" + std::to_string(static_cast<int32_t>(entry.side)) + ",\"time\":" + time +
           ",\"skills\":" + skills + '}';
}

std::string BuffsToJson(const std::string& id, const CharBuffContainer& container) {
    if (container.GetAllBuff().empty()) return "";
    return '"' + id + "\":" + JsonArray(container.GetAllBuff(), [](const auto& buff) {
               return JsonNumbers({buff->Data().id, buff->CurrentDuration(), buff->CurrentLv(),
                                   buff->ActiveRound()});
           });
}

}  // namespace

void BattleTrace::WriteRound(const Battle& battle, const std::vector<BattleActionClipData>& queue) {
    std::vector<const ZeqCharacter*> characters;
    for (const auto* team : {&battle.selfTeam, &battle.enemyTeam}) {
        characters.insert(characters.end(), team->AllCharacters().begin(),
                          team->AllCharacters().end());
    }
    const std::string hp = JoinParts(characters, [](const ZeqCharacter* character) {
        return '"' + Id(character, 0) + "\":" + FormatInteger(character->HP());
    });
    std::string buffs = BuffsToJson("0", battle.buffMgr.PlayerBuffs());
    const std::string creatureBuffs = JoinParts(characters, [](const ZeqCharacter* character) {
        return BuffsToJson(Id(character, 0), character->buffContainer);
    });
    if (!buffs.empty() && !creatureBuffs.empty()) buffs += ',';

    text += "{\"round\":" + std::to_string(battle.currentRound) +
            ",\"queue\":" + JsonArray(queue, QueueEntryToJson) +
            ",\"changes\":" + JsonArray(records, ChangesToJson) + ",\"targets\":[" +
            Id(battle.selfTeam.GetTarget(), 0) + ',' + Id(battle.enemyTeam.GetTarget(), 0) +
            "],\"hp\":{" + hp + "},\"buffs\":{" + buffs + creatureBuffs +
            "},\"draws\":" + std::to_string(battle.random.GeneratedCount()) + "}\n";
    records.clear();
}

void BattleTrace::WriteResult(const BattleOutcome& outcome) {
    std::string report;
    for (const uint8_t byte : outcome.report) {
        constexpr std::string_view digits = "0123456789abcdef";
        report += digits[byte >> 4];
        report += digits[byte & 15];
    }
    text += "{\"result\":\"" + NameOf(outcome.result) +
            "\",\"rounds\":" + std::to_string(outcome.completedRounds) +
            ",\"draws\":" + std::to_string(outcome.randomNumberCount) + ",\"report\":\"" + report +
            "\"}\n";
}

}  // namespace ruvo
