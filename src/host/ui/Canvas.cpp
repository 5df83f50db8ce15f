#include "host/ui/Canvas.h"

#include <utility>

#include "base/Services.h"
#include "host/device/Screen.h"
#include "host/ui/Canvases.h"

namespace ruvo::host {

void Canvas::OnAdded() {
    RectTransform::Of(&GetNode())->canvas = this;
}

void Canvas::OnEnabled() {
    Service<Canvases>().Add(*this);
}

void Canvas::OnDisabled() {
    Service<Canvases>().Remove(*this);
}

void Canvas::SetSortingLayer(std::string value) {
    sortingLayer = std::move(value);
    GetNode().MarkChanged();
}

void Canvas::SetSortingOrder(int32_t value) {
    sortingOrder = value;
    GetNode().MarkChanged();
}

void Canvas::SetOverridesSorting(bool value) {
    overrideSorting = value;
    GetNode().MarkChanged();
}

void Canvas::SetReferenceSize(Vector2 size) {
    referenceSize = size;
    GetNode().MarkChanged();
}

float Canvas::PixelsPerUnit() const {
    return Service<Screen>().Height() / referenceSize.y;
}

Vector2 Canvas::ScreenSize() const {
    return Service<Screen>().Size() / PixelsPerUnit();
}

Vector2 Canvas::ScreenCenter() const {
    return Service<Screen>().Size() / 2.0f;
}

void CanvasGroup::OnAdded() {
    RectTransform::Of(&GetNode())->group = this;
}

void CanvasGroup::SetAlpha(float value) {
    if (std::exchange(alpha, value) != value) GetNode().MarkChanged();
}

void Mask::OnAdded() {
    RectTransform::Of(&GetNode())->mask = this;
}

}  // namespace ruvo::host
