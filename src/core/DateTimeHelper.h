#pragma once

#include <concepts>
#include <cstdint>

#include "base/DateTime.h"

namespace ruvo {

/// Conversion between dates and Unix time in seconds. Dates of unspecified kind are treated as UTC.
namespace DateTimeHelper {

/// The range of valid Unix times, inclusive. `maxUnixTime` is converted to the latest possible
/// date.
inline constexpr int64_t minUnixTime = -62'135'596'800;
inline constexpr int64_t maxUnixTime = 253'402'300'800;

/// Returns whole seconds, rounded towards zero.
int64_t ToUnixTime(DateTime date);
/// Returns the current Unix time of the device's clock.
int64_t UnixNow();
double ToUnixTimeFloat(DateTime date);
/// Returns the Unix time as a time span, without rounding.
TimeSpan ToUnixTimeDecimal(DateTime date);

/// Throws std::out_of_range if the time isn't between `minUnixTime` and `maxUnixTime`.
DateTime FromUnixTime(int64_t unixTime);
DateTime FromUnixTime(std::integral auto unixTime) {
    return FromUnixTime(static_cast<int64_t>(unixTime));
}
DateTime FromUnixTime(double unixTime);
DateTime FromUnixTime(TimeSpan unixTime);

}  // namespace DateTimeHelper

/// The device's clock. `QmScheduler` uses it for timers that are set to a date.
namespace DateTimeScaler {

/// Returns the current date and time in UTC.
DateTime dateTime();

}  // namespace DateTimeScaler
}  // namespace ruvo
