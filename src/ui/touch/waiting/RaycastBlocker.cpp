#include "ui/touch/waiting/RaycastBlocker.h"

#include "base/Services.h"
#include "host/render/Cameras.h"

namespace ruvo {

void RaycastBlocker::OnStarted() {
    if (!raycastCamera) {
        const host::Camera* const main = Service<host::Cameras>().Main();
        if (main) raycastCamera = main->GetNode().Get<RaycastColliderCamera>();
    }
    UpdateRaycastCamera(raycastCamera.Get());
}

void RaycastBlocker::UpdateRaycastCamera(RaycastColliderCamera* value) {
    auto* const collider = GetNode().Get<host::Collider>();
    if (!collider) return;
    if (raycastCamera) raycastCamera->UnregisterTarget(*collider);
    raycastCamera = value;
    if (!value) return;
    value->RegisterTarget(*this, *collider, [this](const host::RaycastHit&, int32_t, TouchState) {
        return IsEnabled() ? TouchHandledState::Blocked : TouchHandledState::NonBlocked;
    });
}

}  // namespace ruvo
