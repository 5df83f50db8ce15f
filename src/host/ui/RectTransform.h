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

/// The rectangle of an interface object.
///
/// The anchors are two points on the parent's rectangle, as shares of its size. The rectangle's
/// size is the anchors' distance plus the size delta; its pivot stands at the anchored position,
/// measured from the pivot's share of the way between the anchors.
///
/// The size and the object's place are always up to date: reading one lets the layout groups above
/// do their work first. The anchored position and the size delta don't wait for them.
class RectTransform final : public Component, public Placement {
public:
    void OnAdded() override;

    Vector2 AnchorMin() const { return anchorMin; }
    Vector2 AnchorMax() const { return anchorMax; }
    Vector2 Pivot() const { return pivot; }
    Vector2 AnchoredPosition() const { return anchoredPosition; }
    Vector2 SizeDelta() const { return sizeDelta; }
    // Writing one leaves the others as they are, so the rectangle may move.
    void SetAnchorMin(Vector2 value) { Set(anchorMin, value); }
    void SetAnchorMax(Vector2 value) { Set(anchorMax, value); }
    void SetAnchors(Vector2 min, Vector2 max);
    void SetPivot(Vector2 value) { Set(pivot, value); }
    void SetAnchoredPosition(Vector2 value) { Set(anchoredPosition, value); }
    void SetSizeDelta(Vector2 value) { Set(sizeDelta, value); }
    /// What the size never exceeds; a limited rectangle stays where its pivot is.
    Vector2 SizeLimit() const { return sizeLimit; }
    void SetSizeLimit(Vector2 value) { Set(sizeLimit, value); }
    static constexpr float unlimited = std::numeric_limits<float>::max();
    /// How far it stands behind its parent's plane.
    float Depth() const { return depth; }
    void SetDepth(float value);

    /// The distances of the lower left and the upper right corner from their anchors.
    Vector2 OffsetMin() const { return anchoredPosition - sizeDelta * pivot; }
    Vector2 OffsetMax() const { return anchoredPosition + sizeDelta * (Vector2(1) - pivot); }
    void SetOffsets(Vector2 min, Vector2 max);

    Vector2 Size() const;
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    /// Along an axis that gets another size, a limit ends.
    void SetSize(Vector2 size);
    /// Relative to the pivot.
    Rect GetRect() const;
    /// Puts one axis (0 is x) at a distance from the parent's lower or left edge.
    void SetSpan(int axis, float start, float length);

    /// A point of the screen, in pixels, relative to the pivot.
    Vector2 FromScreen(Vector2 point) const;
    /// The same as a given camera sees it, or none for what lies over everything.
    Vector2 FromScreen(Vector2 point, const Camera* camera) const;
    Vector2 ToScreen(Vector2 local = Vector2(0)) const;

    /// The rectangle of the object above, or none.
    RectTransform* Parent() const { return Of(GetNode().Parent()); }
    static RectTransform* Of(const Node* node) {
        return node ? static_cast<RectTransform*>(node->transform.GetPlacement()) : nullptr;
    }
    /// The canvas that the rectangle is drawn on, or none.
    Canvas* GetCanvas() const;
    /// The one above it that is drawn on its own and tells the layer and order, or none.
    Canvas* GetSortingCanvas() const;
    /// The camera that sees the rectangle; none for what lies over everything.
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
    /// Lets this object's group and those above it place their children, if anything has changed.
    void Settle() const;
    void SettleFromTop() const;
    /// The size without regard to groups that have not yet done their work.
    Vector2 PresentSize() const;
    /// The canvas on this object that has no rectangle above it, and so covers the screen.
    const Canvas* RootCanvas() const;
    Vector2 AnchorPoint() const;

    Vector2 anchorMin{0.5f};
    Vector2 anchorMax{0.5f};
    Vector2 pivot{0.5f};
    Vector2 anchoredPosition{0};
    Vector2 sizeDelta{100};
    Vector2 sizeLimit{unlimited};
    float depth = 0;

    // What else is on the object, for those who walk the tree in every frame.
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

/// Hears when the size of its own rectangle has changed, once a frame.
class SizeHandler {
public:
    virtual ~SizeHandler() = default;
    virtual void OnSizeChanged() = 0;
};

}  // namespace ruvo::host
