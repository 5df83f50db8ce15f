#include "battle/rules/RandomMgr.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "base/Numbers.h"

namespace ruvo {

namespace {

constexpr int32_t modulus = std::numeric_limits<int32_t>::max();

/// Wraps around on overflow, as the algorithm requires.
int32_t WrappingSubtract(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
}

int32_t SubtractInRange(int32_t a, int32_t b) {
    const int32_t difference = WrappingSubtract(a, b);
    return difference < 0 ? difference + modulus : difference;
}

}  // namespace

// Knuth's subtractive generator.
void RandomMgr::Init(int32_t seed) {
    state.fill(0);
    int32_t value = WrappingSubtract(161803398, seed < 0 ? WrappingSubtract(0, seed) : seed);
    state[55] = value;
    int32_t following = 1;
    for (std::size_t i = 1; i < 55; ++i) {
        const std::size_t index = 21 * i % 55;
        state[index] = following;
        following = SubtractInRange(value, following);
        value = state[index];
    }
    for (int round = 0; round < 4; ++round) {
        for (std::size_t i = 1; i < 56; ++i) {
            state[i] = SubtractInRange(state[i], state[1 + (i + 30) % 55]);
        }
    }
    next = 0;
    laggedIndex = 31;
    generatedCount = 0;
}

double RandomMgr::Sample() {
    if (++next == state.size()) next = 1;
    if (++laggedIndex == state.size()) laggedIndex = 1;
    state[next] = SubtractInRange(state[next], state[laggedIndex]);
    ++generatedCount;
    return state[next] * (1.0 / modulus);
}

int32_t RandomMgr::RandomRange(int32_t min, int32_t max) {
    if (max < min)
        throw std::invalid_argument("The maximum of a random range is below its minimum");
    const uint32_t size = static_cast<uint32_t>(max) - static_cast<uint32_t>(min);
    if (size < 2) return min;
    return static_cast<int32_t>(static_cast<uint32_t>(min) + Truncate<uint32_t>(Sample() * size));
}

float RandomMgr::RandomRange(float min, float max) {
    const int32_t from = Truncate(min * 100), to = std::min(Truncate(max * 100), modulus - 1);
    return static_cast<float>(RandomRange(from, to + 1)) / 100;
}

}  // namespace ruvo
