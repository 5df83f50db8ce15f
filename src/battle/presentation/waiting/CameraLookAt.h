#pragma once

#include "host/objects/Node.h"

namespace ruvo {

/// A camera that circles in front of its target.
class CameraLookAt final : public host::Component {
public:
    void OnFrame() override;

private:
    host::Ref<host::Node> target;
    float radius = 10, vel = 5;
    double time = 0;

public:
    static constexpr auto fields =
        Fields(Field("target", &CameraLookAt::target), Field("radius", &CameraLookAt::radius),
               Field("vel", &CameraLookAt::vel));
};

}  // namespace ruvo
