#pragma once

#include "ui/lists/GridView.h"
#include "ui/lists/waiting/DropAreas.h"

namespace ruvo {

class DragDropGridView;

/// Handles drag-and-drop events from a `DragDropGridView`.
class IDragDropGridViewDelegate {
public:
    virtual ~IDragDropGridViewDelegate() = default;
    virtual void OnPointEnterArea(DragDropGridView&, OnDropArea&) {}
    virtual void OnPointExitArea(DragDropGridView&, OnDropArea&) {}
    virtual void OnDragOutItem(DragDropGridView& grid, GridViewItem& cell) = 0;
    virtual void OnDragingItem(DragDropGridView& grid, const host::PointerPtr& pointer) = 0;
    /// Called when a dragged cell is dropped. `area` is null if the cell was dropped outside any
    /// drop area.
    virtual void OnDropedItem(DragDropGridView& grid, GridViewItem& cell, OnDropArea* area) = 0;
};

/// A grid whose cells can be dragged upwards out of the grid and dropped onto drop areas.
class DragDropGridView : public GridView {
public:
    void OnDisabled() override;
    void OnEndDrag(const host::PointerPtr& pointer) override;

    void SetDropDelegate(IDragDropGridViewDelegate* value) { dropDelegate = value; }
    bool IsDragOutItem() const { return isDragOutItem; }
    /// Cancels the drag and re-enables scrolling.
    void CancelDrag();
    void setDropAreaOn(bool isOn);

protected:
    void AfterCreated() override;
    void touching() override;
    void OnDraging(const host::PointerPtr& pointer) override;
    void OnBeginDraging(const host::PointerPtr& pointer) override;

private:
    void OnDropAreaEvent(const host::PointerPtr& pointer, OnDropArea& area,
                         OnDropArea::OnDropType type);
    /// Returns the active cell where the touch began, or null if there is none.
    GridViewItem* GetStartDragItem() const;
    void Drop(OnDropArea* area);

    std::vector<host::Ref<OnDropArea>> dropAreas;
    host::Ref<IDragDropGridViewDelegate> dropDelegate;
    /// The cell being dragged out of the grid, or null if there is none.
    host::Ref<GridViewItem> dragOutItem;
    bool isDragOutItem = false;
    /// Whether the current drag has already been classified as a scroll or a cell drag.
    bool dragOutCheck = false;

public:
    static constexpr auto fields =
        Fields(Field("OnDropArea", &DragDropGridView::dropAreas), GridView::fields);
};

}  // namespace ruvo
