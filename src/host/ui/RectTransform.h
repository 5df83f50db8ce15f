#pragma once

#include <limits>

#include "host/objects/Node.h"
#include "host/render/Mesh.h"

namespace ruvo::host {

class Camera;
class Canvas;
class CanvasGroup;
class Graphic;
class LayoutGroup;
class Mask;

/// Defines the position and size of a UI object relative to its parent's rectangle.
///
/// The anchors are two points on the parent's rectangle, given as fractions of the parent's size.
/// The object's size is the distance between the anchors plus `SizeDelta`. `AnchoredPosition` is
/// the pivot's offset from the anchor point, which is interpolated between the anchors using
/// `Pivot`.
///
/// Reading the object's size or position first updates any dirty layout groups. Reading
/// `AnchoredPosition` or `SizeDelta` doesn't.
class RectTransform final : public Component, public TransformOverride {
public:
    void OnAdded() override;

    Vector2 AnchorMin() const { return anchorMin; }
    Vector2 AnchorMax() const { return anchorMax; }
    Vector2 Pivot() const { return pivot; }
    Vector2 AnchoredPosition() const { return anchoredPosition; }
    Vector2 SizeDelta() const { return sizeDelta; }
    // These setters don't adjust any other properties, so the rectangle may move or change size.
    void SetAnchorMin(Vector2 value) { SetLayoutProperty(anchorMin, value); }
    void SetAnchorMax(Vector2 value) { SetLayoutProperty(anchorMax, value); }
    void SetAnchors(Vector2 min, Vector2 max);
    void SetPivot(Vector2 value) { SetLayoutProperty(pivot, value); }
    void SetAnchoredPosition(Vector2 value) { SetLayoutProperty(anchoredPosition, value); }
    void SetSizeDelta(Vector2 value) { SetLayoutProperty(sizeDelta, value); }
    /// Returns the maximum size. Larger rectangles shrink towards the pivot.
    Vector2 MaxSize() const { return maxSize; }
    void SetMaxSize(Vector2 value) { SetLayoutProperty(maxSize, value); }
    static constexpr float unlimitedSize = std::numeric_limits<float>::max();
    /// Returns the distance behind the parent's plane, in canvas units.
    float Depth() const { return depth; }
    void SetDepth(float value);

    /// Returns the offset of the bottom-left corner from `AnchorMin`.
    Vector2 OffsetMin() const { return anchoredPosition - sizeDelta * pivot; }
    /// Returns the offset of the top-right corner from `AnchorMax`.
    Vector2 OffsetMax() const { return anchoredPosition + sizeDelta * (Vector2(1) - pivot); }
    void SetOffsets(Vector2 min, Vector2 max);

    Vector2 Size() const;
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    /// Resizes the rectangle. Removes the `MaxSize` limit of each dimension that changes.
    void SetSize(Vector2 size);
    /// Returns the rectangle in local coordinates, with the pivot at the origin.
    Rect GetRect() const;
    /// Sets the rectangle's position and length along an axis (0 for x, 1 for y). `start` is the
    /// distance from the parent's left or bottom edge.
    void SetSpan(int axis, float start, float length);

    /// Converts a screen position in pixels to local coordinates, with the pivot at the origin.
    Vector2 ScreenToLocal(Vector2 point) const;
    /// Converts a screen position in pixels to local coordinates, using the given camera. Pass null
    /// for an overlay canvas.
    Vector2 ScreenToLocal(Vector2 point, const Camera* camera) const;
    /// Converts a point in local coordinates to a screen position in pixels.
    Vector2 LocalToScreen(Vector2 localPoint = Vector2(0)) const;

    /// Returns the parent object's rectangle, or null.
    RectTransform* Parent() const { return Of(GetNode().Parent()); }
    /// Returns an object's rectangle, or null.
    static RectTransform* Of(const Node* node) {
        return node ? static_cast<RectTransform*>(node->transform.GetOverride()) : nullptr;
    }
    /// Returns the canvas that the rectangle is drawn on, or null.
    Canvas* GetCanvas() const;
    /// Returns the nearest canvas with its own sorting layer and order, or null.
    Canvas* GetSortingCanvas() const;
    /// Returns the camera that renders the rectangle, or null if it is on an overlay canvas.
    Camera* GetCamera() const;

    Vector3 LocalPosition() const override;
    void SetLocalPosition(Vector3 position) override;
    Vector3 LocalScale(Vector3 ownScale) const override;
    std::optional<Matrix> FixedWorldMatrix() const override;
    void OnNodeChanged() override;

private:
    friend class Canvas;
    friend class CanvasGroup;
    friend class Canvases;
    friend class Graphic;
    friend class LayoutGroup;
    friend class Mask;

    void SetLayoutProperty(Vector2& member, Vector2 value);
    /// Updates any dirty layout groups on this object and its ancestors.
    void UpdateLayout() const;
    void UpdateLayoutFromRoot() const;
    /// Returns the size without first updating dirty layout groups.
    Vector2 SizeWithoutLayout() const;
    /// Returns this object's canvas if it is a root canvas, otherwise null.
    const Canvas* AsRootCanvas() const;
    /// Returns the point that `AnchoredPosition` is relative to, in the parent's local coordinates.
    Vector2 AnchorPoint() const;

    Vector2 anchorMin{0.5f};
    Vector2 anchorMax{0.5f};
    Vector2 pivot{0.5f};
    Vector2 anchoredPosition{0};
    Vector2 sizeDelta{100};
    Vector2 maxSize{unlimitedSize};
    float depth = 0;

    // The object's other UI components, cached because the UI tree is traversed every frame.
    Ref<Canvas> canvas;
    Ref<CanvasGroup> group;
    Ref<Graphic> graphic;
    Ref<LayoutGroup> layoutGroup;
    Ref<Mask> mask;
    /// The size at the last layout update, used to detect changes.
    Vector2 lastLayoutSize{-1};

public:
    static constexpr auto fields =
        Fields(Field("anchorMin", &RectTransform::anchorMin),
               Field("anchorMax", &RectTransform::anchorMax), Field("pivot", &RectTransform::pivot),
               Field("anchoredPosition", &RectTransform::anchoredPosition),
               Field("sizeDelta", &RectTransform::sizeDelta),
               Field("sizeLimit", &RectTransform::maxSize), Field("depth", &RectTransform::depth));
};

/// Interface for components that are notified when their rectangle is first laid out or resized.
/// Notifications are sent during the frame's layout phase.
class ResizeHandler {
public:
    virtual ~ResizeHandler() = default;
    virtual void OnSizeChanged() = 0;
};

}  // namespace ruvo::host
