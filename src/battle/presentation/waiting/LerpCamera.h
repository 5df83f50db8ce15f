#pragma once

#include "battle/presentation/CameraMotionMgr.h"

namespace ruvo {

/// Moves the battle camera smoothly to a clip's position, without playing the clip.
void LerpCamera(CameraMotionMgr& cameras, BaseCameraClip& clip);

}  // namespace ruvo
