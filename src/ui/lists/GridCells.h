#pragma once

#include <deque>
#include <map>

#include "ui/lists/GridSlots.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// The cells of a list: those that are shown, by what they show, and those that wait to be used
/// again.
class GridCells {
public:
    using Shown = std::map<int, host::Ref<GridViewItem>>;
    const Shown& GetShown() const { return shown; }
    /// The cell that shows an item, or none.
    GridViewItem* Find(int idx) const;

    void Show(GridViewItem& cell, int idx, host::Node& content);
    void Free(int idx);
    void FreeAll() { KeepOnly({}); }
    void KeepOnly(GridSlots::Range range);

    /// The cell that has waited longest, or none.
    GridViewItem* Take();
    void DestroyAll();

private:
    Shown shown;
    std::deque<host::Ref<GridViewItem>> free;
};

}  // namespace ruvo
