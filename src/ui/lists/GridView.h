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

/// Creates a grid's cells and handles touches on them.
class IGridViewDelegate {
public:
    virtual ~IGridViewDelegate() = default;
    virtual void gridViewItemDidLongPress(GridView&, GridViewItem&, int) {}
    virtual void gridViewItemDidClick(GridView&, GridViewItem&, int, Vector2) {}
    /// Called for each visible cell in the frame after a click.
    virtual void gridViewDidUpdateCell(GridView&, GridViewItem&, int, Vector2) {}
    /// Returns the size of an item's cell. Defaults to the size from the template. Also called for
    /// the empty slots of the last line, and for the first slot of an empty grid.
    virtual Vector2 gridViewDidCreateItemSize(GridView& grid, int idx);
    /// Returns a cell for the item, usually from `GridView::TakeCell`. Also called for the empty
    /// slots of the last line, whose cells the grid hides.
    virtual GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) = 0;
};

class IScrollViewDelegate {
public:
    virtual ~IScrollViewDelegate() = default;
    /// Called when the grid has finished scrolling to a cell.
    virtual void gridViewScrollEnd(GridView&) {}
    /// Called in every frame with the scroll offset, but only by `RefreshableGridview`.
    virtual void gridViewOnScroll(GridView&, Vector2) {}
};

class IGridViewDragViewDelegate {
public:
    virtual ~IGridViewDragViewDelegate() = default;
    virtual void gridViewOnBeginDrag(GridView& grid) = 0;
    virtual void gridViewOnEndDrag(GridView& grid) = 0;
};

