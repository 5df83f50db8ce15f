#include "ui/env/waiting/EnvAnimators.h"

#include <cmath>

#include "host/time/Tween.h"

namespace ruvo {

namespace {

using host::Ease;

std::function<float(float)> By(Ease ease) {
    return [ease](float t) { return host::Evaluate(ease, t); };
}

}  // namespace

void env11_spin::OnStarted() {
    host::Transform& place = GetNode().transform;
    const auto begin = [this, &place] {
        return [this, &place, start = place.Rotation()](float progress) {
            place.SetRotation(start * host::FromEuler(rotation * progress));
        };
    };
    host::PlayForever({host::Tween(*this, time, begin).Ease(Ease::Linear)});
}

void env15_boat::OnStarted() {
    host::Transform& place = GetNode().transform;
    Oscillate(By(Ease::InOutQuad), [this, &place, start = place.Rotation()](float progress) {
        place.SetRotation(start * host::FromEuler(rotation * progress));
    });
    const float low = place.Position().y;
    Oscillate(By(Ease::InOutQuad), [this, &place, low](float progress) {
        const Vector3 now = place.Position();
        place.SetPosition({now.x, std::lerp(low, height, progress), now.z});
    });
}

void env20_Blink::OnStarted() {
    auto* const shown = GetNode().Get<host::Renderable>();
    if (!shown) return;
    Oscillate(By(Ease::OutQuad), [shown](float progress) {
        shown->material.color = {1 - progress, 0.6f * (1 - progress), 0, 1};
    });
}

void env20_floatingice::OnStarted() {
    host::Transform& place = GetNode().transform;
    const auto outCubic = [](float t) { return 1 - std::pow(1 - t, 3.0f); };
    Oscillate(outCubic, [this, &place, low = place.WorldPosition().y](float progress) {
        const Vector3 now = place.WorldPosition();
        place.SetWorldPosition({now.x, std::lerp(low, height, progress), now.z});
    });
}

}  // namespace ruvo
