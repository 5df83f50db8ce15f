#pragma once

#include <concepts>
#include <vector>

#include "core/NodePool.h"
#include "host/objects/Part.h"
#include "host/objects/Templates.h"
#include "host/time/Tween.h"
#include "host/ui/EventSystem.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

class LoopView;

/// A carousel cell. `PosOffset()` is its distance from the centre of the unscrolled carousel, in
/// cells.
class LoopViewItem : public GridViewItem {
public:
    int PosOffset() const { return posOffset; }
    host::RectTransform& RectTran() const { return rectTransform(); }

private:
    friend class LoopView;
    int posOffset = 0;
};

/// The touch area of a carousel. Forwards pointer events to the carousel.
class LoopViewTouchArea : public host::Component,
                          public host::PointerDownHandler,
                          public host::PointerUpHandler,
                          public host::PointerClickHandler,
                          public host::BeginDragHandler,
                          public host::DragHandler,
                          public host::EndDragHandler {
public:
    enum class EventType { BeginDrag, Draging, PointerDown, PointerUp, Click };

    void OnBeginDrag(const host::PointerPtr& pointer) override {
        RaisePointerEvent(pointer, EventType::BeginDrag);
    }
    void OnDrag(const host::PointerPtr& pointer) override {
        RaisePointerEvent(pointer, EventType::Draging);
    }
    /// Raises `PointerUp` after mouse wheel scrolling, which doesn't trigger `OnPointerUp`.
    void OnEndDrag(const host::PointerPtr& pointer) override {
        if (pointer->isMouseWheel) RaisePointerEvent(pointer, EventType::PointerUp);
    }
    Vector2 WheelStep() const override;
    void OnPointerDown(const host::PointerPtr& pointer) override {
        RaisePointerEvent(pointer, EventType::PointerDown);
    }
    void OnPointerUp(const host::PointerPtr& pointer) override {
        RaisePointerEvent(pointer, EventType::PointerUp);
    }
    void OnPointerClick(const host::PointerPtr& pointer) override {
        RaisePointerEvent(pointer, EventType::Click);
    }

    host::RectTransform& recttrans() const { return *host::RectTransform::Of(&GetNode()); }

    Event<const host::PointerPtr&, LoopViewTouchArea&, EventType> OnDragEvent;
    /// The centre-to-centre distance between adjacent cells.
    float step = 0;

private:
    void RaisePointerEvent(const host::PointerPtr& pointer, EventType type) {
        OnDragEvent(pointer, *this, type);
    }
};

class ILoopViewDelegate {
public:
    virtual ~ILoopViewDelegate() = default;
    /// Called for every cell whenever the carousel scrolls.
    virtual void OnCellMove(LoopView&, LoopViewItem&) {}
    /// Returns a cell for the item at `dataIdx`, usually obtained from `LoopView::AcquireCell`.
    virtual LoopViewItem& OnCellCreate(LoopView& view, int dataIdx) = 0;
    virtual int GetTotalCell() = 0;
    virtual void OnScrollEnd(LoopView&) {}
};

/// An infinitely scrolling carousel with one centred cell.
class LoopView : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnCreated() override;

    void SetDelegate(ILoopViewDelegate* value) { delegate = value; }
    /// Whether the carousel snaps to a cell when released.
    bool AutoScroll() const { return autoScroll; }
    void SetAutoScrollEnabled(bool value) { autoScroll = value; }
    void ReloadData(bool isResetPos);

    /// Scrolls smoothly to an offset of `targetIdx` cells. Positive offsets move the cells to the
    /// right.
    void ScrollToIdx(int targetIdx);
    /// Scrolls smoothly to centre the item at `targetDataIdx`.
    void ScrollToDataIdx(int targetDataIdx);
    void MoveContainer(Vector2 delta);

    /// Returns the index of the item at cell position `posOffset`, or -1 if the carousel is empty.
    int GetRepeatDataIdx(int posOffset) const;
    int DataMidIdx() const { return GetRepeatDataIdx(-cellOffset); }
    int MidIdx() const { return cellOffset; }
    const std::vector<host::Ref<LoopViewItem>>& CurrentItems() const { return viewItems; }
    host::RectTransform& RectView() const { return *host::RectTransform::Of(&GetNode()); }

    /// Takes a cell from the pool. Returns null if the pool is empty.
    LoopViewItem* PopItem() { return itemPool.Acquire(); }
    /// Takes a cell from the pool, or instantiates a template if the pool is empty.
    template <std::derived_from<LoopViewItem> Cell>
    Cell& AcquireCell(std::string_view templatePath) {
        LoopViewItem* const freeCell = PopItem();
        return freeCell ? dynamic_cast<Cell&>(*freeCell)
                        : host::CreateFromTemplate<Cell>(templatePath, &container->GetNode());
    }

    /// Called with the index of the centred item when the carousel is tapped.
    std::function<void(int dataIdx)> OnClick;

private:
    void OnTouch(const host::Pointer& pointer, LoopViewTouchArea::EventType type);
    void OnPointerDown(Vector2 position);
    void OnPointerMove(Vector2 position);
    void OnPointerUp();
    void OnPointerClick();

    void OnMove();
    void OnReachEdgeContainer();
    /// Recycles the cell at one end of the carousel and adds a cell at the other end.
    void ShiftCells(int direction);
    LoopViewItem& GetCellFromPool(int posOffset);
    void PushToPool(int posOffset);
    void RemoveAllViewItem();
    void BringCenteredCellToFront();

    host::Part<LoopViewTouchArea> touchArea{this, "TouchArea"};
    host::Part<host::RectTransform> container{this, "Container"};
    host::Ref<ILoopViewDelegate> delegate;
    float moveRatio = 1;
    Vector2 cellSize{0};
    Vector2 padding{0};
    bool autoScroll = true;

    std::vector<host::Ref<LoopViewItem>> viewItems;
    NodePool<LoopViewItem> itemPool;
    /// The scroll offset in whole cells. The cell at position `-cellOffset` is centred.
    int cellOffset = 0;
    /// The number of cells on each side of the centred cell.
    int cellsPerSide = 0;
    /// The centre-to-centre distance between adjacent cells.
    float step = 0;
    Vector2 startScreenPos{0};
    Vector2 lastScreenPos{0};
    host::TweenHandle autoScrollTween;

public:
    static constexpr auto fields =
        Fields(Field("moveRatio", &LoopView::moveRatio), Field("cellSize", &LoopView::cellSize),
               Field("padding", &LoopView::padding));
};

}  // namespace ruvo
