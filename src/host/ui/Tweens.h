#pragma once

#include "host/time/Tween.h"
#include "host/ui/Canvas.h"
#include "host/ui/Graphic.h"

namespace ruvo::host {

// Tweens for UI components. Movements change the anchored position, not the local position.

/// Whether movement tweens snap positions to whole canvas units.
enum class Snapping { None, WholeUnits };

Tween MoveTo(RectTransform& rect, Vector2 position, float seconds,
             Snapping snapping = Snapping::None);
Tween MoveX(RectTransform& rect, float x, float seconds, Snapping snapping = Snapping::None);
Tween MoveY(RectTransform& rect, float y, float seconds, Snapping snapping = Snapping::None);
Tween ResizeTo(RectTransform& rect, Vector2 sizeDelta, float seconds);
Tween FadeTo(CanvasGroup& group, float alpha, float seconds);
Tween ColorTo(Graphic& graphic, Color color, float seconds);

}  // namespace ruvo::host
