#include "social/invasion/GameDragLayer.h"

#include <algorithm>
#include <cmath>

#include "base/Services.h"
#include "host/time/Clock.h"
#include "host/ui/EventSystem.h"
#include "host/ui/Tweens.h"

namespace ruvo {

namespace {

/// Like `std::clamp`, but `least` may exceed `most`. In that case, returns `least` for all values
/// below it, otherwise `most`.
float ClampLowerFirst(float value, float least, float most) {
    return value < least ? least : std::min(value, most);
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

float GameDragLayer::CenteringMargin() const {
    return std::max(rectView->Width() - container->Width(), 0.0f) / 2;
}

Vector2 GameDragLayer::ClampPosition(Vector2 position) const {
    const float aside = CenteringMargin();
    return {ClampLowerFirst(position.x, aside - edgePos.x, aside),
            ClampLowerFirst(position.y, edgePos.y, 0)};
}

Vector2 GameDragLayer::FindCenteredPosition(const host::RectTransform& target,
                                            const host::RectTransform& parent) const {
    const Vector2 place = target.AnchoredPosition();
    return {
        -(place.x + target.SizeDelta().x * 0.5f + parent.Width() * 0.5f - Trans2D().Width() * 0.5f),
        -(place.y + target.Height() * 0.5f)};
}

void GameDragLayer::ZoomToPoint(Vector2 point) {
    constexpr float seconds = 0.7f;
    const Vector2 now = container->AnchoredPosition();
    if (!allowMoveX) point.x = now.x;
    if (!allowMoveY) point.y = now.y;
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
    const Vector2 place = container->AnchoredPosition() + movement;
    container->SetAnchoredPosition(moveClamped ? ClampPosition(place) : place);
    lastPos = pointer->position;
}

void GameDragLayer::OnFrame() {
    if (isTouching) return;
    const float pull = static_cast<float>(Service<host::Clock>().DeltaTime()) * 4;
    const Vector2 place = container->AnchoredPosition(), far = edgePos + padding;
    Vector2 back(0);
    const float x = place.x - CenteringMargin();
    if (x < -far.x) {
        back.x = (std::abs(x) - far.x) * pull;
    } else if (x > padding.x) {
        back.x = (padding.x - x) * pull;
    }
    if (place.y < -far.y) {
        back.y = (far.y - place.y) * pull;
    } else if (place.y > padding.y) {
        back.y = (padding.y - place.y) * pull;
    }
    if (back != Vector2(0)) container->SetAnchoredPosition(place + back);
}

}  // namespace ruvo
