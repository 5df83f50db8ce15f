#include "host/ui/RectTransform.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <utility>

#include "host/render/Camera.h"
#include "host/ui/Canvas.h"

namespace ruvo::host {

void RectTransform::OnAdded() {
    GetNode().transform.SetPlacement(this);
}

void RectTransform::Set(Vector2& member, Vector2 value) {
    if (std::exchange(member, value) != value) GetNode().MarkChanged();
}

void RectTransform::SetDepth(float value) {
    if (std::exchange(depth, value) != value) GetNode().MarkChanged();
}

void RectTransform::SetAnchors(Vector2 min, Vector2 max) {
    SetAnchorMin(min);
    SetAnchorMax(max);
}

void RectTransform::SetOffsets(Vector2 min, Vector2 max) {
    SetSizeDelta(max - min);
    SetAnchoredPosition(min + (max - min) * pivot);
}

const Canvas* RectTransform::RootCanvas() const {
    if (Parent()) return nullptr;
    return canvas ? canvas.Get() : GetNode().Peek<Canvas>();
}

Vector2 RectTransform::Size() const {
    if (const RectTransform* parent = Parent()) {
        const Vector2 share = anchorMax - anchorMin;
        return share == Vector2(0) ? sizeDelta : parent->Size() * share + sizeDelta;
    }
    const Canvas* root = RootCanvas();
    return root ? root->ScreenSize() : sizeDelta;
}

void RectTransform::SetSize(Vector2 size) {
    SetSizeDelta(sizeDelta + size - Size());
}

Rect RectTransform::GetRect() const {
    const Vector2 size = Size();
    return {-size * pivot, size * (Vector2(1) - pivot)};
}

void RectTransform::SetSpan(int axis, float start, float length) {
    const RectTransform* parent = Parent();
    const float parentLength = parent ? parent->Size()[axis] : 0;
    const float low = anchorMin[axis] * parentLength, high = anchorMax[axis] * parentLength;
    Vector2 position = anchoredPosition, delta = sizeDelta;
    delta[axis] = length - (high - low);
    position[axis] = start + length * pivot[axis] - (low + (high - low) * pivot[axis]);
    SetSizeDelta(delta);
    SetAnchoredPosition(position);
}

Vector2 RectTransform::AnchorPoint() const {
    const RectTransform* parent = Parent();
    return parent ? parent->GetRect().At(glm::mix(anchorMin, anchorMax, pivot)) : Vector2(0);
}

Vector3 RectTransform::LocalPosition() const {
    if (const Canvas* root = RootCanvas()) return Vector3(root->PlaceInWorld()[3]);
    return Vector3(AnchorPoint() + anchoredPosition, depth);
}

void RectTransform::SetLocalPosition(Vector3 position) {
    SetAnchoredPosition(Vector2(position) - AnchorPoint());
    SetDepth(position.z);
}

Vector3 RectTransform::LocalScale(Vector3 own) const {
    const Canvas* root = RootCanvas();
    return root ? Vector3(root->UnitInWorld()) : own;
}

std::optional<Matrix> RectTransform::FixedMatrix() const {
    const Canvas* root = RootCanvas();
    if (!root) return std::nullopt;
    return root->PlaceInWorld() * glm::mat4_cast(GetNode().transform.Rotation());
}

Vector2 RectTransform::FromScreen(Vector2 point) const {
    return FromScreen(point, GetCamera());
}

Vector2 RectTransform::FromScreen(Vector2 point, const Camera* camera) const {
    const Ray ray = camera ? camera->RayThrough(point) : Ray{Vector3(point, 0), {0, 0, 1}};
    const Matrix matrix = GetNode().transform.WorldMatrix();
    const Vector3 right(matrix[0]), up(matrix[1]), pivotPlace(matrix[3]);
    const Vector3 normal = glm::cross(right, up);
    const float slope = glm::dot(ray.direction, normal);
    // Seen from its edge, or shrunk to nothing.
    if (slope == 0) return Vector2(0);
    const float distance = glm::dot(pivotPlace - ray.origin, normal) / slope;
    const Vector3 place = ray.origin + ray.direction * distance - pivotPlace;
    return Vector2(glm::dot(glm::cross(place, up), normal),
                   glm::dot(glm::cross(right, place), normal)) /
           glm::dot(normal, normal);
}

Vector2 RectTransform::ToScreen(Vector2 local) const {
    const Vector3 place(GetNode().transform.WorldMatrix() * Vector4(local, 0, 1));
    const Camera* camera = GetCamera();
    return Vector2(camera ? camera->ToScreen(place) : place);
}

Camera* RectTransform::GetCamera() const {
    const Canvas* on = GetCanvas();
    return on ? on->GetCamera() : nullptr;
}

Canvas* RectTransform::GetCanvas() const {
    for (const RectTransform* rect = this; rect; rect = rect->Parent()) {
        if (rect->canvas) return rect->canvas.Get();
    }
    return nullptr;
}

}  // namespace ruvo::host
