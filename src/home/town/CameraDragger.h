#pragma once

#include "home/town/CameraLerp.h"
#include "ui/effects/CurveScaler.h"
#include "ui/touch/TouchMiddleware.h"

namespace ruvo {

/// The town camera's default target: an overview that the player can pan by dragging.
class CameraDragger final : public host::Component,
                            public ICameraLerpReporter,
                            public ITouchHandler,
                            public host::DragHandler {
public:
    using Requires = std::tuple<CameraLerp>;

    void OnCreated() override;
    void OnDestroyed() override { middleware.Unregister(); }

    void HandleTouch(Vector2 screenPoint, int32_t touchId, TouchState state) override;
    // Mouse wheel movement is also reported as a drag.
    void OnDrag(const host::PointerPtr& pointer) override;
    Vector2 WheelStep() const override;

    bool UseAim() const override { return true; }
    Vector3 Position() const override { return cameraLocator->transform.WorldPosition(); }
    host::Quaternion Rotation() const override { return cameraLocator->transform.WorldRotation(); }
    Vector3 AimPoint() const override { return aimTarget->transform.WorldPosition(); }
    void OnCameraLerpEnd(const host::Transform&) override {}

private:
    /// Pans the camera horizontally by a fraction of the screen width.
    void Pan(float screenFraction);

    host::Ref<CurveScaler> scaler;
    host::Ref<host::Node> cameraLocator, aimTarget;
    /// Drag sensitivity. At 1, dragging across the full screen width moves the camera from one end
    /// of the town to the other.
    float deltaPerScreenSize = 1;
    float startRange = 0, endRange = 1;

    EventSystemMiddleware middleware{this};
    int32_t handlingTouchId = 0;
    bool isTouching = false;
    Vector2 startPoint{0};

public:
    static constexpr auto fields =
        Fields(Field("scaler", &CameraDragger::scaler),
               Field("cameraLocator", &CameraDragger::cameraLocator),
               Field("aim", &CameraDragger::aimTarget),
               Field("deltaPerScreenSize", &CameraDragger::deltaPerScreenSize),
               Field("startRange", &CameraDragger::startRange),
               Field("endRange", &CameraDragger::endRange));
};

}  // namespace ruvo
