#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Localised texts for remaining and elapsed times. `moment` is in Unix seconds of the server
/// clock.
namespace ruvo::Def {

/// Returns the time left until `moment` in its largest unit, or "less than a minute".
std::string GetTimeRemain(int64_t moment);
/// Returns the time left until `moment` in up to `limit` units, starting with the largest.
std::string GetTimeRemainLongFormat(int64_t moment, int limit);
/// Returns the time elapsed since `moment`. `keyNow` is the text key for "just now".
std::string GetLastLoginString(int64_t moment, std::string_view keyNow = "");
/// Returns the time left until an egg hatches. `moment` is -1 if the egg is ready.
std::string GetHatchTimeLeft(int64_t moment);

}  // namespace ruvo::Def
