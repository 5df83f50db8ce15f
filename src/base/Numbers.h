#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

namespace ruvo {

/// A whole-valued real number as Whole: limited to its range, not-a-number becomes 0.
template <std::integral Whole = int32_t, std::floating_point Real>
Whole Saturate(Real value) {
    using Limits = std::numeric_limits<Whole>;
    if (std::isnan(value)) return 0;
    // An upper limit that is not representable becomes the power of two just above it.
    if (value >= static_cast<Real>(Limits::max())) return Limits::max();
    if (value <= static_cast<Real>(Limits::min())) return Limits::min();
    return static_cast<Whole>(value);
}

template <std::integral Whole = int32_t, std::floating_point Real>
Whole Truncate(Real value) {
    return Saturate<Whole>(std::trunc(value));
}

template <std::integral Whole = int32_t, std::floating_point Real>
Whole Floor(Real value) {
    return Saturate<Whole>(std::floor(value));
}

template <std::integral Whole = int32_t, std::floating_point Real>
Whole Ceil(Real value) {
    return Saturate<Whole>(std::ceil(value));
}

/// `a` - `b`, limited to the range of both.
inline int32_t Difference(int32_t a, int32_t b) {
    return Saturate<int32_t>(static_cast<double>(a) - static_cast<double>(b));
}

/// To the nearest whole number, halves to the even one.
template <std::integral Whole = int32_t, std::floating_point Real>
Whole RoundHalfEven(Real value) {
    return Saturate<Whole>(std::nearbyint(value));
}

/// To the nearest whole number, halves away from zero, as numbers are displayed.
template <std::integral Whole = int32_t, std::floating_point Real>
Whole RoundHalfAway(Real value) {
    return Saturate<Whole>(std::round(value));
}

}  // namespace ruvo
