#pragma once

#include <string>
#include <string_view>

namespace ruvo {

/// Replaces line breaks, control characters and bidirectional formatting characters with spaces, so
/// that names and titles stay on one line. The text must be valid UTF-8.
std::string ToOneLine(std::string_view text);

}  // namespace ruvo
