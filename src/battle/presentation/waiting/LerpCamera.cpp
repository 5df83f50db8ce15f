#include "battle/presentation/waiting/LerpCamera.h"

namespace ruvo {

void LerpCamera(CameraMotionMgr& cameras, BaseCameraClip& clip) {
    if (cameras.currentCamClip && cameras.currentCamClip->IsPlaying()) {
        cameras.currentCamClip->Stop();
    }
    cameras.currentCamClip = &clip;
    cameras.lerpCam = true;
    cameras.lerpTime = 0;
}

}  // namespace ruvo
