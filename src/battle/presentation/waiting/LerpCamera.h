#pragma once

#include "battle/presentation/CameraMotionMgr.h"

namespace ruvo {

/// Lets the battle's camera ease to where a clip looks from, without playing the clip.
void LerpCamera(CameraMotionMgr& cameras, BaseCameraClip& clip);

}  // namespace ruvo
