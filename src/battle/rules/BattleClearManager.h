#pragma once

#include <cstdint>
#include <optional>

#include "definitions/rows/Dungeons.h"

namespace ruvo {

class Battle;

/// The win condition of a battle.
enum class ClearType : int32_t {
    kKillAll = 0,
    /// Kill all enemies within a limited number of rounds or tapped balls.
    kLimitRoundKillAll = 1,
    kLimitBallKillAll = 2,
    /// Survive a given number of rounds.
    kSurvial = 3
};

/// Evaluates the win and loss conditions of a battle.
class BattleClearManager {
public:
    /// Defaults to `kKillAll` if `level` is null. If the level has an unknown condition, the battle
    /// ends when either team is dead.
    explicit BattleClearManager(const DungeonLevelData* level);

    bool Complete(const Battle& battle) const;
    bool Defeat(const Battle& battle) const;
    /// Adds `count` to the progress counter. Does nothing unless `type` is the battle's win
    /// condition.
    void AddCurrentCount(ClearType type, int32_t count) { curCount += type == rule ? count : 0; }

    /// Returns how many balls the player may still tap, or `std::nullopt` if there is no limit.
    std::optional<int32_t> BallsLeft() const;

private:
    ClearType rule = ClearType::kKillAll;
    int32_t maxCount = -1;
    int32_t curCount = 0;
};

}  // namespace ruvo
