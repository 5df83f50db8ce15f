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

/// Returns how far the content moves when it is pulled beyond its end by `pull`. The resistance
/// increases with distance.
float RubberBandOffset(float pull, float viewLength) {
    const float shown = (1 - 1 / (std::abs(pull) * 0.55f / viewLength + 1)) * viewLength;
    return std::copysign(shown, pull);
}

/// The time in seconds that overscrolled content takes to spring back, and the fraction of its
/// velocity that remains after one second.
constexpr float elasticity = 0.1f;
constexpr float deceleration = 0.135f;

}  // namespace

RectTransform* ScrollArea::Viewport() const {
    if (viewport) return viewport.Get();
    return content ? content->Parent() : nullptr;
}

void ScrollArea::OnDisabled() {
    dragPointer = nullptr;
    velocity = Vector2(0);
}

void ScrollArea::OnDragPossible(const PointerPtr&) {
    if (dragPointer) return;
    velocity = Vector2(0);
    screen = Service<Screen>().Size();
}

void ScrollArea::OnBeginDrag(const PointerPtr& pointer) {
    if (!content || !Viewport() || (dragPointer && dragPointer != pointer)) return;
    dragPointer = pointer;
    // The window has been resized since the press.
    if (screen != Service<Screen>().Size()) return Hold(pointer->position);
    // Starts the drag at the threshold. At a low frame rate, a fast finger may already be far
    // beyond it.
    const Vector2 offset = pointer->position - pointer->pressPosition;
    const float least = EventSystem::Current().DragThreshold();
    Hold(pointer->pressPosition +
         offset * std::min(least / std::max(glm::length(offset), 1.0f), 1.0f));
}

void ScrollArea::Hold(Vector2 point) {
    screen = Service<Screen>().Size();
    pressPoint = Viewport()->FromScreen(point);
    contentStart = lastPosition = content->AnchoredPosition();
}

void ScrollArea::OnDrag(const PointerPtr& pointer) {
    if (dragPointer != pointer || !content || !Viewport()) return;
    // Restarts the drag after the window is resized, since the finger is now over another point.
    if (screen != Service<Screen>().Size()) Hold(pointer->position);
    const Vector2 view = Viewport()->Size();
    Vector2 position = contentStart + Viewport()->FromScreen(pointer->position) - pressPoint;
    Vector2 overshoot = Overshoot(position - content->AnchoredPosition());
    if (pointer->isWheel) {
        // Limits how far the wheel pulls the content beyond its end. It only goes far enough to
        // make lists load more data if the content was already at its end.
        const bool isFromEnd = glm::distance(position + overshoot, contentStart) < 1;
        const float maxPull = isFromEnd ? 300 : 100;
        const Vector2 spare = overshoot - glm::clamp(overshoot, -maxPull, maxPull);
        pressPoint -= spare;
        position += spare;
        overshoot -= spare;
    }
    if (movement != Movement::Unrestricted) position += overshoot;
    if (movement == Movement::Elastic) {
        for (int axis = 0; axis < 2; ++axis) {
            if (view[axis] > 0) position[axis] -= RubberBandOffset(overshoot[axis], view[axis]);
        }
    }
    MoveContent(position);
}

void ScrollArea::OnEndDrag(const PointerPtr& pointer) {
    if (dragPointer == pointer) dragPointer = nullptr;
}

Vector2 ScrollArea::WheelStep() const {
    if (!content || !Viewport()) return Vector2(0);
    constexpr float row = 160, shareOfGlide = 0.3f;
    const float length = inertia ? row * (1 - shareOfGlide) : row;
    const Vector2 scale(content->GetNode().transform.Scale());
    const Vector2 hidden = content->Size() * scale - Viewport()->Size();
    const Vector2 step(horizontal && hidden.x > 1 ? length : 0,
                       vertical && hidden.y > 1 ? length : 0);
    return Viewport()->ToScreen(step) - Viewport()->ToScreen(Vector2(0));
}

void ScrollArea::MoveContent(Vector2 position) {
    const Vector2 now = content->AnchoredPosition();
    if (!horizontal) position.x = now.x;
    if (!vertical) position.y = now.y;
    content->SetAnchoredPosition(position);
}

