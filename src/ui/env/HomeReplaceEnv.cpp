#include "ui/env/HomeReplaceEnv.h"

#include "host/render/CameraEffects.h"
#include "host/time/Tween.h"

namespace ruvo {

void HomeReplaceEnv::ActiveCamMask(float v) {
    auto& mask = renderCam->GetNode().GetOrAdd<host::ScreenTransitionImageEffect>();
    mask.SetEnabled(v > 0);
    mask.maskValue = v;
}

void HomeReplaceEnv::PlayCamEffect() {
    host::Play(host::Change(
                   *this, [] { return 1.0f; }, [this](float v) { ActiveCamMask(v); }, 0.0f, 0.3f)
                   .Ease(host::Ease::OutSine));
}

}  // namespace ruvo
