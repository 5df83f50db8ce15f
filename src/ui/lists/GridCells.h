#pragma once

#include <deque>
#include <functional>
#include <map>
#include <set>

#include "host/objects/Templates.h"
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
    /// Only for an item that is shown.
    void Free(int idx);
    void FreeAll() {
        KeepOnly({});
        broken.clear();
    }
    void KeepOnly(GridSlots::Range range);

    /// The cell that has waited longest, or none.
    GridViewItem* Take();
    /// A free cell, or a new one from a template.
    template <std::derived_from<GridViewItem> Cell>
    Cell& Take(std::string_view templatePath, host::Node& content) {
        GridViewItem* const waiting = Take();
        Cell& cell = waiting ? dynamic_cast<Cell&>(*waiting)
                             : host::CreateFromTemplate<Cell>(templatePath, &content);
        taken = &cell;
        return cell;
    }
    /// Calls what makes and shows the cell of an item. If it fails, its place stays empty until all
    /// are made anew.
    void Make(int idx, const std::function<void()>& make);
    void DestroyAll();

private:
    Shown shown;
    std::deque<host::Ref<GridViewItem>> free;
    /// The one that went out last.
    host::Ref<GridViewItem> taken;
    std::set<int> broken;
};

}  // namespace ruvo
