#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "definitions/rows/Dungeons.h"

namespace ruvo {

/// The battle statistics used to check a dungeon's star missions.
struct MissionRequirement {
    /// The number of creatures in the player's team, indexed by nature.
    std::array<int32_t, 5> natureCount{};
    /// The last completed round.
    int32_t roundCount = 0;
    /// The highest number of skills that the player triggered in one round, and the total for the
    /// battle.
    int32_t maxRoundCmdCount = 0, maxBattleCmdCount = 0;
    bool isWin = false;
    int32_t diedCount = 0;
    /// The species IDs of the player's creatures.
    std::vector<int32_t> species;
};

namespace MissionHelper {

/// Returns the completed missions.
Def::RewardMask Check(const DungeonLevelData& level, const MissionRequirement& values);

}  // namespace MissionHelper

}  // namespace ruvo
