#pragma once

#include <array>
#include <cstddef>
#include <span>

namespace ruvo::host {

/// A look-ahead limiter that prevents clipping. It lowers the volume before each peak, and leaves
/// quieter sound unchanged. Delays the output by 6 milliseconds.
class Limiter {
public:
    static constexpr float maxLevel = 0.95f;

    /// Processes interleaved stereo samples in place.
    void Apply(std::span<float> samples);

private:
    void BeginBlock();

    static constexpr std::size_t blockSize = 256;
    /// The delay buffer: the block that is being output, and the next one.
    std::array<float, 2 * blockSize> delayBuffer{};
    std::size_t position = 0;
    float peak = 0;
    /// The maximum gain of the next block, and the gains at the start and end of the current one.
    float nextMaxGain = 1, from = 1, to = 1;
};

}  // namespace ruvo::host
