#include "social/invasion/GameDragLayer.h"

#include <algorithm>
#include <cmath>

#include "base/Services.h"
#include "host/time/Clock.h"
#include "host/ui/EventSystem.h"
#include "host/ui/Tweens.h"

namespace ruvo {

namespace {

/// Clamps a value to a range whose minimum may exceed its maximum. In that case, returns `min` for
/// all values below it, otherwise `max`.
float ClampLowerFirst(float value, float min, float max) {
    return value < min ? min : std::min(value, max);
}

}  // namespace

void GameDragLayer::OnCreated() {
    UIBaseView::OnCreated();
    if (!rectView) rectView = &Trans2D();
    UpdateEdge();
}

void GameDragLayer::SetViewSize(Vector2 size) {
    rectView->SetSize(size);
    UpdateEdge();
}

void GameDragLayer::UpdateEdge() {
    edgePos = glm::max(container->Size() - rectView->Size(), Vector2(0)) + mapOffset;
}

float GameDragLayer::GetCenteringMargin() const {
    return std::max(rectView->Width() - container->Width(), 0.0f) / 2;
}

Vector2 GameDragLayer::ClampPosition(Vector2 position) const {
    const float margin = GetCenteringMargin();
    return {ClampLowerFirst(position.x, margin - edgePos.x, margin),
            ClampLowerFirst(position.y, edgePos.y, 0)};
}

Vector2 GameDragLayer::FindCenteredPosition(const host::RectTransform& target,
                                            const host::RectTransform& parent) const {
    const Vector2 position = target.AnchoredPosition();
    return {-(position.x + target.SizeDelta().x * (0.5f - target.Pivot().x) +
              parent.Width() * 0.5f - Trans2D().Width() * 0.5f),
            -(position.y + target.Height() * 0.5f)};
}

void GameDragLayer::ZoomToPoint(Vector2 point) {
    constexpr float seconds = 0.7f;
    const Vector2 currentPosition = container->AnchoredPosition();
    if (!allowMoveX) point.x = currentPosition.x;
    if (!allowMoveY) point.y = currentPosition.y;
    if (moveClamped) point = ClampPosition(point);
    host::StopTweens(*container);
    host::Play(host::MoveTo(*container, point, seconds, host::Snapping::WholeUnits)
                   .Ease(host::Ease::InSine));
}

void GameDragLayer::OnBeginDrag(const host::PointerPtr& pointer) {
    // Ignores a second finger, which would make the map jump back and forth.
    if (dragPointer && dragPointer->isDragging) return;
    dragPointer = pointer;
    lastPos = pointer->pressPosition;
}

Vector2 GameDragLayer::WheelStep() const {
    return Vector2(allowMoveX, allowMoveY) * Trans2D().Width() / 4.0f *
           Trans2D().GetCanvas()->PixelsPerUnit();
}

void GameDragLayer::OnDrag(const host::PointerPtr& pointer) {
    if (dragPointer != pointer) return;
    // Pointer positions are in pixels.
    Vector2 movement = (pointer->position - lastPos) / Trans2D().GetCanvas()->PixelsPerUnit();
    if (!allowMoveX) movement.x = 0;
    if (!allowMoveY) movement.y = 0;
    host::StopTweens(*container);
    const Vector2 position = container->AnchoredPosition() + movement;
    container->SetAnchoredPosition(moveClamped ? ClampPosition(position) : position);
    lastPos = pointer->position;
}

void GameDragLayer::OnFrame() {
    if (isTouching) return;
    const float returnSpeed = static_cast<float>(Service<host::Clock>().DeltaTime()) * 4;
    const Vector2 position = container->AnchoredPosition(), maxOffset = edgePos + padding;
    Vector2 back(0);
    const float x = position.x - GetCenteringMargin();
    if (x < -maxOffset.x) {
        back.x = (std::abs(x) - maxOffset.x) * returnSpeed;
    } else if (x > padding.x) {
        back.x = (padding.x - x) * returnSpeed;
    }
    if (position.y < -maxOffset.y) {
        back.y = (maxOffset.y - position.y) * returnSpeed;
    } else if (position.y > padding.y) {
        back.y = (padding.y - position.y) * returnSpeed;
    }
    if (back != Vector2(0)) container->SetAnchoredPosition(position + back);
}

}  // namespace ruvo
