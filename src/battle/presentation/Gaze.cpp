#include "battle/presentation/Gaze.h"

#include <algorithm>
#include <cmath>
#include <glm/trigonometric.hpp>

#include "battle/presentation/ZeqCharacter3DManager.h"
#include "battle/presentation/ZeqCharacterAnimManager.h"
#include "host/time/Clock.h"

namespace ruvo {

void Gaze::OnCreated() {
    Listen(model->Moved, [this] { TurnHead(); });
    Listen(fighter->AnimatControl().CurrentAnimator().Reported, [this](const auto& report) {
        // The animator glides out of the last pose, which has the turned head.
        if (report.kind == host::Animator::Report::Kind::Entry) turn = 0;
    });
}

void Gaze::OnFrame() {
    const float goal = AngleTo(Watched());
    turn += (goal - turn) * std::min(8 * Service<host::Clock>().DeltaTime(), 1.0f);
}

void Gaze::TurnHead() {
    if (turn == 0 || isTurning) return;
    host::Gestures pose = model->GetGestures();
    pose[host::Joint::Body].turn.y -= 0.35f * turn;
    pose[host::Joint::Head].turn.y -= 0.65f * turn;
    isTurning = true;
    model->SetGestures(pose);
    isTurning = false;
}

const CharacterControl* Gaze::Watched() const {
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

float Gaze::AngleTo(const CharacterControl* watched) const {
    if (!watched) return 0;
    const host::Matrix place = glm::inverse(GetNode().transform.WorldMatrix());
    const Vector3 way(place * Vector4(watched->GetNode().transform.WorldPosition(), 1));
    const float angle = glm::degrees(std::atan2(way.x, way.z));
    constexpr float most = 65, overShoulder = 35, pause = 2.8f, glance = 1.4f;
    if (std::abs(angle) <= most) return angle;
    // Not all at once.
    const double since = Service<host::Clock>().Time() + fighter->CharacterModelData()->BattleUID();
    return std::fmod(since, pause) < glance ? std::copysign(overShoulder, angle) : 0;
}

}  // namespace ruvo
