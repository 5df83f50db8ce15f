#pragma once

#include <cstdint>

namespace ruvo::host {

/// The course of a tween from 0 to 1. The back eases pass their end and return.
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

/// How far a tween has come after the share `t` of its time.
float Evaluate(Ease ease, float t);

}  // namespace ruvo::host
