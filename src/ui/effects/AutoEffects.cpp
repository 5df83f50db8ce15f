#include "ui/effects/AutoEffects.h"

#include <algorithm>

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

float GetDeltaTime() {
    return Service<host::Clock>().DeltaTime();
}

}  // namespace

void AutoFlash::OnFrame() {
    if (!play || !uiGraphic || duration <= 0) return;
    uiGraphic->SetColor(startColor * (1 - lerp) + endColor * lerp);
    currentTime += GetDeltaTime() / duration * (forward ? 1.0f : -1.0f);
    lerp = currentTime / duration;
    if (lerp > 0 && lerp < 1) return;
    lerp = std::clamp(lerp, 0.0f, 1.0f);
    currentTime = std::clamp(currentTime, 0.0f, duration);
    forward = !forward;
}

void AutoFlash::Reset() {
    if (uiGraphic) uiGraphic->SetColor(startColor);
    lerp = currentTime = 0;
    forward = true;
}

void AutoRotate::OnFrame() {
    if (!play) return;
    auto& transform = GetNode().transform;
    transform.SetEulerAngles(transform.EulerAngles() + speed * GetDeltaTime());
}

}  // namespace ruvo
