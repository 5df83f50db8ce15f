#pragma once

#include "definitions/def/Battles.h"
#include "host/objects/Node.h"

namespace ruvo {

/// A component that shakes its object with random rotations.
class ShakeHandle final : public host::Component {
public:
    /// Starts a shake, or updates the current one. `amount` is in degrees, `duration` in seconds.
    void ShakeCamera(Def::CameraShakeType type, float amount = 5, float duration = 1);

    bool IsRunning() const { return shakeRoutine.IsRunning(); }

private:
    host::Routine Shake();

    float shakeAmount = 0, shakeDuration = 0;
    float startAmount = 0, startDuration = 0;
    host::RoutineHandle shakeRoutine;
    Def::CameraShakeType currentShakeType{};
    /// Whether to interpolate between the rotations.
    bool smooth = false;
    float smoothAmount = 5;

public:
    static constexpr auto fields = Fields(Field("smooth", &ShakeHandle::smooth),
                                          Field("smoothAmount", &ShakeHandle::smoothAmount));
};

}  // namespace ruvo
