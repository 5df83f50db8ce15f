#pragma once

#include <optional>

#include "battle/presentation/CharacterControl.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

/// A listener for the events of an attack animation.
class IBattleAttackAnimHandler {
public:
    virtual ~IBattleAttackAnimHandler() = default;
    virtual void OnAttackAnimEnd() = 0;
    virtual void EventAnim_OnHit() = 0;
};

/// The base class for attack animations. `Stop` ends an attack and returns the attacker to its
/// original position.
class BaseAttackAnimHandlerAbstract : public host::Component {
public:
    /// Prepares an attack. Returns false if this type of target isn't supported.
    virtual bool Reset(CharacterControl&, host::Node&) { return false; }
    virtual bool Reset(CharacterControl&, const RuvoAnimStaticData&, CharacterControl&) {
        return false;
    }
    virtual void OnReceiveAnimEvent(const std::string&) {}
    virtual void OnAnimatorStateChange(AnimatorState, Def::AnimatType,
                                       const host::Animator::StateEvent&) {}
    virtual void Stop();
    virtual void Play();

    void SetListener(IBattleAttackAnimHandler& value) { listener = &value; }
    bool IsPlaying() const { return isPlaying; }
    /// Returns the position from which the attacker strikes, or `std::nullopt` if it stays in
    /// place.
    virtual std::optional<Vector3> StrikePosition() const { return std::nullopt; }
    /// Returns null for attacks without static data, such as fevers.
    const RuvoAnimStaticData* CachedAnimData() const { return charAnimData; }

protected:
    host::Transform& GetTransform() const { return GetNode().transform; }
    AnimatControl& CharacterAnim() const { return character->AnimatControl(); }
    /// Notifies the listener of a hit, at most once per attack.
    void ReportHit();

    host::Ref<CharacterControl> character;
    const RuvoAnimStaticData* charAnimData = nullptr;
    /// The attacker's original position in world coordinates.
    Vector3 originalPos{0};
    /// The number of the current attack, used to ignore late hits from previous attacks.
    uint32_t attackNumber = 0;

private:
    host::Ref<IBattleAttackAnimHandler> listener;
    /// The attacker's original position and rotation relative to its slot. `Stop` restores them
    /// exactly.
    Vector3 originalPosition{0};
    host::Quaternion originalRotation{1, 0, 0, 0};
    bool isPlaying = false;
    bool isSendHitCallback = false;
};

/// The base class for attacks on a creature. The attacker keeps facing its target. In an ultra
/// environment, it strikes a pose first.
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
                               const host::Animator::StateEvent& stateInfo) final;
    void Stop() override;
    void Play() override;
    void OnFrame() override;

    currentActionState ActionState() const { return actionState; }

protected:
    /// Handles the animator's state changes after the ready pose. While the attack animation is
    /// looping, its state changes only control the loops.
    virtual void OnAttackStateChange(AnimatorState state, Def::AnimatType animation,
                                     const host::Animator::StateEvent& stateInfo);
    virtual void OnAnimatorStateExit(Def::AnimatType) {}
    virtual void OnAnimatorStateUpdate(Def::AnimatType) {}
    /// Starts the first animation. Called when the attacker is ready.
    virtual void OnLookAtEnd() {}

    /// Plays the hit effects, such as projectiles, and calls `onHit` for every hit. If the target
    /// no longer exists, calls `onHit` immediately.
    void LaunchHitEffect(std::function<void()> onHit);
    /// Lets the camera stop following the attacker.
    void ReleaseCamera() const;
    std::vector<ParticleHandle> SpawnParticles(std::string_view eventKey) const;
    void PlaySound(Def::SkillSoundEffectType type) const;
    void PlayAnimation(Def::AnimatType animation) const {
        CharacterAnim().PlayAnimation(animation, true);
    }
    /// Jumps to a point in the attack animation, from 0 (start) to 1 (end).
    void SeekAttackAnimation(float normalizedTime) const;

    host::Ref<CharacterControl> targetChar;
    currentActionState actionState = currentActionState::Idle;

private:
    void ReplaySkillAnimation(AnimatorState state, const host::Animator::StateEvent& stateInfo);

    std::size_t currentAnimLoopIdx = 0;
};

}  // namespace ruvo
