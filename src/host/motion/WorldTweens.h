#pragma once

#include "host/render/World.h"
#include "host/time/Tween.h"

namespace ruvo::host {

// Tweens of what stands in the world, wherever its parents are.

Tween MoveInWorldTo(Node& node, Vector3 position, float seconds);
/// Turns the object's z axis to a point, the short way and without leaning.
Tween TurnTowards(Node& node, Vector3 point, float seconds);
/// A solid model is there as a whole until it reaches 0.
Tween FadeTo(Visible& visible, float alpha, float seconds);

}  // namespace ruvo::host
