#include "ui/lists/LoopView.h"

#include <glm/geometric.hpp>

#include "base/Log.h"
#include "base/Numbers.h"
#include "ui/lists/WrapIndex.h"

namespace ruvo {

using EventType = LoopViewTouchArea::EventType;

Vector2 LoopViewTouchArea::WheelStep() const {
    const host::RectTransform& rect = recttrans();
    return {rect.LocalToScreen({step, 0}).x - rect.LocalToScreen().x, 0};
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

    // An odd number of cells that covers the view even if the carousel is shifted by half a cell.
    const int visibleCount = Ceil(RectView().Width() / step);
    const int count = visibleCount + (visibleCount + 3) % 2 + 2;
    cellsPerSide = count / 2;
    if (isResetPos) {
        autoScrollTween.Stop();
        cellOffset = 0;
        container->SetAnchoredPosition({0, 0});
    }
    for (int i = -cellsPerSide - cellOffset; i <= cellsPerSide - cellOffset; ++i) {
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
        itemPool.Release(*cell);
        return true;
    });
}

void LoopView::RemoveAllViewItem() {
    for (const auto& cell : std::exchange(viewItems, {})) {
        if (cell) itemPool.Release(*cell);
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
    constexpr float tolerance = 0.001f;
    const float position = container->AnchoredPosition().x / step;
    while (position <= static_cast<float>(cellOffset - 1) + tolerance) ShiftCells(-1);
    while (position >= static_cast<float>(cellOffset + 1) - tolerance) ShiftCells(1);
}

void LoopView::ShiftCells(int direction) {
    PushToPool(direction * cellsPerSide - cellOffset);
    cellOffset += direction;
    GetCellFromPool(-direction * cellsPerSide - cellOffset);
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
    // Converts pixels to UI units, so that the carousel follows the finger on every screen.
    const float movement =
        RectView().ScreenToLocal(position).x - RectView().ScreenToLocal(lastScreenPos).x;
    lastScreenPos = position;
    MoveContainer({movement * moveRatio, 0});
}

void LoopView::OnPointerUp() {
    if (!autoScroll) return;
    constexpr float threshold = 0.3f;
    const float offset = container->AnchoredPosition().x / step - static_cast<float>(cellOffset);
    ScrollToIdx(cellOffset + (offset > threshold ? 1 : offset < -threshold ? -1 : 0));
}

void LoopView::OnPointerClick() {
    Log::Info("OnPointerClick");
    if (OnClick) OnClick(DataMidIdx());
}

void LoopView::ScrollToIdx(int targetIdx) {
    if (viewItems.empty()) return;
    autoScrollTween.Stop();
    const auto getX = [this] { return container->AnchoredPosition().x; };
    const auto setX = [this](float x) {
        container->SetAnchoredPosition({x, 0});
        OnMove();
    };
    const float targetX = static_cast<float>(targetIdx) * step;
    autoScrollTween =
        host::Play(host::Change(*this, getX, setX, targetX, 0.5f).InRealTime().Then([this] {
            if (delegate) delegate->OnScrollEnd(*this);
            BringCenteredCellToFront();
        }));
}

void LoopView::ScrollToDataIdx(int targetDataIdx) {
    ScrollToIdx(cellOffset + DataMidIdx() - std::abs(targetDataIdx));
}

void LoopView::BringCenteredCellToFront() {
    const int last = container->GetNode().ChildCount();
    for (const auto& cell : viewItems) {
        if (cell) cell->GetNode().SetSiblingIndex(cell->posOffset == -cellOffset ? last : 0);
    }
}

}  // namespace ruvo
