#include "battle/presentation/MeleeAnim.h"

#include <algorithm>
#include <cmath>

#include "battle/presentation/Framing.h"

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
    // The two fit beside each other.
    constexpr float body = 0.75f;
    const float reach = body * (ExtentOf(*character).half.x + ExtentOf(*targetChar).half.x);
    return targetChar->GetNode().transform.WorldPosition() +
           Vector3(std::cos(angle), 0, std::sin(angle)) * TargetFacing() * std::max(reach, 1.0f);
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
        LeavePicture();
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
