#include "ui/lists/GridLayout.h"

#include <algorithm>
#include <cmath>

namespace ruvo {

GridLayout::GridLayout(GridViewDirection direction, int slotsPerLine,
                       const std::vector<Slot>& slots)
    : direction(direction), slotsPerLine(slotsPerLine) {
    for (const Slot& slot : slots) Add(slot);
}

void GridLayout::Add(const Slot& slot) {
    // Large cells may extend into the next lines. Adjusts the lines so that their starts and ends
    // stay sorted for the binary search.
    const auto [start, end] = GetExtent(slot);
    if (Count() % slotsPerLine == 0)
        lineExtents.push_back({start, lineExtents.empty() ? end : lineExtents.back().end});
    lineExtents.back().end = std::max(lineExtents.back().end, end);
    for (auto line = lineExtents.rbegin(); line != lineExtents.rend() && line->start > start;
         ++line) {
        line->start = start;
    }
    slots.push_back(slot);
}

std::vector<GridLayout::Slot> GridLayout::ExtractSlotsFrom(int index) {
    std::vector<Slot> extracted(slots.begin() + index, slots.end());
    slots.resize(static_cast<std::size_t>(index));
    lineExtents.resize(static_cast<std::size_t>(index / slotsPerLine));
    return extracted;
}

GridLayout::Extent GridLayout::GetExtent(const Slot& slot) const {
    const auto [position, size] = slot;
    if (direction == GridViewDirection_Vertical) return {-position.y, -position.y + size.y};
    return {position.x - size.x / 2, position.x + size.x / 2};
}

GridLayout::Range GridLayout::FindOverlappingSlots(float from, float to) const {
    const auto first = std::ranges::partition_point(
        lineExtents, [&](const Extent& line) { return line.end <= from; });
    const auto last = std::partition_point(first, lineExtents.end(),
                                           [&](const Extent& line) { return line.start < to; });
    return {static_cast<int>(first - lineExtents.begin()) * slotsPerLine,
            static_cast<int>(last - lineExtents.begin()) * slotsPerLine};
}

int GridLayout::FindNearestSlot(float offset) const {
    const auto distance = [&](const Slot& slot) {
        const auto [start, end] = GetExtent(slot);
        return std::abs(offset - (start + end) / 2);
    };
    const auto nearest = std::ranges::min_element(slots, {}, distance);
    return nearest == slots.end() ? -1 : static_cast<int>(nearest - slots.begin());
}

int GridLayout::HitTest(Vector2 point, Range range) const {
    for (int i = range.start; i < range.end; ++i) {
        const auto [position, size] = slots[i];
        const bool isInside = std::abs(point.x - position.x) <= size.x / 2 &&
                              point.y >= -position.y && point.y <= -position.y + size.y;
        if (isInside) return i;
    }
    return -1;
}

}  // namespace ruvo
