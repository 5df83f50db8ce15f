#include "ui/widgets/RepeatingButton.h"

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

void RepeatingButton::OnFrame() {
    constexpr double initialDelay = 0.5, repeatInterval = 0.06;
    const double now = Service<host::Clock>().RealTime();
    if (GetState() != State::Pressed) {
        nextClickTime = now + initialDelay;
    } else if (now >= nextClickTime) {
        nextClickTime = now + repeatInterval;
        hasRepeated = true;
        Clicked();
    }
}

void RepeatingButton::OnPointerDown(const host::PointerPtr& pointer) {
    hasRepeated = false;
    UIButton::OnPointerDown(pointer);
}

void RepeatingButton::OnPointerClick(const host::PointerPtr& pointer) {
    if (!hasRepeated) UIButton::OnPointerClick(pointer);
}

}  // namespace ruvo
