#pragma once

#include <vector>

#include "base/JsonSerializer.h"
#include "base/Vectors.h"

namespace ruvo {

enum GridViewDirection { GridViewDirection_Vertical, GridViewDirection_Horizontal };
template <>
inline constexpr std::array enumNames<GridViewDirection> = {"vertical", "horizontal"};

/// The layout of a grid. A line is a row of a vertical grid, or a column of a horizontal one.
///
/// Offsets are measured from the start of the content, in the scroll direction. Visible slots are
/// found by binary search.
class GridSlots {
public:
    struct Slot {
        /// The slot's top centre, relative to the content's top left corner. y points up.
        Vector2 position;
        Vector2 size;
    };
    struct Range {
        int start = 0, end = 0;
    };

    GridSlots() = default;
    GridSlots(GridViewDirection direction, int lineLength, const std::vector<Slot>& slots = {});

    void Add(const Slot& slot);
    /// Removes and returns all slots from `index` on, which must be the first slot of a line.
    std::vector<Slot> ExtractFrom(int index);

    int Count() const { return static_cast<int>(slots.size()); }
    const Slot& operator[](int index) const { return slots.at(static_cast<std::size_t>(index)); }

    /// Returns the slots of all lines that overlap the range between two offsets.
    Range FindInRange(float from, float to) const;
    /// Returns the first slot whose centre is nearest to an offset, or -1 if there are no slots.
    int FindNearest(float offset) const;
    /// Returns the first slot in `among` that contains a point, or -1. `point` is relative to the
    /// content's top left corner, with y pointing down.
    int At(Vector2 point, Range among) const;

private:
    struct Extent {
        float start, end;
    };
    Extent ExtentOf(const Slot& slot) const;

    GridViewDirection direction = GridViewDirection_Vertical;
    int lineLength = 1;
    std::vector<Slot> slots;
    std::vector<Extent> lines;
};

}  // namespace ruvo
