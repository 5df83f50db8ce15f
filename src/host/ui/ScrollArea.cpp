#include "host/ui/ScrollArea.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/Services.h"
#include "host/device/Screen.h"
#include "host/time/Clock.h"

namespace ruvo::host {

namespace {

/// Returns how far overscrolled content moves when the player drags it by `pull` beyond its end.
/// The resistance increases with the distance.
float RubberBandOffset(float pull, float viewLength) {
    const float offset = (1 - 1 / (std::abs(pull) * 0.55f / viewLength + 1)) * viewLength;
    return std::copysign(offset, pull);
}

/// The smoothing time in seconds with which overscrolled content springs back, and the fraction of
/// the scroll velocity that remains after one second.
constexpr float springSmoothingTime = 0.1f;
constexpr float velocityRetention = 0.135f;

}  // namespace

RectTransform* ScrollArea::Viewport() const {
    if (viewport) return viewport.Get();
    return content ? content->Parent() : nullptr;
}

void ScrollArea::OnDisabled() {
    dragPointer = nullptr;
    velocity = Vector2(0);
}

void ScrollArea::OnPotentialDrag(const PointerPtr&) {
    if (dragPointer) return;
    velocity = Vector2(0);
    screen = Service<Screen>().Size();
}

void ScrollArea::OnBeginDrag(const PointerPtr& pointer) {
    if (!content || !Viewport() || (dragPointer && dragPointer != pointer)) return;
    dragPointer = pointer;
    // Restarts the drag if the window has been resized since the press.
    if (screen != Service<Screen>().Size()) return Hold(pointer->position);
    // Starts the drag at the threshold. At a low frame rate, a fast finger may already be far
    // beyond it.
    const Vector2 offset = pointer->position - pointer->pressPosition;
    const float threshold = EventSystem::Current().DragThreshold();
    Hold(pointer->pressPosition +
         offset * std::min(threshold / std::max(glm::length(offset), 1.0f), 1.0f));
}

void ScrollArea::Hold(Vector2 point) {
    screen = Service<Screen>().Size();
    dragStartPoint = Viewport()->ScreenToLocal(point);
    initialContentPosition = lastContentPosition = content->AnchoredPosition();
}

void ScrollArea::OnDrag(const PointerPtr& pointer) {
    if (dragPointer != pointer || !content || !Viewport()) return;
    // Restarts the drag after the window is resized, since the finger is now over another point.
    if (screen != Service<Screen>().Size()) Hold(pointer->position);
    const Vector2 view = Viewport()->Size();
    Vector2 position =
        initialContentPosition + Viewport()->ScreenToLocal(pointer->position) - dragStartPoint;
    Vector2 correction = OffsetToBounds(position - content->AnchoredPosition());
    if (pointer->isMouseWheel) {
        // Limits how far the wheel can pull the content beyond its end. The limit is higher if the
        // content was already at its end, so that lists can then load more data.
        const bool isFromEnd = glm::distance(position + correction, initialContentPosition) < 1;
        const float maxPull = isFromEnd ? 300 : 100;
        const Vector2 excess = correction - glm::clamp(correction, -maxPull, maxPull);
        dragStartPoint -= excess;
        position += excess;
        correction -= excess;
    }
    if (movement != Movement::Unrestricted) position += correction;
    if (movement == Movement::Elastic) {
        for (int axis = 0; axis < 2; ++axis) {
            if (view[axis] > 0) position[axis] -= RubberBandOffset(correction[axis], view[axis]);
        }
    }
    MoveContent(position);
}

void ScrollArea::OnEndDrag(const PointerPtr& pointer) {
    if (dragPointer == pointer) dragPointer = nullptr;
}

Vector2 ScrollArea::WheelStep() const {
    if (!content || !Viewport()) return Vector2(0);
    constexpr float rowHeight = 160, glideFraction = 0.3f;
    const float length = hasInertia ? rowHeight * (1 - glideFraction) : rowHeight;
    const Vector2 scale(content->GetNode().transform.Scale());
    const Vector2 hiddenSize = content->Size() * scale - Viewport()->Size();
    const Vector2 step(isHorizontal && hiddenSize.x > 1 ? length : 0,
                       isVertical && hiddenSize.y > 1 ? length : 0);
    return Viewport()->LocalToScreen(step) - Viewport()->LocalToScreen(Vector2(0));
}

void ScrollArea::MoveContent(Vector2 position) {
    const Vector2 currentPosition = content->AnchoredPosition();
    if (!isHorizontal) position.x = currentPosition.x;
    if (!isVertical) position.y = currentPosition.y;
    content->SetAnchoredPosition(position);
}

Vector2 ScrollArea::OffsetToBounds(Vector2 displacement) const {
    const Rect view = Viewport()->GetRect();
    const Vector3 contentPosition = content->LocalPosition();
    const Vector2 scale(content->GetNode().transform.Scale());
    const Rect contentRect = content->GetRect();
    Vector2 correction(0);
    for (int axis = 0; axis < 2; ++axis) {
        if (axis == 0 ? !isHorizontal : !isVertical) continue;
        float contentStart = contentPosition[axis] + contentRect.min[axis] * scale[axis];
        float contentEnd = contentPosition[axis] + contentRect.max[axis] * scale[axis];
        // Content that is smaller than the viewport is aligned by its pivot.
        const float spareLength = view.Size()[axis] - (contentEnd - contentStart);
        if (spareLength > 0) {
            contentStart -= spareLength * content->Pivot()[axis];
            contentEnd += spareLength * (1 - content->Pivot()[axis]);
        }
        contentStart += displacement[axis];
        contentEnd += displacement[axis];
        if (contentStart > view.min[axis]) {
            correction[axis] = view.min[axis] - contentStart;
        } else if (contentEnd < view.max[axis]) {
            correction[axis] = view.max[axis] - contentEnd;
        }
    }
    return correction;
}

void ScrollArea::SpringBack(int axis, float correction, float delta, Vector2& position) {
    // A critically damped spring that pulls the content back to its end.
    const float omega = 2 / springSmoothingTime;
    const float decay = std::exp(-omega * delta);
    const float change = -correction;
    const float push = (velocity[axis] + omega * change) * delta;
    velocity[axis] = (velocity[axis] - omega * push) * decay;
    position[axis] += correction + (change + push) * decay;
    if (std::abs(velocity[axis]) < 1 && std::abs(correction) < 0.5f) {
        velocity[axis] = 0;
        position[axis] = content->AnchoredPosition()[axis] + correction;
    }
}

void ScrollArea::UpdateScrollBar() {
    if (!scrollBar) return;
    const int axis = isVertical ? 1 : 0;
    const Rect view = Viewport()->GetRect(), contentRect = content->GetRect();
    const float scale = content->GetNode().transform.Scale()[axis];
    const float length = contentRect.Size()[axis] * scale, viewLength = view.Size()[axis];
    scrollBar->GetNode().SetActive(length > viewLength + 1);
    if (length <= viewLength + 1) return;
    const float start = content->LocalPosition()[axis] + contentRect.min[axis] * scale;
    // The bar has a minimum length, so it stays visible in very long lists.
    const float fraction = std::max(viewLength / length, 0.08f);
    const float barStart = (view.min[axis] - start) / (length - viewLength) * (1 - fraction);
    Vector2 barAnchorMin = scrollBar->AnchorMin(), barAnchorMax = scrollBar->AnchorMax();
    barAnchorMin[axis] = std::clamp(barStart, 0.0f, 1.0f);
    barAnchorMax[axis] = std::clamp(barStart + fraction, 0.0f, 1.0f);
    scrollBar->SetAnchors(barAnchorMin, barAnchorMax);
}

void ScrollArea::OnFrame() {
    if (!content || !Viewport()) return;
    UpdateScrollBar();
    const float delta = Service<Clock>().UnscaledDeltaTime();
    if (delta <= 0) return;
    Vector2 position = content->AnchoredPosition();
    if (dragPointer) {
        if (hasInertia) {
            // Averages the speed over about a tenth of a second, regardless of the frame rate.
            const Vector2 speed = (position - lastContentPosition) / delta;
            velocity += (speed - velocity) * (1 - std::exp(-11 * delta));
        }
        lastContentPosition = position;
        return;
    }
    const Vector2 correction = OffsetToBounds();
    if (correction == Vector2(0) && velocity == Vector2(0)) return;
    for (int axis = 0; axis < 2; ++axis) {
        if (movement == Movement::Elastic && correction[axis] != 0) {
            SpringBack(axis, correction[axis], delta, position);
        } else if (hasInertia) {
            velocity[axis] *= std::pow(velocityRetention, delta);
            if (std::abs(velocity[axis]) < 1) velocity[axis] = 0;
            position[axis] += velocity[axis] * delta;
        } else {
            velocity[axis] = 0;
        }
    }
    if (movement == Movement::Clamped)
        position += OffsetToBounds(position - content->AnchoredPosition());
    MoveContent(position);
}

}  // namespace ruvo::host
