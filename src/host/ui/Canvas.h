#pragma once

#include <string>
#include <tuple>

#include "host/render/Camera.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// A surface on which UI elements are drawn. A canvas without a parent rectangle is a root canvas,
/// which covers the entire screen.
///
/// In canvas units, a root canvas is as high as its reference size. Its width depends on the
/// screen's aspect ratio. On very narrow screens, the canvas has a minimum width and becomes higher
/// instead.
///
/// A canvas without a camera is an overlay, which is drawn on top of everything else. A canvas with
/// a camera is drawn on a plane in front of that camera.
class Canvas final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;
    void OnEnabled() override;
    void OnDisabled() override;

    /// Returns the sorting layer, which takes precedence over the sorting order. Canvases with the
    /// same layer and order are sorted by their position in the hierarchy. Nested canvases are
    /// sorted with their parent unless they override the sorting.
    const std::string& SortingLayer() const { return sortingLayer; }
    void SetSortingLayer(std::string value);
    int32_t SortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int32_t value);
    /// Returns true if the canvas is a root canvas or overrides its parent's sorting.
    bool HasOwnSorting() const;
    void SetOverridesSorting(bool value);

    void SetReferenceSize(Vector2 size);
    /// Returns the camera that renders the canvas, or null for an overlay. Nested canvases use the
    /// root canvas's camera.
    Camera* GetCamera() const;
    void SetCamera(Camera* value);
    /// Sets the distance between the camera and the canvas, in world units.
    void SetPlaneDistance(float value);

    float PixelsPerUnit() const;
    /// Returns the screen's size in canvas units.
    Vector2 ScreenSize() const;
    /// Returns the centre of the screen in pixels.
    Vector2 ScreenCenter() const;
    /// Returns the matrix that transforms canvas coordinates to world space. The origin of canvas
    /// coordinates is the centre of the canvas. For overlay canvases, world space is in screen
    /// pixels.
    Matrix WorldMatrix() const;
    /// Returns the size of a canvas unit in world units, or in pixels for overlay canvases.
    float WorldScale() const;

private:
    std::string sortingLayer = "Default";
    int32_t sortingOrder = 0;
    bool overridesSorting = false;
    Vector2 referenceSize{704, 1254};
    Ref<Camera> camera;
    float planeDistance = 100;

public:
    static constexpr auto fields = Fields(
        Field("sortingLayer", &Canvas::sortingLayer), Field("sortingOrder", &Canvas::sortingOrder),
        Field("overrideSorting", &Canvas::overridesSorting),
        Field("referenceSize", &Canvas::referenceSize), Field("camera", &Canvas::camera),
        Field("planeDistance", &Canvas::planeDistance));
};

/// Controls the opacity and touch input of an object and all its descendants.
class CanvasGroup final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;

    /// Returns the opacity. Only the product of nested opacities is clamped to the range 0 to 1.
    float Alpha() const { return alpha; }
    void SetAlpha(float value);
    /// Returns true if controls in the group respond to input. Non-interactable controls still
    /// block touches on the objects behind them.
    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool value) { isInteractable = value; }
    /// Returns true if the group receives touches. If false, touches pass through to the objects
    /// behind the group.
    bool BlocksRaycasts() const { return blocksRaycasts; }
    void SetBlocksRaycasts(bool value) { blocksRaycasts = value; }

private:
    float alpha = 1;
    bool isInteractable = true;
    bool blocksRaycasts = true;

public:
    static constexpr auto fields = Fields(Field("alpha", &CanvasGroup::alpha),
                                          Field("interactable", &CanvasGroup::isInteractable),
                                          Field("blocksRaycasts", &CanvasGroup::blocksRaycasts));
};

/// Clips an object and its descendants to the object's rectangle. Clipped areas receive no touches.
/// Canvases with their own sorting aren't clipped.
class Mask final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;

    /// Returns the corner radius in canvas units. When drawing, it is clamped to half the
    /// rectangle's shorter side.
    float CornerRadius() const { return radius; }
    void SetCornerRadius(float value);

private:
    float radius = 0;

public:
    static constexpr auto fields = Fields(Field("radius", &Mask::radius));
};

}  // namespace ruvo::host
