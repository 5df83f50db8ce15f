#pragma once

#include <deque>
#include <functional>
#include <map>
#include <set>

#include "host/objects/Templates.h"
#include "ui/lists/GridLayout.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// Manages and recycles the cells of a virtualised list.
class GridCells {
public:
    using VisibleCells = std::map<int, host::Ref<GridViewItem>>;
    const VisibleCells& GetVisibleCells() const { return visibleCells; }
    /// Returns the cell for the item at `index`, or null if the item isn't visible.
    GridViewItem* Find(int index) const;

    void Show(GridViewItem& cell, int index, host::Node& content);
    /// Hides the cell for the item at `index` and returns it to the pool. The item must be visible.
    void Recycle(int index);
    void RecycleAll() {
        RecycleOutside({});
        failedIndices.clear();
    }
    void RecycleOutside(GridLayout::Range range);

    /// Returns the oldest pooled cell, or null if the pool is empty.
    GridViewItem* Acquire();
    /// Returns a pooled cell, or creates one from a template if the pool is empty.
    template <std::derived_from<GridViewItem> Cell>
    Cell& Acquire(std::string_view templatePath, host::Node& content) {
        GridViewItem* const freeCell = Acquire();
        Cell& cell = freeCell ? dynamic_cast<Cell&>(*freeCell)
                              : host::CreateFromTemplate<Cell>(templatePath, &content);
        lastAcquiredCell = &cell;
        return cell;
    }
    /// Calls `factory`, which must create and show the cell for the item at `index`. If `factory`
    /// throws, logs the exception and skips the item until `RecycleAll` is called.
    void CreateCell(int index, const std::function<void()>& factory);
    void DestroyAll();

private:
    VisibleCells visibleCells;
    std::deque<host::Ref<GridViewItem>> freeCells;
    /// The last cell returned by `Acquire`. `CreateCell` destroys it if `factory` throws.
    host::Ref<GridViewItem> lastAcquiredCell;
    std::set<int> failedIndices;
};

}  // namespace ruvo
