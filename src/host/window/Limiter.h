#pragma once

#include <array>
#include <cstddef>
#include <span>

namespace ruvo::host {

/// A look-ahead limiter that prevents clipping, with 6 ms of latency. Audio that stays below
/// `maxLevel` passes through unchanged.
class Limiter {
public:
    static constexpr float maxLevel = 0.95f;

    /// Processes interleaved stereo samples in place.
    void Apply(std::span<float> samples);

private:
    void BeginBlock();

    static constexpr std::size_t blockSize = 256;
    /// A ring buffer that delays the audio by two blocks.
    std::array<float, 2 * blockSize> delayBuffer{};
    std::size_t position = 0;
    float peak = 0;
    /// `nextMaxGain` is the highest gain at which the next block doesn't clip. `from` and `to` are
    /// the gains at the start and end of the current block.
    float nextMaxGain = 1, from = 1, to = 1;
};

}  // namespace ruvo::host
