#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "definitions/rows/Dungeons.h"

namespace ruvo {

/// The battle statistics that determine which of a dungeon's star missions are completed.
struct MissionRequirement {
    /// The number of creatures of each nature in the player's team, indexed by `Def::Nature`.
    std::array<int32_t, 5> natureCount{};
    /// The number of completed rounds.
    int32_t roundCount = 0;
    /// The number of skills triggered by the player: the maximum in a single round, and the total
    /// for the battle.
    int32_t maxRoundCmdCount = 0, maxBattleCmdCount = 0;
    bool isWin = false;
    int32_t diedCount = 0;
    /// The species IDs of the player's creatures.
    std::vector<int32_t> speciesIds;
};

namespace MissionHelper {

/// Returns a bitmask of the star missions completed in a dungeon level.
Def::RewardMask Check(const DungeonLevelData& level, const MissionRequirement& values);

}  // namespace MissionHelper

}  // namespace ruvo
