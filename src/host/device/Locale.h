#pragma once

#include <string>

namespace ruvo::host {

/// The language and region in which the device speaks to its owner, such as "en_GB" or "vi".
std::string DeviceLocale();

}  // namespace ruvo::host
