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

/// What is shown of a pull beyond the end: the further, the harder.
float Stretch(float pull, float viewLength) {
    const float shown = (1 - 1 / (std::abs(pull) * 0.55f / viewLength + 1)) * viewLength;
    return std::copysign(shown, pull);
}

/// The time in which a pulled content comes back, and the share of speed left after a second.
constexpr float elasticity = 0.1f;
constexpr float deceleration = 0.135f;

}  // namespace

RectTransform* ScrollArea::Viewport() const {
    if (viewport) return viewport.Get();
    return content ? content->Parent() : nullptr;
}

void ScrollArea::OnDisabled() {
    dragging = nullptr;
    velocity = Vector2(0);
}

void ScrollArea::OnDragPossible(const PointerPtr&) {
    if (dragging) return;
    velocity = Vector2(0);
    screen = Service<Screen>().Size();
}

void ScrollArea::OnBeginDrag(const PointerPtr& pointer) {
    if (!content || !Viewport() || (dragging && dragging != pointer)) return;
    dragging = pointer;
    // The press was in a window of another size.
    if (screen != Service<Screen>().Size()) return Hold(pointer->position);
    // On a slow display, a quick finger has come far beyond the place where it began to drag.
    const Vector2 way = pointer->position - pointer->pressPosition;
    const float least = EventSystem::Current().DragThreshold();
    Hold(pointer->pressPosition + way * std::min(least / std::max(glm::length(way), 1.0f), 1.0f));
}

void ScrollArea::Hold(Vector2 point) {
    screen = Service<Screen>().Size();
    pressPoint = Viewport()->FromScreen(point);
    contentStart = lastPosition = content->AnchoredPosition();
}

void ScrollArea::OnDrag(const PointerPtr& pointer) {
    if (dragging != pointer || !content || !Viewport()) return;
    // In a window of another size the finger is over another place, and the drag begins anew.
    if (screen != Service<Screen>().Size()) Hold(pointer->position);
    const Vector2 view = Viewport()->Size();
    Vector2 position = contentStart + Viewport()->FromScreen(pointer->position) - pressPoint;
    Vector2 overshoot = Overshoot(position - content->AnchoredPosition());
    if (pointer->isWheel) {
        // Only a turn that begins at the end pulls so far that lists ask for new data.
        const bool isFromEnd = glm::distance(position + overshoot, contentStart) < 1;
        const float longestPull = isFromEnd ? 300 : 100;
        const Vector2 spare = overshoot - glm::clamp(overshoot, -longestPull, longestPull);
        pressPoint -= spare;
        position += spare;
        overshoot -= spare;
    }
    if (movement != Movement::Unrestricted) position += overshoot;
    if (movement == Movement::Elastic) {
        for (int axis = 0; axis < 2; ++axis) {
            if (view[axis] > 0) position[axis] -= Stretch(overshoot[axis], view[axis]);
        }
    }
    MoveContent(position);
}

void ScrollArea::OnEndDrag(const PointerPtr& pointer) {
    if (dragging == pointer) dragging = nullptr;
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
        // A content smaller than the view rests where its pivot holds it.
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
    // A critically damped spring towards the end that was passed.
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

void ScrollArea::ShowBar() {
    if (!bar) return;
    const int axis = vertical ? 1 : 0;
    const Rect view = Viewport()->GetRect(), own = content->GetRect();
    const float scale = content->GetNode().transform.Scale()[axis];
    const float length = own.Size()[axis] * scale, seen = view.Size()[axis];
    bar->GetNode().SetActive(length > seen + 1);
    if (length <= seen + 1) return;
    const float start = content->LocalPosition()[axis] + own.min[axis] * scale;
    // In a very long list the bar would be too short to be seen.
    const float share = std::max(seen / length, 0.08f);
    const float place = (view.min[axis] - start) / (length - seen) * (1 - share);
    Vector2 low = bar->AnchorMin(), high = bar->AnchorMax();
    low[axis] = std::clamp(place, 0.0f, 1.0f);
    high[axis] = std::clamp(place + share, 0.0f, 1.0f);
    bar->SetAnchors(low, high);
}

void ScrollArea::OnFrame() {
    if (!content || !Viewport()) return;
    ShowBar();
    const float delta = Service<Clock>().UnscaledDeltaTime();
    if (delta <= 0) return;
    Vector2 position = content->AnchoredPosition();
    if (dragging) {
        if (inertia) {
            // That of the last tenth of a second, in however many frames.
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
