#pragma once

#include "host/ui/EventSystem.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// Lets a finger move a content that is larger than its viewport.
///
/// It keeps no position of its own: whoever writes the content's anchored position moves the
/// content, and scrolling goes on from there. It moves in real time.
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
    /// About a row of most lists. Nothing for a content that is seen whole.
    Vector2 WheelStep() const override;

    RectTransform* Content() const { return content.Get(); }
    void SetContent(RectTransform* value) { content = value; }
    /// The content's parent unless another one is set.
    RectTransform* Viewport() const;
    bool IsHorizontal() const { return horizontal; }
    void SetHorizontal(bool value) { horizontal = value; }
    void SetVertical(bool value) { vertical = value; }
    void SetInertia(bool value) { inertia = value; }
    Movement GetMovement() const { return movement; }
    void SetMovement(Movement value) { movement = value; }
    void StopMovement() { velocity = Vector2(0); }

private:
    /// How far the content would have to move to cover its viewport again.
    Vector2 Overshoot(Vector2 move = Vector2(0)) const;
    /// From now on the content follows the finger that is at this point of the screen.
    void Hold(Vector2 point);
    void MoveContent(Vector2 position);
    void ShowBar();
    void SpringBack(int axis, float overshoot, float delta, Vector2& position);

    Ref<RectTransform> content;
    Ref<RectTransform> viewport;
    /// Shows which part of the content is seen, as that part of its parent; hidden when all is.
    Ref<RectTransform> bar;
    bool horizontal = false;
    bool vertical = true;
    bool inertia = true;
    Movement movement = Movement::Elastic;

    /// The finger that moves the content. Others are ignored until it is lifted.
    PointerPtr dragging;
    /// The screen's size and the point on the viewport where the drag began.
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
