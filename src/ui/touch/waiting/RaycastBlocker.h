#pragma once

#include "ui/touch/RaycastColliderCamera.h"

namespace ruvo {

/// Blocks touches on the 3D colliders behind its own.
class RaycastBlocker : public host::Component {
public:
    void OnStarted() override;

    void UpdateRaycastCamera(RaycastColliderCamera* value);

private:
    /// The camera whose touches are blocked. Defaults to the main camera.
    host::Ref<RaycastColliderCamera> raycastCamera;

public:
    static constexpr auto fields = Fields(Field("raycastCamera", &RaycastBlocker::raycastCamera));
};

}  // namespace ruvo
