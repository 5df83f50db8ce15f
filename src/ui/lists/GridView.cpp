#include "ui/lists/GridView.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "base/Numbers.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Screen.h"
#include "host/time/Clock.h"
#include "host/ui/SafeArea.h"
#include "host/ui/Tweens.h"

namespace ruvo {

using host::PointerPtr;

Vector2 IGridViewDelegate::gridViewDidCreateItemSize(GridView& grid, int) {
    return grid.CellSize();
}

void GridView::OnCreated() {
    if (!containner) containner = ScrollRect().Content();
    SetDirection(direction);
    // Fills the list in the same frame if it was reloaded after its `OnFrame`.
    Keep(host::Application::Current().Subscribe(host::FramePhase::Animators, [this] {
        if (IsRunning() && cells.GetShown().empty()) gridViewOnScroll();
    }));
    AfterCreated();
}

void GridView::OnFrame() {
    fadeAlpha -= Service<host::Clock>().DeltaTime();
    gridViewOnScroll();
    if (fadeAlpha <= 0) fadeAlpha = maxFadeDuration;
    touching();
}

void GridView::OnDisabled() {
    // Disabled components don't receive the end of the touch.
    touchBeginData = nullptr;
    isDraging = false;
}

void GridView::OnDestroyed() {
    cells.DestroyAll();
}

void GridView::OnSizeChanged() {
    if (slots.Count() == 0 || layoutViewSize == getViewSize()) return;
    refreshLayout(false);
    for (const auto& [idx, cell] : cells.GetShown()) {
        if (cell && idx < slots.Count()) PlaceCell(*cell, idx);
    }
    if (IsHorizontal() && enableAutoScrolling) MoveToIndex(moveToIndex);
}

void GridView::SetDirection(GridViewDirection value) {
    direction = value;
    host::ScrollArea& scroll = ScrollRect();
    scroll.SetHorizontal(IsHorizontal());
    if (!IsHorizontal()) return;
    scroll.SetVertical(false);
    scroll.SetInertia(!enableAutoScrolling);
    using Movement = host::ScrollArea::Movement;
    scroll.SetMovement(enableAutoScrolling ? Movement::Unrestricted : Movement::Elastic);
    containner->SetAnchors({0, 1}, {0, 1});
    containner->SetPivot({0, 1});
    containner->SetAnchoredPosition({0, 0});
}

Vector2 GridView::CellSize() const {
    if (cellSize.x > 0) return cellSize;
    const auto columns = static_cast<float>(IsHorizontal() ? 1 : LineLength());
    const float gaps = IsHorizontal() ? 0 : (columns + 1) * paddingSize.x / 2;
    return {(getViewSize().x - gaps) / columns, cellSize.y};
}

int GridView::ItemCount() {
    return dataSource ? std::max(0, dataSource->numberOfItems(*this)) : 0;
}

void GridView::reloadData(bool isResetPos) {
    removeAllItem();
    refreshLayout(isResetPos);
}

void GridView::refreshLayout(bool isResetPos) {
    if (!delegate) return;
    layoutViewSize = getViewSize();
    const int lineLength = LineLength();
    const int lines = (ItemCount() + lineLength - 1) / lineLength;
    if (IsHorizontal()) {
        column = lines;
        LayOutHorizontally(lines);
        UpdatePlaceholders();
        if (!isResetPos) return;
        containner->SetAnchoredPosition({0, 0});
        moveToIndex = 0;
    } else {
        LayOutVertically(lines);
        UpdatePlaceholders();
        row = lines;
        if (!isResetPos) return;
        scrollTween.Stop();
        ScrollToTop();
    }
}

void GridView::LayOutVertically(int lines) {
    const int columns = LineLength();
    slots = GridSlots(direction, columns);
    for (int i = 0; i < lines * columns; ++i) {
        AddSlot(delegate->gridViewDidCreateItemSize(*this, i));
    }
    FitContent();
}

void GridView::AddSlot(Vector2 size) {
    const int columns = LineLength(), idx = slots.Count();
    const Vector2 gap = paddingSize / 2.0f;
    const auto column = static_cast<float>(idx % columns), row = static_cast<float>(idx / columns);
    const auto count = static_cast<float>(columns);
    const float rest = getViewSize().x - count * size.x - (count + 1) * gap.x;
    // Centres the columns, unless the template specifies where they start.
    const float left = cellStartOffset.x == 0 ? std::max(rest / 2, 0.0f) : 0;
    Vector2 position = cellStartOffset;
    position.x += left + column * size.x + size.x / 2 + (column + 1) * gap.x;
    if (columns > 1) {
        position.y -= row * (size.y + gap.y);
    } else {
        if (idx > 0) position.y = slots[idx - 1].position.y - slots[idx - 1].size.y;
        position.y -= gap.y;
    }
    slots.Add({position, size});
}

void GridView::FitContent() {
    if (slots.Count() == 0) return;
    const auto& [position, size] = slots[slots.Count() - 1];
    const float above = LineLength() == 1 ? cellStartOffset.y - position.y : std::abs(position.y);
    const float below = host::Bleed::DistanceBelowSafeArea(GetNode());
    containner->SetSize(Vector2(getViewSize().x, above + size.y + below) + cellStartOffset +
                        cellEndOffset);
}

void GridView::insertItem(int idx) {
    if (!delegate) return;
    const bool isAbove = idx <= VisibleSlots().start;
    const std::vector<GridSlots::Slot> below = slots.ExtractFrom(idx);
    cells.KeepOnly({0, idx});
    AddSlot(delegate->gridViewDidCreateItemSize(*this, idx));
    for (const GridSlots::Slot& slot : below) AddSlot(slot.size);
    row = slots.Count();
    FitContent();
    UpdatePlaceholders();
    if (!isAbove) return;
    const float place = ContentOffset().y + slots[idx].size.y + paddingSize.y / 2;
    containner->SetAnchoredPosition({ContentOffset().x, std::min(place, MaxScrollOffset())});
}

void GridView::UpdatePlaceholders() {
    const bool isEmpty = slots.Count() == 0;
    if (whenEmpty) whenEmpty->SetActive(isEmpty);
    if (!whenShort) return;
    const float height = host::RectTransform::Of(&*whenShort)->Height();
    const auto isShort = [&] {
        const auto& [position, size] = slots[slots.Count() - 1];
        return size.y - position.y + height <= getViewSize().y;
    };
    whenShort->SetActive(!isEmpty && isShort());
}

void GridView::LayOutHorizontally(int lines) {
    const int rows = LineLength();
    const Vector2 gap = paddingSize / 2.0f;
    const Vector2 first = delegate->gridViewDidCreateItemSize(*this, 0);
    const Vector2 counts(lines, rows);
    containner->SetSize(first * counts + counts * Vector2(gap.x, std::abs(gap.y)) +
                        cellStartOffset + cellEndOffset);

    std::vector<GridSlots::Slot> places(static_cast<std::size_t>(lines * rows));
    for (int i = 0; i < lines * rows; ++i) {
        const Vector2 size = delegate->gridViewDidCreateItemSize(*this, i);
        const auto row = static_cast<float>(i % rows), column = static_cast<float>(i / rows);
        const Vector2 position(column * size.x + size.x / 2 + (column + 1) * gap.x,
                               -row * size.y + (row + 1) * gap.y);
        places[i] = {position + cellStartOffset, size};
    }
    slots = GridSlots(direction, rows, std::move(places));
}

float GridView::ScrollOffset() const {
    return IsHorizontal() ? -ContentOffset().x : ContentOffset().y;
}

float GridView::ViewLength() const {
    return IsHorizontal() ? getViewSize().x : getViewSize().y;
}

GridSlots::Range GridView::VisibleSlots() const {
    return slots.FindInRange(ScrollOffset(), ScrollOffset() + ViewLength());
}

void GridView::gridViewOnScroll() {
    if (!delegate) return;
    const GridSlots::Range seen = VisibleSlots();
    cells.KeepOnly(seen);
    const bool isRefreshing = std::exchange(isDirty, false);
    // The delegate may reload the grid during the loop.
    for (int i = seen.start; i < seen.end && i < slots.Count(); ++i) {
        if (!GetCell(i)) {
            cells.CreateCell(
                i, [&] { updateItemAtIndex(delegate->gridViewDidCreateItem(*this, i), i); });
        } else if (GridViewItem* const cell = TouchableCell(i); cell && isRefreshing) {
            cell->UpdateTime(fadeAlpha);
            const Vector2 offset = ContentOffset();
            delegate->gridViewDidUpdateCell(*this, *cell, i,
                                            {-offset.x - slots[i].position.x, offset.y});
        }
    }
}

void GridView::updateItemAtIndex(GridViewItem& cell, int idx) {
    cells.Show(cell, idx, containner->GetNode());
    PlaceCell(cell, idx);
    if (idx >= ItemCount()) cell.GetNode().SetActive(false);
}

void GridView::PlaceCell(GridViewItem& cell, int idx) const {
    host::RectTransform& rect = cell.rectTransform();
    rect.SetAnchors({0, 1}, {0, 1});
    rect.SetSizeDelta(slots[idx].size);
    rect.SetAnchoredPosition(slots[idx].position);
}

void GridView::ScrollToIndex(int idx) {
    const auto [position, size] = slots[idx];
    Vector2 offset = ContentOffset();
    if (IsHorizontal()) {
        offset.x = -(position.x - size.x / 2 - paddingSize.x / 2 -
                     static_cast<float>(idx) * cellStartOffset.x);
    } else {
        offset.y = cellStartOffset.y - position.y;
    }
    containner->SetAnchoredPosition(offset);
}

void GridView::ScrollToTop() {
    containner->SetAnchoredPosition({ContentOffset().x, 0});
}

void GridView::ScrollToBottom() {
    containner->SetAnchoredPosition({ContentOffset().x, MaxScrollOffset()});
}

void GridView::MoveToIndex(int index) {
    if (!delegate) return;
    moveToIndex = index;
    const Vector2 step = delegate->gridViewDidCreateItemSize(*this, index) + paddingSize / 2.0f;
    const auto count = static_cast<float>(index);
    constexpr float seconds = 0.3f;
    host::Tween tween =
        IsHorizontal()
            ? host::MoveX(*containner, -count * step.x, seconds)
            : host::MoveY(*containner, std::min(count * step.y, MaxScrollOffset()), seconds);
    scrollTween.Stop();
    ScrollRect().StopMovement();
    // In real time, because lists also scroll while the game is paused.
    scrollTween =
        host::Play(tween.InRealTime().OnStep([this](float) { gridViewOnScroll(); }).Then([this] {
            onScrollEnd();
        }));
}

void GridView::onScrollEnd() {
    isAutoScrolling = false;
    if (scrollDelegate) scrollDelegate->gridViewScrollEnd(*this);
}

void GridView::OnPointerDown(const PointerPtr& pointer) {
    touchStart = Service<host::Clock>().UnscaledTime();
    touchBeginData = pointer;
    startPostion = pointer->position;
    ScrollRect().StopMovement();
    isTouchUp = false;
    isAutoScrolling = false;
}

void GridView::OnPointerUp(const PointerPtr& pointer) {
    if (IsCovered(*pointer)) touchBeginData = nullptr;
    isTouchUp = true;
    Snap(pointer, pointer->isDragging);
}

void GridView::Snap(const PointerPtr& pointer, bool hasMoved) {
    isDraging = false;
    touchEndData = pointer;
    if (!IsHorizontal() || !enableAutoScrolling || slots.Count() == 0) return;
    constexpr float minSwipeDistance = 20;
    const bool isSwipe = glm::distance(startPostion, pointer->position) > minSwipeDistance;
    if (!isSwipe && !hasMoved) return;
    isAutoScrolling = true;
    MoveToIndex(isSwipe ? findNearestIndex() : moveToIndex);
}

void GridView::OnBeginDrag(const PointerPtr& pointer) {
    // If a cell's button received this press, `touchBeginData` is left over from an earlier one.
    if (pointer != touchBeginData) touchBeginData = nullptr;
    startPostion = pointer->pressPosition;
    if (dragDelegate) dragDelegate->gridViewOnBeginDrag(*this);
    OnBeginDraging(pointer);
}

void GridView::OnBeginDraging(const PointerPtr&) {
    ScrollRect().StopMovement();
    scrollTween.Stop();
    isAutoScrolling = false;
}

/// Returns the minimum length of a drag, in pixels. Shorter movements count as clicks.
float GridView::DragDistance() const {
    return Service<host::Screen>().Height() * 0.05f;
}

void GridView::OnDraging(const PointerPtr& pointer) {
    touchEndData = pointer;
    if (glm::distance(startPostion, pointer->position) < DragDistance()) return;
    isTouchUp = false;
    isDraging = true;
}

void GridView::OnEndDrag(const PointerPtr& pointer) {
    FinishDrag(pointer);
    if (dragDelegate) dragDelegate->gridViewOnEndDrag(*this);
}

void GridView::FinishDrag(const PointerPtr& pointer) {
    if (!pointer->pressed) Snap(pointer, true);
}

Vector2 GridView::ToGridPoint(const host::Pointer& pointer, Vector2 position) const {
    const auto& rect = *host::RectTransform::Of(&GetNode());
    const Vector2 local = rect.FromScreen(position, pointer.pressCamera.Get());
    return {local.x + getViewSize().x / 2, -local.y};
}

int GridView::handeTouch(Vector2 point) const {
    const Vector2 offset = ContentOffset();
    return slots.At({point.x - offset.x, point.y + offset.y}, VisibleSlots());
}

bool GridView::IsCovered(const host::Pointer& pointer) const {
    return pointer.hovered && !pointer.hovered->IsInside(GetNode());
}

GridViewItem* GridView::TouchableCell(int idx) const {
    GridViewItem* const cell = GetCell(idx);
    return cell && cell->GetNode().IsActive() ? cell : nullptr;
}

void GridView::touching() {
    if (!touchBeginData || !delegate) return;
    if (isTouchUp) {
        ReportClick(*touchEndData);
    } else {
        ReportLongPress(*PointerPtr(touchBeginData));
    }
}

void GridView::ReportClick(const host::Pointer& pointer) {
    const Vector2 point = ToGridPoint(pointer, pointer.position);
    const int idx = handeTouch(point);
    // The click stays pending, because a cell may still scroll to this point.
    if (idx < 0) return;
    touchBeginData = nullptr;
    isTouchUp = false;
    constexpr double maxClickTime = 0.7;
    GridViewItem* const cell = TouchableCell(idx);
    if (!cell || pointer.isCanceled ||
        Service<host::Clock>().UnscaledTime() - touchStart >= maxClickTime ||
        glm::distance(startPostion, pointer.position) > DragDistance()) {
        return;
    }
    isDirty = true;
    delegate->gridViewItemDidClick(*this, *cell, idx, point);
}

void GridView::ReportLongPress(const host::Pointer& pointer) {
    if (isDraging || Service<host::Clock>().UnscaledTime() - touchStart <= LONG_PRESS_TIME) return;
    if (IsCovered(pointer)) {
        touchBeginData = nullptr;
        return;
    }
    const Vector2 point = ToGridPoint(pointer, pointer.position);
    const int idx = handeTouch(point);
    GridViewItem* const cell = TouchableCell(idx);
    if (!cell) return;
    touchBeginData = nullptr;
    delegate->gridViewItemDidLongPress(*this, *cell, idx);
}

int GridView::LastSnapIndex() {
    return (maxScrollIndex >= 1 ? maxScrollIndex : ItemCount()) - 1;
}

int GridView::findNearestIndex() {
    const Vector2 movement = touchEndData ? touchEndData->position - startPostion : Vector2(0);
    const bool isBack = (IsHorizontal() ? movement.x : movement.y) > 0;
    const int first = slots.FindNearest(ScrollOffset());
    return std::min(LastSnapIndex(), std::max(isBack ? first : first + 1, 0));
}

int GridView::findNearestIndexByDragDirection() {
    const Vector2 movement = touchEndData ? touchEndData->position - startPostion : Vector2(0);
    const bool isBack = (IsHorizontal() ? movement.x : -movement.y) > 0;
    if (!isBack) return slots.FindNearest(ScrollOffset() + ViewLength());
    return std::min(LastSnapIndex(), std::max(slots.FindNearest(ScrollOffset()), 0));
}

}  // namespace ruvo
