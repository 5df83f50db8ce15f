#include "definitions/rows/Levels.h"

#include <algorithm>

#include "core/ShortCut.h"

namespace ruvo {

int32_t LevelForExp(int32_t experience, const LevelTable& table) {
    constexpr auto method = BinarySearchMethod::FirstExact | BinarySearchMethod::FloorClosest;
    return ShortCut::BinarySearchIndex(table, experience, method) + 1;
}

int32_t RequiredExp(int32_t level, const LevelTable& table) {
    if (table.empty()) return 0;
    const auto last = static_cast<int64_t>(table.size()) - 1;
    return std::max(table[std::clamp<int64_t>(int64_t{level} - 1, 0, last)], 0);
}

}  // namespace ruvo
