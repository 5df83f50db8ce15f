#pragma once

#include <vector>

#include "base/JsonForm.h"
#include "base/Vectors.h"

namespace ruvo {

enum GridViewDirection { GridViewDirection_Vertical, GridViewDirection_Horizontal };
template <>
inline constexpr std::array enumNames<GridViewDirection> = {"vertical", "horizontal"};

/// The places of a grid, line by line: rows of a vertical grid, columns of a horizontal one.
///
/// Offsets are distances from the content's start in the direction in which it scrolls. Finding
/// what is shown takes no longer in a long list than in a short one.
class GridSlots {
public:
    struct Slot {
        /// Of the top centre, from the content's top left corner; y grows upwards.
        Vector2 position;
        Vector2 size;
    };
    struct Range {
        int start = 0, end = 0;
    };

    GridSlots() = default;
    GridSlots(GridViewDirection direction, int lineLength, const std::vector<Slot>& slots = {});

    /// Comes after all others.
    void Add(const Slot& slot);
    /// Takes all slots from one on, which begins a line.
    std::vector<Slot> TakeFrom(int index);

    int Count() const { return static_cast<int>(slots.size()); }
    const Slot& operator[](int index) const { return slots.at(static_cast<std::size_t>(index)); }

    /// All lines of which something lies between two offsets.
    Range Between(float from, float to) const;
    /// The slot whose middle is nearest to an offset, the first of equal ones; -1 without slots.
    int Nearest(float offset) const;
    /// The first slot of a range that contains a point of the content, with y growing downwards;
    /// -1 when there is none.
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
