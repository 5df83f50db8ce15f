#pragma once

#include "host/render/World.h"
#include "host/time/Tween.h"

namespace ruvo::host {

// Tweens in world space, independent of the object's parents.

Tween MoveToWorldPosition(Node& node, Vector3 position, float seconds);
/// Rotates the object's z axis towards a point, by the shortest path and without roll.
Tween RotateTowards(Node& node, Vector3 point, float seconds);
/// Fades an object in the world. A solid model remains opaque until its alpha is 0.
Tween FadeTo(Renderable& visible, float alpha, float seconds);

}  // namespace ruvo::host
