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
    if (!containner) containner = GetScrollArea().Content();
    SetDirection(direction);
    // Fills the list in the same frame if it was reloaded after its `OnFrame`.
    Keep(host::Application::Current().Subscribe(host::FramePhase::Animators, [this] {
        if (IsRunning() && cells.GetVisibleCells().empty()) gridViewOnScroll();
    }));
    AfterCreated();
}

void GridView::OnFrame() {
    fadeAlpha -= Service<host::Clock>().DeltaTime();
    gridViewOnScroll();
    if (fadeAlpha <= 0) fadeAlpha = fadeDuration;
    touching();
}

void GridView::OnDisabled() {
    // Disabled components don't receive the pointer-up event.
    touchBeginData = nullptr;
    isDraging = false;
}

void GridView::OnDestroyed() {
    cells.DestroyAll();
}

void GridView::OnSizeChanged() {
    if (layout.Count() == 0 || layoutViewSize == getViewSize()) return;
    refreshLayout(false);
    for (const auto& [idx, cell] : cells.GetVisibleCells()) {
        if (cell && idx < layout.Count()) PositionCell(*cell, idx);
    }
    if (IsHorizontal() && enableAutoScrolling) MoveToIndex(moveToIndex);
}

void GridView::SetDirection(GridViewDirection value) {
    direction = value;
    host::ScrollArea& scrollArea = GetScrollArea();
    scrollArea.SetHorizontal(IsHorizontal());
    if (!IsHorizontal()) return;
    scrollArea.SetVertical(false);
    scrollArea.SetInertia(!enableAutoScrolling);
    using Movement = host::ScrollArea::Movement;
    scrollArea.SetMovement(enableAutoScrolling ? Movement::Unrestricted : Movement::Elastic);
    containner->SetAnchors({0, 1}, {0, 1});
    containner->SetPivot({0, 1});
    containner->SetAnchoredPosition({0, 0});
}

Vector2 GridView::CellSize() const {
    if (cellSize.x > 0) return cellSize;
    const auto columns = static_cast<float>(IsHorizontal() ? 1 : CellsPerLine());
    const float gaps = IsHorizontal() ? 0 : (columns + 1) * paddingSize.x / 2;
    return {(getViewSize().x - gaps) / columns, cellSize.y};
}

int GridView::GetItemCount() {
    return dataSource ? std::max(0, dataSource->numberOfItems(*this)) : 0;
}

void GridView::reloadData(bool isResetPos) {
    removeAllItem();
    refreshLayout(isResetPos);
}

void GridView::refreshLayout(bool isResetPos) {
    if (!delegate) return;
    layoutViewSize = getViewSize();
    const int cellsPerLine = CellsPerLine();
    const int lineCount = (GetItemCount() + cellsPerLine - 1) / cellsPerLine;
    if (IsHorizontal()) {
        columnCount = lineCount;
        LayOutHorizontally(lineCount);
        UpdatePlaceholders();
        if (!isResetPos) return;
        containner->SetAnchoredPosition({0, 0});
        moveToIndex = 0;
    } else {
        LayOutVertically(lineCount);
        UpdatePlaceholders();
        rowCount = lineCount;
        if (!isResetPos) return;
        scrollTween.Stop();
        ScrollToTop();
    }
}

void GridView::LayOutVertically(int lineCount) {
    const int columns = CellsPerLine();
    layout = GridLayout(direction, columns);
    for (int i = 0; i < lineCount * columns; ++i) {
        AddSlot(delegate->gridViewDidCreateItemSize(*this, i));
    }
    UpdateContentSize();
}

