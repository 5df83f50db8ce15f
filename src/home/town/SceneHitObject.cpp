#include "home/town/SceneHitObject.h"

#include <glm/geometric.hpp>

#include "home/town/MenuScene3D.h"
#include "home/town/NavCharacterManager.h"

namespace ruvo {

void SceneHitObject::OnStarted() {
    const auto* const menu = MenuScene3D::InstanceIfAny();
    if (!menu) return;
    menu->Raycaster().RegisterTarget(
        *this, *hitbox,
        [this](const host::RaycastHit&, int32_t id, TouchState state) {
            return OnHit(id, state) ? TouchHandledState::Handled : TouchHandledState::NonBlocked;
        },
        [this](Vector2 point, const Ray&, int32_t, TouchState state) { OnDrag(point, state); });
}

bool SceneHitObject::OnHit(int32_t id, TouchState state) {
    // A touch that has been over the interface has a mark, and so equals neither state.
    if (state == TouchState::StartTouch) {
        touchId = id;
        isTouching = true;
        return true;
    }
    if (state != TouchState::EndTouch || !isTouching || id != touchId) return false;
    isTouching = false;
    OnTapped();
    ZoomThis();
    return true;
}

void SceneHitObject::OnDrag(Vector2 screenPoint, TouchState state) {
    constexpr float mostOfATap = 20;
    if (NormalState(state) == TouchState::StartTouch) {
        startTouchPoint = screenPoint;
    } else if (glm::distance(screenPoint, startTouchPoint) > mostOfATap) {
        isTouching = false;
    }
}

void SceneHitObject::ZoomThis() {
    if (const auto* const menu = MenuScene3D::InstanceIfAny()) menu->CameraController().Push(*this);
    auto* const creatures = NavCharacterManager::InstanceIfAny();
    if (creatures && navTarget) {
        creatures->WanderTo(navTarget->transform.WorldPosition(), navSize);
    }
}

}  // namespace ruvo
