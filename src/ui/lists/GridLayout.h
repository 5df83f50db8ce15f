#pragma once

#include <vector>

#include "base/JsonSerializer.h"
#include "base/Vectors.h"

namespace ruvo {

enum GridViewDirection { GridViewDirection_Vertical, GridViewDirection_Horizontal };
template <>
inline constexpr std::array enumNames<GridViewDirection> = {"vertical", "horizontal"};

/// Stores the positions and sizes of a grid's slots.
///
/// A line is a row of a vertical grid or a column of a horizontal grid. Offsets are distances from
/// the start of the content along the scroll axis.
class GridLayout {
public:
    struct Slot {
        /// The slot's top centre, relative to the top-left corner of the content. The y-axis points
        /// up.
        Vector2 position;
        Vector2 size;
    };
    struct Range {
        int start = 0, end = 0;
    };

    GridLayout() = default;
    GridLayout(GridViewDirection direction, int slotsPerLine, const std::vector<Slot>& slots = {});

    void Add(const Slot& slot);
    /// Removes and returns all slots from `index` onwards. `index` must be at the start of a line.
    std::vector<Slot> ExtractSlotsFrom(int index);

    int Count() const { return static_cast<int>(slots.size()); }
    const Slot& operator[](int index) const { return slots.at(static_cast<std::size_t>(index)); }

    /// Returns the index range of all slots in the lines that overlap the interval [`from`, `to`].
    Range FindOverlappingSlots(float from, float to) const;
    /// Returns the index of the slot whose centre is nearest to `offset` along the scroll axis, or
    /// -1 if the grid is empty.
    int FindNearestSlot(float offset) const;
    /// Returns the index of the first slot in `range` that contains `point`, or -1 if there is
    /// none. `point` is relative to the top-left corner of the content, with the y-axis pointing
    /// down.
    int HitTest(Vector2 point, Range range) const;

private:
    struct Extent {
        float start, end;
    };
    Extent GetExtent(const Slot& slot) const;

    GridViewDirection direction = GridViewDirection_Vertical;
    int slotsPerLine = 1;
    std::vector<Slot> slots;
    std::vector<Extent> lineExtents;
};

}  // namespace ruvo
