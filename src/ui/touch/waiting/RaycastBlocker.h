#pragma once

#include "ui/touch/RaycastColliderCamera.h"

namespace ruvo {

/// Keeps touches from what lies behind the collider on its object.
class RaycastBlocker : public host::Component {
public:
    void OnStarted() override;

    void UpdateRaycastCamera(RaycastColliderCamera* value);

private:
    /// The main camera's unless the template names another.
    host::Ref<RaycastColliderCamera> raycastCamera;

public:
    static constexpr auto fields = Fields(Field("raycastCamera", &RaycastBlocker::raycastCamera));
};

}  // namespace ruvo
