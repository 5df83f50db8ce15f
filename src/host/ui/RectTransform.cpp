#include "host/ui/RectTransform.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <utility>

#include "host/render/Camera.h"
#include "host/ui/Canvas.h"
#include "host/ui/Graphic.h"
#include "host/ui/LayoutGroup.h"

namespace ruvo::host {

void RectTransform::OnAdded() {
    GetNode().transform.SetPlacement(this);
    GetNode().MarkChanged();
}

void RectTransform::Set(Vector2& member, Vector2 value) {
    if (std::exchange(member, value) == value) return;
    GetNode().MarkChanged();
    // The graphic's vertices are relative to the pivot.
    if (&member == &pivot && graphic) graphic->MarkDirty();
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

void RectTransform::OnNodeChanged() {
    // The layout groups above depend on this object's size. The object's own group detects a new
    // size itself.
    for (RectTransform* above = Parent(); above && above->layout; above = above->Parent()) {
        above->layout->MarkDirty();
    }
}

void RectTransform::UpdateLayout() const {
    // Running one group may make another one pending, e.g. if a text needs more lines.
    for (int round = 0; round < 3; ++round) {
        bool isPending = false;
        for (const RectTransform* rect = this; rect; rect = rect->Parent()) {
            if (!rect->layout) continue;
            if (rect->layout->IsArranging()) return;
            isPending = isPending || rect->layout->IsDirty();
        }
        if (!isPending) return;
        UpdateLayoutFromTop();
    }
}

void RectTransform::UpdateLayoutFromTop() const {
    if (const RectTransform* parent = Parent()) parent->UpdateLayoutFromTop();
    if (layout) layout->UpdateLayout();
}

Vector2 RectTransform::Size() const {
    UpdateLayout();
    return SizeWithoutLayout();
}

Vector2 RectTransform::SizeWithoutLayout() const {
    if (const RectTransform* parent = Parent()) {
        const Vector2 fraction = anchorMax - anchorMin;
        if (fraction == Vector2(0)) return glm::min(sizeDelta, sizeLimit);
        return glm::min(parent->SizeWithoutLayout() * fraction + sizeDelta, sizeLimit);
    }
    const Canvas* root = RootCanvas();
    return root ? root->ScreenSize() : sizeDelta;
}

void RectTransform::SetSize(Vector2 size) {
    const Vector2 before = Size();
    const RectTransform* parent = Parent();
    const Vector2 stretch =
        parent ? parent->SizeWithoutLayout() * (anchorMax - anchorMin) : before - sizeDelta;
    Vector2 delta = sizeDelta, limit = sizeLimit;
    for (int axis = 0; axis < 2; ++axis) {
        if (size[axis] == before[axis]) continue;
        delta[axis] = size[axis] - stretch[axis];
        limit[axis] = unlimited;
    }
    SetSizeDelta(delta);
    SetSizeLimit(limit);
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
    if (const Canvas* root = RootCanvas()) return Vector3(root->WorldMatrix()[3]);
    // Called first, since it may run layout groups that move this rectangle.
    const Vector2 anchor = AnchorPoint();
    return Vector3(anchor + anchoredPosition, depth);
}

void RectTransform::SetLocalPosition(Vector3 position) {
    SetAnchoredPosition(Vector2(position) - AnchorPoint());
    SetDepth(position.z);
}

Vector3 RectTransform::LocalScale(Vector3 own) const {
    const Canvas* root = RootCanvas();
    return root ? Vector3(root->UnitSizeInWorld()) : own;
}

std::optional<Matrix> RectTransform::FixedMatrix() const {
    const Canvas* root = RootCanvas();
    if (!root) return std::nullopt;
    return root->WorldMatrix() * glm::mat4_cast(GetNode().transform.Rotation());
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
    // The rectangle is seen edge-on or scaled to 0.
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

Canvas* RectTransform::GetSortingCanvas() const {
    for (const RectTransform* rect = this; rect; rect = rect->Parent()) {
        if (rect->canvas && rect->canvas->HasOwnSorting()) return rect->canvas.Get();
    }
    return nullptr;
}

Canvas* RectTransform::GetCanvas() const {
    for (const RectTransform* rect = this; rect; rect = rect->Parent()) {
        if (rect->canvas) return rect->canvas.Get();
    }
    return nullptr;
}

}  // namespace ruvo::host
