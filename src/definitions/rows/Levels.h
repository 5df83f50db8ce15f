#pragma once

#include <cstdint>
#include <vector>

namespace ruvo {

/// The total experience required for each level, starting with level 1, in ascending order.
using LevelTable = std::vector<int32_t>;

/// Returns the level for a total experience. Returns 0 below the first entry, and the highest level
/// above the last entry.
int32_t LevelForExp(int32_t experience, const LevelTable& table);
/// Returns the total experience required for a level. Levels outside the table are clamped. Returns
/// 0 if the table is empty.
int32_t RequiredExp(int32_t level, const LevelTable& table);

}  // namespace ruvo
