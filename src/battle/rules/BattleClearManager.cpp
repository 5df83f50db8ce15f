#include "battle/rules/BattleClearManager.h"

#include <algorithm>

#include "battle/rules/Battle.h"

namespace ruvo {

BattleClearManager::BattleClearManager(const DungeonLevelData* level) {
    if (!level || level->winCondition.empty()) return;
    rule = static_cast<ClearType>(level->winCondition[0]);
    if (level->winCondition.size() > 1) maxCount = level->winCondition[1];
}

bool BattleClearManager::Complete(const Battle& battle) const {
    const bool enemiesGone = battle.enemyTeam.IsAllDead();
    switch (rule) {
        case ClearType::kKillAll:
            return enemiesGone;
        case ClearType::kLimitRoundKillAll:
            return enemiesGone && battle.currentRound <= maxCount;
        case ClearType::kLimitBallKillAll:
            return enemiesGone && curCount <= maxCount;
        case ClearType::kSurvial:
            return battle.currentRound > maxCount && !battle.selfTeam.IsAllDead();
    }
    return false;
}

bool BattleClearManager::Defeat(const Battle& battle) const {
    const bool playersGone = battle.selfTeam.IsAllDead();
    switch (rule) {
        case ClearType::kKillAll:
        case ClearType::kSurvial:
            return playersGone;
        case ClearType::kLimitRoundKillAll:
            return battle.currentRound > maxCount;
        case ClearType::kLimitBallKillAll:
            return playersGone || curCount > maxCount;
    }
    return false;
}

std::optional<int32_t> BattleClearManager::BallsLeft() const {
    if (rule != ClearType::kLimitBallKillAll) return {};
    return std::max(0, maxCount - curCount);
}

}  // namespace ruvo
