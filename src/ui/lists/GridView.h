#pragma once

#include <algorithm>
#include <string_view>

#include "host/objects/Templates.h"
#include "host/time/Tween.h"
#include "host/ui/ScrollArea.h"
#include "ui/lists/GridCells.h"

namespace ruvo {

class GridView;

/// Provides the number of items in a grid.
class IGridViewDataSourceDelegate {
public:
    virtual ~IGridViewDataSourceDelegate() = default;
    virtual int numberOfItems(GridView& grid) = 0;
};

/// Creates a grid's cells and handles clicks and long presses on them.
class IGridViewDelegate {
public:
    virtual ~IGridViewDelegate() = default;
    virtual void gridViewItemDidLongPress(GridView&, GridViewItem&, int) {}
    virtual void gridViewItemDidClick(GridView&, GridViewItem&, int, Vector2) {}
    /// Called for each visible cell one frame after a cell is clicked.
    virtual void gridViewDidUpdateCell(GridView&, GridViewItem&, int, Vector2) {}
    /// Returns the cell size for an item. Defaults to the cell size in the template. Also called
    /// for empty slots and empty grids, so `index` may be out of range.
    virtual Vector2 gridViewDidCreateItemSize(GridView& grid, int index);
    /// Returns the cell for an item, usually obtained from `GridView::AcquireCell`. Also called for
    /// empty slots, so `index` may be out of range. The grid hides the cells of empty slots.
    virtual GridViewItem& gridViewDidCreateItem(GridView& grid, int index) = 0;
};

class IScrollViewDelegate {
public:
    virtual ~IScrollViewDelegate() = default;
    /// Called when the grid has finished scrolling to a cell.
    virtual void gridViewScrollEnd(GridView&) {}
    /// Called every frame with the current scroll offset. Only supported by `RefreshableGridview`.
    virtual void gridViewOnScroll(GridView&, Vector2) {}
};

class IGridViewDragViewDelegate {
public:
    virtual ~IGridViewDragViewDelegate() = default;
    virtual void gridViewOnBeginDrag(GridView& grid) = 0;
    virtual void gridViewOnEndDrag(GridView& grid) = 0;
};

/// A virtualised list or grid that creates cells only for visible items.
///
/// The layout is configured in the grid's template, which is based on `Pieces/grid`.
class GridView : public host::Component,
                 public host::PointerDownHandler,
                 public host::PointerUpHandler,
                 public host::DragHandler,
                 public host::BeginDragHandler,
                 public host::EndDragHandler,
                 public host::ResizeHandler {
public:
    using Requires = std::tuple<host::ScrollArea>;
    /// The minimum duration of a long press, in seconds.
    static constexpr float LONG_PRESS_TIME = 0.5f;

    void OnPointerDown(const host::PointerPtr& pointer) override;
    void OnPointerUp(const host::PointerPtr& pointer) override;
    void OnDrag(const host::PointerPtr& pointer) override { OnDraging(pointer); }
    void OnBeginDrag(const host::PointerPtr& pointer) override;
    void OnEndDrag(const host::PointerPtr& pointer) override;
    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void OnSizeChanged() override;

    void setDataSourceDelegate(IGridViewDataSourceDelegate* value) { dataSource = value; }
    void setGridViewDelegate(IGridViewDelegate* value) { delegate = value; }
    void setScrollViewDelegate(IScrollViewDelegate* value) { scrollDelegate = value; }
    void SetGridViewDragdelegate(IGridViewDragViewDelegate* value) { dragDelegate = value; }

    /// Sets `owner` as both the data source and the delegate.
    template <class Owner>
    void SetDelegates(Owner& owner) {
        setDataSourceDelegate(&owner);
        setGridViewDelegate(&owner);
    }

    GridViewDirection Direction() const { return direction; }
    /// Sets the scroll direction and applies the auto-scroll setting. Must be called after
    /// `SetAutoScrollEnabled`.
    void SetDirection(GridViewDirection value);
    int RowCount() const { return rowCount; }
    void SetRowCount(int value) { rowCount = value; }
    int Column() const { return columnCount; }
    void SetColumnCount(int value) { columnCount = value; }
    /// Whether a horizontal grid snaps to a cell after a swipe.
    bool EnableAutoScroll() const { return enableAutoScrolling; }
    void SetAutoScrollEnabled(bool value) { enableAutoScrolling = value; }
    /// Returns the cell size from the template. If the template's width is 0, divides the view's
    /// width evenly among the columns.
    Vector2 CellSize() const;

    /// Reloads all items. Scrolls to the start if `isResetPos` is true.
    void reloadData(bool isResetPos);
    /// Recalculates the layout without repositioning the visible cells. Scrolls to the start if
    /// `isResetPos` is true.
    void refreshLayout(bool isResetPos);
    /// Inserts an item into a single-column vertical grid. If the item is above the view, the
    /// visible cells stay in place. Only the new item's size is queried.
    void insertItem(int index);
    void removeAllItem() { cells.RecycleAll(); }

    /// Returns a pooled cell, or null if the pool is empty.
    GridViewItem* dequeGridItem() { return cells.Acquire(); }
    /// Returns a pooled cell, or creates one from a template if the pool is empty.
    template <std::derived_from<GridViewItem> Cell>
    Cell& AcquireCell(std::string_view templatePath) {
        return cells.Acquire<Cell>(templatePath, containner->GetNode());
    }
    /// Returns the cell for the item at `index`, or null if the item isn't visible.
    GridViewItem* GetCell(int index) const { return cells.Find(index); }

    Vector2 getViewSize() const { return containner->Parent()->Size(); }
    void setViewSize(Vector2 value) { containner->Parent()->SetSize(value); }
    Vector2 ContentOffset() const { return containner->AnchoredPosition(); }
    Vector2 MaxinumContentSize() const { return containner->Size(); }

    // The following functions scroll without animation.
    void ScrollToIndex(int index);
    void ScrollToTop();
    void ScrollToBottom();
    /// Scrolls smoothly to a line. `index` is a line index, not an item index.
    void MoveToIndex(int index);
    /// Returns the index of the item to snap to after a swipe, or -1 if the grid is empty. A
    /// backward swipe snaps to the first visible item, a forward swipe to the item after it.
    int findNearestIndex();
    /// Returns the index of the item to snap to when scrolling page by page. A backward drag snaps
    /// to the first visible item, a forward drag to the last one.
    int findNearestIndexByDragDirection();
    /// Limits snapping to the first `value` items, or removes the limit if `value` is 0.
    void setMaxScrollIndex(int value) { maxScrollIndex = value; }
    int GetMaxScrollIndex() const { return maxScrollIndex; }
    int currentScrollIndex() const { return moveToIndex; }
    /// Returns true if the grid is idle, i.e. neither being dragged nor snapping to a cell, despite
    /// the name.
    bool isSrolling() const { return !isAutoScrolling && !isDraging; }

    /// Sets the period of the fade timer that is passed to `GridViewItem::UpdateTime`, in seconds.
    void SetFadeDuration(float seconds) { fadeAlpha = fadeDuration = seconds; }
    float GetFadeTimeLeft() const { return fadeAlpha; }

    /// The scrollable content, a child of the viewport.
    host::Ref<host::RectTransform> containner;
    /// Optional placeholder shown if the list is empty.
    host::Ref<host::Node> emptyListPlaceholder;
    /// Optional placeholder shown below the items of a vertical list if there is enough room.
    host::Ref<host::Node> shortListPlaceholder;
    /// Twice the gap between adjacent cells.
    Vector2 paddingSize{0};
    /// An offset added to every cell's position and to the content size.
    Vector2 cellStartOffset{0};
    /// Extra space at the end of the content.
    Vector2 cellEndOffset{0};

protected:
    /// Returns the number of cells per line: the column count of a vertical grid, or the row count
    /// of a horizontal grid.
    int CellsPerLine() const { return std::max(1, IsHorizontal() ? rowCount : columnCount); }
    /// Returns the maximum scroll offset of a vertical grid.
    float MaxScrollOffset() const {
        return std::max(0.0f, MaxinumContentSize().y - getViewSize().y);
    }

    virtual void AfterCreated() {}
    /// Detects clicks and long presses. Called every frame.
    virtual void touching();
    virtual void OnDraging(const host::PointerPtr& pointer);
    virtual void OnBeginDraging(const host::PointerPtr& pointer);

    /// Ends a drag that began on a button. The grid doesn't receive `OnPointerUp` for such drags.
    void FinishDrag(const host::PointerPtr& pointer);
    host::ScrollArea& GetScrollArea() const { return *GetNode().Get<host::ScrollArea>(); }
    /// Converts a screen position to coordinates relative to the view's top-left corner. The y-axis
    /// points down.
    Vector2 ScreenToView(const host::Pointer& pointer, Vector2 position) const;
    /// Returns the index of the visible slot at `point`, or -1 if there is none. `point` is in view
    /// coordinates.
    int handeTouch(Vector2 point) const;
    /// Returns true if the pointer is over an object outside the list, such as a new popup.
    bool IsPointerOutside(const host::Pointer& pointer) const;
    /// Returns the active cell for the item at `index`, or null if there is none.
    GridViewItem* GetActiveCell(int index) const;

    host::Ref<IScrollViewDelegate> scrollDelegate;
    host::Ref<IGridViewDragViewDelegate> dragDelegate;
    host::PointerPtr touchEndData;
    /// The screen position where the touch began, in pixels.
    Vector2 startPostion{0};

private:
    bool IsHorizontal() const { return direction == GridViewDirection_Horizontal; }
    int GetItemCount();
    /// Returns the scroll offset along the scroll axis.
    float ScrollOffset() const;
    /// Returns the viewport's length along the scroll axis.
    float ViewLength() const;
    GridLayout::Range VisibleSlots() const;

    void LayOutVertically(int lineCount);
    /// Appends a slot to a vertical grid's layout.
    void AddSlot(Vector2 size);
    void UpdateContentSize();
    void LayOutHorizontally(int lineCount);
    /// Shows or hides the placeholders for empty and short lists.
    void UpdatePlaceholders();

    void gridViewOnScroll();
    void updateItemAtIndex(GridViewItem& cell, int index);
    void PositionCell(GridViewItem& cell, int index) const;

    void HandleClick(const host::Pointer& pointer);
    void HandleLongPress(const host::Pointer& pointer);
    /// Snaps to the next cell in the direction of a swipe, or back to the current cell after a
    /// shorter drag.
    void SnapToCell(const host::PointerPtr& pointer, bool hasMoved);
    void onScrollEnd();
    int GetMaxSnapIndex();
    float GetMinDragDistance() const;

    host::Ref<IGridViewDataSourceDelegate> dataSource;
    host::Ref<IGridViewDelegate> delegate;
    GridViewDirection direction = GridViewDirection_Vertical;
    int rowCount = 1;
    int columnCount = 1;
    Vector2 cellSize{0};
    GridLayout layout;
    /// The view size for which `layout` was calculated.
    Vector2 layoutViewSize{0};
    GridCells cells;

    /// The pointer of the current touch, or null once the touch has been handled.
    host::PointerPtr touchBeginData;
    double touchStartTime = 0;
    bool isTouchUp = false;
    bool isDraging = false;
    /// Whether the visible cells must be updated because a cell has been clicked.
    bool isDirty = false;
    bool isAutoScrolling = false;
    bool enableAutoScrolling = false;
    int moveToIndex = 0;
    int maxScrollIndex = 0;
    host::TweenHandle scrollTween;
    float fadeAlpha = 2;
    float fadeDuration = 2;

public:
    static constexpr auto fields =
        Fields(Field("containner", &GridView::containner),
               Field("whenEmpty", &GridView::emptyListPlaceholder),
               Field("whenShort", &GridView::shortListPlaceholder),
               Field("direction", &GridView::direction), Field("rows", &GridView::rowCount),
               Field("columns", &GridView::columnCount), Field("cellSize", &GridView::cellSize),
               Field("autoScroll", &GridView::enableAutoScrolling),
               Field("paddingSize", &GridView::paddingSize),
               Field("cellStartOffset", &GridView::cellStartOffset),
               Field("cellEndOffset", &GridView::cellEndOffset));
};

}  // namespace ruvo
