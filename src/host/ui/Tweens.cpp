#include "host/ui/Tweens.h"

#include <glm/common.hpp>

namespace ruvo::host {

namespace {

template <class Value>
Value Snap(Value value, Snapping snapping) {
    return snapping == Snapping::WholeUnits ? glm::round(value) : value;
}

Tween MoveAlongAxis(int axis, RectTransform& rect, float end, float seconds, Snapping snapping) {
    return Change(
        rect, [&rect, axis] { return rect.AnchoredPosition()[axis]; },
        [&rect, axis, snapping](float now) {
            Vector2 position = rect.AnchoredPosition();
            position[axis] = Snap(now, snapping);
            rect.SetAnchoredPosition(position);
        },
        end, seconds);
}

}  // namespace

Tween MoveTo(RectTransform& rect, Vector2 position, float seconds, Snapping snapping) {
    return Change(
        rect, [&] { return rect.AnchoredPosition(); },
        [&rect, snapping](Vector2 now) { rect.SetAnchoredPosition(Snap(now, snapping)); }, position,
        seconds);
}

Tween MoveX(RectTransform& rect, float x, float seconds, Snapping snapping) {
    return MoveAlongAxis(0, rect, x, seconds, snapping);
}

Tween MoveY(RectTransform& rect, float y, float seconds, Snapping snapping) {
    return MoveAlongAxis(1, rect, y, seconds, snapping);
}

Tween ResizeTo(RectTransform& rect, Vector2 sizeDelta, float seconds) {
    return Change(
        rect, [&] { return rect.SizeDelta(); }, [&](Vector2 now) { rect.SetSizeDelta(now); },
        sizeDelta, seconds);
}

Tween FadeTo(CanvasGroup& group, float alpha, float seconds) {
    return Change(
        group, [&] { return group.Alpha(); }, [&](float now) { group.SetAlpha(now); }, alpha,
        seconds);
}

Tween ColorTo(Graphic& graphic, Color color, float seconds) {
    return Change(
        graphic, [&] { return graphic.GetColor(); }, [&](Color now) { graphic.SetColor(now); },
        color, seconds);
}

}  // namespace ruvo::host
