#include "battle/hud/SelectTargetMgr.h"

#include <array>

#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/ZeqCharacter3DManager.h"
#include "host/device/Input.h"
#include "host/device/Screen.h"
#include "host/motion/Physics.h"
#include "host/ui/EventSystem.h"

namespace ruvo {

namespace {

/// The creature that is seen at a point of the screen, or none.
CharacterControl* BodyAt(Vector2 screenPoint) {
    const auto* const cameras = CameraMotionMgr::InstanceIfAny();
    // Who taps balls aims at nobody behind them.
    const float height = 2 * screenPoint.y / Service<host::Screen>().Height() - 1;
    if (!cameras || height < cameras->clear.min.y) return nullptr;
    constexpr float length = 10000;
    std::array<host::RaycastHit, 8> room;
    const Ray ray = cameras->MainCam().RayThrough(screenPoint);
    for (const host::RaycastHit& hit : Service<host::Physics>().Cast(ray, room, length)) {
        if (auto* const body = hit.collider->GetNode().GetAbove<CharacterControl>()) return body;
    }
    return nullptr;
}

}  // namespace

void SelectTargetMgr::HandleTouch() {
    using enum MainGameMgr::GameState;
    if (!battle) return;
    const auto state = battle->CurrentGameState();
    if (state != RoundStart && state != Input) return;
    const auto& touches = Service<host::Input>().Touches();
    if (touches.empty() || touches[0].phase != host::Touch::Phase::Began ||
        host::EventSystem::Current().IsOverInterface(touches[0].finger)) {
        return;
    }
    const CharacterControl* const body = BodyAt(touches[0].position);
    if (!body) return;
    for (ZeqCharacter* const enemy : battle->GetBattle().enemyTeam.GetNotDeadCharacters()) {
        if (ZeqCharacter3DManager::Instance().GetCharacter(*enemy) == body) {
            return bars->DoSelectCharacter(*enemy);
        }
    }
}

void SelectTargetMgr::UpdateSelectTarget(const ZeqCharacter* character) {
    if (selected) selected->ActiveEnemySelect(false);
    selected = character ? ZeqCharacter3DManager::Instance().GetCharacter(*character) : nullptr;
    if (selected) selected->ActiveEnemySelect(true);
}

}  // namespace ruvo
