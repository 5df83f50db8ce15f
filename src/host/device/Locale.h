#pragma once

#include <string>

namespace ruvo::host {

/// Returns the device's language and region, e.g. "en_GB".
std::string DeviceLocale();

}  // namespace ruvo::host
