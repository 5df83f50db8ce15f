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
    game.BattleActionManager().Clear();
    groupIndex = 0;
    // A QTE skill may already have decided the battle.
    if (game.GetBattle().IsGameEnd()) return Next();
    const auto joinedIndices = BuildAttackQueue();
    game.GetUI().ShowAttackQueue(game.BattleActionManager().GetActionList(), joinedIndices,
                                 game.CreateContinuation([this] { Next(); }));
}

std::vector<std::vector<int32_t>> BattleStateAttackHandler::BuildAttackQueue() {
    Battle& battle = game.GetBattle();
    const BattleFeverMgr& fever = battle.feverMgr;
    const auto createFever = [](bool isActive, int32_t damage) {
        return isActive ? std::optional(BattleActivedSkillData{0, {}, true, damage}) : std::nullopt;
    };
    const bool isOpponentConnected =
        battle.IsRealTime() && !game.CurrentGameHandler().IsEnemyDisconnected();
    // The rival's client ignores fevers without damage, so this client must do the same.
    const bool hasFever =
        fever.WasActivatedThisRound() && (!battle.IsRealTime() || fever.FeverDamage_Player() > 0);

    auto player =
        game.IsAutoBattle() ? game.RunAI(Def::TeamSide::Player) : game.SkillMgr().GetActiveSkill();
    Log::Info(Format("GetActiveSkill count:{0}", player.size()));
    auto enemy = isOpponentConnected ? game.SkillMgr().GetActiveSkill_Enemy()
                                     : game.RunAI(Def::TeamSide::Enemy);
    BattleActionMgr& actions = game.BattleActionManager();
    actions.GenerateAttackQueue(
        battle, std::move(player), std::move(enemy),
        createFever(hasFever, fever.FeverDamage_Player()),
        createFever(isOpponentConnected && fever.feverDamage_Enemy > 0, fever.feverDamage_Enemy));

    const int32_t triggeredSkillCount = game.SkillMgr().GetActiveSkillCount();
    LogQueue(actions.GetActionList());
    MissionRequirement& missionProgress = battle.missionProgress;
    missionProgress.maxRoundCmdCount =
        std::max(missionProgress.maxRoundCmdCount, triggeredSkillCount);
    missionProgress.maxBattleCmdCount += triggeredSkillCount;
    return actions.GroupAction();
}

void BattleStateAttackHandler::Next() {
    Battle& battle = game.GetBattle();
    if (battle.CheckGameOver()) {
        for (auto* team : {&battle.selfTeam, &battle.enemyTeam}) {
            for (ZeqCharacter* character : team->AllCharacters()) {
                game.GetUI().ChangeHpBarValue(*character);
            }
        }
        return End();
    }
    if (groupIndex == game.BattleActionManager().GetActionGroupList().size()) {
        return game.PlayRecord(BattleDisplayDetailDataGrenerater::ExecuteRoundEnd(battle), [this] {
            // Must be checked before the next round starts, because that round may exceed the limit
            // of the win condition.
            game.GetBattle().CheckGameOver();
            End();
        });
    }
    game.GetUI().OnActionStart(static_cast<int32_t>(groupIndex));
    PlayStep(DisplayType::Buff);
}

void BattleStateAttackHandler::PlayStep(DisplayType type) {
    Battle& battle = game.GetBattle();
    const auto& group = game.BattleActionManager().GetActionGroupList()[groupIndex];
    auto record = BattleDisplayDetailDataGrenerater::Execute(battle, group, type);
    record.hasFollowUpSkills = IsFollowedBySkills(type);
    game.PlayRecord(std::move(record), [this, type] {
        const auto next = static_cast<DisplayType>(static_cast<int32_t>(type) + 1);
        if (!game.GetBattle().CheckGameOver() && next != DisplayType::Normal_Total) {
            return PlayStep(next);
        }
        ++groupIndex;
        Next();
    });
}

bool BattleStateAttackHandler::IsFollowedBySkills(DisplayType type) const {
    const auto& groups = game.BattleActionManager().GetActionGroupList();
    for (const BattleActionClipData& clip : groups[groupIndex].group) {
        for (const RuvoSkillData* skill : clip.skills) {
            if (GetDisplayType(skill->SkillType()) > type) return true;
        }
    }
    return groupIndex + 1 < groups.size() && !groups[groupIndex + 1].group[0].isFever;
}

void BattleStateAttackHandler::End() {
    game.GetUI().HideUI();
    game.GetStage().PlayGameNormalClip();
    OnFinish();
}

}  // namespace ruvo