void GridView::AddSlot(Vector2 size) {
    const int columns = CellsPerLine(), index = layout.Count();
    const Vector2 gap = paddingSize / 2.0f;
    const auto column = static_cast<float>(index % columns),
               row = static_cast<float>(index / columns);
    const auto count = static_cast<float>(columns);
    const float freeWidth = getViewSize().x - count * size.x - (count + 1) * gap.x;
    // Centres the columns, unless the template specifies where they start.
    const float left = cellStartOffset.x == 0 ? std::max(freeWidth / 2, 0.0f) : 0;
    Vector2 position = cellStartOffset;
    position.x += left + column * size.x + size.x / 2 + (column + 1) * gap.x;
    if (columns > 1) {
        position.y -= row * (size.y + gap.y);
    } else {
        if (index > 0) position.y = layout[index - 1].position.y - layout[index - 1].size.y;
        position.y -= gap.y;
    }
    layout.Add({position, size});
}

void GridView::UpdateContentSize() {
    if (layout.Count() == 0) return;
    const auto& [position, size] = layout[layout.Count() - 1];
    const float heightAbove =
        CellsPerLine() == 1 ? cellStartOffset.y - position.y : std::abs(position.y);
    const float bottomInset = host::Bleed::DistanceBelowSafeArea(GetNode());
    containner->SetSize(Vector2(getViewSize().x, heightAbove + size.y + bottomInset) +
                        cellStartOffset + cellEndOffset);
}

void GridView::insertItem(int index) {
    if (!delegate) return;
    const bool isAbove = index <= VisibleSlots().start;
    const std::vector<GridLayout::Slot> slotsBelow = layout.ExtractSlotsFrom(index);
    cells.RecycleOutside({0, index});
    AddSlot(delegate->gridViewDidCreateItemSize(*this, index));
    for (const GridLayout::Slot& slot : slotsBelow) AddSlot(slot.size);
    rowCount = layout.Count();
    UpdateContentSize();
    UpdatePlaceholders();
    if (!isAbove) return;
    const float offset = ContentOffset().y + layout[index].size.y + paddingSize.y / 2;
    containner->SetAnchoredPosition({ContentOffset().x, std::min(offset, MaxScrollOffset())});
}

void GridView::UpdatePlaceholders() {
    const bool isEmpty = layout.Count() == 0;
    if (emptyListPlaceholder) emptyListPlaceholder->SetActive(isEmpty);
    if (!shortListPlaceholder) return;
    const float height = host::RectTransform::Of(&*shortListPlaceholder)->Height();
    const auto isShort = [&] {
        const auto& [position, size] = layout[layout.Count() - 1];
        return size.y - position.y + height <= getViewSize().y;
    };
    shortListPlaceholder->SetActive(!isEmpty && isShort());
}

void GridView::LayOutHorizontally(int lineCount) {
    const int rows = CellsPerLine();
    const Vector2 gap = paddingSize / 2.0f;
    const Vector2 firstSize = delegate->gridViewDidCreateItemSize(*this, 0);
    const Vector2 counts(lineCount, rows);
    containner->SetSize(firstSize * counts + counts * Vector2(gap.x, std::abs(gap.y)) +
                        cellStartOffset + cellEndOffset);

    std::vector<GridLayout::Slot> slots(static_cast<std::size_t>(lineCount * rows));
    for (int i = 0; i < lineCount * rows; ++i) {
        const Vector2 size = delegate->gridViewDidCreateItemSize(*this, i);
        const auto row = static_cast<float>(i % rows), column = static_cast<float>(i / rows);
        const Vector2 position(column * size.x + size.x / 2 + (column + 1) * gap.x,
                               -row * size.y + (row + 1) * gap.y);
        slots[i] = {position + cellStartOffset, size};
    }
    layout = GridLayout(direction, rows, std::move(slots));
}

float GridView::ScrollOffset() const {
    return IsHorizontal() ? -ContentOffset().x : ContentOffset().y;
}

float GridView::ViewLength() const {
    return IsHorizontal() ? getViewSize().x : getViewSize().y;
}

GridLayout::Range GridView::VisibleSlots() const {
    return layout.FindOverlappingSlots(ScrollOffset(), ScrollOffset() + ViewLength());
}

