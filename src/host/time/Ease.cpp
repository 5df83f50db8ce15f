#include "host/time/Ease.h"

#include <cmath>
#include <numbers>

namespace ruvo::host {

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float overshoot = 1.70158f;

float OutBounce(float t) {
    constexpr float strength = 7.5625f;
    if (t < 1 / 2.75f) return strength * t * t;
    const float centre = t < 2 / 2.75f ? 1.5f : t < 2.5f / 2.75f ? 2.25f : 2.625f;
    const float rest = t < 2 / 2.75f ? 0.75f : t < 2.5f / 2.75f ? 0.9375f : 0.984375f;
    t -= centre / 2.75f;
    return strength * t * t + rest;
}

}  // namespace

float Evaluate(Ease ease, float t) {
    const float left = 1 - t;
    switch (ease) {
        case Ease::Linear:
            return t;
        case Ease::InSine:
            return 1 - std::cos(t * pi / 2);
        case Ease::OutSine:
            return std::sin(t * pi / 2);
        case Ease::InOutSine:
            return (1 - std::cos(t * pi)) / 2;
        case Ease::OutQuad:
            return 1 - left * left;
        case Ease::InOutQuad:
            return t < 0.5f ? 2 * t * t : 1 - 2 * left * left;
        case Ease::InExpo:
            return t <= 0 ? 0 : std::exp2(10 * (t - 1));
        case Ease::OutCirc:
            return std::sqrt(1 - left * left);
        case Ease::InBack:
            return t * t * ((overshoot + 1) * t - overshoot);
        case Ease::OutBack:
            return 1 - left * left * ((overshoot + 1) * left - overshoot);
        case Ease::OutBounce:
            return OutBounce(t);
    }
    return t;
}

}  // namespace ruvo::host
