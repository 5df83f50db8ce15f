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

/// A camera that looks along its object's z axis and renders to the screen or to a texture.
class Camera final : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    /// Returns the world-space ray from the near plane through a screen position in pixels.
    Ray ScreenToRay(Vector2 screenPoint) const;
    /// Converts a world position to screen coordinates in pixels. The result's z is the depth along
    /// the viewing direction.
    Vector3 WorldToScreen(Vector3 point) const;
    /// Converts screen coordinates in pixels to a world position. `screenPoint.z` is the depth
    /// along the viewing direction.
    Vector3 ScreenToWorld(Vector3 screenPoint) const;
    /// Converts a world position to viewport coordinates. (0, 0) is the bottom-left corner and (1,
    /// 1) the top-right corner. The result's z is the depth along the viewing direction.
    Vector3 WorldToViewport(Vector3 point) const;
    Vector3 ViewportToWorld(Vector3 viewportPoint) const;
    /// Returns the height of the visible area at the given distance from the camera, in world
    /// units.
    float VisibleHeightAt(float distance) const;

    /// Returns a point's depth, i.e. its distance from the camera along the viewing direction.
    float GetDepth(Vector3 point) const;
    /// Returns the viewport rectangle in pixels.
    Rect PixelViewport() const;
    /// Returns the centre of the viewport area below `topInset`, in screen pixels.
    Vector2 ViewCenter() const;
    /// Returns the view-projection matrix. Clip space ranges from -1 to 1 on each axis.
    Matrix ViewProjection() const;
    /// Returns true if the camera renders the object's layer.
    bool RendersLayerOf(const Node& node) const;
    /// Returns false only if the bounding sphere is completely outside the view frustum.
    bool IsSphereInView(Vector3 center, float radius) const;

    /// Raised when the camera has finished rendering, before anything is drawn on top.
    Event<> Rendered;

    /// The vertical field of view in degrees.
    float fieldOfView = 60;
    /// The aspect ratio (width / height) below which the field of view widens to preserve the
    /// visible width.
    float minAspectRatio = 0;
    /// The fraction of the viewport's height that is reserved at the top, e.g. for a notch. The
    /// view is centred in the remaining area.
    float topInset = 0;
    /// Whether the projection is orthographic instead of perspective.
    bool isOrthographic = false;
    /// Half the height of the orthographic view, in world units.
    float size = 5;
    /// The distances from the camera to the near and far clipping planes.
    float nearPlane = 0.3f;
    float farPlane = 100;
    /// Cameras with a higher sorting order are drawn on top.
    float sortingOrder = 0;
    /// The clear colour. If not set, the screen isn't cleared, but a render target is cleared to
    /// transparent.
    std::optional<Color> background;
    /// Whether to draw the current sky as the background.
    bool drawsSky = false;
    /// The viewport rectangle, in normalised screen coordinates.
    Rect viewport{{0, 0}, {1, 1}};
    /// The names of the layers to render, or empty to render all layers.
    std::vector<std::string> layers;
    /// The texture to render to, or null to render to the screen. If set, screen positions refer to
    /// the texture, and `viewport` is ignored.
    TexturePtr renderTarget;

    static constexpr auto fields = Fields(
        Field("fieldOfView", &Camera::fieldOfView), Field("narrowest", &Camera::minAspectRatio),
        Field("orthographic", &Camera::isOrthographic), Field("size", &Camera::size),
        Field("nearest", &Camera::nearPlane), Field("farthest", &Camera::farPlane),
        Field("depth", &Camera::sortingOrder), Field("background", &Camera::background),
        Field("sky", &Camera::drawsSky), Field("viewport", &Camera::viewport),
        Field("layers", &Camera::layers));
};

}  // namespace ruvo::host
