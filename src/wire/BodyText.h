#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace ruvo {

/// Formats a message body as JSON for the debug log. Masks sensitive values and truncates long
/// output. If the body is malformed, returns the part that could be decoded, followed by the error
/// message.
std::string FormatBodyText(std::span<const uint8_t> body);

}  // namespace ruvo
