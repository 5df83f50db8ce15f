#pragma once

#include <cstdint>
#include <vector>

namespace ruvo {

/// The total experience that each level takes, from level 1 on, ascending.
using LevelTable = std::vector<int32_t>;

/// 0 below the first entry; the last level above the last one.
int32_t LevelOf(int32_t experience, const LevelTable& table);
/// Levels outside the table count as its first or last; 0 when it is empty.
int32_t RequiredExp(int32_t level, const LevelTable& table);

}  // namespace ruvo
