#pragma once

#include "ui/env/EnvAnimators.h"

namespace ruvo {

/// Continuously rotates an object by `rotation` every `time` seconds.
class env11_spin final : public EnvAnimator {
public:
    void OnStarted() override;

private:
    Vector3 rotation{0};

public:
    static constexpr auto fields =
        Fields(Field("rotation", &env11_spin::rotation), EnvAnimator::fields);
};

/// Rocks a boat and bobs it between its initial height and `height`, in local coordinates.
class env15_boat final : public EnvAnimator {
public:
    void OnStarted() override;

private:
    Vector3 rotation{0};
    float height = 0;

public:
    static constexpr auto fields =
        Fields(Field("rotation", &env15_boat::rotation), Field("height", &env15_boat::height),
               EnvAnimator::fields);
};

/// Continuously pulses an object's colour between orange and black.
class env20_Blink final : public EnvAnimator {
public:
    void OnStarted() override;
};

/// Bobs an ice floe between its initial height and `height`, in world coordinates.
class env20_floatingice final : public EnvAnimator {
public:
    void OnStarted() override;

private:
    float height = 0;

public:
    static constexpr auto fields =
        Fields(Field("height", &env20_floatingice::height), EnvAnimator::fields);
};

}  // namespace ruvo
