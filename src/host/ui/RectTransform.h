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

/// The position and size of a UI object, relative to its parent's rectangle.
///
/// The anchors are two points on the parent's rectangle, as fractions of its size. The rectangle's
/// size is the distance between the anchors plus `SizeDelta`. `AnchoredPosition` is the pivot's
/// offset from the corresponding point between the anchors.
///
/// Reading the size or the object's position runs pending layout groups first. Reading
/// `AnchoredPosition` or `SizeDelta` doesn't.
class RectTransform final : public Component, public Placement {
public:
    void OnAdded() override;

    Vector2 AnchorMin() const { return anchorMin; }
    Vector2 AnchorMax() const { return anchorMax; }
    Vector2 Pivot() const { return pivot; }
    Vector2 AnchoredPosition() const { return anchoredPosition; }
    Vector2 SizeDelta() const { return sizeDelta; }
    // Each setter leaves the other values unchanged, so the rectangle may move.
    void SetAnchorMin(Vector2 value) { Set(anchorMin, value); }
    void SetAnchorMax(Vector2 value) { Set(anchorMax, value); }
    void SetAnchors(Vector2 min, Vector2 max);
    void SetPivot(Vector2 value) { Set(pivot, value); }
    void SetAnchoredPosition(Vector2 value) { Set(anchoredPosition, value); }
    void SetSizeDelta(Vector2 value) { Set(sizeDelta, value); }
    /// The maximum size. A rectangle that would be larger shrinks towards its pivot.
    Vector2 SizeLimit() const { return sizeLimit; }
    void SetSizeLimit(Vector2 value) { Set(sizeLimit, value); }
    static constexpr float unlimited = std::numeric_limits<float>::max();
    /// The distance behind the parent's plane.
    float Depth() const { return depth; }
    void SetDepth(float value);

    /// The offset of the lower left corner from `AnchorMin`, and of the upper right corner from
    /// `AnchorMax`.
    Vector2 OffsetMin() const { return anchoredPosition - sizeDelta * pivot; }
    Vector2 OffsetMax() const { return anchoredPosition + sizeDelta * (Vector2(1) - pivot); }
    void SetOffsets(Vector2 min, Vector2 max);

    Vector2 Size() const;
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    /// Resizes the rectangle. Removes the size limit of each axis that changes.
    void SetSize(Vector2 size);
    /// Returns the rectangle relative to its pivot.
    Rect GetRect() const;
    /// Sets the length along an axis (0 for x, 1 for y), and the distance from the parent's left or
    /// lower edge.
    void SetSpan(int axis, float start, float length);

    /// Converts a screen position in pixels to a point relative to the pivot.
    Vector2 FromScreen(Vector2 point) const;
    /// Like the overload above, but uses the given camera, or null for an overlay canvas.
    Vector2 FromScreen(Vector2 point, const Camera* camera) const;
    Vector2 ToScreen(Vector2 local = Vector2(0)) const;

    /// Returns the parent object's rectangle, or null.
    RectTransform* Parent() const { return Of(GetNode().Parent()); }
    static RectTransform* Of(const Node* node) {
        return node ? static_cast<RectTransform*>(node->transform.GetPlacement()) : nullptr;
    }
    /// Returns the canvas that the rectangle is drawn on, or null.
    Canvas* GetCanvas() const;
    /// Returns the nearest canvas with its own sorting layer and order, or null.
    Canvas* GetSortingCanvas() const;
    /// Returns the camera that renders the rectangle, or null if it is on an overlay canvas.
    Camera* GetCamera() const;

    Vector3 LocalPosition() const override;
    void SetLocalPosition(Vector3 position) override;
    Vector3 LocalScale(Vector3 own) const override;
    std::optional<Matrix> FixedMatrix() const override;
    void OnNodeChanged() override;

private:
    friend class Canvas;
    friend class CanvasGroup;
    friend class Canvases;
    friend class Graphic;
    friend class LayoutGroup;
    friend class Mask;

    void Set(Vector2& member, Vector2 value);
    /// Runs the pending layout groups of this object and its ancestors.
    void UpdateLayout() const;
    void UpdateLayoutFromTop() const;
    /// Returns the size without running pending layout groups.
    Vector2 SizeWithoutLayout() const;
    /// Returns this object's canvas if it is a root canvas, otherwise null.
    const Canvas* RootCanvas() const;
    Vector2 AnchorPoint() const;

    Vector2 anchorMin{0.5f};
    Vector2 anchorMax{0.5f};
    Vector2 pivot{0.5f};
    Vector2 anchoredPosition{0};
    Vector2 sizeDelta{100};
    Vector2 sizeLimit{unlimited};
    float depth = 0;

    // The object's other UI components, cached because the tree is traversed in every frame.
    Ref<Canvas> canvas;
    Ref<CanvasGroup> group;
    Ref<Graphic> graphic;
    Ref<LayoutGroup> layout;
    Ref<Mask> mask;
    Vector2 lastSize{-1};

public:
    static constexpr auto fields = Fields(
        Field("anchorMin", &RectTransform::anchorMin),
        Field("anchorMax", &RectTransform::anchorMax), Field("pivot", &RectTransform::pivot),
        Field("anchoredPosition", &RectTransform::anchoredPosition),
        Field("sizeDelta", &RectTransform::sizeDelta),
        Field("sizeLimit", &RectTransform::sizeLimit), Field("depth", &RectTransform::depth));
};

/// An interface for components that react when their rectangle is resized. Called in the layout
/// phase of the frame.
class SizeHandler {
public:
    virtual ~SizeHandler() = default;
    virtual void OnSizeChanged() = 0;
};

}  // namespace ruvo::host
