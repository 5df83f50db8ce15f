#pragma once

#include <vector>

#include "host/render/Camera.h"

namespace ruvo {

/// Interface for targets that the town camera can move to.
class ICameraLerpReporter {
public:
    virtual ~ICameraLerpReporter() = default;
    /// Returns true if the camera should look at `AimPoint`, or false to use `Rotation`.
    virtual bool UseAim() const = 0;
    virtual Vector3 Position() const = 0;
    virtual host::Quaternion Rotation() const = 0;
    virtual Vector3 AimPoint() const = 0;
    /// Called when the camera reaches the target, at most once per `CameraLerp::Push`.
    virtual void OnCameraLerpEnd(const host::Transform& camera) = 0;
};

/// Smoothly moves the camera to the target at the top of a stack. If the camera has a
/// `DepthOfField` effect, also focuses it on the target's aim point.
class CameraLerp final : public host::Component {
public:
    using Requires = std::tuple<host::Camera>;

    void OnCreated() override;
    void OnFrame() override;

    /// Pushes a target onto the stack, unless it is already there.
    void Push(ICameraLerpReporter& reporter);
    void Pop(const ICameraLerpReporter& reporter);
    ICameraLerpReporter* GetTopmostReporter() const;

private:
    void RotateTowards(const ICameraLerpReporter& target, float fraction);

    /// Smoothing rate per second. Higher values move the camera faster.
    float speed = 1;
    std::vector<host::Ref<ICameraLerpReporter>> reporters;
    Vector3 position{0}, aimPoint{0};
    host::Quaternion rotation{1, 0, 0, 0};
    bool aimInitialized = false;
    /// Whether `OnCameraLerpEnd` has been called since the last `Push`.
    bool isMoveEnd = false;

public:
    static constexpr auto fields = Fields(Field("speed", &CameraLerp::speed));
};

}  // namespace ruvo
