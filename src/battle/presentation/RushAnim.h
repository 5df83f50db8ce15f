#pragma once

#include "battle/presentation/EffectParts.h"
#include "battle/presentation/MeleeAnim.h"

namespace ruvo {

/// Animates attacks in which the creature charges at its target and jumps back after the hit. The
/// run-up is the first loop of the attack animation.
class RushAnim : public MeleeAnimTypeMid {
public:
    void OnReceiveAnimEvent(const std::string& eventName) override;
    void Stop() override;

protected:
    void OnAttackStateChange(AnimatorState state, Def::AnimatType animation,
                             const host::Animator::StateEvent& stateEvent) override;
    void OnAnimatorStateExit(Def::AnimatType animation) override;
    void OnLookAtEnd() override { PlayAnimation(charAnimData->charAnim); }
    void ArrivedTarget() override;

    /// Returns true if the event ends an animation. Ignores seeks in the `Attack` state.
    bool HasAnimationEnded(AnimatorState state, const host::Animator::StateEvent& stateEvent) const;
    /// Loops the run-up animation. Returns true once the creature can charge.
    bool UpdateRunUp(const host::Animator::StateEvent& stateEvent) const;
    void TurnBack();
    void SpawnStartParticles();
    void StopAllStartParticle();

    /// True once the hit has landed. In `RushThroughAnim`, true as soon as the hit is triggered.
    bool isHit = false;

    std::vector<ParticleHandle> startParticle;

private:
    void OnSkillEffectHit();
    void ScheduleTurnBack();

    /// True if the attack animation ended before the hit landed.
    bool isHitOverdue = false;
    host::TweenHandle turnBackTween;
};

/// Animates attacks in which the creature runs through its target and hits it on contact.
class RushThroughAnim final : public RushAnim, public IOnColliderTrigger {
public:
    void OnReceiveAnimEvent(const std::string& eventName) override;
    void Play() override;
    void Stop() override;
    void OnColliderTriggerEnter(host::Collider& other) override;
    /// Returns a position behind the target, which the attacker reaches just after the hit.
    std::optional<Vector3> StrikePosition() const override { return CalculateTargetPos(); }

protected:
    void OnAttackStateChange(AnimatorState state, Def::AnimatType animation,
                             const host::Animator::StateEvent& stateEvent) override;
    void OnAnimatorStateExit(Def::AnimatType animation) override;
    void ResetApproach() override;
    Vector3 CalculateTargetPos() const override;
    int32_t GetBackwardJumpPathID() const override { return Def::BattleRushThroughBackwardCurveId; }
    void ArrivedTarget() override;

private:
    void CreateReceiver();
    void RemoveReceiver();
    void SendHitEvent();

    host::Ref<ColliderTriggerReceiver> colliderReceiver;
};

}  // namespace ruvo
