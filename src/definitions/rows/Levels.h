#pragma once

#include <cstdint>
#include <vector>

namespace ruvo {

/// The total experience required for each level, starting with level 1.
using LevelTable = std::vector<int32_t>;

/// Returns the level reached with the given total experience, or 0 if the experience is below the
/// first entry.
int32_t LevelForExp(int32_t experience, const LevelTable& table);
/// Returns the total experience required for a level, or 0 if the table is empty. `level` is
/// clamped to the table's range.
int32_t RequiredExp(int32_t level, const LevelTable& table);

}  // namespace ruvo
