#pragma once

#include <vector>

#include "host/render/Camera.h"

namespace ruvo {

/// A target for the town's camera.
class ICameraLerpReporter {
public:
    virtual ~ICameraLerpReporter() = default;
    /// If true, the camera looks at `AimPoint`. Otherwise, it uses `Rotation`.
    virtual bool UseAim() const = 0;
    virtual Vector3 Position() const = 0;
    virtual host::Quaternion Rotation() const = 0;
    virtual Vector3 AimPoint() const = 0;
    /// Called when the camera has reached the target.
    virtual void OnCameraLerpEnd(const host::Transform& camera) = 0;
};

/// A component that moves its camera smoothly to the topmost target on a stack. It also focuses the
/// camera's depth of field, if any, on the target's aim.
class CameraLerp final : public host::Component {
public:
    using Requires = std::tuple<host::Camera>;

    void OnCreated() override;
    void OnFrame() override;

    /// Does nothing if the target is already on the stack.
    void Push(ICameraLerpReporter& reporter);
    void Pop(const ICameraLerpReporter& reporter);
    ICameraLerpReporter* TopMostReporter() const;

private:
    void TurnTowards(const ICameraLerpReporter& target, float fraction);

    /// The fraction of the remaining distance that the camera moves per second.
    float speed = 1;
    std::vector<host::Ref<ICameraLerpReporter>> reporters;
    Vector3 position{0}, aim{0};
    host::Quaternion rotation{1, 0, 0, 0};
    bool aimInitialized = false;
    /// Whether the current target has been notified of the arrival.
    bool isMoveEnd = false;

public:
    static constexpr auto fields = Fields(Field("speed", &CameraLerp::speed));
};

}  // namespace ruvo
