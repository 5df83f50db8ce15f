#include "battle/presentation/waiting/LerpCamera.h"

namespace ruvo {

void LerpCamera(CameraMotionMgr& cameraMgr, BaseCameraClip& clip) {
    if (cameraMgr.currentCamClip && cameraMgr.currentCamClip->IsPlaying()) {
        cameraMgr.currentCamClip->Stop();
    }
    cameraMgr.currentCamClip = &clip;
    cameraMgr.lerpCam = true;
    cameraMgr.lerpTime = 0;
}

}  // namespace ruvo
