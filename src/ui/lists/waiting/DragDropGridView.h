#pragma once

#include "ui/lists/GridView.h"
#include "ui/lists/waiting/DropAreas.h"

namespace ruvo {

class DragDropGridView;

class IDragDropGridViewDelegate {
public:
    virtual ~IDragDropGridViewDelegate() = default;
    virtual void OnPointEnterArea(DragDropGridView&, OnDropArea&) {}
    virtual void OnPointExitArea(DragDropGridView&, OnDropArea&) {}
    virtual void OnDragOutItem(DragDropGridView& grid, GridViewItem& cell) = 0;
    virtual void OnDragingItem(DragDropGridView& grid, const host::PointerPtr& pointer) = 0;
    /// Once for each cell that was pulled out; without an area when it was dropped elsewhere.
    virtual void OnDropedItem(DragDropGridView& grid, GridViewItem& cell, OnDropArea* area) = 0;
};

/// A grid whose cells can be pulled out upwards and dropped elsewhere.
class DragDropGridView : public GridView {
public:
    void OnDisabled() override;
    void OnEndDrag(const host::PointerPtr& pointer) override;

    void SetDropDelegate(IDragDropGridViewDelegate* value) { dropDelegate = value; }
    bool IsDragOutItem() const { return isDragOutItem; }
    /// Puts the cell back into the list, which scrolls again.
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
    /// The cell under the point where the finger came down, or none.
    GridViewItem* GetStartDragItem() const;
    void Drop(OnDropArea* area);

    std::vector<host::Ref<OnDropArea>> dropAreas;
    host::Ref<IDragDropGridViewDelegate> dropDelegate;
    /// None once it has been dropped.
    host::Ref<GridViewItem> dragOutItem;
    bool isDragOutItem = false;
    /// A drag shows its direction once.
    bool dragOutCheck = false;

public:
    static constexpr auto fields =
        Fields(Field("OnDropArea", &DragDropGridView::dropAreas), GridView::fields);
};

}  // namespace ruvo
