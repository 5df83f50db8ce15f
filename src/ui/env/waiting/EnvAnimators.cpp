#include "ui/env/waiting/EnvAnimators.h"

#include <cmath>

#include "host/time/Tween.h"

namespace ruvo {

namespace {

using host::Ease;

std::function<float(float)> GetEasingFunction(Ease ease) {
    return [ease](float t) { return host::Evaluate(ease, t); };
}

}  // namespace

void env11_spin::OnStarted() {
    host::Transform& transform = GetNode().transform;
    const auto begin = [this, &transform] {
        return [this, &transform, start = transform.Rotation()](float progress) {
            transform.SetRotation(start * host::FromEuler(rotation * progress));
        };
    };
    host::PlayForever({host::Tween(*this, time, begin).Ease(Ease::Linear)});
}

void env15_boat::OnStarted() {
    host::Transform& transform = GetNode().transform;
    Oscillate(GetEasingFunction(Ease::InOutQuad),
              [this, &transform, start = transform.Rotation()](float progress) {
                  transform.SetRotation(start * host::FromEuler(rotation * progress));
              });
    const float startHeight = transform.Position().y;
    Oscillate(GetEasingFunction(Ease::InOutQuad), [this, &transform, startHeight](float progress) {
        const Vector3 position = transform.Position();
        transform.SetPosition({position.x, std::lerp(startHeight, height, progress), position.z});
    });
}

void env20_Blink::OnStarted() {
    auto* const renderable = GetNode().Get<host::Renderable>();
    if (!renderable) return;
    Oscillate(GetEasingFunction(Ease::OutQuad), [renderable](float progress) {
        renderable->material.color = {1 - progress, 0.6f * (1 - progress), 0, 1};
    });
}

void env20_floatingice::OnStarted() {
    host::Transform& transform = GetNode().transform;
    const auto outCubic = [](float t) { return 1 - std::pow(1 - t, 3.0f); };
    Oscillate(outCubic,
              [this, &transform, startHeight = transform.WorldPosition().y](float progress) {
                  const Vector3 position = transform.WorldPosition();
                  transform.SetWorldPosition(
                      {position.x, std::lerp(startHeight, height, progress), position.z});
              });
}

}  // namespace ruvo
