#include "battle/rules/BattleClearManager.h"

#include <algorithm>

#include "battle/rules/Battle.h"

namespace ruvo {

BattleClearManager::BattleClearManager(const DungeonLevelData* level) {
    if (!level || level->winCondition.empty()) return;
    winCondition = static_cast<ClearType>(level->winCondition[0]);
    if (level->winCondition.size() > 1) maxCount = level->winCondition[1];
}

bool BattleClearManager::Complete(const Battle& battle) const {
    const bool isEnemyTeamDead = battle.enemyTeam.IsAllDead();
    switch (winCondition) {
        case ClearType::kKillAll:
            return isEnemyTeamDead;
        case ClearType::kLimitRoundKillAll:
            return isEnemyTeamDead && battle.currentRound <= maxCount;
        case ClearType::kLimitBallKillAll:
            return isEnemyTeamDead && curCount <= maxCount;
        case ClearType::kSurvial:
            return battle.currentRound > maxCount && !battle.selfTeam.IsAllDead();
    }
    return false;
}

bool BattleClearManager::Defeat(const Battle& battle) const {
    const bool isPlayerTeamDead = battle.selfTeam.IsAllDead();
    switch (winCondition) {
        case ClearType::kKillAll:
        case ClearType::kSurvial:
            return isPlayerTeamDead;
        case ClearType::kLimitRoundKillAll:
            return battle.currentRound > maxCount;
        case ClearType::kLimitBallKillAll:
            return isPlayerTeamDead || curCount > maxCount;
    }
    return false;
}

std::optional<int32_t> BattleClearManager::RemainingBallCount() const {
    if (winCondition != ClearType::kLimitBallKillAll) return {};
    return std::max(0, maxCount - curCount);
}

}  // namespace ruvo
