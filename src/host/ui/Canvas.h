#pragma once

#include <string>
#include <tuple>

#include "host/render/Camera.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// What the interface is drawn on. One without a rectangle above it covers the screen and is as
/// many units high as its reference size, whatever the screen's pixels; its width follows. On very
/// long screens it gets higher in place of narrower, so that what is made for phones fits all.
///
/// Without a camera it lies over everything. With one it belongs to that camera's picture, and
/// stands upright before it in the world.
class Canvas final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;
    void OnEnabled() override;
    void OnDisabled() override;

    /// Canvases are drawn by layer, then order, then place in the hierarchy. A canvas inside
    /// another one does so only when it overrides the sorting.
    const std::string& SortingLayer() const { return sortingLayer; }
    void SetSortingLayer(std::string value);
    int32_t SortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int32_t value);
    /// Whether its own layer and order count.
    bool IsSortedOnItsOwn() const;
    void SetOverridesSorting(bool value);

    void SetReferenceSize(Vector2 size);
    /// For a canvas inside another one, that one's.
    Camera* GetCamera() const;
    void SetCamera(Camera* value);
    /// How far in front of the camera it stands.
    void SetPlaneDistance(float value);

    float PixelsPerUnit() const;
    /// The screen in units.
    Vector2 ScreenSize() const;
    /// In pixels.
    Vector2 ScreenCenter() const;
    /// Its middle and directions, with the length of a unit. Without a camera the world is the
    /// screen, in pixels.
    Matrix PlaceInWorld() const;
    float UnitInWorld() const;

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

/// Fades all below it and decides whether it can be touched.
class CanvasGroup final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;

    /// May pass 1 for a moment, as some tweens do; what is drawn is limited.
    float Alpha() const { return alpha; }
    void SetAlpha(float value);
    /// False makes the controls below deaf; they still cover what lies behind them.
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool value) { interactable = value; }
    /// False lets touches through to what lies behind.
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

/// Hides what stands out of its rectangle, and keeps touches from it.
class Mask final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;

    /// How round the corners are. Half the rectangle's height or more makes a circle.
    float Radius() const { return radius; }
    void SetRadius(float value);

private:
    float radius = 0;

public:
    static constexpr auto fields = Fields(Field("radius", &Mask::radius));
};

}  // namespace ruvo::host
