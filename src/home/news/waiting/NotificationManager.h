#pragma once

#include "base/Services.h"

namespace ruvo {

/// The notification setting. It has no effect, because the client doesn't send notifications.
class NotificationManager {
public:
    static NotificationManager& Instance() { return Service<NotificationManager>(); }

    bool isOn() const { return _isOn; }
    void setOn(bool v) { _isOn = v; }

private:
    bool _isOn = false;
};

}  // namespace ruvo
