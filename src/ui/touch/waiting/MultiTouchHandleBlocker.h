#pragma once

#include "ui/touch/TouchInputReceiver.h"

namespace ruvo {

/// Limits how many touches a handler processes per frame.
class MultiTouchHandleBlocker {
public:
    explicit MultiTouchHandleBlocker(int32_t maxHandles = 0) : maxHandles(maxHandles) {
        SetEnabled(true);
    }

    /// Counts a touch. Returns false if it exceeds the limit.
    bool ReportHandled() { return currentHandles++ < maxHandles; }

    bool IsEnabled() const { return static_cast<bool>(preTouch); }
    /// If disabled, the count is no longer reset each frame.
    void SetEnabled(bool value);
    int32_t MaxHandles() const { return maxHandles; }
    void SetMaxHandles(int32_t value) { maxHandles = value; }

private:
    int32_t maxHandles;
    int32_t currentHandles = 0;
    Subscription preTouch;
};

}  // namespace ruvo
