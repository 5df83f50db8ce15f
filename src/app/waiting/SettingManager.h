#pragma once

#include "base/Services.h"

namespace ruvo {

/// Sound settings that aren't stored.
class SettingManager {
public:
    static SettingManager& Instance() { return Service<SettingManager>(); }

    bool isMusicOn = false, isFxOn = false;
};

}  // namespace ruvo
