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

/// Returns the creature at a screen position, or null if there is none.
CharacterControl* FindCreatureAt(Vector2 screenPoint) {
    const auto* const cameraMgr = CameraMotionMgr::TryGetInstance();
    // Ignores taps below the visible part of the battlefield, such as taps on balls.
    const float height = 2 * screenPoint.y / Service<host::Screen>().Height() - 1;
    if (!cameraMgr || height < cameraMgr->clear.min.y) return nullptr;
    constexpr float length = 10000;
    std::array<host::RaycastHit, 8> buffer;
    const Ray ray = cameraMgr->MainCam().ScreenToRay(screenPoint);
    for (const host::RaycastHit& hit : Service<host::Physics>().Raycast(ray, buffer, length)) {
        if (auto* const creature = hit.collider->GetNode().GetInParents<CharacterControl>())
            return creature;
    }
    return nullptr;
}

}  // namespace

void SelectTargetMgr::HandleTouch() {
    using enum MainGameMgr::GameState;
    if (!gameMgr) return;
    const auto state = gameMgr->CurrentGameState();
    if (state != RoundStart && state != Input) return;
    const auto& touches = Service<host::Input>().Touches();
    if (touches.empty() || touches[0].phase != host::Touch::Phase::Began ||
        host::EventSystem::Current().IsPointerOverUi(touches[0].fingerId)) {
        return;
    }
    const CharacterControl* const creature = FindCreatureAt(touches[0].position);
    if (!creature) return;
    for (ZeqCharacter* const enemy : gameMgr->GetBattle().enemyTeam.GetNotDeadCharacters()) {
        if (ZeqCharacter3DManager::Instance().GetCharacter(*enemy) == creature) {
            return characterGui->DoSelectCharacter(*enemy);
        }
    }
}

void SelectTargetMgr::UpdateSelectTarget(const ZeqCharacter* character) {
    if (selected) selected->ActiveEnemySelect(false);
    selected = character ? ZeqCharacter3DManager::Instance().GetCharacter(*character) : nullptr;
    if (selected) selected->ActiveEnemySelect(true);
}

}  // namespace ruvo
