#include "host/Random.h"

#include <algorithm>

namespace ruvo::host {

float Random::Range(float least, float most) {
    // Uses 24 random bits, the precision of a float.
    const double fraction = static_cast<double>(engine() >> 8) / 0xFFFFFF;
    const double value = least + (static_cast<double>(most) - least) * fraction;
    return std::clamp(static_cast<float>(value), std::min(least, most), std::max(least, most));
}

int32_t Random::Index(int32_t count) {
    if (count < 2) return 0;
    return std::uniform_int_distribution<int32_t>(0, count - 1)(engine);
}

}  // namespace ruvo::host
