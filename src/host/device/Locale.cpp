#include "host/device/Locale.h"

#include <cstdlib>

namespace ruvo::host {

std::string DeviceLocale() {
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        if (!value || !*value) continue;
        const std::string locale = value;
        return locale.substr(0, locale.find_first_of(".@"));
    }
    return "en";
}

}  // namespace ruvo::host
