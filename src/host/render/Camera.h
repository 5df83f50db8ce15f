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

/// A camera that looks along its object's z axis. It renders to the screen, to a part of the
/// screen, or to a texture.
class Camera final : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    /// Returns the ray through a point on the screen, starting at the near plane.
    Ray RayThrough(Vector2 screenPoint) const;
    /// Converts a world position to screen pixels. z is the distance from the camera.
    Vector3 ToScreen(Vector3 point) const;
    /// The inverse of `ToScreen`.
    Vector3 FromScreen(Vector3 seen) const;
    /// Like `ToScreen`, but returns viewport coordinates, from (0, 0) at the lower left corner to
    /// (1, 1).
    Vector3 ToViewport(Vector3 point) const;
    Vector3 FromViewport(Vector3 seen) const;
    /// Returns the visible height at a distance from the camera.
    float HeightAt(float distance) const;

    float DistanceTo(Vector3 point) const;
    /// Returns the viewport in pixels.
    Rect PixelViewport() const;
    /// Returns the centre of the view in pixels. With `headroom`, it is below the viewport's
    /// centre.
    Vector2 ViewCenter() const;
    /// Returns the view-projection matrix. Clip space ranges from -1 to 1 on each axis.
    Matrix ViewProjection() const;
    /// True if the camera renders the object's layer.
    bool RendersLayerOf(const Node& node) const;
    /// Returns false if a sphere is completely outside the view frustum.
    bool IsInView(Vector3 center, float radius) const;

    /// Raised after the camera has rendered, but before overlays and cameras of greater depth are
    /// drawn.
    Event<> Rendered;

    /// The vertical field of view in degrees.
    float fieldOfView = 60;
    /// The minimum aspect ratio (width / height) for `fieldOfView`. On narrower screens, the field
    /// of view increases to show the same width.
    float narrowest = 0;
    /// The fraction of the viewport's height to exclude at the top when centring the view, e.g. for
    /// a notch.
    float headroom = 0;
    /// If true, the projection is orthographic, and the visible height is twice `size`.
    bool orthographic = false;
    float size = 5;
    float nearest = 0.3f;
    float farthest = 100;
    /// Cameras of greater depth are drawn on top of others.
    float depth = 0;
    /// The clear colour. If null, cameras of lower depth remain visible in the background.
    std::optional<Color> background;
    /// Whether to draw the scene's sky in the background.
    bool hasSky = false;
    /// The part of the screen to render to, in fractions of the screen's size.
    Rect viewport{{0, 0}, {1, 1}};
    /// The layers to render. Empty for all layers.
    std::vector<std::string> layers;
    /// The render target, or null for the screen.
    TexturePtr renderTarget;

    static constexpr auto fields =
        Fields(Field("fieldOfView", &Camera::fieldOfView), Field("narrowest", &Camera::narrowest),
               Field("orthographic", &Camera::orthographic), Field("size", &Camera::size),
               Field("nearest", &Camera::nearest), Field("farthest", &Camera::farthest),
               Field("depth", &Camera::depth), Field("background", &Camera::background),
               Field("sky", &Camera::hasSky), Field("viewport", &Camera::viewport),
               Field("layers", &Camera::layers));
};

}  // namespace ruvo::host
