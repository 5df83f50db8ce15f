#pragma once

#include <cstdint>
#include <random>

namespace ruvo::host {

/// The source of chance for all that needs no repetition: places, wanderers, effects.
class Random {
public:
    Random() : engine(std::random_device{}()) {}

    void Seed(uint32_t seed) { engine.seed(seed); }
    /// Both ends are possible.
    float Range(float least, float most);
    /// From 0 to `count` - 1; 0 when there is nothing to choose from.
    int32_t Index(int32_t count);

private:
    std::mt19937 engine;
};

}  // namespace ruvo::host
