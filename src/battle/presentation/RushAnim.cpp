#include "battle/presentation/RushAnim.h"

#include <cmath>

#include "base/Log.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

using Def::AnimatType;
using Def::SkillSoundEffectType;

namespace {

/// Returns the run-up loop. Without one, the attacker charges immediately.
AnimLoopData GetRunUpLoop(const RuvoAnimStaticData& animData) {
    return animData.loopData.empty() ? AnimLoopData() : animData.loopData.front();
}

}  // namespace

void RushAnim::OnAttackStateChange(AnimatorState state, AnimatType animation,
                                   const host::Animator::StateEvent& stateEvent) {
    if (!IsPlaying()) return;
    if (HasAnimationEnded(state, stateEvent)) return OnAnimatorStateExit(animation);
    if (state != AnimatorState::OnStateUpdate || animation != charAnimData->charAnim) return;
    if (isHit) return PlayAnimation(AnimatType::Idle);
    if (!isArriveTarget && UpdateRunUp(stateEvent)) MoveToTarget();
}

bool RushAnim::HasAnimationEnded(AnimatorState state,
                                 const host::Animator::StateEvent& stateEvent) const {
    const bool isSeek = stateEvent.isRestart && actionState == currentActionState::Attack;
    return state == AnimatorState::OnStateExit && !isSeek;
}

bool RushAnim::UpdateRunUp(const host::Animator::StateEvent& stateEvent) const {
    const auto [start, end] = GetRunUpLoop(*charAnimData);
    if (end > start && stateEvent.normalizedTime >= end) SeekAttackAnimation(start);
    return actionState == currentActionState::GotoTarget && stateEvent.normalizedTime >= start;
}

void RushAnim::OnAnimatorStateExit(AnimatType animation) {
    if (actionState == currentActionState::Idle) {
        actionState = currentActionState::GotoTarget;
    } else if (actionState == currentActionState::Attack && animation == charAnimData->charAnim) {
        isHit ? ScheduleTurnBack() : void(isHitOverdue = true);
    }
}

void RushAnim::ArrivedTarget() {
    MeleeAnimTypeMid::ArrivedTarget();
    actionState = currentActionState::Attack;
    SeekAttackAnimation(GetRunUpLoop(*charAnimData).endLoop);
}

void RushAnim::OnSkillEffectHit() {
    isHit = true;
    ReportHit();
    if (isHitOverdue && actionState == currentActionState::Attack) ScheduleTurnBack();
}

void RushAnim::ScheduleTurnBack() {
    actionState = currentActionState::back;
    turnBackTween = host::Play(host::Pause(*this, 0.3f).InRealTime().Then([this] { TurnBack(); }));
}

void RushAnim::TurnBack() {
    actionState = currentActionState::back;
    PlayAnimation(AnimatType::Backward);
}

void RushAnim::OnReceiveAnimEvent(const std::string& eventName) {
    if (!IsPlaying()) return;
    if (eventName == Def::AnimatorEventKeyStartAttack) {
        if (!startParticle.empty()) return;
        SpawnStartParticles();
        PlaySound(SkillSoundEffectType::StartAttack);
    } else if (actionState == currentActionState::Attack) {
        if (eventName == Def::AnimatorEventKeyOnHit) {
            LaunchHitEffect([this] { OnSkillEffectHit(); });
            StopAllStartParticle();
        } else if (eventName == Def::AnimatorEventKeyEndAttack) {
            SpawnParticles(eventName);
            PlaySound(SkillSoundEffectType::EndAttack);
        }
    } else if (actionState == currentActionState::back &&
               eventName == Def::AnimatorEventKeyOnJump) {
        BackToOriginal();
    }
}

void RushAnim::SpawnStartParticles() {
    startParticle = SpawnParticles(Def::AnimatorEventKeyStartAttack);
}

void RushAnim::StopAllStartParticle() {
    for (const ParticleHandle& particle : std::exchange(startParticle, {})) {
        if (particle) particle->Stop();
    }
}

void RushAnim::Stop() {
    turnBackTween.Stop();
    StopAllStartParticle();
    isHit = isHitOverdue = false;
    MeleeAnimTypeMid::Stop();
}

// Running through the target

void RushThroughAnim::Play() {
    CreateReceiver();
    RushAnim::Play();
}

void RushThroughAnim::Stop() {
    RemoveReceiver();
    RushAnim::Stop();
}

void RushThroughAnim::ResetApproach() {
    RushAnim::ResetApproach();
    isHit = false;
}

Vector3 RushThroughAnim::CalculateTargetPos() const {
    if (!targetChar) return originalPos;
    const float angle = AngleToTarget();
    return targetChar->GetNode().transform.WorldPosition() -
           2.0f * Vector3(std::cos(angle), 0, std::sin(angle)) * TargetFacingSign();
}

void RushThroughAnim::CreateReceiver() {
    RemoveReceiver();
    host::Node& receiverNode = host::CreateNode<host::SphereCollider, ColliderTriggerReceiver>(
        "colliderReceiver", &character->GetLocator(Def::CharacterLocator::Ground));
    colliderReceiver = receiverNode.Get<ColliderTriggerReceiver>();
    colliderReceiver->SetCallbackListener(this);
}

void RushThroughAnim::RemoveReceiver() {
    if (colliderReceiver) colliderReceiver->GetNode().Destroy();
    colliderReceiver = nullptr;
}

void RushThroughAnim::OnAttackStateChange(AnimatorState state, AnimatType animation,
                                          const host::Animator::StateEvent& stateEvent) {
    if (!IsPlaying()) return;
    if (HasAnimationEnded(state, stateEvent)) return OnAnimatorStateExit(animation);
    if (state != AnimatorState::OnStateUpdate || animation != charAnimData->charAnim) return;
    if (!isArriveTarget && UpdateRunUp(stateEvent)) {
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
    LaunchHitEffect([this] { ReportHit(); });
}

void RushThroughAnim::ArrivedTarget() {
    RushAnim::ArrivedTarget();
    StopAllStartParticle();
    RemoveReceiver();
}

void RushThroughAnim::OnReceiveAnimEvent(const std::string& eventName) {
    Log::Info("RushThrounghAnim OnReceiveAnimEvent:" + eventName + " " + GetNode().Name());
    if (!IsPlaying()) return;
    if (eventName == Def::AnimatorEventKeyStartAttack) {
        if (startParticle.empty()) SpawnStartParticles();
        PlaySound(SkillSoundEffectType::StartAttack);
    } else if (eventName == Def::AnimatorEventKeyEndAttack) {
        SpawnParticles(eventName);
        PlaySound(SkillSoundEffectType::EndAttack);
    } else if (eventName == Def::AnimatorEventKeyOnJump &&
               actionState == currentActionState::back) {
        BackToOriginal();
    }
}

}  // namespace ruvo
