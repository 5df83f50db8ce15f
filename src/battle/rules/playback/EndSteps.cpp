#include <ranges>

#include "battle/rules/Battle.h"
#include "battle/rules/playback/GrenerateHandlers.h"
#include "creatures/model/Team.h"

namespace ruvo {

namespace {

/// Returns a snapshot of the living creatures of both teams.
auto GetLivingCharacters(const Battle& battle) {
    const auto& teams = battle.Teams();
    return std::array{teams[0]->GetNotDeadCharacters(), teams[1]->GetNotDeadCharacters()} |
           std::views::join;
}

}  // namespace

void GrenerateBattleDisplayFeverHandler::Execute(const BattleActionGroupData& group) {
    for (const BattleActionClipData& clip : group.group) {
        if (!clip.isFever) continue;
        for (ZeqCharacter* target :
             battle.GetTeam(clip.side).OpposingTeam().GetNotDeadCharacters()) {
            BattleDisplayATKChange change;
            change.oldHP = target->HP();
            OnHurt(*target, DamageData(static_cast<float>(clip.feverValue), false, true), change);
            detail.changes.push_back({target, std::move(change)});
        }
    }
}

void GrenerateBattleDisplayActionEndHandler::Execute() {
    for (ZeqCharacter* character : GetLivingCharacters(battle)) {
        BattleDisplayATKChange change;
        for (const auto& buff :
             character->buffContainer.GetBuffByExecuteTime(Def::SkillExecuteTime::ActionEnd)) {
            buff->ExecuteBuff(*character);
            const auto group = buff->SkillType().group;
            if (group == Def::SkillTypeGroup::DeathATK ||
                group == Def::SkillTypeGroup::SuicideATK) {
                RecordBuffChange(change, *character, buff->SkillType());
            }
        }
        change.oldHP = character->HP();
        DecreaseAllBuffDuration(Def::SkillDecreaseTime::ActionEnd, *character, change);
        change.newHP = character->HP();
        detail.changes.push_back({character, std::move(change)});
    }
    battle.buffMgr.DecreaseDuration(Def::SkillDecreaseTime::ActionEnd, nullptr);
}

void GrenerateBattleDisplayRoundEndHandler::Execute() {
    for (ZeqCharacter* character : GetLivingCharacters(battle)) {
        BattleDisplayATKChange change;
        change.oldHP = character->HP();
        battle.buffMgr.ExecuteBuff(Def::SkillExecuteTime::RoundEnd, character);
        for (const SkillTypeData* buff : battle.buffMgr.ClearRoundEndBuff(character)) {
            RecordBuffChange(change, *character, *buff);
        }
        DecreaseAllBuffDuration(Def::SkillDecreaseTime::RoundEnd, *character, change);
        change.newHP = character->HP();
        if (change.oldHP != change.newHP) {
            change.damage.emplace_back(change.oldHP - change.newHP, false, true);
        }
        detail.changes.push_back({character, std::move(change)});
    }
    battle.buffMgr.ClearRoundEndBuff(nullptr);
    battle.buffMgr.DecreaseDuration(Def::SkillDecreaseTime::RoundEnd, nullptr);
}

}  // namespace ruvo
