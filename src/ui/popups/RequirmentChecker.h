#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace ruvo {

/// The rules for what the player enters. Those without an effect accept everything.
enum class RequirmentCheckerSetting : int32_t {
    REQ_EMPTY = 0,
    REQ_INVAILD_TEXT = 1,
    REQ_CONTAINS = 2,
    REQ_BOUNDSIZE = 3,
    REQ_LENGTH = 4,
    REQ_VALUE = 5
};

/// Checks what the player has entered before it is sent. When it breaks the rule, a popup says so,
/// and the answer is false.
namespace RequirmentChecker {

/// `min` and `max` count for the length, with and without the blanks around the text.
bool Check(std::string_view value, RequirmentCheckerSetting check, int32_t min = 0,
           int32_t max = 0);
/// What a player wants to be called.
bool CheckName(std::string_view name);
/// The choice must differ from `reference`; else the player sees `warning`.
bool Check(std::span<const int32_t> array, RequirmentCheckerSetting check,
           std::span<const int32_t> reference, std::string_view warning);
/// The limits may stand in any order.
bool Check(int32_t vaildation, RequirmentCheckerSetting check, int32_t min, int32_t max);

}  // namespace RequirmentChecker
}  // namespace ruvo
