#include "host/window/Limiter.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ruvo::host {

void Limiter::Apply(std::span<float> samples) {
    for (float& sample : samples) {
        const float fraction = static_cast<float>(position % blockSize) / blockSize;
        peak = std::max(peak, std::abs(sample));
        sample = std::exchange(delayBuffer[position], sample) * std::lerp(from, to, fraction);
        if (++position % blockSize == 0) BeginBlock();
    }
}

void Limiter::BeginBlock() {
    constexpr float recovery = 0.01f;
    position %= delayBuffer.size();
    const float next = peak > maxLevel ? maxLevel / peak : 1;
    from = std::exchange(to, std::min({nextMaxGain, next, to + recovery, 1.0f}));
    nextMaxGain = next;
    peak = 0;
}

}  // namespace ruvo::host
