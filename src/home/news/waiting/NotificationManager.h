#pragma once

#include "base/Services.h"

namespace ruvo {

/// Stores whether notifications are enabled. Currently has no effect, because the client doesn't
/// send notifications.
class NotificationManager {
public:
    static NotificationManager& Instance() { return Service<NotificationManager>(); }

    bool isOn() const { return _isOn; }
    void setOn(bool value) { _isOn = value; }

private:
    bool _isOn = false;
};

}  // namespace ruvo
