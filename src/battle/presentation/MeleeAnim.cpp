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
    SelectCurve(charAnimData->GetRandomCurveID(), targetPos);
}

void MeleeAnimTypeMid::SelectCurve(int32_t id, Vector3 destination) {
    BezierCurveMgr& curves = BezierCurveMgr::Instance();
    curves.ReturnMoveCurve(moveCurve.Get());
    moveCurve = curves.GetMoveCurve(id);
    if (moveCurve) moveCurve->Reset(GetTransform().WorldPosition(), destination);
}

void MeleeAnimTypeMid::Stop() {
    tweener.Stop();
    isMoving = false;
    ResetApproach();
    BaseAttackAnimHandler::Stop();
}

void MeleeAnimTypeMid::ResetApproach() {
    if (moveCurve) BezierCurveMgr::Instance().ReturnMoveCurve(moveCurve.Get());
    moveCurve = nullptr;
    isArriveTarget = false;
}

float MeleeAnimTypeMid::AngleToTarget() const {
    const Vector3 offset =
        targetChar->GetNode().transform.WorldPosition() - GetTransform().WorldPosition();
    return offset.x == 0 && offset.z == 0 ? 0 : std::atan(offset.z / offset.x);
}

float MeleeAnimTypeMid::TargetFacingSign() const {
    const bool isEnemy = targetChar->CharacterModelData()->TeamSide() == Def::TeamSide::Enemy;
    return isEnemy ? -1.0f : 1.0f;
}

Vector3 MeleeAnimTypeMid::CalculateTargetPos() const {
    if (!targetChar) return originalPos;
    // Limits the angle, because an attacker behind the target would be hidden.
    constexpr float maxAngle = 1.4f;
    const float angle = std::clamp(4 * AngleToTarget(), -maxAngle, maxAngle);
    const Vector3 target = targetChar->GetNode().transform.WorldPosition();
    const auto getDirection = [&](float directionAngle) {
        return Vector3(std::cos(directionAngle), 0, std::sin(directionAngle)) * TargetFacingSign();
    };
    // Moves to one side if another attacker already strikes from there.
    for (const float angleOffset : {0.0f, 0.6f, -0.6f, 1.2f, -1.2f, 1.8f, -1.8f, 2.4f, -2.4f}) {
        const float other = angle + angleOffset;
        if (std::abs(other) <= maxAngle + 0.4f &&
            IsStrikePositionFree(target + getDirection(other) * ContactDistance())) {
            return target + getDirection(other) * (ContactDistance() + LungeDistance());
        }
    }
    return target + getDirection(angle) * (ContactDistance() + LungeDistance());
}

float MeleeAnimTypeMid::ContactDistance() const {
    return GetBounds(*character).halfSize.x + GetBounds(*targetChar).halfSize.x;
}

float MeleeAnimTypeMid::LungeDistance() const {
    // The distance that the head moves relative to the feet, as a fraction of the attacker's size.
    constexpr float fraction = 0.8f;
    const auto* const renderer = character->GetNode().Get<host::ModelRenderer>();
    return renderer && renderer->HasModel() ? fraction * renderer->GetModel().Scale() : 0;
}

std::optional<Vector3> MeleeAnimTypeMid::StrikePosition() const {
    if (!targetChar) return targetPos;
    const Vector3 target = targetChar->GetNode().transform.WorldPosition();
    return target + glm::normalize(targetPos - target + 0.001f) * ContactDistance();
}

bool MeleeAnimTypeMid::IsStrikePositionFree(Vector3 position) const {
    const float halfWidth = GetBounds(*character).halfSize.x;
    return std::ranges::none_of(GetBodies(), [&](const CharacterBody* other) {
        const auto* const rival = other->GetNode().Get<ZeqCharacterAnimManager>();
        const auto* const attackHandler = rival ? rival->CurrentAnimHandler() : nullptr;
        const auto occupiedPosition =
            attackHandler && attackHandler != this ? attackHandler->StrikePosition() : std::nullopt;
        return occupiedPosition && glm::distance(*occupiedPosition, position) <
                                       halfWidth + GetBounds(*other).halfSize.x;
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
    StopFramingAttacker();
    SelectCurve(GetBackwardJumpPathID(), originalPos);
    constexpr float seconds = 0.5f;
    Move(originalPos, seconds, [this] { OnBack(); });
}

void MeleeAnimTypeMid::Move(Vector3 destination, float seconds, std::function<void()> onEnd) {
    tweener.Stop();
    const auto begin = [this, destination] {
        return [this, destination, start = GetTransform().WorldPosition()](float progress) {
            if (!moveCurve)
                return GetTransform().SetWorldPosition(glm::mix(start, destination, progress));
            if (charAnimData->applyDirection)
                GetTransform().LookAlong(moveCurve->GetDirection(progress));
            GetTransform().SetWorldPosition(moveCurve->GetPoint(progress));
        };
    };
    tweener = host::Play(
        host::Tween(*this, seconds, begin).Ease(host::Ease::Linear).Then(std::move(onEnd)));
}

void MeleeAnimTypeMid::OnBack() {
    actionState = currentActionState::Idle;
    Stop();
}

void MeleeAnimTypeMid::OnReceiveAnimEvent(const std::string& eventName) {
    BaseAttackAnimHandler::OnReceiveAnimEvent(eventName);
    if (actionState == currentActionState::back && eventName == Def::AnimatorEventKeyOnJump) {
        BackToOriginal();
    }
}

// Melee attacks

void MeleeAnim::OnLookAtEnd() {
    switch (charAnimData->meleeStartAnim) {
        case 1:
            return PlayAnimation(AnimatType::Jump);
        case 3:
            return PlayAnimation(AnimatType::Move);
        default:
            return PlayAnimation(AnimatType::Dash);
    }
}

void MeleeAnim::OnAnimatorStateExit(AnimatType animation) {
    if (!IsPlaying()) return;
    if (actionState == currentActionState::Idle) {
        actionState = currentActionState::GotoTarget;
        MoveToTarget();
    } else if (actionState == currentActionState::Attack && animation == charAnimData->charAnim) {
        actionState = currentActionState::back;
        GetAnimatControl().ImmediateTriggerOn();
        PlayAnimation(AnimatType::Backward);
    }
}

void MeleeAnim::ArrivedTarget() {
    MeleeAnimTypeMid::ArrivedTarget();
    actionState = currentActionState::Attack;
    PlayAnimation(charAnimData->charAnim);
}

void MeleeAnim::OnReceiveAnimEvent(const std::string& eventName) {
    if (!IsPlaying()) return;
    MeleeAnimTypeMid::OnReceiveAnimEvent(eventName);
    if (actionState == currentActionState::Attack && eventName == Def::AnimatorEventKeyOnHit) {
        LaunchHitEffect([this] { ReportHit(); });
    }
}

}  // namespace ruvo
