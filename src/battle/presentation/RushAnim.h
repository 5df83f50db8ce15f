#pragma once

#include "battle/presentation/EffectParts.h"
#include "battle/presentation/MeleeAnim.h"

namespace ruvo {

/// An attack in which the creature charges at its target and jumps back after the hit. The first
/// loop of the attack animation is the run-up.
class RushAnim : public MeleeAnimTypeMid {
public:
    void OnReceiveAnimEvent(const std::string& msg) override;
    void Stop() override;

protected:
    void OnAttackStateChange(AnimatorState state, Def::AnimatType animation,
                             const host::Animator::StateEvent& stateInfo) override;
    void OnAnimatorStateExit(Def::AnimatType animation) override;
    void OnLookAtEnd() override { PlayAnimation(charAnimData->charAnim); }
    void ArrivedTarget() override;

    /// True if an animation has ended. Ignores jumps within the attack animation.
    bool IsEndOfState(AnimatorState state, const host::Animator::StateEvent& stateInfo) const;
    /// Loops the run-up animation. Returns true when it is time to charge.
    bool UpdateRunUp(const host::Animator::StateEvent& stateInfo) const;
    void TurnBack();
    void SpawnStartParticles();
    void StopAllStartParticle();

    /// True once the hit has landed or, in `RushThroughAnim`, once it has been triggered.
    bool isHit = false;

    std::vector<ParticleHandle> startParticle;

private:
    void OnSkillEffectHit();
    void ScheduleTurnBack();

    /// True if the attack animation ended before the hit was reported.
    bool isHitOverdue = false;
    host::TweenHandle turnBackTween;
};

/// An attack in which the creature runs through its target and hits it on contact.
class RushThroughAnim final : public RushAnim, public IOnColliderTrigger {
public:
    void OnReceiveAnimEvent(const std::string& msg) override;
    void Play() override;
    void Stop() override;
    void OnColliderTriggerEnter(host::Collider& other) override;
    /// Returns a position behind the target. The attacker has reached it by the time the hit is
    /// shown.
    std::optional<Vector3> StrikePosition() const override { return CalculateTargetPos(); }

protected:
    void OnAttackStateChange(AnimatorState state, Def::AnimatType animation,
                             const host::Animator::StateEvent& stateInfo) override;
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
