#pragma once

#include <string>
#include <tuple>

#include "host/render/Camera.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// A surface for drawing UI. A root canvas has no parent rectangle and covers the screen.
///
/// In canvas units, a root canvas is as high as its reference size, and its width follows from the
/// screen's aspect ratio. On very narrow screens, the width stays at a minimum and the height grows
/// instead, so that phone layouts still fit.
///
/// Without a camera, a canvas is an overlay that is drawn on top of everything else. With a camera,
/// it is part of the camera's image, on a plane in front of the camera.
class Canvas final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;
    void OnEnabled() override;
    void OnDisabled() override;

    /// Canvases are sorted by layer, then by order, then by position in the hierarchy. A nested
    /// canvas is drawn with its parent unless it overrides the sorting.
    const std::string& SortingLayer() const { return sortingLayer; }
    void SetSortingLayer(std::string value);
    int32_t SortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int32_t value);
    /// True for root canvases, and for nested canvases that override the sorting.
    bool HasOwnSorting() const;
    void SetOverridesSorting(bool value);

    void SetReferenceSize(Vector2 size);
    /// Returns the camera of the outermost canvas, or null for an overlay.
    Camera* GetCamera() const;
    void SetCamera(Camera* value);
    /// Sets the distance between the canvas and its camera.
    void SetPlaneDistance(float value);

    float PixelsPerUnit() const;
    /// Returns the screen's size in canvas units.
    Vector2 ScreenSize() const;
    /// Returns the centre of the screen in pixels.
    Vector2 ScreenCenter() const;
    /// Returns the canvas-to-world matrix. Canvas coordinates are relative to the canvas's centre.
    /// For an overlay, world space is the screen in pixels.
    Matrix WorldMatrix() const;
    float UnitSizeInWorld() const;

private:
    std::string sortingLayer = "Default";
    int32_t sortingOrder = 0;
    bool overrideSorting = false;
    Vector2 referenceSize{704, 1254};
    Ref<Camera> camera;
    float planeDistance = 100;

public:
    static constexpr auto fields = Fields(
        Field("sortingLayer", &Canvas::sortingLayer), Field("sortingOrder", &Canvas::sortingOrder),
        Field("overrideSorting", &Canvas::overrideSorting),
        Field("referenceSize", &Canvas::referenceSize), Field("camera", &Canvas::camera),
        Field("planeDistance", &Canvas::planeDistance));
};

/// Controls the opacity and touch input of an object and all its descendants.
class CanvasGroup final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;

    /// The opacity, from 0 to 1. Tweens may overshoot, but the opacity is clamped when drawing.
    float Alpha() const { return alpha; }
    void SetAlpha(float value);
    /// If false, controls in the group ignore input but still block touches on objects behind them.
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool value) { interactable = value; }
    /// If false, touches pass through the group to the objects behind it.
    bool BlocksRaycasts() const { return blocksRaycasts; }
    void SetBlocksRaycasts(bool value) { blocksRaycasts = value; }

private:
    float alpha = 1;
    bool interactable = true;
    bool blocksRaycasts = true;

public:
    static constexpr auto fields = Fields(Field("alpha", &CanvasGroup::alpha),
                                          Field("interactable", &CanvasGroup::interactable),
                                          Field("blocksRaycasts", &CanvasGroup::blocksRaycasts));
};

/// Clips an object and its descendants to its rectangle. Clipped parts don't receive touches.
class Mask final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;

    /// The corner radius, limited to half the rectangle's width or height.
    float Radius() const { return radius; }
    void SetRadius(float value);

private:
    float radius = 0;

public:
    static constexpr auto fields = Fields(Field("radius", &Mask::radius));
};

}  // namespace ruvo::host
