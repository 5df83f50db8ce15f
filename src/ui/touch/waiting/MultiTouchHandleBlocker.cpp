#include "ui/touch/waiting/MultiTouchHandleBlocker.h"

namespace ruvo {

void MultiTouchHandleBlocker::SetEnabled(bool value) {
    if (value == IsEnabled()) return;
    currentHandles = 0;
    preTouch = {};
    if (value) {
        preTouch = TouchInputReceiver::OnPreHandleTouch().Subscribe([this] { currentHandles = 0; });
    }
}

}  // namespace ruvo
