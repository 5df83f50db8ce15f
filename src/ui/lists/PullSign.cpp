#include "ui/lists/PullSign.h"

#include <algorithm>
#include <cmath>

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

void PullSign::Show(float pull, State state) {
    constexpr float secondsToLeave = 0.2f, secondsToTurn = 0.15f, distance = 12;
    const float passed = Service<host::Clock>().UnscaledDeltaTime();
    if (slideProgress <= 0) isAtBottom = pull < 0;
    const float wanted = state == State::Pulled ? std::min(std::abs(pull), 1.0f) : 1;
    slideProgress = std::max(wanted, slideProgress - passed / secondsToLeave);
    const bool isFar = wanted >= 1;
    flipProgress =
        std::clamp(flipProgress + (isFar ? passed : -passed) / secondsToTurn, 0.0f, 1.0f);

    GetNode().SetActive(slideProgress > 0);
    waiting->SetActive(state == State::Waiting);
    arrow->SetActive(state != State::Waiting);
    arrow->transform.SetRotation(
        host::FromEuler({0, 0, 180 * (flipProgress + (isAtBottom ? 1 : 0))}));
    auto& rect = *host::RectTransform::Of(&GetNode());
    const float hidden = (rect.Parent()->Height() + rect.Height()) / 2;
    const float seen = rect.Height() + distance + (isAtBottom ? 0 : covered);
    const float place = hidden - slideProgress * seen;
    rect.SetAnchoredPosition({0, isAtBottom ? -place : place});
}

}  // namespace ruvo
