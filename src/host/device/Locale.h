#pragma once

#include <string>

namespace ruvo::host {

/// Returns the device's language, with its region if specified, e.g. "en_GB" or "vi".
std::string DeviceLocale();

}  // namespace ruvo::host
