#pragma once

#include <cstdint>
#include <vector>

#include "battle/rules/ZeqCharacterControlManager.h"
#include "creatures/model/Ruvo.h"

/// Functions for finding the ball sequences that trigger the most skills.
namespace ruvo::AIUtils {

inline constexpr std::size_t MAX_CONBINATION_LENGTH = 4;

struct BestCommand {
    std::vector<int32_t> value;
    /// The ball sequence's score (not a count, despite the name). Higher is better.
    int32_t count = 1;
    /// The number of skills whose command comes first in the sequence.
    int32_t charCount = 1;
};

/// Returns ball sequences that trigger the creatures' skills, sorted by `count` + `charCount`,
/// highest first.
std::vector<BestCommand> findBestCombination(const FieldCharacters& characters);
/// Returns ball sequences that trigger the creatures' skills, sorted by `count` + `charCount`,
/// highest first. This overload is for teams outside battles. Null entries are ignored.
std::vector<BestCommand> findBestCombination(RuvoList ruvos);

}  // namespace ruvo::AIUtils
