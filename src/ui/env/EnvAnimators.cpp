#include "ui/env/EnvAnimators.h"

#include <cmath>
#include <functional>

#include "host/time/Tween.h"

namespace ruvo {

void EnvAnimator::Oscillate(std::function<float(float)> easing,
                            std::function<void(float progress)> onUpdate) {
    const auto createStep = [=] {
        return [=](float progress) { onUpdate(easing(1 - std::abs(1 - 2 * progress))); };
    };
    host::PlayForever({host::Tween(*this, 2 * time, createStep).Ease(host::Ease::Linear)});
}

void FlagShapeKey::OnStarted() {
    auto* const flag = GetNode().Get<host::ModelRenderer>();
    Oscillate(std::identity(), [this, flag, start = flag->GetJointTransforms()](float progress) {
        host::JointTransforms pose = start;
        float& angle = pose[host::Joint::Crest].rotation.y;
        angle = std::lerp(angle, value, progress);
        flag->SetJointTransforms(pose);
    });
}

}  // namespace ruvo