/// A virtualised list or grid, which only creates cells for visible items.
///
/// A vertical grid has a fixed number of columns, a horizontal one a fixed number of rows. The
/// layout is configured in the grid's template, which is based on `Pieces/grid`. The number of
/// items is queried at each reload.
class GridView : public host::Component,
                 public host::PointerDownHandler,
                 public host::PointerUpHandler,
                 public host::DragHandler,
                 public host::BeginDragHandler,
                 public host::EndDragHandler,
                 public host::SizeHandler {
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
    /// Sets the scroll direction. `SetEnableAutoScroll` must be called first.
    void SetDirection(GridViewDirection value);
    int Row() const { return row; }
    void SetRow(int value) { row = value; }
    int Column() const { return column; }
    void SetColumn(int value) { column = value; }
    /// Whether a horizontal grid snaps to a cell after a swipe.
    bool EnableAutoScroll() const { return enableAutoScrolling; }
    void SetEnableAutoScroll(bool value) { enableAutoScrolling = value; }
    /// Returns the cell size from the template. If its width is 0, the view's width is divided
    /// evenly among the columns.
    Vector2 CellSize() const;

    /// Reloads all items. Scrolls to the start if `isResetPos` is set.
    void reloadData(bool isResetPos);
    /// Recalculates the layout without moving the visible cells.
    void refreshLayout(bool isResetPos);
    /// Inserts an item into a vertical grid with one column. The visible cells stay in place, and
    /// only the new item's size is queried.
    void insertItem(int idx);
    void removeAllItem() { cells.FreeAll(); }

    /// Returns a free cell for reuse, or null.
    GridViewItem* dequeGridItem() { return cells.Take(); }
    /// Returns a free cell, or creates one from a template.
    template <std::derived_from<GridViewItem> Cell>
    Cell& TakeCell(std::string_view templatePath) {
        return cells.Take<Cell>(templatePath, containner->GetNode());
    }
    /// Returns an item's cell, or null if it isn't visible.
    GridViewItem* GetCell(int idx) const { return cells.Find(idx); }

    Vector2 getViewSize() const { return containner->Parent()->Size(); }
    void setViewSize(Vector2 value) { containner->Parent()->SetSize(value); }
    Vector2 ContentOffset() const { return containner->AnchoredPosition(); }
    Vector2 MaxinumContentSize() const { return containner->Size(); }

    // These scroll without an animation.
    void ScrollToIndex(int idx);
    void ScrollToTop();
    void ScrollToBottom();
    /// Scrolls to a line with an animation. `index` counts lines, not items.
    void MoveToIndex(int index);
    /// Returns the item to which a swipe snaps: the first visible one, or the next one after a
    /// forward swipe. Returns -1 if the grid is empty.
    int findNearestIndex();
    /// Like `findNearestIndex`, but for pages. Returns the first visible item after a backward
    /// drag, otherwise the last one.
    int findNearestIndexByDragDirection();
    /// Limits swipes to the first `value` items; 0 means no limit.
    void setMaxScrollIndex(int value) { maxScrollIndex = value; }
    int maxSrollIndex() const { return maxScrollIndex; }
    int currentScrollIndex() const { return moveToIndex; }
    /// Despite its name, true while the grid is neither being dragged nor snapping after a swipe.
    bool isSrolling() const { return !isAutoScrolling && !isDraging; }

    /// Sets the length of the repeating countdown that cells receive in `UpdateTime`, in seconds.
    void setAnimationDuration(float seconds) { fadeAlpha = maxFadeDuration = seconds; }
    float getAnimationDuration() const { return fadeAlpha; }

    /// The scrolled content. Its parent is the viewport.
    host::Ref<host::RectTransform> containner;
    /// An optional placeholder for an empty list.
    host::Ref<host::Node> whenEmpty;
    /// An optional placeholder below a short vertical list, shown if there is enough room for it.
    host::Ref<host::Node> whenShort;
    /// Twice the gap between adjacent cells.
    Vector2 paddingSize{0};
    /// The offset of all cells, which is also added to the content size.
    Vector2 cellStartOffset{0};
    /// Extra space at the end of the content.
    Vector2 cellEndOffset{0};

protected:
    /// Returns the number of cells in a line: the columns of a vertical grid, or the rows of a
    /// horizontal one.
    int LineLength() const { return std::max(1, IsHorizontal() ? row : column); }
    /// Returns the maximum scroll offset of a vertical grid.
    float MaxScrollOffset() const {
        return std::max(0.0f, MaxinumContentSize().y - getViewSize().y);
    }

    virtual void AfterCreated() {}
    /// Detects clicks and long presses. Called in every frame.
    virtual void touching();
    virtual void OnDraging(const host::PointerPtr& pointer);
    virtual void OnBeginDraging(const host::PointerPtr& pointer);

    /// Ends a drag that began on a button. For such drags, the grid receives no `OnPointerUp`.
    void FinishDrag(const host::PointerPtr& pointer);
    host::ScrollArea& ScrollRect() const { return *GetNode().Get<host::ScrollArea>(); }
    /// Converts a screen position to a point relative to the view's top left corner. y points down.
    Vector2 ToGridPoint(const host::Pointer& pointer, Vector2 position) const;
    /// Returns the visible slot at a `ToGridPoint`, or -1.
    int handeTouch(Vector2 point) const;
    /// True if another object, such as a new popup, covers the list at the pointer's position.
    bool IsCovered(const host::Pointer& pointer) const;
    /// Returns the cell in a slot, or null if it isn't active.
    GridViewItem* TouchableCell(int idx) const;

    host::Ref<IScrollViewDelegate> scrollDelegate;
    host::Ref<IGridViewDragViewDelegate> dragDelegate;
    host::PointerPtr touchEndData;
    /// The screen position where the touch began, in pixels.
    Vector2 startPostion{0};

private:
    bool IsHorizontal() const { return direction == GridViewDirection_Horizontal; }
    int ItemCount();
    /// The scroll offset and the viewport's length, both in the scroll direction.
    float ScrollOffset() const;
    float ViewLength() const;
    GridSlots::Range VisibleSlots() const;

    void LayOutVertically(int lines);
    /// Appends a slot to the layout of a vertical grid.
    void AddSlot(Vector2 size);
    void FitContent();
    void LayOutHorizontally(int lines);
    /// Shows a placeholder if the list is empty or short, and hides it otherwise.
    void UpdatePlaceholders();

    void gridViewOnScroll();
    void updateItemAtIndex(GridViewItem& cell, int idx);
    void PlaceCell(GridViewItem& cell, int idx) const;

    void ReportClick(const host::Pointer& pointer);
    void ReportLongPress(const host::Pointer& pointer);
    /// Snaps to the nearest cell after a swipe, or back to the previous one after a short movement.
    void Snap(const host::PointerPtr& pointer, bool hasMoved);
    void onScrollEnd();
    int LastSnapIndex();
    float DragDistance() const;

    host::Ref<IGridViewDataSourceDelegate> dataSource;
    host::Ref<IGridViewDelegate> delegate;
    GridViewDirection direction = GridViewDirection_Vertical;
    int row = 1;
    int column = 1;
    Vector2 cellSize{0};
    GridSlots slots;
    /// The view size for which `slots` was calculated.
    Vector2 layoutViewSize{0};
    GridCells cells;

    /// The current touch, or null once it has been handled.
    host::PointerPtr touchBeginData;
    double touchStart = 0;
    bool isTouchUp = false;
    bool isDraging = false;
    /// True after a click, until the visible cells have been updated.
    bool isDirty = false;
    bool isAutoScrolling = false;
    bool enableAutoScrolling = false;
    int moveToIndex = 0;
    int maxScrollIndex = 0;
    host::TweenHandle scrollTween;
    float fadeAlpha = 2;
    float maxFadeDuration = 2;

public:
    static constexpr auto fields = Fields(
        Field("containner", &GridView::containner), Field("whenEmpty", &GridView::whenEmpty),
        Field("whenShort", &GridView::whenShort), Field("direction", &GridView::direction),
        Field("rows", &GridView::row), Field("columns", &GridView::column),
        Field("cellSize", &GridView::cellSize), Field("autoScroll", &GridView::enableAutoScrolling),
        Field("paddingSize", &GridView::paddingSize),
        Field("cellStartOffset", &GridView::cellStartOffset),
        Field("cellEndOffset", &GridView::cellEndOffset));
};

}  // namespace ruvo
