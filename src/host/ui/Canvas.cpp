#include "host/ui/Canvas.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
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
    overridesSorting = value;
    GetNode().MarkChanged();
}

bool Canvas::HasOwnSorting() const {
    return overridesSorting || !RectTransform::Of(GetNode().Parent());
}

void Canvas::SetReferenceSize(Vector2 size) {
    referenceSize = size;
    GetNode().MarkChanged();
}

float Canvas::PixelsPerUnit() const {
    constexpr float minWidthFraction = 0.82f;
    const Vector2 screen = Service<Screen>().Size();
    return std::min(screen.y / referenceSize.y, screen.x / (referenceSize.x * minWidthFraction));
}

Vector2 Canvas::ScreenSize() const {
    return Service<Screen>().Size() / PixelsPerUnit();
}

Vector2 Canvas::ScreenCenter() const {
    return Service<Screen>().Size() / 2.0f;
}

Camera* Canvas::GetCamera() const {
    const RectTransform* parent = RectTransform::Of(GetNode().Parent());
    const Canvas* parentCanvas = parent ? parent->GetCanvas() : nullptr;
    return parentCanvas ? parentCanvas->GetCamera() : camera.Get();
}

void Canvas::SetCamera(Camera* value) {
    camera = value;
    GetNode().MarkChanged();
}

void Canvas::SetPlaneDistance(float value) {
    planeDistance = value;
    GetNode().MarkChanged();
}

float Canvas::WorldScale() const {
    return camera ? camera->VisibleHeightAt(planeDistance) / ScreenSize().y : PixelsPerUnit();
}

Matrix Canvas::WorldMatrix() const {
    Matrix matrix = glm::translate(Matrix(1), Vector3(ScreenCenter(), 0));
    if (camera) {
        const Transform& cameraTransform = camera->GetNode().transform;
        const Quaternion rotation = cameraTransform.WorldRotation();
        const Vector3 center =
            cameraTransform.WorldPosition() + rotation * Vector3(0, 0, planeDistance);
        matrix = glm::translate(Matrix(1), center) * glm::mat4_cast(rotation);
    }
    return glm::scale(matrix, Vector3(WorldScale()));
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

void Mask::SetCornerRadius(float value) {
    radius = value;
    GetNode().MarkChanged();
}

}  // namespace ruvo::host
