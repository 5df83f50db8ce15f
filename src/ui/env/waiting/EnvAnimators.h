#pragma once

#include "ui/env/EnvAnimators.h"

namespace ruvo {

/// Spins an object about its own axes, by `rotation` every `time` seconds.
class env11_spin final : public EnvAnimator {
public:
    void OnStarted() override;

private:
    Vector3 rotation{0};

public:
    static constexpr auto fields =
        Fields(Field("rotation", &env11_spin::rotation), EnvAnimator::fields);
};

/// A boat that tilts by `rotation` and bobs between its initial height and `height`, in local
/// coordinates.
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

/// An orange light that fades out and back in.
class env20_Blink final : public EnvAnimator {
public:
    void OnStarted() override;
};

/// An ice floe that moves between its initial height and `height`, in world coordinates.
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
