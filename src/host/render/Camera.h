#pragma once

#include <optional>

#include "base/Event.h"
#include "host/objects/Node.h"
#include "host/render/Color.h"

namespace ruvo::host {

/// An eye in the world. It looks along its object's z axis, and what it sees fills the screen.
class Camera final : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    /// From the nearest point that it sees below a point of the screen.
    Ray RayThrough(Vector2 screenPoint) const;
    /// Where a point of the world is seen, in pixels; z is its distance in front of the camera.
    Vector3 ToScreen(Vector3 point) const;
    /// How much of the world it sees from bottom to top, at a distance in front of it.
    float HeightAt(float distance) const;

    /// It has drawn its picture; cameras of greater depth and what lies over everything follow.
    Event<> Rendered;

    /// The angle that it sees from bottom to top, in degrees.
    float fieldOfView = 60;
    /// Far things look as large as near ones; it sees twice `size` from bottom to top.
    bool orthographic = false;
    float size = 5;
    float nearest = 0.3f;
    /// Those of greater depth draw over the others.
    float depth = 0;
    /// Covers what was drawn before; without one it stays.
    std::optional<Color> background;

    static constexpr auto fields = Fields(
        Field("fieldOfView", &Camera::fieldOfView), Field("orthographic", &Camera::orthographic),
        Field("size", &Camera::size), Field("nearest", &Camera::nearest),
        Field("depth", &Camera::depth), Field("background", &Camera::background));
};

}  // namespace ruvo::host
