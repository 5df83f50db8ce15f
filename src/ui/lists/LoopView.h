#pragma once

#include <concepts>
#include <vector>

#include "core/Spares.h"
#include "host/objects/Part.h"
#include "host/objects/Templates.h"
#include "host/time/Tween.h"
#include "host/ui/EventSystem.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

class LoopView;

/// A cell of a carousel. Its place counts the cells from where the carousel began.
class LoopViewItem : public GridViewItem {
public:
    int PosOffset() const { return posOffset; }
    host::RectTransform& RectTran() const { return rectTransform(); }

private:
    friend class LoopView;
    int posOffset = 0;
};

/// Hears the fingers for a carousel.
class LoopViewTouchArea : public host::Component,
                          public host::PointerDownHandler,
                          public host::PointerUpHandler,
                          public host::PointerClickHandler,
                          public host::BeginDragHandler,
                          public host::DragHandler,
                          public host::EndDragHandler {
public:
    enum class EventType { BeginDrag, Draging, PointerDown, PointerUp, Click };

    void OnBeginDrag(const host::PointerPtr& at) override { Tell(at, EventType::BeginDrag); }
    void OnDrag(const host::PointerPtr& at) override { Tell(at, EventType::Draging); }
    /// The wheel lets go, too.
    void OnEndDrag(const host::PointerPtr& at) override {
        if (at->isWheel) Tell(at, EventType::PointerUp);
    }
    Vector2 WheelStep() const override;
    void OnPointerDown(const host::PointerPtr& at) override { Tell(at, EventType::PointerDown); }
    void OnPointerUp(const host::PointerPtr& at) override { Tell(at, EventType::PointerUp); }
    void OnPointerClick(const host::PointerPtr& at) override { Tell(at, EventType::Click); }

    host::RectTransform& recttrans() const { return *host::RectTransform::Of(&GetNode()); }

    Event<const host::PointerPtr&, LoopViewTouchArea&, EventType> OnDragEvent;
    /// From one cell to the next.
    float step = 0;

private:
    void Tell(const host::PointerPtr& pointer, EventType type) {
        OnDragEvent(pointer, *this, type);
    }
};

class ILoopViewDelegate {
public:
    virtual ~ILoopViewDelegate() = default;
    /// For every cell, whenever the strip moves.
    virtual void OnCellMove(LoopView&, LoopViewItem&) {}
    /// A cell that shows an item, mostly from `LoopView::TakeCell`.
    virtual LoopViewItem& OnCellCreate(LoopView& view, int dataIdx) = 0;
    virtual int GetTotalCell() = 0;
    virtual void OnScrollEnd(LoopView&) {}
};

/// An endless strip of cells, one of them in the middle. `Pieces/carousel` is its template.
class LoopView : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnCreated() override;

    void SetDelegate(ILoopViewDelegate* value) { delegate = value; }
    /// Whether the strip always comes to rest with a cell in the middle.
    bool AutoScroll() const { return autoScroll; }
    void SetAutoScroll(bool value) { autoScroll = value; }
    void ReloadData(bool isResetPos);

    /// Glides until the strip is displaced by this many cells, counted to the right.
    void ScrollToIdx(int targetIdx);
    /// The same by the difference between the item in the middle and another one.
    void ScrollToDataIdx(int targetDataIdx);
    void MoveContainer(Vector2 delta);

    /// The item that a place shows; -1 when there are none.
    int GetRepeatDataIdx(int posOffset) const;
    int DataMidIdx() const { return GetRepeatDataIdx(-mid); }
    int MidIdx() const { return mid; }
    const std::vector<host::Ref<LoopViewItem>>& CurrentItems() const { return viewItems; }
    host::RectTransform& RectView() const { return *host::RectTransform::Of(&GetNode()); }

    /// A cell that is free to be used again, or none.
    LoopViewItem* PopItem() { return spares.Take(); }
    /// A free cell, or a new one from a template.
    template <std::derived_from<LoopViewItem> Cell>
    Cell& TakeCell(std::string_view templatePath) {
        LoopViewItem* const free = PopItem();
        return free ? dynamic_cast<Cell&>(*free)
                    : host::CreateFromTemplate<Cell>(templatePath, &container->GetNode());
    }

    /// Gets the item in the middle, wherever the carousel was tapped.
    std::function<void(int dataIdx)> OnClick;

private:
    void OnTouch(const host::Pointer& pointer, LoopViewTouchArea::EventType type);
    void OnPointerDown(Vector2 position);
    void OnPointerMove(Vector2 position);
    void OnPointerUp();
    void OnPointerClick();

    void OnMove();
    void OnReachEdgeContainer();
    /// Takes the cell from one end and puts one at the other.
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
    Spares<LoopViewItem> spares;
    /// The strip's displacement in whole cells. The cell at the place -mid is in the middle, with
    /// `reach` others on each side.
    int mid = 0;
    int reach = 0;
    /// From one cell to the next.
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
