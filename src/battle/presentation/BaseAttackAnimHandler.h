#pragma once

#include <optional>

#include "battle/presentation/CharacterControl.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

/// Hears how an attack goes on.
class IBattleAttackAnimHandler {
public:
    virtual ~IBattleAttackAnimHandler() = default;
    virtual void OnAttackAnimEnd() = 0;
    virtual void EventAnim_OnHit() = 0;
};

/// One way to attack. It begins with `Play` and always ends with `Stop`, which puts the attacker
/// back to its place.
class BaseAttackAnimHandlerAbstract : public host::Component {
public:
    /// Prepares an attack; false when it is not for this sort of target.
    virtual bool Reset(CharacterControl&, host::Node&) { return false; }
    virtual bool Reset(CharacterControl&, const RuvoAnimStaticData&, CharacterControl&) {
        return false;
    }
    virtual void OnReceiveAnimEvent(const std::string&) {}
    virtual void OnAnimatorStateChange(AnimatorState, Def::AnimatType,
                                       const host::Animator::Report&) {}
    virtual void Stop();
    virtual void Play();

    void SetListener(IBattleAttackAnimHandler& value) { listener = &value; }
    bool IsPlaying() const { return isPlaying; }
    /// Where the attacker goes to strike; none when it stays on its place.
    virtual std::optional<Vector3> StrikePlace() const { return std::nullopt; }
    /// None for an attack without a row.
    const RuvoAnimStaticData* CachedAnimData() const { return charAnimData; }

protected:
    host::Transform& Place() const { return GetNode().transform; }
    AnimatControl& CharacterAnim() const { return character->AnimatControl(); }
    /// Tells of the hit, once for each attack.
    void ReportHit();

    host::Ref<CharacterControl> character;
    const RuvoAnimStaticData* charAnimData = nullptr;
    /// In the world.
    Vector3 originalPos{0};
    /// Counts the attacks, so that what an earlier one has sent off does not count for this one.
    uint32_t attackNumber = 0;

private:
    host::Ref<IBattleAttackAnimHandler> listener;
    /// Its place on its slot, to which it comes back without the smallest error.
    Vector3 localPos{0};
    host::Quaternion localRotation{1, 0, 0, 0};
    bool isPlaying = false;
    bool isSendHitCallback = false;
};

/// An attack on one creature, which the attacker faces all the time. In another world it begins
/// with the ready pose.
class BaseAttackAnimHandler : public BaseAttackAnimHandlerAbstract {
public:
    enum class currentActionState {
        Idle = 0,
        ReadyUltra = 1,
        GotoTarget = 2,
        Attack = 3,
        back = 4
    };

    using BaseAttackAnimHandlerAbstract::Reset;
    bool Reset(CharacterControl& attacker, const RuvoAnimStaticData& row,
               CharacterControl& target) override;
    void OnReceiveAnimEvent(const std::string& msg) override;
    void OnAnimatorStateChange(AnimatorState state, Def::AnimatType animation,
                               const host::Animator::Report& stateInfo) final;
    void Stop() override;
    void Play() override;
    void OnFrame() override;

    currentActionState ActionState() const { return actionState; }

protected:
    /// What the animator tells of the attack itself. While the row has loop windows left, reports
    /// of its animation belong to them.
    virtual void OnAttackStateChange(AnimatorState state, Def::AnimatType animation,
                                     const host::Animator::Report& stateInfo);
    virtual void OnAnimatorStateExit(Def::AnimatType) {}
    virtual void OnAnimatorStateUpdate(Def::AnimatType) {}
    /// The attacker faces its target: the first animation begins.
    virtual void OnLookAtEnd() {}

    /// Lets what the attack sends off find the target. `onHit` runs at every hit.
    void SendHit(std::function<void()> onHit);
    /// The camera need not follow the attacker any more.
    void LeavePicture() const;
    std::vector<ParticleHandle> PlaceParticles(std::string_view eventKey) const;
    void PlaySound(Def::SkillSoundEffectType type) const;
    void PlayAlone(Def::AnimatType animation) const {
        CharacterAnim().PlayAnimation(animation, true);
    }
    /// Goes on with the attack's own animation from a share of its clip.
    void JumpInAttack(float normalizedTime) const;

    host::Ref<CharacterControl> targetChar;
    currentActionState actionState = currentActionState::Idle;

private:
    void ReplaySkillAnimation(AnimatorState state, const host::Animator::Report& stateInfo);

    std::size_t currentAnimLoopIdx = 0;
};

}  // namespace ruvo
