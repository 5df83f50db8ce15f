#pragma once

#include "host/ui/EventSystem.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// A scrollable area for content that may be larger than its viewport.
///
/// The scroll position is the content's anchored position. Other code may change it directly.
/// Scrolling runs in real time.
class ScrollArea : public Component,
                   public DragHandler,
                   public BeginDragHandler,
                   public EndDragHandler {
public:
    using Requires = std::tuple<RectTransform>;
    enum class Movement : uint8_t { Unrestricted, Elastic, Clamped };

    void OnDisabled() override;
    void OnFrame() override;
    void OnDragPossible(const PointerPtr& pointer) override;
    void OnBeginDrag(const PointerPtr& pointer) override;
    void OnDrag(const PointerPtr& pointer) override;
    void OnEndDrag(const PointerPtr& pointer) override;
    /// Returns roughly the height of a list row, or 0 if the entire content is visible.
    Vector2 WheelStep() const override;

    RectTransform* Content() const { return content.Get(); }
    void SetContent(RectTransform* value) { content = value; }
    /// Returns the viewport, which defaults to the content's parent.
    RectTransform* Viewport() const;
    bool IsHorizontal() const { return horizontal; }
    void SetHorizontal(bool value) { horizontal = value; }
    void SetVertical(bool value) { vertical = value; }
    void SetInertia(bool value) { inertia = value; }
    Movement GetMovement() const { return movement; }
    void SetMovement(Movement value) { movement = value; }
    void StopMovement() { velocity = Vector2(0); }

private:
    /// Returns the offset that would bring the content back into bounds after moving it by `move`.
    Vector2 Overshoot(Vector2 move = Vector2(0)) const;
    /// Starts dragging the content from a screen position.
    void Hold(Vector2 point);
    void MoveContent(Vector2 position);
    void UpdateScrollBar();
    void SpringBack(int axis, float overshoot, float delta, Vector2& position);

    Ref<RectTransform> content;
    Ref<RectTransform> viewport;
    /// The scroll bar, or null. Its anchors mark the visible part of the content. Hidden if the
    /// entire content is visible.
    Ref<RectTransform> bar;
    bool horizontal = false;
    bool vertical = true;
    bool inertia = true;
    Movement movement = Movement::Elastic;

    /// The finger that drags the content, or null. Other fingers are ignored until it is lifted.
    PointerPtr dragPointer;
    /// The screen size and the touched point of the viewport at the start of the drag.
    Vector2 screen{0};
    Vector2 pressPoint{0};
    Vector2 contentStart{0};
    Vector2 lastPosition{0};
    Vector2 velocity{0};

public:
    static constexpr auto fields =
        Fields(Field("content", &ScrollArea::content), Field("viewport", &ScrollArea::viewport),
               Field("bar", &ScrollArea::bar), Field("horizontal", &ScrollArea::horizontal),
               Field("vertical", &ScrollArea::vertical), Field("inertia", &ScrollArea::inertia),
               Field("movement", &ScrollArea::movement));
};

}  // namespace ruvo::host

namespace ruvo {

template <>
inline constexpr std::array enumNames<host::ScrollArea::Movement> = {"unrestricted", "elastic",
                                                                     "clamped"};

}  // namespace ruvo
