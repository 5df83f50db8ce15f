#pragma once

#include <stdexcept>
#include <string_view>

#include "base/Text.h"

namespace ruvo {

/// The error for an argument outside its range. Its text names the parameter, the value and, where
/// given, what is wrong with it.
std::out_of_range OutOfRange(std::string_view parameter, const TextArgument& value,
                             std::string_view message = "Value is out of range.");

}  // namespace ruvo
