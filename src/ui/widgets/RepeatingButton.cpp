#include "ui/widgets/RepeatingButton.h"

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

void RepeatingButton::OnFrame() {
    constexpr double secondsUntilFirst = 0.5, secondsBetween = 0.06;
    const double now = Service<host::Clock>().RealTime();
    if (GetState() != State::Pressed) {
        nextClickTime = now + secondsUntilFirst;
    } else if (now >= nextClickTime) {
        nextClickTime = now + secondsBetween;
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
