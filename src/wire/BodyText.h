#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace ruvo {

/// Formats a message body as JSON for the debug log. Masks device IDs, one-time passwords, and the
/// account ID in login messages. Truncates long output. If the body is malformed, returns the part
/// that could be decoded, if any, followed by the error message.
std::string FormatBodyText(std::span<const uint8_t> body);

}  // namespace ruvo
