#pragma once

#include "definitions/def/Battles.h"
#include "host/objects/Node.h"

namespace ruvo {

/// Shakes its object by tilting it.
class ShakeHandle final : public host::Component {
public:
    /// Degrees and seconds. A shake that is running goes on with these.
    void ShakeCamera(Def::CameraShakeType type, float amount = 5, float duration = 1);

    bool IsRunning() const { return running.IsRunning(); }

private:
    host::Routine Shake();

    float shakeAmount = 0, shakeDuration = 0;
    float startAmount = 0, startDuration = 0;
    host::RoutineHandle running;
    Def::CameraShakeType currentShakeType{};
    /// Eases to each new tilt.
    bool smooth = false;
    float smoothAmount = 5;

public:
    static constexpr auto fields = Fields(Field("smooth", &ShakeHandle::smooth),
                                          Field("smoothAmount", &ShakeHandle::smoothAmount));
};

}  // namespace ruvo
