#include "battle/presentation/Gaze.h"

#include <algorithm>
#include <cmath>
#include <glm/trigonometric.hpp>

#include "battle/presentation/ZeqCharacter3DManager.h"
#include "battle/presentation/ZeqCharacterAnimManager.h"
#include "host/time/Clock.h"

namespace ruvo {

void Gaze::OnCreated() {
    Listen(model->PoseChanged, [this] { ApplyHeadRotation(); });
    Listen(fighter->AnimatControl().CurrentAnimator().StateUpdated, [this](const auto& report) {
        // Resets the angle, because the animator blends from the last pose, which already includes
        // the head rotation.
        if (report.kind == host::Animator::StateEvent::Kind::Entry) headAngle = 0;
    });
}

void Gaze::OnFrame() {
    const float goal = GetDesiredHeadAngle(FindLookTarget());
    headAngle += (goal - headAngle) * std::min(8 * Service<host::Clock>().DeltaTime(), 1.0f);
}

void Gaze::ApplyHeadRotation() {
    if (headAngle == 0 || isApplyingRotation) return;
    host::JointTransforms pose = model->GetJointTransforms();
    pose[host::Joint::Body].rotation.y -= 0.35f * headAngle;
    pose[host::Joint::Head].rotation.y -= 0.65f * headAngle;
    isApplyingRotation = true;
    model->SetJointTransforms(pose);
    isApplyingRotation = false;
}

const CharacterControl* Gaze::FindLookTarget() const {
    const bool isAtRest = fighter->AnimatControl().PlayingAnimation() == Def::AnimatType::Idle &&
                          !fighter->AttackAnimMgr().CurrentAnimHandler();
    const ZeqCharacter& own = *fighter->CharacterModelData();
    if (!isAtRest || own.IsDead()) return nullptr;
    const CharacterControl* rival = nullptr;
    for (const CharacterBody* const body : ZeqCharacter3DManager::Instance().GetBodies()) {
        const auto& other = static_cast<const CharacterControl&>(*body);
        if (other.AttackAnimMgr().CurrentAnimHandler()) return &other;
        const ZeqCharacter* const model = other.CharacterModelData();
        if (model->TeamSide() == own.TeamSide() || model->IsDead()) continue;
        if (!rival || model == own.targetManager.GetTarget()) rival = &other;
    }
    return rival;
}

float Gaze::GetDesiredHeadAngle(const CharacterControl* target) const {
    if (!target) return 0;
    const host::Matrix place = glm::inverse(GetNode().transform.WorldMatrix());
    const Vector3 way(place * Vector4(target->GetNode().transform.WorldPosition(), 1));
    const float angle = glm::degrees(std::atan2(way.x, way.z));
    constexpr float most = 65, overShoulder = 35, pause = 2.8f, glance = 1.4f;
    if (std::abs(angle) <= most) return angle;
    // Offsets the time, so that the fighters don't glance in unison.
    const double since = Service<host::Clock>().Time() + fighter->CharacterModelData()->BattleUID();
    return std::fmod(since, pause) < glance ? std::copysign(overShoulder, angle) : 0;
}

}  // namespace ruvo
