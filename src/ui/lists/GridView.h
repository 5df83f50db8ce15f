#pragma once

#include <algorithm>
#include <string_view>

#include "host/objects/Templates.h"
#include "host/time/Tween.h"
#include "host/ui/ScrollArea.h"
#include "ui/lists/GridCells.h"

namespace ruvo {

class GridView;

/// Knows how much there is to show.
class IGridViewDataSourceDelegate {
public:
    virtual ~IGridViewDataSourceDelegate() = default;
    virtual int numberOfItems(GridView& grid) = 0;
};

/// Makes the cells and hears what players do with them.
class IGridViewDelegate {
public:
    virtual ~IGridViewDelegate() = default;
    virtual void gridViewItemDidLongPress(GridView&, GridViewItem&, int) {}
    virtual void gridViewItemDidClick(GridView&, GridViewItem&, int, Vector2) {}
    /// In the frame after a click, for every cell that is shown.
    virtual void gridViewDidUpdateCell(GridView&, GridViewItem&, int, Vector2) {}
    /// Only for cells whose size depends on what they show; others have the one of the template.
    /// Also asked for the empty places of the last line, and for the first one of an empty grid.
    virtual Vector2 gridViewDidCreateItemSize(GridView& grid, int idx);
    /// A cell that shows this item, mostly from `GridView::TakeCell`. The empty places of the last
    /// line get cells, too, which the grid hides.
    virtual GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) = 0;
};

class IScrollViewDelegate {
public:
    virtual ~IScrollViewDelegate() = default;
    /// The grid has come to rest at a cell.
    virtual void gridViewScrollEnd(GridView&) {}
    /// In every frame, and only from a `RefreshableGridview`.
    virtual void gridViewOnScroll(GridView&, Vector2) {}
};

class IGridViewDragViewDelegate {
public:
    virtual ~IGridViewDragViewDelegate() = default;
    virtual void gridViewOnBeginDrag(GridView& grid) = 0;
    virtual void gridViewOnEndDrag(GridView& grid) = 0;
};