void GridView::gridViewOnScroll() {
    if (!delegate) return;
    const GridLayout::Range visibleRange = VisibleSlots();
    cells.RecycleOutside(visibleRange);
    const bool isRefreshing = std::exchange(isDirty, false);
    // The delegate may reload the grid during the loop.
    for (int i = visibleRange.start; i < visibleRange.end && i < layout.Count(); ++i) {
        if (!GetCell(i)) {
            cells.CreateCell(
                i, [&] { updateItemAtIndex(delegate->gridViewDidCreateItem(*this, i), i); });
        } else if (GridViewItem* const cell = GetActiveCell(i); cell && isRefreshing) {
            cell->UpdateTime(fadeAlpha);
            const Vector2 offset = ContentOffset();
            delegate->gridViewDidUpdateCell(*this, *cell, i,
                                            {-offset.x - layout[i].position.x, offset.y});
        }
    }
}

void GridView::updateItemAtIndex(GridViewItem& cell, int index) {
    cells.Show(cell, index, containner->GetNode());
    PositionCell(cell, index);
    if (index >= GetItemCount()) cell.GetNode().SetActive(false);
}

void GridView::PositionCell(GridViewItem& cell, int index) const {
    host::RectTransform& rect = cell.rectTransform();
    rect.SetAnchors({0, 1}, {0, 1});
    rect.SetSizeDelta(layout[index].size);
    rect.SetAnchoredPosition(layout[index].position);
}

