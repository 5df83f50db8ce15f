#pragma once

#include "base/Services.h"

namespace ruvo {

/// Two switches that last as long as the program.
class SettingManager {
public:
    static SettingManager& Instance() { return Service<SettingManager>(); }

    bool isMusicOn = false, isFxOn = false;
};

}  // namespace ruvo
