#include "ui/lists/GridSlots.h"

#include <algorithm>
#include <cmath>

namespace ruvo {

GridSlots::GridSlots(GridViewDirection direction, int lineLength, const std::vector<Slot>& slots)
    : direction(direction), lineLength(lineLength) {
    for (const Slot& slot : slots) Add(slot);
}

void GridSlots::Add(const Slot& slot) {
    // Large cells may extend into the next lines. Adjusts the lines so that their starts and ends
    // stay sorted for the binary search.
    const auto [start, end] = ExtentOf(slot);
    if (Count() % lineLength == 0) lines.push_back({start, lines.empty() ? end : lines.back().end});
    lines.back().end = std::max(lines.back().end, end);
    for (auto line = lines.rbegin(); line != lines.rend() && line->start > start; ++line) {
        line->start = start;
    }
    slots.push_back(slot);
}

std::vector<GridSlots::Slot> GridSlots::ExtractFrom(int index) {
    std::vector<Slot> taken(slots.begin() + index, slots.end());
    slots.resize(static_cast<std::size_t>(index));
    lines.resize(static_cast<std::size_t>(index / lineLength));
    return taken;
}

GridSlots::Extent GridSlots::ExtentOf(const Slot& slot) const {
    const auto [position, size] = slot;
    if (direction == GridViewDirection_Vertical) return {-position.y, -position.y + size.y};
    return {position.x - size.x / 2, position.x + size.x / 2};
}

GridSlots::Range GridSlots::FindInRange(float from, float to) const {
    const auto first =
        std::ranges::partition_point(lines, [&](const Extent& line) { return line.end <= from; });
    const auto last = std::partition_point(first, lines.end(),
                                           [&](const Extent& line) { return line.start < to; });
    return {static_cast<int>(first - lines.begin()) * lineLength,
            static_cast<int>(last - lines.begin()) * lineLength};
}

int GridSlots::FindNearest(float offset) const {
    const auto distance = [&](const Slot& slot) {
        const auto [start, end] = ExtentOf(slot);
        return std::abs(offset - (start + end) / 2);
    };
    const auto nearest = std::ranges::min_element(slots, {}, distance);
    return nearest == slots.end() ? -1 : static_cast<int>(nearest - slots.begin());
}

int GridSlots::At(Vector2 point, Range among) const {
    for (int i = among.start; i < among.end; ++i) {
        const auto [position, size] = slots[i];
        const bool isInside = std::abs(point.x - position.x) <= size.x / 2 &&
                              point.y >= -position.y && point.y <= -position.y + size.y;
        if (isInside) return i;
    }
    return -1;
}

}  // namespace ruvo
