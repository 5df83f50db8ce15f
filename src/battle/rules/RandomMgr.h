#pragma once

#include <array>
#include <cstdint>

namespace ruvo {

/// The random source of a battle. The same seed gives the same numbers on every device.
class RandomMgr {
public:
    explicit RandomMgr(int32_t seed = 0) { Init(seed); }

    void Init(int32_t seed);

    /// `max` is excluded. A range of fewer than two values gives `min` and draws nothing; one that
    /// ends before it begins fails with std::invalid_argument.
    int32_t RandomRange(int32_t min, int32_t max);
    /// A number with two decimals; both ends are possible.
    float RandomRange(float min, float max);

    /// How many numbers were drawn since the seed was set.
    int32_t DrawCount() const { return draws; }

private:
    double Sample();

    std::array<int32_t, 56> seeds;
    std::size_t next, nextBehind;
    int32_t draws;
};

}  // namespace ruvo
