#include "ui/lists/PullSign.h"

#include <algorithm>
#include <cmath>

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

void PullSign::Show(float pull, State state) {
    constexpr float slideOutDuration = 0.2f, flipDuration = 0.15f, distance = 12;
    const float deltaTime = Service<host::Clock>().UnscaledDeltaTime();
    if (slideProgress <= 0) isAtBottom = pull < 0;
    const float targetProgress = state == State::Pulling ? std::min(std::abs(pull), 1.0f) : 1;
    slideProgress = std::max(targetProgress, slideProgress - deltaTime / slideOutDuration);
    const bool isPulledFully = targetProgress >= 1;
    flipProgress = std::clamp(
        flipProgress + (isPulledFully ? deltaTime : -deltaTime) / flipDuration, 0.0f, 1.0f);

    GetNode().SetActive(slideProgress > 0);
    loadingIndicator->SetActive(state == State::Loading);
    arrow->SetActive(state != State::Loading);
    arrow->transform.SetRotation(
        host::FromEuler({0, 0, 180 * (flipProgress + (isAtBottom ? 1 : 0))}));
    auto& rect = *host::RectTransform::Of(&GetNode());
    const float hiddenOffset = (rect.Parent()->Height() + rect.Height()) / 2;
    const float slideDistance = rect.Height() + distance + (isAtBottom ? 0 : topInset);
    const float offset = hiddenOffset - slideProgress * slideDistance;
    rect.SetAnchoredPosition({0, isAtBottom ? -offset : offset});
}

}  // namespace ruvo
