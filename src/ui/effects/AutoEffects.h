#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"

// Components that animate objects continuously, as configured in their templates.

namespace ruvo {

/// Fades a graphic back and forth between two colours. Each fade takes `duration * duration`
/// seconds.
class AutoFlash : public host::Component {
public:
    void OnFrame() override;

    /// Restarts the animation from `startColor`.
    void Reset();

    host::Color startColor, endColor;
    float duration = 1;
    bool play = true;

private:
    host::Part<host::Graphic> uiGraphic{this, "", host::Presence::Optional};
    float lerp = 0;
    float currentTime = 0;
    bool forward = true;

public:
    static constexpr auto fields =
        Fields(Field("startColor", &AutoFlash::startColor), Field("endColor", &AutoFlash::endColor),
               Field("duration", &AutoFlash::duration), Field("play", &AutoFlash::play));
};

class AutoRotate : public host::Component {
public:
    void OnFrame() override;

    /// The angular velocity about each axis, in degrees per second.
    Vector3 speed{0};
    bool play = false;

    static constexpr auto fields =
        Fields(Field("speed", &AutoRotate::speed), Field("play", &AutoRotate::play));
};

}  // namespace ruvo
