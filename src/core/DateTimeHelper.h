#pragma once

#include <concepts>
#include <cstdint>

#include "base/DateTime.h"

namespace ruvo {

/// Functions for converting between dates and Unix timestamps in seconds. Dates of unspecified kind
/// are treated as UTC.
namespace DateTimeHelper {

/// The earliest Unix timestamp accepted by `FromUnixTime`.
inline constexpr int64_t minUnixTime = -62'135'596'800;
/// The latest Unix timestamp accepted by `FromUnixTime`. It is clamped to the latest representable
/// date.
inline constexpr int64_t maxUnixTime = 253'402'300'800;

/// Converts a date to a Unix timestamp in seconds, rounding towards zero.
int64_t ToUnixTime(DateTime date);
/// Returns the current Unix timestamp in seconds, according to the system clock.
int64_t UnixNow();
double ToUnixTimeFloat(DateTime date);
/// Converts a date to the time since the Unix epoch, without rounding to whole seconds.
TimeSpan ToUnixTimeDecimal(DateTime date);

/// Converts a Unix timestamp in seconds to a date. Throws std::out_of_range if the timestamp isn't
/// between `minUnixTime` and `maxUnixTime`.
DateTime FromUnixTime(int64_t unixTime);
DateTime FromUnixTime(std::integral auto unixTime) {
    return FromUnixTime(static_cast<int64_t>(unixTime));
}
DateTime FromUnixTime(double unixTime);
DateTime FromUnixTime(TimeSpan unixTime);

}  // namespace DateTimeHelper

/// Provides access to the system clock.
namespace DateTimeScaler {

/// Returns the current date and time in UTC.
DateTime dateTime();

}  // namespace DateTimeScaler
}  // namespace ruvo
