#pragma once

#include "host/ui/EventSystem.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// Scrolls content within a viewport. The scroll position is the content's anchored position, which
/// may also be set directly. Scroll animations use unscaled time.
class ScrollArea : public Component,
                   public DragHandler,
                   public BeginDragHandler,
                   public EndDragHandler {
public:
    using Requires = std::tuple<RectTransform>;
    enum class Movement : uint8_t { Unrestricted, Elastic, Clamped };

    void OnDisabled() override;
    void OnFrame() override;
    void OnPotentialDrag(const PointerPtr& pointer) override;
    void OnBeginDrag(const PointerPtr& pointer) override;
    void OnDrag(const PointerPtr& pointer) override;
    void OnEndDrag(const PointerPtr& pointer) override;
    /// Returns the scroll distance per mouse wheel notch, in pixels. The distance is 0 along axes
    /// that can't be scrolled.
    Vector2 WheelStep() const override;

    RectTransform* Content() const { return content.Get(); }
    void SetContent(RectTransform* value) { content = value; }
    /// Returns the viewport, which defaults to the content's parent.
    RectTransform* Viewport() const;
    bool IsHorizontal() const { return isHorizontal; }
    void SetHorizontal(bool value) { isHorizontal = value; }
    void SetVertical(bool value) { isVertical = value; }
    void SetInertia(bool value) { hasInertia = value; }
    Movement GetMovement() const { return movement; }
    void SetMovement(Movement value) { movement = value; }
    void StopMovement() { velocity = Vector2(0); }

private:
    /// Returns the offset that would bring the content back into bounds after moving it by
    /// `displacement`.
    Vector2 OffsetToBounds(Vector2 displacement = Vector2(0)) const;
    /// Starts a drag at a screen position and stores the content's initial position.
    void Hold(Vector2 point);
    void MoveContent(Vector2 position);
    void UpdateScrollBar();
    /// Advances the spring animation that returns overscrolled content to its bounds.
    void SpringBack(int axis, float correction, float delta, Vector2& position);

    Ref<RectTransform> content;
    Ref<RectTransform> viewport;
    /// The scroll bar, or null. Its anchors are set to the visible part of the content. Hidden
    /// while all of the content is visible.
    Ref<RectTransform> scrollBar;
    bool isHorizontal = false;
    bool isVertical = true;
    bool hasInertia = true;
    Movement movement = Movement::Elastic;

    /// The pointer that is dragging the content, or null. Other pointers are ignored during a drag.
    PointerPtr dragPointer;
    /// The screen size at the start of the drag. If the size changes, the drag restarts.
    Vector2 screen{0};
    /// The pointer position at the start of the drag, relative to the viewport's pivot.
    Vector2 dragStartPoint{0};
    Vector2 initialContentPosition{0};
    Vector2 lastContentPosition{0};
    Vector2 velocity{0};

public:
    static constexpr auto fields =
        Fields(Field("content", &ScrollArea::content), Field("viewport", &ScrollArea::viewport),
               Field("bar", &ScrollArea::scrollBar), Field("horizontal", &ScrollArea::isHorizontal),
               Field("vertical", &ScrollArea::isVertical),
               Field("inertia", &ScrollArea::hasInertia), Field("movement", &ScrollArea::movement));
};

}  // namespace ruvo::host

namespace ruvo {

template <>
inline constexpr std::array enumNames<host::ScrollArea::Movement> = {"unrestricted", "elastic",
                                                                     "clamped"};

}  // namespace ruvo
