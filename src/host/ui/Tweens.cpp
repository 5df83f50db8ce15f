#include "host/ui/Tweens.h"

namespace ruvo::host {

Tween MoveTo(RectTransform& rect, Vector2 position, float seconds) {
    return Change(
        rect, [&] { return rect.AnchoredPosition(); },
        [&](Vector2 now) { rect.SetAnchoredPosition(now); }, position, seconds);
}

Tween MoveX(RectTransform& rect, float x, float seconds) {
    return Change(
        rect, [&] { return rect.AnchoredPosition().x; },
        [&](float now) { rect.SetAnchoredPosition({now, rect.AnchoredPosition().y}); }, x, seconds);
}

Tween MoveY(RectTransform& rect, float y, float seconds) {
    return Change(
        rect, [&] { return rect.AnchoredPosition().y; },
        [&](float now) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, now}); }, y, seconds);
}

Tween SizeTo(RectTransform& rect, Vector2 sizeDelta, float seconds) {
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
