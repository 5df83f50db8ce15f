#include "ui/lists/waiting/DragDropGridView.h"

#include <glm/geometric.hpp>

namespace ruvo {

using host::PointerPtr;

void DragDropGridView::AfterCreated() {
    for (const auto& area : dropAreas) {
        Listen(area->OnDropAreaEvent,
               [this](const PointerPtr& pointer, OnDropArea& area, OnDropArea::OnDropType type) {
                   OnDropAreaEvent(pointer, area, type);
               });
    }
}

void DragDropGridView::OnDisabled() {
    GridView::OnDisabled();
    CancelDrag();
}

void DragDropGridView::CancelDrag() {
    dragOutItem = nullptr;
    isDragOutItem = false;
    GetScrollArea().SetEnabled(true);
}

void DragDropGridView::setDropAreaOn(bool isOn) {
    for (const auto& area : dropAreas) {
        if (area) area->GetNode().SetActive(isOn);
    }
}

void DragDropGridView::touching() {
    if (!isDragOutItem) GridView::touching();
}

void DragDropGridView::OnBeginDraging(const PointerPtr& pointer) {
    GridView::OnBeginDraging(pointer);
    isDragOutItem = dragOutCheck = false;
}

void DragDropGridView::OnDraging(const PointerPtr& pointer) {
    GridView::OnDraging(pointer);
    if (!std::exchange(dragOutCheck, true)) {
        const Vector2 movement = pointer->position - startPostion;
        const bool isUpwards = movement.y >= 0.7f * glm::length(movement);
        if (GridViewItem* const cell = isUpwards ? GetStartDragItem() : nullptr) {
            dragOutItem = cell;
            isDragOutItem = true;
            GetScrollArea().SetEnabled(false);
            if (dropDelegate) dropDelegate->OnDragOutItem(*this, *cell);
        }
    }
    if (isDragOutItem && dropDelegate) dropDelegate->OnDragingItem(*this, pointer);
}

GridViewItem* DragDropGridView::GetStartDragItem() const {
    return GetActiveCell(handeTouch(ScreenToView(*touchEndData, startPostion)));
}

void DragDropGridView::OnDropAreaEvent(const PointerPtr& pointer, OnDropArea& area,
                                       OnDropArea::OnDropType type) {
    if (!isDragOutItem || !dropDelegate) return;
    switch (type) {
        case OnDropArea::OnDropType::Drop:
            if (pointer->dragTarget == &GetNode()) Drop(&area);
            break;
        case OnDropArea::OnDropType::PointerEnter:
            dropDelegate->OnPointEnterArea(*this, area);
            break;
        case OnDropArea::OnDropType::PointerExit:
            dropDelegate->OnPointExitArea(*this, area);
            break;
    }
}

void DragDropGridView::Drop(OnDropArea* area) {
    const auto cell = std::exchange(dragOutItem, nullptr);
    if (cell && dropDelegate) dropDelegate->OnDropedItem(*this, *cell, area);
}

void DragDropGridView::OnEndDrag(const PointerPtr& pointer) {
    FinishDrag(pointer);
    Drop(nullptr);
    CancelDrag();
}

}  // namespace ruvo