void GridView::ScrollToIndex(int index) {
    const auto [position, size] = layout[index];
    Vector2 offset = ContentOffset();
    if (IsHorizontal()) {
        offset.x = -(position.x - size.x / 2 - paddingSize.x / 2 -
                     static_cast<float>(index) * cellStartOffset.x);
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
    GetScrollArea().StopMovement();
    // Uses real time, because lists also scroll while the game is paused.
    scrollTween =
        host::Play(tween.InRealTime().OnUpdate([this](float) { gridViewOnScroll(); }).Then([this] {
            onScrollEnd();
        }));
}

void GridView::onScrollEnd() {
    isAutoScrolling = false;
    if (scrollDelegate) scrollDelegate->gridViewScrollEnd(*this);
}

void GridView::OnPointerDown(const PointerPtr& pointer) {
    touchStartTime = Service<host::Clock>().UnscaledTime();
    touchBeginData = pointer;
    startPostion = pointer->position;
    GetScrollArea().StopMovement();
    isTouchUp = false;
    isAutoScrolling = false;
}

void GridView::OnPointerUp(const PointerPtr& pointer) {
    if (IsPointerOutside(*pointer)) touchBeginData = nullptr;
    isTouchUp = true;
    SnapToCell(pointer, pointer->isDragging);
}

void GridView::SnapToCell(const PointerPtr& pointer, bool hasMoved) {
    isDraging = false;
    touchEndData = pointer;
    if (!IsHorizontal() || !enableAutoScrolling || layout.Count() == 0) return;
    constexpr float minSwipeDistance = 20;
    const bool isSwipe = glm::distance(startPostion, pointer->position) > minSwipeDistance;
    if (!isSwipe && !hasMoved) return;
    isAutoScrolling = true;
    MoveToIndex(isSwipe ? findNearestIndex() : moveToIndex);
}

void GridView::OnBeginDrag(const PointerPtr& pointer) {
    // If a cell's button received this press, `touchBeginData` is left over from an earlier touch.
    if (pointer != touchBeginData) touchBeginData = nullptr;
    startPostion = pointer->pressPosition;
    if (dragDelegate) dragDelegate->gridViewOnBeginDrag(*this);
    OnBeginDraging(pointer);
}

void GridView::OnBeginDraging(const PointerPtr&) {
    GetScrollArea().StopMovement();
    scrollTween.Stop();
    isAutoScrolling = false;
}

/// Returns the minimum length of a drag, in pixels. Shorter movements count as clicks.
float GridView::GetMinDragDistance() const {
    return Service<host::Screen>().Height() * 0.05f;
}

void GridView::OnDraging(const PointerPtr& pointer) {
    touchEndData = pointer;
    if (glm::distance(startPostion, pointer->position) < GetMinDragDistance()) return;
    isTouchUp = false;
    isDraging = true;
}

void GridView::OnEndDrag(const PointerPtr& pointer) {
    FinishDrag(pointer);
    if (dragDelegate) dragDelegate->gridViewOnEndDrag(*this);
}

void GridView::FinishDrag(const PointerPtr& pointer) {
    if (!pointer->pressTarget) SnapToCell(pointer, true);
}

Vector2 GridView::ScreenToView(const host::Pointer& pointer, Vector2 position) const {
    const auto& rect = *host::RectTransform::Of(&GetNode());
    const Vector2 localPoint = rect.ScreenToLocal(position, pointer.pressCamera.Get());
    return {localPoint.x + getViewSize().x / 2, -localPoint.y};
}

int GridView::handeTouch(Vector2 point) const {
    const Vector2 offset = ContentOffset();
    return layout.HitTest({point.x - offset.x, point.y + offset.y}, VisibleSlots());
}

bool GridView::IsPointerOutside(const host::Pointer& pointer) const {
    return pointer.hoverTarget && !pointer.hoverTarget->IsInSubtreeOf(GetNode());
}

GridViewItem* GridView::GetActiveCell(int index) const {
    GridViewItem* const cell = GetCell(index);
    return cell && cell->GetNode().IsActive() ? cell : nullptr;
}

void GridView::touching() {
    if (!touchBeginData || !delegate) return;
    if (isTouchUp) {
        HandleClick(*touchEndData);
    } else {
        HandleLongPress(*PointerPtr(touchBeginData));
    }
}

void GridView::HandleClick(const host::Pointer& pointer) {
    const Vector2 point = ScreenToView(pointer, pointer.position);
    const int index = handeTouch(point);
    // The click stays pending, because a cell may still scroll to this point.
    if (index < 0) return;
    touchBeginData = nullptr;
    isTouchUp = false;
    constexpr double maxClickTime = 0.7;
    GridViewItem* const cell = GetActiveCell(index);
    if (!cell || pointer.isCanceled ||
        Service<host::Clock>().UnscaledTime() - touchStartTime >= maxClickTime ||
        glm::distance(startPostion, pointer.position) > GetMinDragDistance()) {
        return;
    }
    isDirty = true;
    delegate->gridViewItemDidClick(*this, *cell, index, point);
}

void GridView::HandleLongPress(const host::Pointer& pointer) {
    if (isDraging || Service<host::Clock>().UnscaledTime() - touchStartTime <= LONG_PRESS_TIME)
        return;
    if (IsPointerOutside(pointer)) {
        touchBeginData = nullptr;
        return;
    }
    const Vector2 point = ScreenToView(pointer, pointer.position);
    const int index = handeTouch(point);
    GridViewItem* const cell = GetActiveCell(index);
    if (!cell) return;
    touchBeginData = nullptr;
    delegate->gridViewItemDidLongPress(*this, *cell, index);
}

int GridView::GetMaxSnapIndex() {
    return (maxScrollIndex >= 1 ? maxScrollIndex : GetItemCount()) - 1;
}

int GridView::findNearestIndex() {
    const Vector2 movement = touchEndData ? touchEndData->position - startPostion : Vector2(0);
    const bool isBackward = (IsHorizontal() ? movement.x : movement.y) > 0;
    const int first = layout.FindNearestSlot(ScrollOffset());
    return std::min(GetMaxSnapIndex(), std::max(isBackward ? first : first + 1, 0));
}

int GridView::findNearestIndexByDragDirection() {
    const Vector2 movement = touchEndData ? touchEndData->position - startPostion : Vector2(0);
    const bool isBackward = (IsHorizontal() ? movement.x : -movement.y) > 0;
    if (!isBackward) return layout.FindNearestSlot(ScrollOffset() + ViewLength());
    return std::min(GetMaxSnapIndex(), std::max(layout.FindNearestSlot(ScrollOffset()), 0));
}

}  // namespace ruvo
