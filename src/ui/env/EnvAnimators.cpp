#include "ui/env/EnvAnimators.h"

#include <cmath>
#include <functional>

#include "host/time/Tween.h"

namespace ruvo {

void EnvAnimator::Oscillate(std::function<float(float)> ease,
                            std::function<void(float share)> set) {
    const auto begin = [=] {
        return [=](float progress) { set(ease(1 - std::abs(1 - 2 * progress))); };
    };
    host::PlayForever({host::Tween(*this, 2 * time, begin).Ease(host::Ease::Linear)});
}

void FlagShapeKey::OnStarted() {
    auto* const flag = GetNode().Get<host::ModelRenderer>();
    Oscillate(std::identity(), [this, flag, start = flag->GetJointTransforms()](float progress) {
        host::JointTransforms waving = start;
        float& angle = waving[host::Joint::Crest].rotation.y;
        angle = std::lerp(angle, value, progress);
        flag->SetJointTransforms(waving);
    });
}

}  // namespace ruvo