Vector2 ScrollArea::Overshoot(Vector2 move) const {
    const Rect view = Viewport()->GetRect();
    const Vector3 place = content->LocalPosition();
    const Vector2 scale(content->GetNode().transform.Scale());
    const Rect own = content->GetRect();
    Vector2 overshoot(0);
    for (int axis = 0; axis < 2; ++axis) {
        if (axis == 0 ? !horizontal : !vertical) continue;
        float low = place[axis] + own.min[axis] * scale[axis];
        float high = place[axis] + own.max[axis] * scale[axis];
        // Content that is smaller than the viewport is aligned by its pivot.
        const float spare = view.Size()[axis] - (high - low);
        if (spare > 0) {
            low -= spare * content->Pivot()[axis];
            high += spare * (1 - content->Pivot()[axis]);
        }
        low += move[axis];
        high += move[axis];
        if (low > view.min[axis]) {
            overshoot[axis] = view.min[axis] - low;
        } else if (high < view.max[axis]) {
            overshoot[axis] = view.max[axis] - high;
        }
    }
    return overshoot;
}

void ScrollArea::SpringBack(int axis, float overshoot, float delta, Vector2& position) {
    // A critically damped spring that pulls the content back to its end.
    const float omega = 2 / elasticity;
    const float decay = std::exp(-omega * delta);
    const float change = -overshoot;
    const float push = (velocity[axis] + omega * change) * delta;
    velocity[axis] = (velocity[axis] - omega * push) * decay;
    position[axis] += overshoot + (change + push) * decay;
    if (std::abs(velocity[axis]) < 1 && std::abs(overshoot) < 0.5f) {
        velocity[axis] = 0;
        position[axis] = content->AnchoredPosition()[axis] + overshoot;
    }
}

void ScrollArea::UpdateScrollBar() {
    if (!bar) return;
    const int axis = vertical ? 1 : 0;
    const Rect view = Viewport()->GetRect(), own = content->GetRect();
    const float scale = content->GetNode().transform.Scale()[axis];
    const float length = own.Size()[axis] * scale, seen = view.Size()[axis];
    bar->GetNode().SetActive(length > seen + 1);
    if (length <= seen + 1) return;
    const float start = content->LocalPosition()[axis] + own.min[axis] * scale;
    // The bar has a minimum length, so it stays visible in very long lists.
    const float fraction = std::max(seen / length, 0.08f);
    const float place = (view.min[axis] - start) / (length - seen) * (1 - fraction);
    Vector2 low = bar->AnchorMin(), high = bar->AnchorMax();
    low[axis] = std::clamp(place, 0.0f, 1.0f);
    high[axis] = std::clamp(place + fraction, 0.0f, 1.0f);
    bar->SetAnchors(low, high);
}

void ScrollArea::OnFrame() {
    if (!content || !Viewport()) return;
    UpdateScrollBar();
    const float delta = Service<Clock>().UnscaledDeltaTime();
    if (delta <= 0) return;
    Vector2 position = content->AnchoredPosition();
    if (dragPointer) {
        if (inertia) {
            // Averages the speed over about a tenth of a second, regardless of the frame rate.
            const Vector2 speed = (position - lastPosition) / delta;
            velocity += (speed - velocity) * (1 - std::exp(-11 * delta));
        }
        lastPosition = position;
        return;
    }
    const Vector2 overshoot = Overshoot();
    if (overshoot == Vector2(0) && velocity == Vector2(0)) return;
    for (int axis = 0; axis < 2; ++axis) {
        if (movement == Movement::Elastic && overshoot[axis] != 0) {
            SpringBack(axis, overshoot[axis], delta, position);
        } else if (inertia) {
            velocity[axis] *= std::pow(deceleration, delta);
            if (std::abs(velocity[axis]) < 1) velocity[axis] = 0;
            position[axis] += velocity[axis] * delta;
        } else {
            velocity[axis] = 0;
        }
    }
    if (movement == Movement::Clamped)
        position += Overshoot(position - content->AnchoredPosition());
    MoveContent(position);
}

}  // namespace ruvo::host
