#pragma once

#include "host/objects/Node.h"

namespace ruvo {

/// Moves a camera in a circle while keeping it pointed at its target.
class CameraLookAt final : public host::Component {
public:
    void OnFrame() override;

private:
    host::Ref<host::Node> target;
    float radius = 10, angularSpeed = 5;
    double time = 0;

public:
    static constexpr auto fields =
        Fields(Field("target", &CameraLookAt::target), Field("radius", &CameraLookAt::radius),
               Field("vel", &CameraLookAt::angularSpeed));
};

}  // namespace ruvo
