#pragma once

#include <cstdint>
#include <random>

namespace ruvo::host {

/// A random number generator for values that needn't be reproducible, e.g. in visual effects.
class Random {
public:
    Random() : engine(std::random_device{}()) {}

    void Seed(uint32_t seed) { engine.seed(seed); }
    /// Returns a random number in the range [`least`, `most`].
    float Range(float least, float most);
    /// Returns a random index in the range [0, `count`), or 0 if `count` isn't positive.
    int32_t Index(int32_t count);

private:
    std::mt19937 engine;
};

}  // namespace ruvo::host
