#pragma once

#include "ui/touch/TouchInputReceiver.h"

namespace ruvo {

/// Limits the number of touches that a handler processes per frame.
class MultiTouchHandleBlocker {
public:
    explicit MultiTouchHandleBlocker(int32_t maxHandles = 0) : maxHandles(maxHandles) {
        SetEnabled(true);
    }

    /// Counts a touch. Returns true if the count is within the limit.
    bool ReportHandled() { return currentHandles++ < maxHandles; }

    bool IsEnabled() const { return static_cast<bool>(preTouchSubscription); }
    /// Sets whether the touch count is reset at the start of each frame.
    void SetEnabled(bool value);
    int32_t MaxHandles() const { return maxHandles; }
    void SetMaxHandles(int32_t value) { maxHandles = value; }

private:
    int32_t maxHandles;
    int32_t currentHandles = 0;
    Subscription preTouchSubscription;
};

}  // namespace ruvo
