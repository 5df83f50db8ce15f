#pragma once

#include <optional>

#include "host/render/Camera.h"
#include "ui/touch/TouchMiddleware.h"

namespace ruvo {

/// Turns touches that the interface leaves alone into rays of the camera on its object.
class RaycastCamera : public host::Component, public ITouchHandler {
public:
    using Requires = std::tuple<host::Camera>;

    void OnCreated() override;
    void OnDestroyed() override { middleware.Unregister(); }

    host::Camera& GetCamera() const { return *GetNode().Get<host::Camera>(); }
    TouchMiddleware& Middleware() { return middleware.Root(); }

    /// Before what the ray hits is told.
    Event<Vector2, int32_t, TouchState> onPreTouchEvent;
    /// After it.
    Event<Vector2, const Ray&, int32_t, TouchState> onTouchEvent;

    void HandleTouch(Vector2 screenPoint, int32_t touchId, TouchState state) final;

protected:
    virtual void HandleRay(Vector2, const Ray&, int32_t, TouchState) {}

private:
    EventSystemMiddleware middleware{this};
    std::optional<SingleTouchMiddleware> singleTouch;
    bool enforceSingleTouch = false;

public:
    static constexpr auto fields =
        Fields(Field("enforceSingleTouch", &RaycastCamera::enforceSingleTouch));
};

}  // namespace ruvo
