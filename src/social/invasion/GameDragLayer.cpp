#include "social/invasion/GameDragLayer.h"

#include <algorithm>
#include <cmath>

#include "base/Services.h"
#include "host/time/Clock.h"
#include "host/ui/EventSystem.h"
#include "host/ui/Tweens.h"

namespace ruvo {

namespace {

/// The lower limit counts first, also where the limits have changed places.
float LimitFromBelow(float value, float least, float most) {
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

float GameDragLayer::Aside() const {
    return std::max(rectView->Width() - container->Width(), 0.0f) / 2;
}

Vector2 GameDragLayer::Limit(Vector2 position) const {
    const float aside = Aside();
    return {LimitFromBelow(position.x, aside - edgePos.x, aside),
            LimitFromBelow(position.y, edgePos.y, 0)};
}

Vector2 GameDragLayer::FindCenter(const host::RectTransform& thing,
                                  const host::RectTransform& ground) const {
    const Vector2 place = thing.AnchoredPosition();
    return {
        -(place.x + thing.SizeDelta().x * 0.5f + ground.Width() * 0.5f - Trans2D().Width() * 0.5f),
        -(place.y + thing.Height() * 0.5f)};
}

void GameDragLayer::ZoomToPoint(Vector2 point) {
    constexpr float seconds = 0.7f;
    const Vector2 now = container->AnchoredPosition();
    if (!allowMoveX) point.x = now.x;
    if (!allowMoveY) point.y = now.y;
    if (moveClamped) point = Limit(point);
    host::StopTweens(*container);
    host::Play(host::MoveTo(*container, point, seconds, host::Snapping::WholeUnits)
                   .Ease(host::Ease::InSine));
}

void GameDragLayer::OnBeginDrag(const host::PointerPtr& pointer) {
    // Two fingers would pull it to and fro.
    if (dragging && dragging->isDragging) return;
    dragging = pointer;
    lastPos = pointer->pressPosition;
}

Vector2 GameDragLayer::WheelStep() const {
    return Vector2(allowMoveX, allowMoveY) * Trans2D().Width() / 4.0f *
           Trans2D().GetCanvas()->PixelsPerUnit();
}

void GameDragLayer::OnDrag(const host::PointerPtr& pointer) {
    if (dragging != pointer) return;
    // Fingers count pixels.
    Vector2 way = (pointer->position - lastPos) / Trans2D().GetCanvas()->PixelsPerUnit();
    if (!allowMoveX) way.x = 0;
    if (!allowMoveY) way.y = 0;
    host::StopTweens(*container);
    const Vector2 place = container->AnchoredPosition() + way;
    container->SetAnchoredPosition(moveClamped ? Limit(place) : place);
    lastPos = pointer->position;
}

void GameDragLayer::OnFrame() {
    if (isTouching) return;
    const float pull = static_cast<float>(Service<host::Clock>().DeltaTime()) * 4;
    const Vector2 place = container->AnchoredPosition(), far = edgePos + padding;
    Vector2 back(0);
    const float x = place.x - Aside();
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
