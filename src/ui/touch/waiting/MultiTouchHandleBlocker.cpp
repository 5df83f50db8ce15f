#include "ui/touch/waiting/MultiTouchHandleBlocker.h"

namespace ruvo {

void MultiTouchHandleBlocker::SetEnabled(bool value) {
    if (value == IsEnabled()) return;
    currentHandles = 0;
    preTouchSubscription = {};
    if (value) {
        preTouchSubscription =
            TouchInputReceiver::OnPreHandleTouch().Subscribe([this] { currentHandles = 0; });
    }
}

}  // namespace ruvo
