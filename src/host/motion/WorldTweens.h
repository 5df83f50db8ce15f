#pragma once

#include "host/render/World.h"
#include "host/time/Tween.h"

namespace ruvo::host {

// Tweens in world space, independent of the object's parents.

Tween MoveToWorldPosition(Node& node, Vector3 position, float seconds);
/// Creates a tween that rotates the object until its z axis points towards `point`.
Tween RotateTowards(Node& node, Vector3 point, float seconds);
/// Creates a tween that fades a 3D object to the given alpha. Models with an opaque material remain
/// fully visible until the alpha reaches 0.
Tween FadeTo(Renderable& renderable, float alpha, float seconds);

}  // namespace ruvo::host
