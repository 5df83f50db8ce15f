#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace ruvo {

/// The validation rules for player input. Each overload of `Check` ignores the rules that it
/// doesn't support.
enum class RequirmentCheckerSetting : int32_t {
    REQ_EMPTY = 0,
    REQ_INVAILD_TEXT = 1,
    REQ_CONTAINS = 2,
    REQ_BOUNDSIZE = 3,
    REQ_LENGTH = 4,
    REQ_VALUE = 5
};

/// Validation of player input. If the input is invalid, these functions show a popup and return
/// false.
namespace RequirmentChecker {

/// With `REQ_BOUNDSIZE`, `min` and `max` limit the length in UTF-16 code units, both with and
/// without the surrounding spaces.
bool Check(std::string_view value, RequirmentCheckerSetting check, int32_t min = 0,
           int32_t max = 0);
/// Player names must have 1 to 20 UTF-16 code units.
bool CheckName(std::string_view name);
/// With `REQ_VALUE`, rejects `array` if it equals `reference`. The popup then shows `warning`.
bool Check(std::span<const int32_t> array, RequirmentCheckerSetting check,
           std::span<const int32_t> reference, std::string_view warning);
/// With `REQ_VALUE`, the value must be between `min` and `max`, which may be in either order.
bool Check(int32_t vaildation, RequirmentCheckerSetting check, int32_t min, int32_t max);

}  // namespace RequirmentChecker
}  // namespace ruvo
