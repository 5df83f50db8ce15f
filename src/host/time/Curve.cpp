#include "host/time/Curve.h"

#include <algorithm>

namespace ruvo::host {

float Curve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    if (!(time > keys.front().time)) return keys.front().value;
    const auto next = std::ranges::upper_bound(keys, time, {}, &Keyframe::time);
    if (next == keys.end()) return keys.back().value;
    const Keyframe& from = *(next - 1);
    const float length = next->time - from.time;
    const float rise = next->value - from.value;
    const float start = from.outSlope ? *from.outSlope * length : rise;
    const float end = next->inSlope ? *next->inSlope * length : rise;
    const float t = (time - from.time) / length;
    const float bend = t * (1 - t) * ((start - rise) * (1 - t) - (end - rise) * t);
    return from.value + rise * t + bend;
}

}  // namespace ruvo::host
