#pragma once

#include <vector>

#include "host/render/Camera.h"

namespace ruvo {

/// Something that the town's camera can go to.
class ICameraLerpReporter {
public:
    virtual ~ICameraLerpReporter() = default;
    /// Whether the camera looks at `Aim`; otherwise it takes `Rotation`.
    virtual bool UseAim() const = 0;
    virtual Vector3 Position() const = 0;
    virtual host::Quaternion Rotation() const = 0;
    virtual Vector3 Aim() const = 0;
    /// The camera has arrived.
    virtual void OnCameraLerpEnd(const host::Transform& camera) = 0;
};

/// Moves its camera softly to the target that came last, and back when that one is gone. A depth of
/// field on the camera follows what it looks at.
class CameraLerp final : public host::Component {
public:
    using Requires = std::tuple<host::Camera>;

    void OnCreated() override;
    void OnFrame() override;

    /// A target that is here already stays where it is.
    void Push(ICameraLerpReporter& reporter);
    void Pop(const ICameraLerpReporter& reporter);
    ICameraLerpReporter* TopMostReporter() const;

private:
    void TurnTowards(const ICameraLerpReporter& target, float share);

    /// The share of the way in a second.
    float speed = 1;
    std::vector<host::Ref<ICameraLerpReporter>> reporters;
    Vector3 position{0}, aim{0};
    host::Quaternion rotation{1, 0, 0, 0};
    bool aimInitialized = false;
    /// The arrival at the present target has been told.
    bool isMoveEnd = false;

public:
    static constexpr auto fields = Fields(Field("speed", &CameraLerp::speed));
};

}  // namespace ruvo
