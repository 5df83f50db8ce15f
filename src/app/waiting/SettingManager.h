#pragma once

#include "base/Services.h"

namespace ruvo {

/// A singleton that holds sound settings in memory only.
class SettingManager {
public:
    static SettingManager& Instance() { return Service<SettingManager>(); }

    bool isMusicOn = false, isFxOn = false;
};

}  // namespace ruvo
