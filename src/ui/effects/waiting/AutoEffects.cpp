#include "ui/effects/waiting/AutoEffects.h"

#include <algorithm>

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

void AutoRawImageUV::OnFrame() {
    const Vector2 step = direction * Service<host::Clock>().DeltaTime();
    image->SetUvRect(image->UvRect() + Vector4(step, 0, 0));
}

void AutoScale::OnFrame() {
    if (!play || Duration <= 0) return;
    currentTime += Service<host::Clock>().DeltaTime() / Duration * direction;
    if (currentTime < 0 || currentTime > 1) direction = -direction;
    currentTime = std::clamp(currentTime, 0.0f, 1.0f);
    GetNode().transform.SetScale(glm::mix(MinScale, MaxScale, currentTime));
}

}  // namespace ruvo
