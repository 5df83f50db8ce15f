#include "ui/effects/AutoEffects.h"

#include <algorithm>

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

float FrameSeconds() {
    return Service<host::Clock>().DeltaTime();
}

}  // namespace

void AutoFlash::OnFrame() {
    if (!play || !uiGraphic || duration <= 0) return;
    uiGraphic->SetColor(startColor * (1 - lerp) + endColor * lerp);
    currentTime += FrameSeconds() / duration * (forward ? 1.0f : -1.0f);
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

void AutoRawImageUV::OnFrame() {
    const Vector2 step = direction * FrameSeconds();
    img->SetUvRect(img->UvRect() + Vector4(step, 0, 0));
}

void AutoRotate::OnFrame() {
    if (!play) return;
    auto& transform = GetNode().transform;
    transform.SetEulerAngles(transform.EulerAngles() + speed * FrameSeconds());
}

void AutoScale::OnFrame() {
    if (!play || Duration <= 0) return;
    currentTime += FrameSeconds() / Duration * direction;
    if (currentTime < 0 || currentTime > 1) direction = -direction;
    currentTime = std::clamp(currentTime, 0.0f, 1.0f);
    GetNode().transform.SetScale(glm::mix(MinScale, MaxScale, currentTime));
}

}  // namespace ruvo
