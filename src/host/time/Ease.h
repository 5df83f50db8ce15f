#pragma once

#include <cstdint>

namespace ruvo::host {

/// The easing functions for tweens. `InBack` and `OutBack` overshoot the range from 0 to 1.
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

/// Returns the eased progress for the linear progress `t`, which runs from 0 to 1.
float Evaluate(Ease ease, float t);

}  // namespace ruvo::host
