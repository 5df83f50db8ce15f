#pragma once

#include <deque>
#include <functional>
#include <map>
#include <set>

#include "host/objects/Templates.h"
#include "ui/lists/GridSlots.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// The cells of a list: the visible cells, keyed by item index, and a pool of free cells.
class GridCells {
public:
    using Shown = std::map<int, host::Ref<GridViewItem>>;
    const Shown& GetShown() const { return shown; }
    /// Returns an item's cell, or null if it isn't visible.
    GridViewItem* Find(int idx) const;

    void Show(GridViewItem& cell, int idx, host::Node& content);
    /// Returns an item's cell to the pool. The item must be visible.
    void Free(int idx);
    void FreeAll() {
        KeepOnly({});
        failedIndices.clear();
    }
    void KeepOnly(GridSlots::Range range);

    /// Takes the least recently used cell from the pool. Returns null if the pool is empty.
    GridViewItem* Take();
    /// Returns a free cell, or creates one from a template.
    template <std::derived_from<GridViewItem> Cell>
    Cell& Take(std::string_view templatePath, host::Node& content) {
        GridViewItem* const freeCell = Take();
        Cell& cell = freeCell ? dynamic_cast<Cell&>(*freeCell)
                              : host::CreateFromTemplate<Cell>(templatePath, &content);
        lastTakenCell = &cell;
        return cell;
    }
    /// Calls `make`, which must create and show an item's cell. If `make` throws, the slot stays
    /// empty until `FreeAll` is called.
    void CreateCell(int idx, const std::function<void()>& make);
    void DestroyAll();

private:
    Shown shown;
    std::deque<host::Ref<GridViewItem>> freeCells;
    /// The most recently taken cell. `CreateCell` destroys it if `make` throws.
    host::Ref<GridViewItem> lastTakenCell;
    std::set<int> failedIndices;
};

}  // namespace ruvo
