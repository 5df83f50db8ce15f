#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

namespace ruvo {

/// Casts a floating-point number to an integer, clamped to the range of `Integer`. NaN becomes 0.
template <std::integral Integer = int32_t, std::floating_point Real>
Integer SaturateCast(Real value) {
    using Limits = std::numeric_limits<Integer>;
    if (std::isnan(value)) return 0;
    // If `Real` can't represent the maximum, the cast rounds it up to a power of two, hence `>=`.
    if (value >= static_cast<Real>(Limits::max())) return Limits::max();
    if (value <= static_cast<Real>(Limits::min())) return Limits::min();
    return static_cast<Integer>(value);
}

template <std::integral Integer = int32_t, std::floating_point Real>
Integer Truncate(Real value) {
    return SaturateCast<Integer>(std::trunc(value));
}

template <std::integral Integer = int32_t, std::floating_point Real>
Integer Floor(Real value) {
    return SaturateCast<Integer>(std::floor(value));
}

template <std::integral Integer = int32_t, std::floating_point Real>
Integer Ceil(Real value) {
    return SaturateCast<Integer>(std::ceil(value));
}

/// Returns `a` - `b`, clamped to the range of int32_t.
inline int32_t SaturatingSubtract(int32_t a, int32_t b) {
    return SaturateCast<int32_t>(static_cast<double>(a) - static_cast<double>(b));
}

/// Rounds to the nearest integer, with ties to even.
template <std::integral Integer = int32_t, std::floating_point Real>
Integer RoundHalfEven(Real value) {
    return SaturateCast<Integer>(std::nearbyint(value));
}

/// Rounds to the nearest integer, with ties away from zero. Used for displayed numbers.
template <std::integral Integer = int32_t, std::floating_point Real>
Integer RoundHalfAway(Real value) {
    return SaturateCast<Integer>(std::round(value));
}

}  // namespace ruvo
