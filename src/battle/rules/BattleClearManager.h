#pragma once

#include <cstdint>
#include <optional>

#include "definitions/rows/Dungeons.h"

namespace ruvo {

class Battle;

/// The win condition of a battle.
enum class ClearType : int32_t {
    kKillAll = 0,
    /// Kill all enemies within a given number of rounds.
    kLimitRoundKillAll = 1,
    /// Kill all enemies within a given number of ball taps.
    kLimitBallKillAll = 2,
    /// Survive a given number of rounds.
    kSurvial = 3
};

/// Evaluates the win and loss conditions of a battle.
class BattleClearManager {
public:
    /// Reads the win condition from `level`. Defaults to `kKillAll` if `level` is null or has no
    /// win condition. If the condition is unknown, the battle ends when either team is dead.
    explicit BattleClearManager(const DungeonLevelData* level);

    bool Complete(const Battle& battle) const;
    bool Defeat(const Battle& battle) const;
    /// Adds `count` to the progress counter if `type` is the battle's win condition.
    void AddCurrentCount(ClearType type, int32_t count) {
        curCount += type == winCondition ? count : 0;
    }

    /// Returns the number of ball taps remaining, or `std::nullopt` if there is no limit.
    std::optional<int32_t> RemainingBallCount() const;

private:
    ClearType winCondition = ClearType::kKillAll;
    int32_t maxCount = -1;
    int32_t curCount = 0;
};

}  // namespace ruvo
