#include "battle/rules/flow/BattleQTEMgr.h"

#include "creatures/model/Team.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

namespace {

/// Returns a random entry, or 0 if `entries` is empty.
int32_t Draw(RandomMgr& random, const std::vector<int32_t>& entries) {
    const int32_t index = random.RandomRange(0, static_cast<int32_t>(entries.size()));
    return entries.empty() ? 0 : entries[static_cast<std::size_t>(index)];
}

}  // namespace

void BattleQTEMgr::SetPvpQTE(int32_t qteId, int32_t resultId) {
    battleQTEID = qteId;
    battleQTEResultID = resultId;
    currentEnemyScore = 0;
}

bool BattleQTEMgr::ActiveQTE() {
    const bool isNamed = battleQTEID >= 1 && battleQTEResultID >= 1;
    if (battle.IsRealTime() ? !isNamed : !PickDungeonQTE()) return false;

    constexpr int32_t anyDeath = 1;
    const auto hasFallen = [](const auto* team) { return !team->GetAllDeadCharacters().empty(); };
    const auto* result = battle.data.GetBattleQTEResultData().Find(battleQTEResultID);
    const auto* qte = battle.data.GetBattleQTEData().Find(battleQTEID);
    if (!result || !qte) return false;
    if (result->condition == anyDeath && std::ranges::none_of(battle.Teams(), hasFallen)) {
        return false;
    }
    handler = CreateHandler(*qte);
    duration = qte->duration;
    triggeredSkillID = Draw(battle.random, result->skillid);
    ++qteCount;
    return true;
}

bool BattleQTEMgr::PickDungeonQTE() {
    if (battle.gameMode != Def::GameBattleMode::PVE) return false;
    const float draw = battle.random.RandomRange(0.0f, 1.0f);
    const DungeonLevelData* level = battle.dungeonLevel;
    if (!level || level->qteRate < draw || level->qtes.empty() || qteCount >= level->qteMax) {
        return false;
    }
    const auto* choice = battle.data.DungeonQTEDataList().Find(Draw(battle.random, level->qtes));
    if (!choice) return false;
    if (choice->enforceQTEid >= 1) {
        SetPvpQTE(choice->enforceQTEid, choice->enforeQTEResultid);
    } else {
        PickRandomQTE(*choice);
    }
    return true;
}

void BattleQTEMgr::PickRandomQTE(const DungeonQTEData& choice) {
    const float draw = battle.random.RandomRange(0.0f, 1.0f);
    if (choice.randomQTE.size() != choice.randomQTERate.size()) {
        battleQTEID = Draw(battle.random, choice.randomQTE);
    } else if (!choice.randomQTE.empty()) {
        // If the rates don't add up to 1, the last entry gets the remainder.
        std::size_t index = 0;
        float sum = choice.randomQTERate[0];
        while (draw > sum && index + 1 < choice.randomQTE.size()) {
            sum += choice.randomQTERate[++index];
        }
        battleQTEID = choice.randomQTE[index];
    }
    battleQTEResultID = Draw(battle.random, choice.randomQTEResultID);
}

std::unique_ptr<BattleQTEBaseHandler> BattleQTEMgr::CreateHandler(const BattleQTEData& data) const {
    switch (data.type) {
        case 1:
            return std::make_unique<BattleQTEBallHandler>(data);
        case 2:
            return std::make_unique<BattleQTECommandHandler>(data, battle.data.GetCommandData());
        case 3:
            return std::make_unique<BattleQTEComboHandler>(data, detection);
        default:
            return std::make_unique<BattleQTETotalHitHandler>(data);
    }
}

void BattleQTEMgr::OnBallClick(const BattleBallData& ball, float timeLeft) {
    handler->OnBallClick(ball.ballId, timeLeft);
    OnQTEValueChanged(handler->CalculateScore());
}

int32_t BattleQTEMgr::GetQTEFinalScore() const {
    return handler->GetFinalScore(battle.IsRealTime());
}

QTEResult BattleQTEMgr::OnQTEFinish(bool isAuto, bool isRivalGone) {
    if (battle.IsRealTime()) {
        const int32_t score = GetQTEFinalScore();
        if (score > currentEnemyScore || isRivalGone) return QTEResult::Win;
        return score == currentEnemyScore ? QTEResult::Draw : QTEResult::Lose;
    }
    const bool isWon =
        isAuto ? battle.random.RandomRange(0.0f, 1.0f) > 0.5f : handler->MeetAllRequirement();
    return isWon ? QTEResult::Win : QTEResult::Lose;
}

}  // namespace ruvo
