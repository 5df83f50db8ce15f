#pragma once

#include <cstdint>
#include <vector>

#include "battle/rules/ZeqCharacterControlManager.h"
#include "creatures/model/Ruvo.h"

/// Which rows of balls fire the most skills of a team.
namespace ruvo::AIUtils {

inline constexpr std::size_t MAX_CONBINATION_LENGTH = 4;

struct BestCommand {
    std::vector<int32_t> value;
    /// How much the row is worth.
    int32_t count = 1;
    /// How many skills share it.
    int32_t charCount = 1;
};

/// The best first.
std::vector<BestCommand> findBestCombination(const Fielded& characters);
/// Of a team that is not in a battle; entries may be missing.
std::vector<BestCommand> findBestCombination(RuvoList unsorted);

}  // namespace ruvo::AIUtils
