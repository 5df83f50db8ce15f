#pragma once

#include <string>
#include <string_view>

namespace ruvo {

/// For names and such: whatever ends a line, is a control character or turns the writing direction
/// becomes a blank. The text must be valid.
std::string OnOneLine(std::string_view text);

}  // namespace ruvo
