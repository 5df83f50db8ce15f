#pragma once

#include <cstdint>
#include <vector>

#include "battle/rules/ZeqCharacterControlManager.h"
#include "creatures/model/Ruvo.h"

/// Finds the ball sequences that trigger the most skills of a team.
namespace ruvo::AIUtils {

inline constexpr std::size_t MAX_CONBINATION_LENGTH = 4;

struct BestCommand {
    std::vector<int32_t> value;
    /// The sequence's score. Higher is better.
    int32_t count = 1;
    /// The number of skills that use the sequence's first command.
    int32_t charCount = 1;
};

/// Returns combinations of the creatures' commands, best first.
std::vector<BestCommand> findBestCombination(const FieldCharacters& characters);
/// Same, for a team outside battles. Ignores null entries.
std::vector<BestCommand> findBestCombination(RuvoList unsorted);

}  // namespace ruvo::AIUtils
