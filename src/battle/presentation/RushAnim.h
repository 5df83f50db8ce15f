#pragma once

#include "battle/presentation/EffectParts.h"
#include "battle/presentation/MeleeAnim.h"

namespace ruvo {

/// Storms at its target in the middle of the attack's own animation, and turns round once it has
/// hit. The first loop window of the row is the run-up.
class RushAnim : public MeleeAnimTypeMid {
public:
    void OnReceiveAnimEvent(const std::string& msg) override;
    void Stop() override;

protected:
    void OnAttackStateChange(AnimatorState state, Def::AnimatType animation,
                             const host::Animator::Report& stateInfo) override;
    void OnAnimatorStateExit(Def::AnimatType animation) override;
    void OnLookAtEnd() override { PlayAlone(charAnimData->charAnim); }
    void ArrivedTarget() override;

    /// Its own jumps inside the attack are no end of it.
    bool IsEndOfState(AnimatorState state, const host::Animator::Report& stateInfo) const;
    /// Runs on the spot, until it is time to set off. Tells whether it is.
    bool RunUp(const host::Animator::Report& stateInfo) const;
    void TurnBack();
    void PlaceStartParticles();
    void StopAllStartParticle();

    /// For `RushAnim` the blow has landed, for `RushThroughAnim` it has been sent.
    bool isHit = false;

    std::vector<ParticleHandle> startParticle;

private:
    void OnSkillEffectHit();
    void TurnBackSoon();

    /// The attack's animation was over before the hit came back.
    bool isLate = false;
    host::TweenHandle turningBack;
};

/// Runs through its target, and hits whom it touches on the way.
class RushThroughAnim final : public RushAnim, public IOnColliderTrigger {
public:
    void OnReceiveAnimEvent(const std::string& msg) override;
    void Play() override;
    void Stop() override;
    void OnColliderTriggerEnter(host::Collider& other) override;
    /// Its blow is seen when it has come out behind the target.
    std::optional<Vector3> StrikePlace() const override { return CalculateTargetPos(); }

protected:
    void OnAttackStateChange(AnimatorState state, Def::AnimatType animation,
                             const host::Animator::Report& stateInfo) override;
    void OnAnimatorStateExit(Def::AnimatType animation) override;
    void ResetWay() override;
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