/// A list or grid of any length that has cells only for what is seen.
///
/// A vertical grid has a fixed number of columns, a horizontal one a fixed number of rows. Its
/// layout stands in its template, which begins with `Pieces/grid`; how much there is to show is
/// asked for at each reload.
class GridView : public host::Component,
                 public host::PointerDownHandler,
                 public host::PointerUpHandler,
                 public host::DragHandler,
                 public host::BeginDragHandler,
                 public host::EndDragHandler,
                 public host::SizeHandler {
public:
    using Requires = std::tuple<host::ScrollArea>;
    /// Seconds until a finger that rests on a cell is a long press.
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

    /// Gets its data and its cells from one owner.
    template <class Owner>
    void FillFrom(Owner& owner) {
        setDataSourceDelegate(&owner);
        setGridViewDelegate(&owner);
    }

    GridViewDirection Direction() const { return direction; }
    /// Reads `EnableAutoScroll`, which is set first.
    void SetDirection(GridViewDirection value);
    int Row() const { return row; }
    void SetRow(int value) { row = value; }
    int Column() const { return column; }
    void SetColumn(int value) { column = value; }
    /// Whether a swipe over a horizontal grid ends at a cell.
    bool EnableAutoScroll() const { return enableAutoScrolling; }
    void SetEnableAutoScroll(bool value) { enableAutoScrolling = value; }
    /// Of the template. A width of 0 there means all that the view has for each column.
    Vector2 CellSize() const;

    /// Shows the data anew, from the start if asked to.
    void reloadData(bool isResetPos);
    /// Only places the cells to come; those that are shown stay.
    void refreshLayout(bool isResetPos);
    /// Shows an item that has come, in a vertical grid of one column. What is seen stays where it
    /// is, and only this one is measured.
    void insertItem(int idx);
    void removeAllItem() { cells.FreeAll(); }

    /// A cell that is free to be used again, or none.
    GridViewItem* dequeGridItem() { return cells.Take(); }
    /// A free cell, or a new one from a template.
    template <std::derived_from<GridViewItem> Cell>
    Cell& TakeCell(std::string_view templatePath) {
        return cells.Take<Cell>(templatePath, containner->GetNode());
    }
    /// The cell that shows an item now, or none.
    GridViewItem* GetCell(int idx) const { return cells.Find(idx); }

    Vector2 getViewSize() const { return containner->Parent()->Size(); }
    void setViewSize(Vector2 value) { containner->Parent()->SetSize(value); }
    Vector2 ContentOffset() const { return containner->AnchoredPosition(); }
    Vector2 MaxinumContentSize() const { return containner->Size(); }

    // At once.
    void ScrollToIndex(int idx);
    void ScrollToTop();
    void ScrollToBottom();
    /// Glides to a line.
    void MoveToIndex(int index);
    /// Where a swipe ends: the first item that is seen, or the next one when the finger moved on.
    /// -1 in an empty grid.
    int findNearestIndex();
    /// The same for pages: the first or the last item that is seen.
    int findNearestIndexByDragDirection();
    /// The last item at which a swipe can end, plus one; 0 stands for all.
    void setMaxScrollIndex(int value) { maxScrollIndex = value; }
    int maxSrollIndex() const { return maxScrollIndex; }
    int currentScrollIndex() const { return moveToIndex; }
    /// True, against its name, while the grid is neither dragged nor gliding after a swipe.
    bool isSrolling() const { return !isAutoScrolling && !isDraging; }

    /// The countdown that cells get, which starts over at its end.
    void setAnimationDuration(float seconds) { fadeAlpha = maxFadeDuration = seconds; }
    float getAnimationDuration() const { return fadeAlpha; }

    /// The content. Its parent is what it is seen through.
    host::Ref<host::RectTransform> containner;
    /// What is seen in place of an empty list, if anything.
    host::Ref<host::Node> whenEmpty;
    /// What is seen below a vertical list that leaves room for it, if anything.
    host::Ref<host::Node> whenShort;
    /// Half of it lies between neighbours.
    Vector2 paddingSize{0};
    /// Moves all cells, and is added to the content's size.
    Vector2 cellStartOffset{0};
    /// Only added to the content's size.
    Vector2 cellEndOffset{0};

protected:
    /// The number of columns, or of rows when the grid is horizontal.
    int LineLength() const { return std::max(1, IsHorizontal() ? row : column); }
    /// How far a vertical grid can be scrolled.
    float Bottom() const { return std::max(0.0f, MaxinumContentSize().y - getViewSize().y); }

    virtual void AfterCreated() {}
    /// Finds clicks and long presses, in every frame.
    virtual void touching();
    virtual void OnDraging(const host::PointerPtr& pointer);
    virtual void OnBeginDraging(const host::PointerPtr& pointer);

    /// Ends a drag whose press a button had taken, so that the grid hears of no release.
    void FinishDrag(const host::PointerPtr& pointer);
    host::ScrollArea& ScrollRect() const { return *GetNode().Get<host::ScrollArea>(); }
    /// From the view's top left corner, y growing downwards.
    Vector2 GridPoint(const host::Pointer& pointer, Vector2 position) const;
    /// The slot at such a point, or -1.
    int handeTouch(Vector2 point) const;
    /// Whether something has opened over the list since the finger came down.
    bool IsCovered(const host::Pointer& pointer) const;
    /// The cell that a finger can touch in a slot, or none.
    GridViewItem* TouchableCell(int idx) const;

    host::Ref<IScrollViewDelegate> scrollDelegate;
    host::Ref<IGridViewDragViewDelegate> dragDelegate;
    host::PointerPtr touchEndData;
    /// Where the finger came down, in pixels.
    Vector2 startPostion{0};

private:
    bool IsHorizontal() const { return direction == GridViewDirection_Horizontal; }
    int ItemCount();
    /// How far the list is scrolled, and the length of what is seen.
    float ScrollOffset() const;
    float ViewLength() const;
    GridSlots::Range VisibleSlots() const;

    void PlaceVertically(int lines);
    /// Gives the next slot of a vertical grid its place.
    void AddSlot(Vector2 size);
    void FitContent();
    void PlaceHorizontally(int lines);
    /// Switches what stands in place of cells or below them.
    void FillRoom();

    void gridViewOnScroll();
    void updateItemAtIndex(GridViewItem& cell, int idx);
    void Place(GridViewItem& cell, int idx) const;

    void ReportClick(const host::Pointer& pointer);
    void ReportLongPress(const host::Pointer& pointer);
    /// Glides to a cell after a swipe, and back after a shorter way.
    void Snap(const host::PointerPtr& pointer, bool hasMoved);
    void onScrollEnd();
    int LastTarget();
    float DragDistance() const;

    host::Ref<IGridViewDataSourceDelegate> dataSource;
    host::Ref<IGridViewDelegate> delegate;
    GridViewDirection direction = GridViewDirection_Vertical;
    int row = 1;
    int column = 1;
    Vector2 cellSize{0};
    GridSlots slots;
    /// The size of the view for which they were placed.
    Vector2 placedFor{0};
    GridCells cells;

    /// None once the touch has been understood.
    host::PointerPtr touchBeginData;
    double touchStart = 0;
    bool isTouchUp = false;
    bool isDraging = false;
    /// After a click all cells are refreshed.
    bool isDirty = false;
    bool isAutoScrolling = false;
    bool enableAutoScrolling = false;
    int moveToIndex = 0;
    int maxScrollIndex = 0;
    host::TweenHandle gliding;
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
