#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "definitions/rows/Dungeons.h"

namespace ruvo {

/// What the star missions of a dungeon ask about.
struct MissionRequirement {
    /// The player's creatures of each nature.
    std::array<int32_t, 5> natureCount{};
    /// The last round that was played to its end.
    int32_t roundCount = 0;
    /// The most skills that the player fired in one round, and those of the whole battle.
    int32_t maxRoundCmdCount = 0, maxBattleCmdCount = 0;
    bool isWin = false;
    int32_t diedCount = 0;
    /// The species of the player's creatures.
    std::vector<int32_t> species;
};

namespace MissionHelper {

/// The stars that are earned.
Def::RewardMask Check(const DungeonLevelData& level, const MissionRequirement& values);

}  // namespace MissionHelper

}  // namespace ruvo
