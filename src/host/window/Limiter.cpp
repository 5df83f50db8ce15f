#include "host/window/Limiter.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ruvo::host {

void Limiter::Apply(std::span<float> samples) {
    for (float& sample : samples) {
        const float share = static_cast<float>(place % stretch) / stretch;
        peak = std::max(peak, std::abs(sample));
        sample = std::exchange(waiting[place], sample) * std::lerp(from, to, share);
        if (++place % stretch == 0) BeginStretch();
    }
}

void Limiter::BeginStretch() {
    constexpr float recovery = 0.01f;
    place %= waiting.size();
    const float next = peak > loudest ? loudest / peak : 1;
    from = std::exchange(to, std::min({bearable, next, to + recovery, 1.0f}));
    bearable = next;
    peak = 0;
}

}  // namespace ruvo::host
