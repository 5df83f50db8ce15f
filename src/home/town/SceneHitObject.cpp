#include "home/town/SceneHitObject.h"

#include <glm/geometric.hpp>

#include "home/town/MenuScene3D.h"
#include "home/town/NavCharacterManager.h"

namespace ruvo {

void SceneHitObject::OnStarted() {
    const auto* const menu = MenuScene3D::TryGetInstance();
    if (!menu) return;
    menu->Raycaster().RegisterTarget(
        *this, *hitbox,
        [this](const host::RaycastHit&, int32_t id, TouchState state) {
            return OnHit(id, state) ? TouchHandledState::Handled : TouchHandledState::NonBlocked;
        },
        [this](Vector2 point, const Ray&, int32_t, TouchState state) { OnDrag(point, state); });
}

bool SceneHitObject::OnHit(int32_t id, TouchState state) {
    // If the touch was over the UI, `state` contains an additional flag and equals neither
    // constant.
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
    constexpr float maxTapDistance = 20;
    if (NormalState(state) == TouchState::StartTouch) {
        startTouchPoint = screenPoint;
    } else if (glm::distance(screenPoint, startTouchPoint) > maxTapDistance) {
        isTouching = false;
    }
}

void SceneHitObject::ZoomThis() {
    if (const auto* const menu = MenuScene3D::TryGetInstance())
        menu->CameraController().Push(*this);
    auto* const creatures = NavCharacterManager::TryGetInstance();
    if (creatures && navTarget) {
        creatures->WanderTo(navTarget->transform.WorldPosition(), navSize);
    }
}

}  // namespace ruvo
