#pragma once

#include <optional>

#include "host/render/Camera.h"
#include "ui/touch/TouchMiddleware.h"

namespace ruvo {

/// Casts a ray from its camera for each touch. Touches on the UI are moved off-screen first.
class RaycastCamera : public host::Component, public ITouchHandler {
public:
    using Requires = std::tuple<host::Camera>;

    void OnCreated() override;
    void OnDestroyed() override { middleware.Unregister(); }

    host::Camera& GetCamera() const { return *GetNode().Get<host::Camera>(); }
    TouchMiddleware& RootMiddleware() { return middleware.Root(); }

    /// Raised before the objects hit by the ray are notified.
    Event<Vector2, int32_t, TouchState> onPreTouchEvent;
    /// Raised after the objects hit by the ray have been notified.
    Event<Vector2, const Ray&, int32_t, TouchState> onTouchEvent;

    void HandleTouch(Vector2 screenPoint, int32_t touchId, TouchState state) final;

protected:
    virtual void HandleRay(Vector2, const Ray&, int32_t, TouchState) {}

private:
    EventSystemMiddleware middleware{this};
    std::optional<SingleTouchMiddleware> singleTouchMiddleware;
    bool enforceSingleTouch = false;

public:
    static constexpr auto fields =
        Fields(Field("enforceSingleTouch", &RaycastCamera::enforceSingleTouch));
};

}  // namespace ruvo
