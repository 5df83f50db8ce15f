#include "battle/presentation/MeleeAnim.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "battle/presentation/Framing.h"
#include "battle/presentation/ZeqCharacterAnimManager.h"

namespace ruvo {

using Def::AnimatType;

void MeleeAnimTypeMid::Play() {
    if (actionState != currentActionState::Idle) return;
    BaseAttackAnimHandler::Play();
    targetPos = CalculateTargetPos();
    TakeWay(charAnimData->GetRandomCurveID(), targetPos);
}

void MeleeAnimTypeMid::TakeWay(int32_t id, Vector3 end) {
    BezierCurveMgr& curves = BezierCurveMgr::Instance();
    curves.ReturnMoveCurve(moveCurve.Get());
    moveCurve = curves.GetMoveCurve(id);
    if (moveCurve) moveCurve->Reset(Place().WorldPosition(), end);
}

void MeleeAnimTypeMid::Stop() {
    tweener.Stop();
    isMoving = false;
    ResetWay();
    BaseAttackAnimHandler::Stop();
}

void MeleeAnimTypeMid::ResetWay() {
    if (moveCurve) BezierCurveMgr::Instance().ReturnMoveCurve(moveCurve.Get());
    moveCurve = nullptr;
    isArriveTarget = false;
}

float MeleeAnimTypeMid::AngleToTarget() const {
    const Vector3 way = targetChar->GetNode().transform.WorldPosition() - Place().WorldPosition();
    return way.x == 0 && way.z == 0 ? 0 : std::atan(way.z / way.x);
}

float MeleeAnimTypeMid::TargetFacing() const {
    const bool isEnemy = targetChar->CharacterModelData()->TeamSide() == Def::TeamSide::Enemy;
    return isEnemy ? -1.0f : 1.0f;
}

Vector3 MeleeAnimTypeMid::CalculateTargetPos() const {
    if (!targetChar) return originalPos;
    // Not from behind, where nobody would see it.
    constexpr float aside = 1.4f;
    const float angle = std::clamp(4 * AngleToTarget(), -aside, aside);
    const Vector3 target = targetChar->GetNode().transform.WorldPosition();
    const auto wayOut = [&](float turned) {
        return Vector3(std::cos(turned), 0, std::sin(turned)) * TargetFacing();
    };
    // Whoever comes later finds a place beside the others.
    for (const float turned : {0.0f, 0.6f, -0.6f, 1.2f, -1.2f, 1.8f, -1.8f, 2.4f, -2.4f}) {
        const float other = angle + turned;
        if (std::abs(other) <= aside + 0.4f && IsFree(target + wayOut(other) * Touch())) {
            return target + wayOut(other) * (Touch() + Lunge());
        }
    }
    return target + wayOut(angle) * (Touch() + Lunge());
}

float MeleeAnimTypeMid::Touch() const {
    return ExtentOf(*character).half.x + ExtentOf(*targetChar).half.x;
}

float MeleeAnimTypeMid::Lunge() const {
    // Of its size. Its head leans over farther than its feet go.
    constexpr float share = 0.8f;
    const auto* const shape = character->GetNode().Get<host::ModelRenderer>();
    return shape && shape->HasModel() ? share * shape->GetModel().Size() : 0;
}

std::optional<Vector3> MeleeAnimTypeMid::StrikePlace() const {
    if (!targetChar) return targetPos;
    const Vector3 target = targetChar->GetNode().transform.WorldPosition();
    return target + glm::normalize(targetPos - target + 0.001f) * Touch();
}

bool MeleeAnimTypeMid::IsFree(Vector3 place) const {
    const float width = ExtentOf(*character).half.x;
    return std::ranges::none_of(BodiesOnField(), [&](const CharacterBody* other) {
        const auto* const rival = other->GetNode().Get<ZeqCharacterAnimManager>();
        const auto* const attack = rival ? rival->CurrentAnimHandler() : nullptr;
        const auto taken = attack && attack != this ? attack->StrikePlace() : std::nullopt;
        return taken && glm::distance(*taken, place) < width + ExtentOf(*other).half.x;
    });
}

void MeleeAnimTypeMid::MoveToTarget() {
    if (std::exchange(isMoving, true)) return;
    isArriveTarget = false;
    Move(targetPos, charAnimData->moveTime, [this] { ArrivedTarget(); });
}

void MeleeAnimTypeMid::ArrivedTarget() {
    isArriveTarget = true;
    isMoving = false;
}

void MeleeAnimTypeMid::BackToOriginal() {
    LeavePicture();
    TakeWay(GetBackwardJumpPathID(), originalPos);
    constexpr float seconds = 0.5f;
    Move(originalPos, seconds, [this] { OnBack(); });
}

void MeleeAnimTypeMid::Move(Vector3 end, float seconds, std::function<void()> onEnd) {
    tweener.Stop();
    const auto begin = [this, end] {
        return [this, end, start = Place().WorldPosition()](float share) {
            if (!moveCurve) return Place().SetWorldPosition(glm::mix(start, end, share));
            if (charAnimData->applyDirection) Place().LookAlong(moveCurve->GetDirection(share));
            Place().SetWorldPosition(moveCurve->GetPoint(share));
        };
    };
    tweener = host::Play(
        host::Tween(*this, seconds, begin).Ease(host::Ease::Linear).Then(std::move(onEnd)));
}

void MeleeAnimTypeMid::OnBack() {
    actionState = currentActionState::Idle;
    Stop();
}

void MeleeAnimTypeMid::OnReceiveAnimEvent(const std::string& msg) {
    BaseAttackAnimHandler::OnReceiveAnimEvent(msg);
    if (actionState == currentActionState::back && msg == Def::AnimatorEventKeyOnJump) {
        BackToOriginal();
    }
}

// Striking at the target

void MeleeAnim::OnLookAtEnd() {
    switch (charAnimData->meleeStartAnim) {
        case 1:
            return PlayAlone(AnimatType::Jump);
        case 3:
            return PlayAlone(AnimatType::Move);
        default:
            return PlayAlone(AnimatType::Dash);
    }
}

void MeleeAnim::OnAnimatorStateExit(AnimatType animation) {
    if (!IsPlaying()) return;
    if (actionState == currentActionState::Idle) {
        actionState = currentActionState::GotoTarget;
        MoveToTarget();
    } else if (actionState == currentActionState::Attack && animation == charAnimData->charAnim) {
        actionState = currentActionState::back;
        CharacterAnim().ImmediateTriggerOn();
        PlayAlone(AnimatType::Backward);
    }
}

void MeleeAnim::ArrivedTarget() {
    MeleeAnimTypeMid::ArrivedTarget();
    actionState = currentActionState::Attack;
    PlayAlone(charAnimData->charAnim);
}

void MeleeAnim::OnReceiveAnimEvent(const std::string& msg) {
    if (!IsPlaying()) return;
    MeleeAnimTypeMid::OnReceiveAnimEvent(msg);
    if (actionState == currentActionState::Attack && msg == Def::AnimatorEventKeyOnHit) {
        SendHit([this] { ReportHit(); });
    }
}

}  // namespace ruvo
