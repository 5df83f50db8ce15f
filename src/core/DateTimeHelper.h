#pragma once

#include <concepts>
#include <cstdint>

#include "base/DateTime.h"

namespace ruvo {

/// Dates to and from Unix time, the seconds since 1970 in which the server speaks. Dates that are
/// not local count as UTC.
namespace DateTimeHelper {

/// The limits of what can be converted; both are accepted. The upper one gives the latest date.
inline constexpr int64_t minUnixTime = -62'135'596'800;
inline constexpr int64_t maxUnixTime = 253'402'300'800;

/// Whole seconds, cut towards zero.
int64_t ToUnixTime(DateTime date);
/// The device's present time.
int64_t UnixNow();
double ToUnixTimeFloat(DateTime date);
/// Exact to the tick.
TimeSpan ToUnixTimeDecimal(DateTime date);

DateTime FromUnixTime(int64_t unixTime);
DateTime FromUnixTime(std::integral auto unixTime) {
    return FromUnixTime(static_cast<int64_t>(unixTime));
}
DateTime FromUnixTime(double unixTime);
DateTime FromUnixTime(TimeSpan unixTime);

}  // namespace DateTimeHelper

/// The device's date, which those timers follow that are set by a date.
namespace DateTimeScaler {

/// The current date in UTC.
DateTime dateTime();

}  // namespace DateTimeScaler
}  // namespace ruvo
