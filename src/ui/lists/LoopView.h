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

/// A carousel cell. `PosOffset` is its distance from the initial centre, in cells.
class LoopViewItem : public GridViewItem {
public:
    int PosOffset() const { return posOffset; }
    host::RectTransform& RectTran() const { return rectTransform(); }

private:
    friend class LoopView;
    int posOffset = 0;
};

/// A carousel's touch area. Reports pointer events to the carousel.
class LoopViewTouchArea : public host::Component,
                          public host::PointerDownHandler,
                          public host::PointerUpHandler,
                          public host::PointerClickHandler,
                          public host::BeginDragHandler,
                          public host::DragHandler,
                          public host::EndDragHandler {
public:
    enum class EventType { BeginDrag, Draging, PointerDown, PointerUp, Click };

    void OnBeginDrag(const host::PointerPtr& at) override {
        RaiseDragEvent(at, EventType::BeginDrag);
    }
    void OnDrag(const host::PointerPtr& at) override { RaiseDragEvent(at, EventType::Draging); }
    /// Mouse wheel scrolling doesn't trigger `OnPointerUp`, so its end is reported as a `PointerUp`
    /// event.
    void OnEndDrag(const host::PointerPtr& at) override {
        if (at->isWheel) RaiseDragEvent(at, EventType::PointerUp);
    }
    Vector2 WheelStep() const override;
    void OnPointerDown(const host::PointerPtr& at) override {
        RaiseDragEvent(at, EventType::PointerDown);
    }
    void OnPointerUp(const host::PointerPtr& at) override {
        RaiseDragEvent(at, EventType::PointerUp);
    }
    void OnPointerClick(const host::PointerPtr& at) override {
        RaiseDragEvent(at, EventType::Click);
    }

    host::RectTransform& recttrans() const { return *host::RectTransform::Of(&GetNode()); }

    Event<const host::PointerPtr&, LoopViewTouchArea&, EventType> OnDragEvent;
    /// The distance between the centres of adjacent cells.
    float step = 0;

private:
    void RaiseDragEvent(const host::PointerPtr& pointer, EventType type) {
        OnDragEvent(pointer, *this, type);
    }
};

class ILoopViewDelegate {
public:
    virtual ~ILoopViewDelegate() = default;
    /// Called for every cell whenever the strip moves.
    virtual void OnCellMove(LoopView&, LoopViewItem&) {}
    /// Returns a cell that shows an item, usually from `LoopView::TakeCell`.
    virtual LoopViewItem& OnCellCreate(LoopView& view, int dataIdx) = 0;
    virtual int GetTotalCell() = 0;
    virtual void OnScrollEnd(LoopView&) {}
};

/// A carousel: an endless strip of cells, one of them centred. Its template is `Pieces/carousel`.
class LoopView : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnCreated() override;

    void SetDelegate(ILoopViewDelegate* value) { delegate = value; }
    /// Whether the strip snaps to a cell when released.
    bool AutoScroll() const { return autoScroll; }
    void SetAutoScroll(bool value) { autoScroll = value; }
    void ReloadData(bool isResetPos);

    /// Scrolls the strip to `targetIdx` cells right of its initial position, with an animation.
    void ScrollToIdx(int targetIdx);
    /// Scrolls an item to the centre, with an animation.
    void ScrollToDataIdx(int targetDataIdx);
    void MoveContainer(Vector2 delta);

    /// Returns the item at a position on the strip, or -1 if there are no items.
    int GetRepeatDataIdx(int posOffset) const;
    int DataMidIdx() const { return GetRepeatDataIdx(-mid); }
    int MidIdx() const { return mid; }
    const std::vector<host::Ref<LoopViewItem>>& CurrentItems() const { return viewItems; }
    host::RectTransform& RectView() const { return *host::RectTransform::Of(&GetNode()); }

    /// Returns a free cell for reuse, or null.
    LoopViewItem* PopItem() { return itemPool.Take(); }
    /// Returns a free cell, or creates one from a template.
    template <std::derived_from<LoopViewItem> Cell>
    Cell& TakeCell(std::string_view templatePath) {
        LoopViewItem* const free = PopItem();
        return free ? dynamic_cast<Cell&>(*free)
                    : host::CreateFromTemplate<Cell>(templatePath, &container->GetNode());
    }

    /// Called with the centred item when the carousel is tapped anywhere.
    std::function<void(int dataIdx)> OnClick;

private:
    void OnTouch(const host::Pointer& pointer, LoopViewTouchArea::EventType type);
    void OnPointerDown(Vector2 position);
    void OnPointerMove(Vector2 position);
    void OnPointerUp();
    void OnPointerClick();

    void OnMove();
    void OnReachEdgeContainer();
    /// Removes the cell at one end of the strip and adds one at the other.
    void Shift(int direction);
    LoopViewItem& GetCellFromPool(int posOffset);
    void PushToPool(int posOffset);
    void RemoveAllViewItem();
    void BringMiddleToFront();

    host::Part<LoopViewTouchArea> touchArea{this, "TouchArea"};
    host::Part<host::RectTransform> container{this, "Container"};
    host::Ref<ILoopViewDelegate> delegate;
    float moveRatio = 1;
    Vector2 cellSize{0};
    Vector2 padding{0};
    bool autoScroll = true;

    std::vector<host::Ref<LoopViewItem>> viewItems;
    NodePool<LoopViewItem> itemPool;
    /// The displacement of the strip in whole cells. The cell at position `-mid` is in the centre,
    /// with `cellsPerSide` cells on each side.
    int mid = 0;
    int cellsPerSide = 0;
    /// The distance between the centres of adjacent cells.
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
