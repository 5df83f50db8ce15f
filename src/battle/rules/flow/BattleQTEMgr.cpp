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
    currentQteId = qteId;
    currentQteResultId = resultId;
    currentEnemyScore = 0;
}

bool BattleQTEMgr::ActiveQTE() {
    const bool isQteSelected = currentQteId >= 1 && currentQteResultId >= 1;
    if (battle.IsRealTime() ? !isQteSelected : !PickDungeonQTE()) return false;

    constexpr int32_t anyDeath = 1;
    const auto hasDeadCharacter = [](const auto* team) {
        return !team->GetAllDeadCharacters().empty();
    };
    const auto* result = battle.data.GetBattleQTEResultData().Find(currentQteResultId);
    const auto* qte = battle.data.GetBattleQTEData().Find(currentQteId);
    if (!result || !qte) return false;
    if (result->condition == anyDeath && std::ranges::none_of(battle.Teams(), hasDeadCharacter)) {
        return false;
    }
    handler = CreateHandler(*qte);
    duration = qte->duration;
    triggeredSkillId = Draw(battle.random, result->skillid);
    ++qteCount;
    return true;
}

bool BattleQTEMgr::PickDungeonQTE() {
    if (battle.gameMode != Def::GameBattleMode::PVE) return false;
    const float roll = battle.random.RandomRange(0.0f, 1.0f);
    const DungeonLevelData* level = battle.dungeonLevel;
    if (!level || level->qteRate < roll || level->qteIds.empty() || qteCount >= level->qteMax) {
        return false;
    }
    const auto* options = battle.data.DungeonQTEDataList().Find(Draw(battle.random, level->qteIds));
    if (!options) return false;
    if (options->enforceQTEid >= 1) {
        SetPvpQTE(options->enforceQTEid, options->enforeQTEResultid);
    } else {
        PickRandomQTE(*options);
    }
    return true;
}

void BattleQTEMgr::PickRandomQTE(const DungeonQTEData& options) {
    const float roll = battle.random.RandomRange(0.0f, 1.0f);
    if (options.randomQTE.size() != options.randomQTERate.size()) {
        currentQteId = Draw(battle.random, options.randomQTE);
    } else if (!options.randomQTE.empty()) {
        // If the rates don't add up to 1, the last entry gets the remainder.
        std::size_t index = 0;
        float sum = options.randomQTERate[0];
        while (roll > sum && index + 1 < options.randomQTE.size()) {
            sum += options.randomQTERate[++index];
        }
        currentQteId = options.randomQTE[index];
    }
    currentQteResultId = Draw(battle.random, options.randomQTEResultID);
}

std::unique_ptr<BattleQTEBaseHandler> BattleQTEMgr::CreateHandler(const BattleQTEData& data) const {
    switch (data.type) {
        case 1:
            return std::make_unique<BattleQTEBallHandler>(data);
        case 2:
            return std::make_unique<BattleQTECommandHandler>(data, battle.data.GetCommandData());
        case 3:
            return std::make_unique<BattleQTEComboHandler>(data, skillDetectMgr);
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

QTEResult BattleQTEMgr::OnQTEFinish(bool isAuto, bool hasOpponentLeft) {
    if (battle.IsRealTime()) {
        const int32_t score = GetQTEFinalScore();
        if (score > currentEnemyScore || hasOpponentLeft) return QTEResult::Win;
        return score == currentEnemyScore ? QTEResult::Draw : QTEResult::Lose;
    }
    const bool isWin =
        isAuto ? battle.random.RandomRange(0.0f, 1.0f) > 0.5f : handler->MeetAllRequirement();
    return isWin ? QTEResult::Win : QTEResult::Lose;
}

}  // namespace ruvo
