#pragma once

#include "base/Services.h"

namespace ruvo {

/// The switch for notifications. This program has none to send.
class NotificationManager {
public:
    static NotificationManager& Instance() { return Service<NotificationManager>(); }

    bool isOn() const { return _isOn; }
    void setOnOff(bool v) { _isOn = v; }

private:
    bool _isOn = false;
};

}  // namespace ruvo
