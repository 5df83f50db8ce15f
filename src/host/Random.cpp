#include "host/Random.h"

#include <algorithm>

namespace ruvo::host {

float Random::Range(float min, float max) {
    // Uses 24 random bits, the precision of a float.
    const double fraction = static_cast<double>(engine() >> 8) / 0xFFFFFF;
    const double value = min + (static_cast<double>(max) - min) * fraction;
    return std::clamp(static_cast<float>(value), std::min(min, max), std::max(min, max));
}

int32_t Random::Index(int32_t count) {
    if (count < 2) return 0;
    return std::uniform_int_distribution<int32_t>(0, count - 1)(engine);
}

}  // namespace ruvo::host
