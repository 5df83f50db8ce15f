#include "ui/env/HomeReplaceEnv.h"

#include "host/render/CameraEffects.h"
#include "host/time/Tween.h"

namespace ruvo {

void HomeReplaceEnv::ActiveCamMask(float fadeAmount) {
    auto& mask = renderCam->GetNode().GetOrAdd<host::ScreenTransitionImageEffect>();
    mask.SetEnabled(fadeAmount > 0);
    mask.maskValue = fadeAmount;
}

void HomeReplaceEnv::PlayCamEffect() {
    host::Play(host::Change(
                   *this, [] { return 1.0f; },
                   [this](float fadeAmount) { ActiveCamMask(fadeAmount); }, 0.0f, 0.3f)
                   .Ease(host::Ease::OutSine));
}

}  // namespace ruvo
