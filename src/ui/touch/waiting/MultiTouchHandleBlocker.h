#pragma once

#include "ui/touch/TouchInputReceiver.h"

namespace ruvo {

/// Limits how many touches a handler acts on in a frame.
class MultiTouchHandleBlocker {
public:
    explicit MultiTouchHandleBlocker(int32_t maxHandles = 0) : maxHandles(maxHandles) {
        SetEnabled(true);
    }

    /// Counts a touch, and tells whether there was room for it.
    bool ReportHandled() { return currentHandles++ < maxHandles; }

    bool IsEnabled() const { return static_cast<bool>(preTouch); }
    /// A disabled one does not begin afresh with the next frame.
    void SetEnabled(bool value);
    int32_t MaxHandles() const { return maxHandles; }
    void SetMaxHandles(int32_t value) { maxHandles = value; }

private:
    int32_t maxHandles;
    int32_t currentHandles = 0;
    Subscription preTouch;
};

}  // namespace ruvo
