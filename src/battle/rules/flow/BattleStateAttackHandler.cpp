#include "base/Log.h"
#include "base/Text.h"
#include "battle/rules/flow/GameStateHandler.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "battle/rules/playback/BattleDisplayDetailDataGrenerater.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

namespace {

void LogQueue(const std::vector<BattleActionClipData>& queue) {
    Log::Info("attackQueue Log");
    for (std::size_t i = 0; i < queue.size(); ++i) {
        const BattleActionClipData& clip = queue[i];
        const auto skills = [&](DisplayType type) {
            std::string ids;
            for (const RuvoSkillData* skill : clip.SkillList(type))
                ids += Format("{0} ", skill->id);
            return ids;
        };
        Log::Info(Format("[{0}] Time:{1} Side:{2} Fever:{3} Buff:{4} Debuff:{5} Single:{6} AOE:{7}",
                         i, clip.time, static_cast<int32_t>(clip.side),
                         clip.isFever ? "True" : "False", skills(DisplayType::Buff),
                         skills(DisplayType::Debuff), skills(DisplayType::SingleAttack),
                         skills(DisplayType::AOE)));
    }
}

}  // namespace

void BattleStateAttackHandler::Active() {
    mgr.BattleActionManager().Clear();
    idx = 0;
    // A QTE skill may already have decided the battle.
    if (mgr.GetBattle().IsGameEnd()) return Next();
    const auto joined = PlanActions();
    mgr.DisplayUI().ShowAttackQueue(mgr.BattleActionManager().GetActionList(), joined,
                                    mgr.ContinueWith([this] { Next(); }));
}

std::vector<std::vector<int32_t>> BattleStateAttackHandler::PlanActions() {
    Battle& battle = mgr.GetBattle();
    const BattleFeverMgr& fever = battle.feverMgr;
    const auto feverOf = [](bool isActive, int32_t damage) {
        return isActive ? std::optional(BattleActivedSkillData{0, {}, true, damage}) : std::nullopt;
    };
    const bool isRivalThere =
        battle.IsRealTime() && !mgr.CurrentGameHandler().IsEnemyDisconnected();
    // The rival's client ignores fevers without damage, so this client must do the same.
    const bool hasFever =
        fever.WasActivatedThisRound() && (!battle.IsRealTime() || fever.FeverDamage_Player() > 0);

    auto player =
        mgr.IsAuto() ? mgr.GetAIInput(Def::TeamSide::Player) : mgr.SkillMgr().GetActiveSkill();
    Log::Info(Format("GetActiveSkill count:{0}", player.size()));
    auto enemy =
        isRivalThere ? mgr.SkillMgr().GetActiveSkill_Enemy() : mgr.GetAIInput(Def::TeamSide::Enemy);
    BattleActionMgr& actions = mgr.BattleActionManager();
    actions.GenerateAttackQueue(
        battle, std::move(player), std::move(enemy), feverOf(hasFever, fever.FeverDamage_Player()),
        feverOf(isRivalThere && fever.feverDamage_Enemy > 0, fever.feverDamage_Enemy));

    const int32_t fired = mgr.SkillMgr().GetActiveSkillCount();
    LogQueue(actions.GetActionList());
    MissionRequirement& missions = battle.missions;
    missions.maxRoundCmdCount = std::max(missions.maxRoundCmdCount, fired);
    missions.maxBattleCmdCount += fired;
    return actions.GroupAction();
}

void BattleStateAttackHandler::Next() {
    Battle& battle = mgr.GetBattle();
    if (battle.CheckGameOver()) {
        for (auto* team : {&battle.selfTeam, &battle.enemyTeam}) {
            for (ZeqCharacter* character : team->AllCharacters()) {
                mgr.DisplayUI().ChangeHpBarValue(*character);
            }
        }
        return End();
    }
    if (idx == mgr.BattleActionManager().GetActionGroupList().size()) {
        return mgr.PlayRecord(BattleDisplayDetailDataGrenerater::ExecuteRoundEnd(battle), [this] {
            // Must be checked before the next round starts, because that round may exceed the limit
            // of the win condition.
            mgr.GetBattle().CheckGameOver();
            End();
        });
    }
    mgr.DisplayUI().OnActionStart(static_cast<int32_t>(idx));
    PlayStep(DisplayType::Buff);
}

void BattleStateAttackHandler::PlayStep(DisplayType type) {
    Battle& battle = mgr.GetBattle();
    const auto& group = mgr.BattleActionManager().GetActionGroupList()[idx];
    auto record = BattleDisplayDetailDataGrenerater::Execute(battle, group, type);
    record.hasFollowUp = IsFollowedBySkills(type);
    mgr.PlayRecord(std::move(record), [this, type] {
        const auto next = static_cast<DisplayType>(static_cast<int32_t>(type) + 1);
        if (!mgr.GetBattle().CheckGameOver() && next != DisplayType::Normal_Total) {
            return PlayStep(next);
        }
        ++idx;
        Next();
    });
}

bool BattleStateAttackHandler::IsFollowedBySkills(DisplayType type) const {
    const auto& groups = mgr.BattleActionManager().GetActionGroupList();
    for (const BattleActionClipData& clip : groups[idx].group) {
        for (const RuvoSkillData* skill : clip.skills) {
            if (GetDisplayType(skill->SkillType()) > type) return true;
        }
    }
    return idx + 1 < groups.size() && !groups[idx + 1].group[0].isFever;
}

void BattleStateAttackHandler::End() {
    mgr.DisplayUI().HideUI();
    mgr.Stage().PlayGameNormalClip();
    OnFinish();
}

}  // namespace ruvo
