#pragma once

#include "host/ui/EventSystem.h"
#include "host/ui/RectTransform.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// A map that is larger than its window and follows the finger.
class GameDragLayer : public UIBaseView,
                      public host::PointerDownHandler,
                      public host::PointerUpHandler,
                      public host::BeginDragHandler,
                      public host::DragHandler,
                      public host::SizeHandler {
public:
    void OnCreated() override;
    void OnSizeChanged() override { UpdateEdge(); }
    /// Draws the map back that was pulled beyond its edges.
    void OnFrame() override;

    void OnPointerDown(const host::PointerPtr&) override { isTouching = true; }
    void OnPointerUp(const host::PointerPtr&) override { isTouching = false; }
    bool HearsEachTap() const override { return true; }
    void OnBeginDrag(const host::PointerPtr& pointer) override;
    void OnDrag(const host::PointerPtr& pointer) override;
    Vector2 WheelStep() const override;

    /// The size of the window.
    void SetViewSize(Vector2 size);
    /// How far the map moves, after its size or the window's has changed.
    void UpdateEdge();
    /// Glides there, or as near as the edges allow.
    void ZoomToPoint(Vector2 point);

    /// Where the map has to go so that something on it is seen in the middle. `ground` is what the
    /// thing stands on.
    Vector2 FindCenter(const host::RectTransform& thing, const host::RectTransform& ground) const;

private:
    /// How far from the edge a map stands that is narrower than its window, in whose middle it is.
    float Aside() const;
    Vector2 Limit(Vector2 position) const;

    bool moveClamped = true, allowMoveX = true, allowMoveY = true;
    /// What moves.
    host::Ref<host::RectTransform> container;
    /// The window; this object's own rectangle unless the template names another one.
    host::Ref<host::RectTransform> rectView;
    /// How far it may be pulled beyond the edges without being drawn back.
    Vector2 padding{0};
    /// Added to the distances that the map can move.
    Vector2 mapOffset{0, -40};
    Vector2 edgePos{0};
    /// The finger that moves it, and where that was last.
    host::PointerPtr dragging;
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
