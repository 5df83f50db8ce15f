#include "ui/lists/LoopView.h"

#include <glm/geometric.hpp>

#include "base/Log.h"
#include "base/Numbers.h"
#include "ui/lists/WrapIndex.h"

namespace ruvo {

using EventType = LoopViewTouchArea::EventType;

Vector2 LoopViewTouchArea::WheelStep() const {
    const host::RectTransform& rect = recttrans();
    return {rect.ToScreen({step, 0}).x - rect.ToScreen().x, 0};
}

void LoopView::OnCreated() {
    Listen(touchArea->OnDragEvent, [this](const host::PointerPtr& pointer, LoopViewTouchArea&,
                                          EventType type) { OnTouch(*pointer, type); });
}

void LoopView::ReloadData(bool isResetPos) {
    RemoveAllViewItem();
    if (!delegate || delegate->GetTotalCell() < 1) return;
    step = cellSize.x + padding.x;
    if (step <= 0) return;
    touchArea->step = step;

    // An odd number of cells that covers the view even if the strip is shifted by half a cell.
    const int seen = Ceil(RectView().Width() / step);
    const int count = seen + (seen + 3) % 2 + 2;
    cellsPerSide = count / 2;
    if (isResetPos) {
        autoScrollTween.Stop();
        mid = 0;
        container->SetAnchoredPosition({0, 0});
    }
    for (int i = -cellsPerSide - mid; i <= cellsPerSide - mid; ++i) {
        delegate->OnCellMove(*this, GetCellFromPool(i));
    }
    container->SetSize({static_cast<float>(count) * step, container->Height()});
}

LoopViewItem& LoopView::GetCellFromPool(int posOffset) {
    LoopViewItem& cell = delegate->OnCellCreate(*this, GetRepeatDataIdx(posOffset));
    viewItems.emplace_back(&cell);
    cell.posOffset = posOffset;
    host::Node& node = cell.GetNode();
    node.SetActive(true);
    node.SetName(std::to_string(posOffset));
    node.SetParent(&container->GetNode());
    node.transform.SetScale(Vector3(1));
    node.transform.SetEulerAngles({});
    host::RectTransform& rect = cell.RectTran();
    rect.SetAnchors(Vector2(0.5f), Vector2(0.5f));
    rect.SetPivot(Vector2(0.5f));
    rect.SetSizeDelta(cellSize);
    rect.SetAnchoredPosition({static_cast<float>(posOffset) * step, 0});
    return cell;
}

void LoopView::PushToPool(int posOffset) {
    std::erase_if(viewItems, [&](const host::Ref<LoopViewItem>& cell) {
        if (!cell) return true;
        if (cell->posOffset != posOffset) return false;
        itemPool.Put(*cell);
        return true;
    });
}

void LoopView::RemoveAllViewItem() {
    for (const auto& cell : std::exchange(viewItems, {})) {
        if (cell) itemPool.Put(*cell);
    }
}

int LoopView::GetRepeatDataIdx(int posOffset) const {
    const int total = delegate ? delegate->GetTotalCell() : 0;
    return total < 1 ? -1 : WrapIndex(posOffset, total);
}

void LoopView::MoveContainer(Vector2 delta) {
    container->SetAnchoredPosition(container->AnchoredPosition() + delta);
    OnMove();
}

void LoopView::OnMove() {
    if (!delegate || viewItems.empty()) return;
    for (const auto& cell : std::vector(viewItems)) {
        if (cell) delegate->OnCellMove(*this, *cell);
    }
    OnReachEdgeContainer();
}

void LoopView::OnReachEdgeContainer() {
    constexpr float almost = 0.001f;
    const float place = container->AnchoredPosition().x / step;
    while (place <= static_cast<float>(mid - 1) + almost) Shift(-1);
    while (place >= static_cast<float>(mid + 1) - almost) Shift(1);
}

void LoopView::Shift(int direction) {
    PushToPool(direction * cellsPerSide - mid);
    mid += direction;
    GetCellFromPool(-direction * cellsPerSide - mid);
}

void LoopView::OnTouch(const host::Pointer& pointer, EventType type) {
    if (viewItems.empty()) return;
    switch (type) {
        case EventType::PointerDown:
            OnPointerDown(pointer.position);
            break;
        case EventType::Draging:
            OnPointerMove(pointer.position);
            break;
        case EventType::PointerUp: {
            OnPointerUp();
            constexpr float maxTapDistance = 20;
            const bool isTap = glm::distance(startScreenPos, pointer.position) < maxTapDistance;
            if (isTap && !pointer.isCanceled) OnPointerClick();
            break;
        }
        case EventType::BeginDrag:
            OnPointerDown(pointer.pressPosition);
            break;
        case EventType::Click:
            break;
    }
}

void LoopView::OnPointerDown(Vector2 position) {
    startScreenPos = lastScreenPos = position;
    autoScrollTween.Stop();
}

void LoopView::OnPointerMove(Vector2 position) {
    // In UI units instead of pixels, so that the strip follows the finger on every screen.
    const float movement =
        RectView().FromScreen(position).x - RectView().FromScreen(lastScreenPos).x;
    lastScreenPos = position;
    MoveContainer({movement * moveRatio, 0});
}

void LoopView::OnPointerUp() {
    if (!autoScroll) return;
    constexpr float threshold = 0.3f;
    const float aside = container->AnchoredPosition().x / step - static_cast<float>(mid);
    ScrollToIdx(mid + (aside > threshold ? 1 : aside < -threshold ? -1 : 0));
}

void LoopView::OnPointerClick() {
    Log::Info("OnPointerClick");
    if (OnClick) OnClick(DataMidIdx());
}

void LoopView::ScrollToIdx(int targetIdx) {
    if (viewItems.empty()) return;
    autoScrollTween.Stop();
    const auto read = [this] { return container->AnchoredPosition().x; };
    const auto write = [this](float place) {
        container->SetAnchoredPosition({place, 0});
        OnMove();
    };
    const float end = static_cast<float>(targetIdx) * step;
    autoScrollTween =
        host::Play(host::Change(*this, read, write, end, 0.5f).InRealTime().Then([this] {
            if (delegate) delegate->OnScrollEnd(*this);
            BringMiddleToFront();
        }));
}

void LoopView::ScrollToDataIdx(int targetDataIdx) {
    ScrollToIdx(mid + DataMidIdx() - std::abs(targetDataIdx));
}

void LoopView::BringMiddleToFront() {
    const int last = container->GetNode().ChildCount();
    for (const auto& cell : viewItems) {
        if (cell) cell->GetNode().SetSiblingIndex(cell->posOffset == -mid ? last : 0);
    }
}

}  // namespace ruvo
