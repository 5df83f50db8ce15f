#pragma once

#include <optional>

#include "base/Event.h"
#include "host/objects/Node.h"
#include "host/render/Color.h"
#include "host/render/Texture.h"

namespace ruvo {

template <>
struct FieldsOf<Rect> {
    static constexpr auto table = Fields(Field("min", &Rect::min), Field("max", &Rect::max));
};

}  // namespace ruvo

namespace ruvo::host {

/// An eye in the world. It looks along its object's z axis, and what it sees fills the screen, a
/// part of it, or a picture of its own.
class Camera final : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    /// From the nearest point that it sees below a point of the screen.
    Ray RayThrough(Vector2 screenPoint) const;
    /// Where a point of the world is seen, in pixels; z is its distance in front of the camera.
    Vector3 ToScreen(Vector3 point) const;
    /// The point of the world that `ToScreen` turns into this one.
    Vector3 FromScreen(Vector3 seen) const;
    /// The same as `ToScreen` in shares of the camera's part of the screen, from its lower left
    /// corner.
    Vector3 ToViewport(Vector3 point) const;
    Vector3 FromViewport(Vector3 seen) const;
    /// How much of the world it sees from bottom to top, at a distance in front of it.
    float HeightAt(float distance) const;

    float DistanceTo(Vector3 point) const;
    /// Its part of the screen, in pixels.
    Rect ScreenPart() const;
    /// Where it looks, in pixels.
    Vector2 Middle() const;
    /// From the world to what it sees, which reaches from -1 to 1 on each axis.
    Matrix Projection() const;
    /// Whether it looks at things of the object's layer.
    bool Sees(const Node& node) const;
    /// Whether some of a ball may be in its view.
    bool Reaches(Vector3 center, float radius) const;

    /// It has drawn its picture; cameras of greater depth and what lies over everything follow.
    Event<> Rendered;

    /// The angle that it sees from bottom to top, in degrees.
    float fieldOfView = 60;
    /// The narrowest screen, as its width by its height, for which `fieldOfView` holds. A narrower
    /// one still shows as much from side to side, and more above and below.
    float narrowest = 0;
    /// The share of its part at the top that shows more of the world, such as behind a notch. The
    /// view is centred below it.
    float headroom = 0;
    /// Far things look as large as near ones; it sees twice `size` from bottom to top.
    bool orthographic = false;
    float size = 5;
    float nearest = 0.3f;
    float farthest = 100;
    /// Those of greater depth draw over the others.
    float depth = 0;
    /// Covers what was drawn before; without one it stays, but hides nothing of what this camera
    /// sees.
    std::optional<Color> background;
    /// Covers it with the scene's sky.
    bool hasSky = false;
    /// In shares of the screen.
    Rect viewport{{0, 0}, {1, 1}};
    /// The layers of the objects that it sees; all, if there are none.
    std::vector<std::string> layers;
    /// What it sees goes here and not to the screen.
    TexturePtr picture;

    static constexpr auto fields =
        Fields(Field("fieldOfView", &Camera::fieldOfView), Field("narrowest", &Camera::narrowest),
               Field("orthographic", &Camera::orthographic), Field("size", &Camera::size),
               Field("nearest", &Camera::nearest), Field("farthest", &Camera::farthest),
               Field("depth", &Camera::depth), Field("background", &Camera::background),
               Field("sky", &Camera::hasSky), Field("viewport", &Camera::viewport),
               Field("layers", &Camera::layers));
};

}  // namespace ruvo::host
