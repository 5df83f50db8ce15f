#include "battle/presentation/RushAnim.h"

#include <cmath>

#include "base/Log.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

using Def::AnimatType;
using Def::SkillSoundEffectType;

namespace {

/// The run-up of a row; one without it sets off at once.
AnimLoopData WindowOf(const RuvoAnimStaticData& row) {
    return row.loopData.empty() ? AnimLoopData() : row.loopData.front();
}

}  // namespace

void RushAnim::OnAttackStateChange(AnimatorState state, AnimatType animation,
                                   const host::Animator::Report& stateInfo) {
    if (!IsPlaying()) return;
    if (IsEndOfState(state, stateInfo)) return OnAnimatorStateExit(animation);
    if (state != AnimatorState::OnStateUpdate || animation != charAnimData->charAnim) return;
    if (isHit) return PlayAlone(AnimatType::Idle);
    if (!isArriveTarget && RunUp(stateInfo)) MoveToTarget();
}

bool RushAnim::IsEndOfState(AnimatorState state, const host::Animator::Report& stateInfo) const {
    const bool isOwnJump = stateInfo.isRestart && actionState == currentActionState::Attack;
    return state == AnimatorState::OnStateExit && !isOwnJump;
}

bool RushAnim::RunUp(const host::Animator::Report& stateInfo) const {
    const auto [start, end] = WindowOf(*charAnimData);
    if (end > start && stateInfo.normalizedTime >= end) JumpInAttack(start);
    return actionState == currentActionState::GotoTarget && stateInfo.normalizedTime >= start;
}

void RushAnim::OnAnimatorStateExit(AnimatType animation) {
    if (actionState == currentActionState::Idle) {
        actionState = currentActionState::GotoTarget;
    } else if (actionState == currentActionState::Attack && animation == charAnimData->charAnim) {
        isHit ? TurnBackSoon() : void(isLate = true);
    }
}

void RushAnim::ArrivedTarget() {
    MeleeAnimTypeMid::ArrivedTarget();
    actionState = currentActionState::Attack;
    JumpInAttack(WindowOf(*charAnimData).endLoop);
}

void RushAnim::OnSkillEffectHit() {
    isHit = true;
    ReportHit();
    if (isLate && actionState == currentActionState::Attack) TurnBackSoon();
}

void RushAnim::TurnBackSoon() {
    actionState = currentActionState::back;
    turningBack = host::Play(host::Pause(*this, 0.3f).InRealTime().Then([this] { TurnBack(); }));
}

void RushAnim::TurnBack() {
    actionState = currentActionState::back;
    PlayAlone(AnimatType::Backward);
}

void RushAnim::OnReceiveAnimEvent(const std::string& msg) {
    if (!IsPlaying()) return;
    if (msg == Def::AnimatorEventKeyStartAttack) {
        if (!startParticle.empty()) return;
        PlaceStartParticles();
        PlaySound(SkillSoundEffectType::StartAttack);
    } else if (actionState == currentActionState::Attack) {
        if (msg == Def::AnimatorEventKeyOnHit) {
            SendHit([this] { OnSkillEffectHit(); });
            StopAllStartParticle();
        } else if (msg == Def::AnimatorEventKeyEndAttack) {
            PlaceParticles(msg);
            PlaySound(SkillSoundEffectType::EndAttack);
        }
    } else if (actionState == currentActionState::back && msg == Def::AnimatorEventKeyOnJump) {
        BackToOriginal();
    }
}

void RushAnim::PlaceStartParticles() {
    startParticle = PlaceParticles(Def::AnimatorEventKeyStartAttack);
}

void RushAnim::StopAllStartParticle() {
    for (const ParticleHandle& particle : std::exchange(startParticle, {})) {
        if (particle) particle->Stop();
    }
}

void RushAnim::Stop() {
    turningBack.Stop();
    StopAllStartParticle();
    isHit = isLate = false;
    MeleeAnimTypeMid::Stop();
}

// Through the target

void RushThroughAnim::Play() {
    CreateReceiver();
    RushAnim::Play();
}

void RushThroughAnim::Stop() {
    RemoveReceiver();
    RushAnim::Stop();
}

void RushThroughAnim::ResetWay() {
    RushAnim::ResetWay();
    isHit = false;
}

Vector3 RushThroughAnim::CalculateTargetPos() const {
    if (!targetChar) return originalPos;
    const float angle = AngleToTarget();
    return targetChar->GetNode().transform.WorldPosition() -
           2.0f * Vector3(std::cos(angle), 0, std::sin(angle)) * TargetFacing();
}

void RushThroughAnim::CreateReceiver() {
    RemoveReceiver();
    host::Node& probe = host::CreateNode<host::SphereCollider, ColliderTriggerReceiver>(
        "colliderReceiver", &character->GetLocator(Def::CharacterLocator::Ground));
    colliderReceiver = probe.Get<ColliderTriggerReceiver>();
    colliderReceiver->SetCallbackListener(this);
}

void RushThroughAnim::RemoveReceiver() {
    if (colliderReceiver) colliderReceiver->GetNode().Destroy();
    colliderReceiver = nullptr;
}

void RushThroughAnim::OnAttackStateChange(AnimatorState state, AnimatType animation,
                                          const host::Animator::Report& stateInfo) {
    if (!IsPlaying()) return;
    if (IsEndOfState(state, stateInfo)) return OnAnimatorStateExit(animation);
    if (state != AnimatorState::OnStateUpdate || animation != charAnimData->charAnim) return;
    if (!isArriveTarget && RunUp(stateInfo)) {
        MoveToTarget();
        actionState = currentActionState::Attack;
    }
}

void RushThroughAnim::OnAnimatorStateExit(AnimatType) {
    if (actionState == currentActionState::Idle) {
        actionState = currentActionState::GotoTarget;
    } else if (actionState == currentActionState::Attack && isArriveTarget) {
        if (!isHit) SendHitEvent();
        TurnBack();
    }
}

void RushThroughAnim::OnColliderTriggerEnter(host::Collider& other) {
    if (IsPlaying() && targetChar && &other == targetChar->OnHitCollider() && !isHit) {
        SendHitEvent();
    }
}

void RushThroughAnim::SendHitEvent() {
    isHit = true;
    SendHit([this] { ReportHit(); });
}

void RushThroughAnim::ArrivedTarget() {
    RushAnim::ArrivedTarget();
    StopAllStartParticle();
    RemoveReceiver();
}

void RushThroughAnim::OnReceiveAnimEvent(const std::string& msg) {
    Log::Info("RushThrounghAnim OnReceiveAnimEvent:" + msg + " " + GetNode().Name());
    if (!IsPlaying()) return;
    if (msg == Def::AnimatorEventKeyStartAttack) {
        if (startParticle.empty()) PlaceStartParticles();
        PlaySound(SkillSoundEffectType::StartAttack);
    } else if (msg == Def::AnimatorEventKeyEndAttack) {
        PlaceParticles(msg);
        PlaySound(SkillSoundEffectType::EndAttack);
    } else if (msg == Def::AnimatorEventKeyOnJump && actionState == currentActionState::back) {
        BackToOriginal();
    }
}

}  // namespace ruvo
