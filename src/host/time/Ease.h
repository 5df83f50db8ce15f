#pragma once

#include <cstdint>

namespace ruvo::host {

/// The easing function of a tween. `InBack` and `OutBack` overshoot the range from 0 to 1.
enum class Ease : uint8_t {
    Linear,
    InSine,
    OutSine,
    InOutSine,
    OutQuad,
    InOutQuad,
    InExpo,
    OutCirc,
    InBack,
    OutBack,
    OutBounce,
};

/// Applies an easing function to the linear progress `t`, from 0 to 1.
float Evaluate(Ease ease, float t);

}  // namespace ruvo::host
