#pragma once

#include "host/ui/EventSystem.h"
#include "host/ui/RectTransform.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// Lets the player pan a map that is larger than the viewport.
class GameDragLayer : public UIBaseView,
                      public host::PointerDownHandler,
                      public host::PointerUpHandler,
                      public host::BeginDragHandler,
                      public host::DragHandler,
                      public host::ResizeHandler {
public:
    void OnCreated() override;
    void OnSizeChanged() override { UpdateEdge(); }
    /// Springs the map back if it was released too far past its edges.
    void OnFrame() override;

    void OnPointerDown(const host::PointerPtr&) override { isTouching = true; }
    void OnPointerUp(const host::PointerPtr&) override { isTouching = false; }
    bool AcceptsDoubleTaps() const override { return true; }
    void OnBeginDrag(const host::PointerPtr& pointer) override;
    void OnDrag(const host::PointerPtr& pointer) override;
    Vector2 WheelStep() const override;

    void SetViewSize(Vector2 size);
    /// Recalculates the scroll range. Must be called if the map is resized.
    void UpdateEdge();
    /// Smoothly scrolls the map to a position. Doesn't zoom, despite the name. If `moveClamped` is
    /// true, the position is clamped to the scroll range.
    void ZoomToPoint(Vector2 point);

    /// Returns the map position that centres `target` horizontally. `parent` must be the target's
    /// parent.
    Vector2 FindCenteredPosition(const host::RectTransform& target,
                                 const host::RectTransform& parent) const;

private:
    /// Returns the horizontal margin that centres the map if it is narrower than the viewport,
    /// otherwise 0.
    float GetCenteringMargin() const;
    Vector2 ClampPosition(Vector2 position) const;

    bool moveClamped = true, allowMoveX = true, allowMoveY = true;
    /// The draggable map.
    host::Ref<host::RectTransform> container;
    /// The viewport. Defaults to this object's rectangle.
    host::Ref<host::RectTransform> rectView;
    /// How far the map can be overscrolled without springing back.
    Vector2 padding{0};
    /// An offset added to the scroll range.
    Vector2 mapOffset{0, -40};
    Vector2 edgePos{0};
    /// The pointer that is dragging the map, and its last position.
    host::PointerPtr dragPointer;
    Vector2 lastPos{0};
    bool isTouching = false;

public:
    static constexpr auto fields = Fields(
        Field("moveClamped", &GameDragLayer::moveClamped),
        Field("allowMoveX", &GameDragLayer::allowMoveX),
        Field("allowMoveY", &GameDragLayer::allowMoveY),
        Field("container", &GameDragLayer::container), Field("padding", &GameDragLayer::padding),
        Field("rectView", &GameDragLayer::rectView), Field("mapOffset", &GameDragLayer::mapOffset));
};

}  // namespace ruvo
