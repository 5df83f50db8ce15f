#include "host/ui/RectTransform.h"

#include <glm/common.hpp>
#include <glm/matrix.hpp>
#include <utility>

#include "host/ui/Canvas.h"

namespace ruvo::host {

void RectTransform::OnAdded() {
    GetNode().transform.SetPlacement(this);
}

void RectTransform::Set(Vector2& member, Vector2 value) {
    if (std::exchange(member, value) != value) GetNode().MarkChanged();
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
    if (const Canvas* root = RootCanvas()) return Vector3(root->ScreenCenter(), 0);
    return Vector3(AnchorPoint() + anchoredPosition, depth);
}

void RectTransform::SetLocalPosition(Vector3 position) {
    SetAnchoredPosition(Vector2(position) - AnchorPoint());
    if (std::exchange(depth, position.z) != position.z) GetNode().MarkChanged();
}

Vector3 RectTransform::LocalScale(Vector3 own) const {
    const Canvas* root = RootCanvas();
    return root ? Vector3(root->PixelsPerUnit()) : own;
}

Vector2 RectTransform::FromScreen(Vector2 point) const {
    const Matrix matrix = GetNode().transform.WorldMatrix();
    const glm::mat2 turn{Vector2(matrix[0]), Vector2(matrix[1])};
    if (glm::determinant(turn) == 0) return Vector2(0);
    return glm::inverse(turn) * (point - Vector2(matrix[3]));
}

Vector2 RectTransform::ToScreen(Vector2 local) const {
    return Vector2(GetNode().transform.WorldMatrix() * Vector4(local, 0, 1));
}

Canvas* RectTransform::GetCanvas() const {
    for (const RectTransform* rect = this; rect; rect = rect->Parent()) {
        if (rect->canvas) return rect->canvas.Get();
    }
    return nullptr;
}

}  // namespace ruvo::host
