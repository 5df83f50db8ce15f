#pragma once

#include "definitions/def/Battles.h"
#include "host/objects/Node.h"

namespace ruvo {

/// Shakes its node by rotating it randomly.
class ShakeHandle final : public host::Component {
public:
    /// Starts a shake, or restarts the current one with new values. `amount` is in degrees,
    /// `duration` in seconds.
    void ShakeCamera(Def::CameraShakeType type, float amount = 5, float duration = 1);

    bool IsRunning() const { return shakeCoroutine.IsRunning(); }

private:
    host::Coroutine Shake();

    float shakeAmount = 0, shakeDuration = 0;
    float startAmount = 0, startDuration = 0;
    host::CoroutineHandle shakeCoroutine;
    Def::CameraShakeType currentShakeType{};
    /// Whether to interpolate between the random rotations.
    bool smooth = false;
    float smoothAmount = 5;

public:
    static constexpr auto fields = Fields(Field("smooth", &ShakeHandle::smooth),
                                          Field("smoothAmount", &ShakeHandle::smoothAmount));
};

}  // namespace ruvo
