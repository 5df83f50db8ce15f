#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace ruvo {

/// Validation rules for player input. Each `Check` overload ignores the rules it doesn't support.
enum class RequirmentCheckerSetting : int32_t {
    REQ_EMPTY = 0,
    REQ_INVAILD_TEXT = 1,
    REQ_CONTAINS = 2,
    REQ_BOUNDSIZE = 3,
    REQ_LENGTH = 4,
    REQ_VALUE = 5
};

/// Validates player input. Each function shows a popup and returns false if the input is invalid.
namespace RequirmentChecker {

/// Validates a string. `REQ_BOUNDSIZE` requires a length of `min` to `max` UTF-16 code units, both
/// before and after trimming.
bool Check(std::string_view value, RequirmentCheckerSetting check, int32_t min = 0,
           int32_t max = 0);
/// Validates a player name: 1 to 20 UTF-16 code units that aren't all blank.
bool CheckPlayerName(std::string_view name);
/// Validates a list of numbers. If the list is invalid, shows `warning` in a popup. `REQ_VALUE`
/// requires the list to differ from `reference`.
bool Check(std::span<const int32_t> array, RequirmentCheckerSetting check,
           std::span<const int32_t> reference, std::string_view warning);
/// Validates a number. `REQ_VALUE` requires a number between `min` and `max` inclusive. The limits
/// can be passed in either order.
bool Check(int32_t vaildation, RequirmentCheckerSetting check, int32_t min, int32_t max);

}  // namespace RequirmentChecker
}  // namespace ruvo
