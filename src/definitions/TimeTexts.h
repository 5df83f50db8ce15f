#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Short texts for the time until or since a moment. Moments are Unix seconds of the server clock.
namespace ruvo::Def {

/// The largest unit of the time left, at least "less than a minute".
std::string GetTimeRemain(int64_t moment);
/// The largest units of the time left, up to `limit` of them.
std::string GetTimeRemainLongFormat(int64_t moment, int limit);
/// How long ago a moment was; `keyNow` is the text's key for this very second.
std::string GetLastLoginString(int64_t moment, std::string_view keyNow = "");
/// The time until an egg hatches; -1 stands for an egg that is ready.
std::string GetHatchTimeLeft(int64_t moment);

}  // namespace ruvo::Def
