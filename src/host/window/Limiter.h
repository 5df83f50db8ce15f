#pragma once

#include <array>
#include <cstddef>
#include <span>

namespace ruvo::host {

/// Keeps a mix within what loudspeakers can play: it turns the loudest moments down before they
/// come, and lets all else pass as it is. The sound comes out 6 milliseconds later.
class Limiter {
public:
    static constexpr float loudest = 0.95f;

    /// Of both sides in turn.
    void Apply(std::span<float> samples);

private:
    void BeginStretch();

    static constexpr std::size_t stretch = 256;
    /// The stretch that is being heard, and the one after it.
    std::array<float, 2 * stretch> waiting{};
    std::size_t place = 0;
    float peak = 0;
    /// What the next stretch bears, and the gains between which the present one glides.
    float bearable = 1, from = 1, to = 1;
};

}  // namespace ruvo::host
