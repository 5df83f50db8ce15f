#pragma once

#include <stdexcept>
#include <string_view>

#include "base/Text.h"

namespace ruvo {

/// Creates an exception for an out-of-range argument. The exception's message includes the
/// parameter's name and value.
std::out_of_range OutOfRange(std::string_view parameter, const FormatArgument& value,
                             std::string_view message = "Value is out of range.");

}  // namespace ruvo
