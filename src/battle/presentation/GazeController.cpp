#include "battle/presentation/GazeController.h"

#include <algorithm>
#include <cmath>
#include <glm/trigonometric.hpp>

#include "battle/presentation/ZeqCharacter3DManager.h"
#include "battle/presentation/ZeqCharacterAnimManager.h"
#include "host/time/Clock.h"

namespace ruvo {

void GazeController::OnCreated() {
    Listen(model->PoseChanged, [this] { ApplyHeadRotation(); });
    Listen(fighter->AnimatControl().CurrentAnimator().StateUpdated, [this](const auto& event) {
        // Resets the angle, because the animator blends from the last pose, which already includes
        // the head rotation.
        if (event.kind == host::Animator::StateEvent::Kind::Entry) headAngle = 0;
    });
}

void GazeController::OnFrame() {
    const float targetAngle = GetDesiredHeadAngle(FindLookTarget());
    headAngle += (targetAngle - headAngle) * std::min(8 * Service<host::Clock>().DeltaTime(), 1.0f);
}

void GazeController::ApplyHeadRotation() {
    if (headAngle == 0 || isApplyingRotation) return;
    host::JointTransforms pose = model->GetJointTransforms();
    pose[host::Joint::Body].rotation.y -= 0.35f * headAngle;
    pose[host::Joint::Head].rotation.y -= 0.65f * headAngle;
    isApplyingRotation = true;
    model->SetJointTransforms(pose);
    isApplyingRotation = false;
}

const CharacterControl* GazeController::FindLookTarget() const {
    const bool isIdle = fighter->AnimatControl().PlayingAnimation() == Def::AnimatType::Idle &&
                        !fighter->AttackAnimMgr().CurrentAnimHandler();
    const ZeqCharacter& character = *fighter->CharacterModelData();
    if (!isIdle || character.IsDead()) return nullptr;
    const CharacterControl* rival = nullptr;
    for (const CharacterBody* const body : ZeqCharacter3DManager::Instance().GetBodies()) {
        const auto& other = static_cast<const CharacterControl&>(*body);
        if (other.AttackAnimMgr().CurrentAnimHandler()) return &other;
        const ZeqCharacter* const model = other.CharacterModelData();
        if (model->TeamSide() == character.TeamSide() || model->IsDead()) continue;
        if (!rival || model == character.targetManager.GetTarget()) rival = &other;
    }
    return rival;
}

float GazeController::GetDesiredHeadAngle(const CharacterControl* target) const {
    if (!target) return 0;
    const host::Matrix worldToLocal = glm::inverse(GetNode().transform.WorldMatrix());
    const Vector3 targetDirection(worldToLocal *
                                  Vector4(target->GetNode().transform.WorldPosition(), 1));
    const float angle = glm::degrees(std::atan2(targetDirection.x, targetDirection.z));
    constexpr float maxAngle = 65, glanceAngle = 35, pause = 2.8f, glanceDuration = 1.4f;
    if (std::abs(angle) <= maxAngle) return angle;
    // Offsets the time, so that the fighters don't glance in unison.
    const double offsetTime =
        Service<host::Clock>().Time() + fighter->CharacterModelData()->BattleUID();
    return std::fmod(offsetTime, pause) < glanceDuration ? std::copysign(glanceAngle, angle) : 0;
}

}  // namespace ruvo
