#pragma once

#include <array>
#include <cstdint>

namespace ruvo {

/// A deterministic random number generator for battles. The same seed produces the same sequence on
/// every device.
class RandomMgr {
public:
    explicit RandomMgr(int32_t seed = 0) { Init(seed); }

    void Init(int32_t seed);

    /// Returns a random integer in the range [min, max). If the range contains fewer than two
    /// values, returns `min` without advancing the generator. Throws `std::invalid_argument` if
    /// `max` is less than `min`.
    int32_t RandomRange(int32_t min, int32_t max);
    /// Returns a random multiple of 0.01 in the range [min, max], truncating both to two decimals.
    float RandomRange(float min, float max);

    /// Returns the number of random numbers generated since `Init`.
    int32_t GeneratedCount() const { return generatedCount; }

private:
    double Sample();

    std::array<int32_t, 56> state;
    std::size_t next, laggedIndex;
    int32_t generatedCount;
};

}  // namespace ruvo
