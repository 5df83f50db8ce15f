#pragma once

#include "ui/env/EnvAnimators.h"

namespace ruvo {

/// Turns steadily about its own axes, by `rotation` in `time`.
class env11_spin final : public EnvAnimator {
public:
    void OnStarted() override;

private:
    Vector3 rotation{0};

public:
    static constexpr auto fields =
        Fields(Field("rotation", &env11_spin::rotation), EnvAnimator::fields);
};

/// Rocks by `rotation`, and bobs between its place and `height` above what carries it.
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

/// Glows orange and goes out again.
class env20_Blink final : public EnvAnimator {
public:
    void OnStarted() override;
};

/// Drifts between its place and a `height` in the world.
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
