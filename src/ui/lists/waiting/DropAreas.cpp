#include "ui/lists/waiting/DropAreas.h"

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

using host::PointerPtr;

void OnDropArea::OnDrop(const PointerPtr& pointer) {
    OnDropAreaEvent(pointer, *this, OnDropType::Drop);
}

void OnDropArea::OnPointerEnter(const PointerPtr& pointer) {
    OnDropAreaEvent(pointer, *this, OnDropType::PointerEnter);
}

void OnDropArea::OnPointerExit(const PointerPtr& pointer) {
    OnDropAreaEvent(pointer, *this, OnDropType::PointerExit);
}

void DragDropArea::OnPointerDown(const PointerPtr& pointer) {
    pointDownData = pointer;
    holdTimer = 0;
    holded = false;
    OnDragEvent(pointer, *this, EventType::PointerDown);
}

void DragDropArea::OnFrame() {
    if (!pointDownData) return;
    constexpr float holdDuration = 0.5f;
    holdTimer += Service<host::Clock>().UnscaledDeltaTime();
    if (holdTimer <= holdDuration) return;
    holded = true;
    OnDragEvent(std::exchange(pointDownData, nullptr), *this, EventType::Holding);
}

void DragDropArea::OnBeginDrag(const PointerPtr& pointer) {
    if (holded) return;
    pointDownData = nullptr;
    OnDragEvent(pointer, *this, EventType::BeginDrag);
}

void DragDropArea::OnDrag(const PointerPtr& pointer) {
    if (!holded) OnDragEvent(pointer, *this, EventType::Draging);
}

void DragDropArea::OnPointerUp(const PointerPtr& pointer) {
    pointDownData = nullptr;
    holded = false;
    OnDragEvent(pointer, *this, EventType::PointerUp);
}

}  // namespace ruvo
