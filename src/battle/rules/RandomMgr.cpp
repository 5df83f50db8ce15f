#include "battle/rules/RandomMgr.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "base/Numbers.h"

namespace ruvo {

namespace {

constexpr int32_t modulus = std::numeric_limits<int32_t>::max();

/// Differences wrap, as the recipe expects.
int32_t Minus(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
}

int32_t MinusInRange(int32_t a, int32_t b) {
    const int32_t difference = Minus(a, b);
    return difference < 0 ? difference + modulus : difference;
}

}  // namespace

// Knuth's subtractive generator.
void RandomMgr::Init(int32_t seed) {
    seeds.fill(0);
    int32_t value = Minus(161803398, seed < 0 ? Minus(0, seed) : seed);
    seeds[55] = value;
    int32_t following = 1;
    for (std::size_t i = 1; i < 55; ++i) {
        const std::size_t place = 21 * i % 55;
        seeds[place] = following;
        following = MinusInRange(value, following);
        value = seeds[place];
    }
    for (int round = 0; round < 4; ++round) {
        for (std::size_t i = 1; i < 56; ++i) {
            seeds[i] = MinusInRange(seeds[i], seeds[1 + (i + 30) % 55]);
        }
    }
    next = 0;
    nextBehind = 31;
    draws = 0;
}

double RandomMgr::Sample() {
    if (++next == seeds.size()) next = 1;
    if (++nextBehind == seeds.size()) nextBehind = 1;
    seeds[next] = MinusInRange(seeds[next], seeds[nextBehind]);
    ++draws;
    return seeds[next] * (1.0 / modulus);
}

int32_t RandomMgr::RandomRange(int32_t min, int32_t max) {
    if (max < min) throw std::invalid_argument("A random range ends before it begins.");
    const uint32_t size = static_cast<uint32_t>(max) - static_cast<uint32_t>(min);
    if (size < 2) return min;
    return static_cast<int32_t>(static_cast<uint32_t>(min) + Truncate<uint32_t>(Sample() * size));
}

float RandomMgr::RandomRange(float min, float max) {
    const int32_t from = Truncate(min * 100), to = std::min(Truncate(max * 100), modulus - 1);
    return static_cast<float>(RandomRange(from, to + 1)) / 100;
}

}  // namespace ruvo
