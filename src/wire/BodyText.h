#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace ruvo {

/// A message body as JSON for the developer's log. Device ids, one-time passwords and the account
/// id in login messages are masked. A body that cannot be read is shown as far as it can, a huge
/// one is cut.
std::string BodyText(std::span<const uint8_t> body);

}  // namespace ruvo
