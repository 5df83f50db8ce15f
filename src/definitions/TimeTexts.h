#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Functions that format the time until or since `timestamp`, a Unix timestamp in seconds. The
/// current time is taken from the server clock.
namespace ruvo::Def {

/// Formats the time left until `timestamp` using only its largest unit. Durations under a minute
/// are shown as "less than a minute".
std::string GetTimeRemain(int64_t timestamp);
/// Formats the time left until `timestamp` in up to `limit` units, largest first.
std::string GetTimeRemainLongFormat(int64_t timestamp, int limit);
/// Formats the time elapsed since `timestamp`. `keyNow` overrides the localisation key for "just
/// now".
std::string GetLastLoginString(int64_t timestamp, std::string_view keyNow = "");
/// Formats the time left until an egg hatches. A `timestamp` of -1 means that the egg is ready to
/// hatch.
std::string GetHatchTimeLeft(int64_t timestamp);

}  // namespace ruvo::Def
