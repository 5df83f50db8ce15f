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
    GetNode().transform.SetOverride(this);
    GetNode().MarkChanged();
}

void RectTransform::SetLayoutProperty(Vector2& member, Vector2 value) {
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

const Canvas* RectTransform::AsRootCanvas() const {
    if (Parent()) return nullptr;
    return canvas ? canvas.Get() : GetNode().Peek<Canvas>();
}

void RectTransform::OnNodeChanged() {
    // Invalidates the ancestors' layout groups, which depend on this object's size. The object's
    // own group detects a new size itself.
    for (RectTransform* ancestor = Parent(); ancestor && ancestor->layoutGroup;
         ancestor = ancestor->Parent()) {
        ancestor->layoutGroup->MarkDirty();
    }
}

void RectTransform::UpdateLayout() const {
    // Runs up to three passes, since one layout group may invalidate another, e.g. if a text needs
    // more lines.
    for (int pass = 0; pass < 3; ++pass) {
        bool isPending = false;
        for (const RectTransform* rect = this; rect; rect = rect->Parent()) {
            if (!rect->layoutGroup) continue;
            if (rect->layoutGroup->IsArranging()) return;
            isPending = isPending || rect->layoutGroup->IsDirty();
        }
        if (!isPending) return;
        UpdateLayoutFromRoot();
    }
}

void RectTransform::UpdateLayoutFromRoot() const {
    if (const RectTransform* parent = Parent()) parent->UpdateLayoutFromRoot();
    if (layoutGroup) layoutGroup->UpdateLayout();
}

Vector2 RectTransform::Size() const {
    UpdateLayout();
    return SizeWithoutLayout();
}

Vector2 RectTransform::SizeWithoutLayout() const {
    if (const RectTransform* parent = Parent()) {
        const Vector2 fraction = anchorMax - anchorMin;
        if (fraction == Vector2(0)) return glm::min(sizeDelta, maxSize);
        return glm::min(parent->SizeWithoutLayout() * fraction + sizeDelta, maxSize);
    }
    const Canvas* root = AsRootCanvas();
    return root ? root->ScreenSize() : sizeDelta;
}

void RectTransform::SetSize(Vector2 size) {
    const Vector2 oldSize = Size();
    const RectTransform* parent = Parent();
    const Vector2 stretch =
        parent ? parent->SizeWithoutLayout() * (anchorMax - anchorMin) : oldSize - sizeDelta;
    Vector2 delta = sizeDelta, limit = maxSize;
    for (int axis = 0; axis < 2; ++axis) {
        if (size[axis] == oldSize[axis]) continue;
        delta[axis] = size[axis] - stretch[axis];
        limit[axis] = unlimitedSize;
    }
    SetSizeDelta(delta);
    SetMaxSize(limit);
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
    return parent ? parent->GetRect().PointAt(glm::mix(anchorMin, anchorMax, pivot)) : Vector2(0);
}

Vector3 RectTransform::LocalPosition() const {
    if (const Canvas* root = AsRootCanvas()) return Vector3(root->WorldMatrix()[3]);
    // Calculated first, since it may run layout groups that move this rectangle.
    const Vector2 anchor = AnchorPoint();
    return Vector3(anchor + anchoredPosition, depth);
}

void RectTransform::SetLocalPosition(Vector3 position) {
    SetAnchoredPosition(Vector2(position) - AnchorPoint());
    SetDepth(position.z);
}

Vector3 RectTransform::LocalScale(Vector3 ownScale) const {
    const Canvas* root = AsRootCanvas();
    return root ? Vector3(root->WorldScale()) : ownScale;
}

std::optional<Matrix> RectTransform::FixedWorldMatrix() const {
    const Canvas* root = AsRootCanvas();
    if (!root) return std::nullopt;
    return root->WorldMatrix() * glm::mat4_cast(GetNode().transform.Rotation());
}

Vector2 RectTransform::ScreenToLocal(Vector2 point) const {
    return ScreenToLocal(point, GetCamera());
}

Vector2 RectTransform::ScreenToLocal(Vector2 point, const Camera* camera) const {
    const Ray ray = camera ? camera->ScreenToRay(point) : Ray{Vector3(point, 0), {0, 0, 1}};
    const Matrix matrix = GetNode().transform.WorldMatrix();
    const Vector3 right(matrix[0]), up(matrix[1]), pivotPosition(matrix[3]);
    const Vector3 normal = glm::cross(right, up);
    const float slope = glm::dot(ray.direction, normal);
    // The rectangle is viewed edge-on or has a scale of 0.
    if (slope == 0) return Vector2(0);
    const float distance = glm::dot(pivotPosition - ray.origin, normal) / slope;
    const Vector3 offset = ray.origin + ray.direction * distance - pivotPosition;
    return Vector2(glm::dot(glm::cross(offset, up), normal),
                   glm::dot(glm::cross(right, offset), normal)) /
           glm::dot(normal, normal);
}

Vector2 RectTransform::LocalToScreen(Vector2 localPoint) const {
    const Vector3 worldPoint(GetNode().transform.WorldMatrix() * Vector4(localPoint, 0, 1));
    const Camera* camera = GetCamera();
    return Vector2(camera ? camera->WorldToScreen(worldPoint) : worldPoint);
}

Camera* RectTransform::GetCamera() const {
    const Canvas* parentCanvas = GetCanvas();
    return parentCanvas ? parentCanvas->GetCamera() : nullptr;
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
