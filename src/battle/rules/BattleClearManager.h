#pragma once

#include <cstdint>
#include <optional>

#include "definitions/rows/Dungeons.h"

namespace ruvo {

class Battle;

/// How a battle is won.
enum class ClearType : int32_t {
    kKillAll = 0,
    /// Within a number of rounds, or of tapped balls.
    kLimitRoundKillAll = 1,
    kLimitBallKillAll = 2,
    /// Live through a number of rounds.
    kSurvial = 3
};

/// Tells when a battle is won or lost by its own rule.
class BattleClearManager {
public:
    /// Without a level everybody has to be beaten. A rule that the client does not know leaves the
    /// decision to the death of a side.
    explicit BattleClearManager(const DungeonLevelData* level);

    bool Complete(const Battle& battle) const;
    bool Defeat(const Battle& battle) const;
    /// Counts only for the rule that asks for it.
    void AddCurrentCount(ClearType type, int32_t count) { curCount += type == rule ? count : 0; }

    /// How many balls the player may still tap; none without a limit.
    std::optional<int32_t> BallsLeft() const;

private:
    ClearType rule = ClearType::kKillAll;
    int32_t maxCount = -1;
    int32_t curCount = 0;
};

}  // namespace ruvo
