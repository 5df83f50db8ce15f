#pragma once

#include <cstdint>
#include <random>

namespace ruvo::host {

/// A random number generator for visual effects and other purposes that don't need reproducible
/// results.
class Random {
public:
    Random() : engine(std::random_device{}()) {}

    void Seed(uint32_t seed) { engine.seed(seed); }
    /// Returns a uniformly distributed random number in [`min`, `max`].
    float Range(float min, float max);
    /// Returns a random index in [0, `count`), or 0 if `count` isn't positive.
    int32_t Index(int32_t count);

private:
    std::mt19937 engine;
};

}  // namespace ruvo::host
