#pragma once

#include "base/Services.h"

namespace ruvo {

/// A singleton for sound settings that aren't persisted.
class SettingManager {
public:
    static SettingManager& Instance() { return Service<SettingManager>(); }

    bool isMusicOn = false, isFxOn = false;
};

}  // namespace ruvo
