#pragma once

#include "battle/presentation/CameraMotionMgr.h"

namespace ruvo {

/// Moves the battle camera smoothly to the clip's position without playing the clip.
void LerpCamera(CameraMotionMgr& cameraMgr, BaseCameraClip& clip);

}  // namespace ruvo
