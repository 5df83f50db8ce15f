#pragma once

#include <optional>

#include "battle/presentation/CharacterControl.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

/// Listener interface for attack animation events.
class IBattleAttackAnimHandler {
public:
    virtual ~IBattleAttackAnimHandler() = default;
    virtual void OnAttackAnimEnd() = 0;
    virtual void EventAnim_OnHit() = 0;
};

/// Base class for attack animations.
class BaseAttackAnimHandlerAbstract : public host::Component {
public:
    /// Prepares an attack. Returns false if the target type isn't supported.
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
    /// Returns the attacker's position when it strikes, or `std::nullopt` for ranged and fever
    /// attacks.
    virtual std::optional<Vector3> StrikePosition() const { return std::nullopt; }
    /// Returns the attack's static data, or null for fever attacks, which have none.
    const RuvoAnimStaticData* CachedAnimData() const { return charAnimData; }

protected:
    host::Transform& GetTransform() const { return GetNode().transform; }
    AnimatControl& GetAnimatControl() const { return character->AnimatControl(); }
    /// Notifies the listener of a hit, at most once per attack.
    void ReportHit();

    host::Ref<CharacterControl> character;
    const RuvoAnimStaticData* charAnimData = nullptr;
    /// The attacker's original position in world coordinates.
    Vector3 originalPos{0};
    /// The sequence number of the current attack, used to ignore late hits from previous attacks.
    uint32_t attackSequenceNumber = 0;

private:
    host::Ref<IBattleAttackAnimHandler> listener;
    /// The attacker's original position and rotation, relative to its slot. `Stop` restores them.
    Vector3 originalLocalPosition{0};
    host::Quaternion originalRotation{1, 0, 0, 0};
    bool isPlaying = false;
    bool isSendHitCallback = false;
};

/// Base class for animations of attacks that target a creature. Keeps the attacker facing its
/// target.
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
    bool Reset(CharacterControl& attacker, const RuvoAnimStaticData& animData,
               CharacterControl& target) override;
    void OnReceiveAnimEvent(const std::string& eventName) override;
    void OnAnimatorStateChange(AnimatorState state, Def::AnimatType animation,
                               const host::Animator::StateEvent& stateEvent) final;
    void Stop() override;
    void Play() override;
    void OnFrame() override;

    currentActionState ActionState() const { return actionState; }

protected:
    /// Forwards animator state changes to `OnAnimatorStateUpdate` and `OnAnimatorStateExit`, except
    /// those of the attack animation while it has loops left to play.
    virtual void OnAttackStateChange(AnimatorState state, Def::AnimatType animation,
                                     const host::Animator::StateEvent& stateEvent);
    virtual void OnAnimatorStateExit(Def::AnimatType) {}
    virtual void OnAnimatorStateUpdate(Def::AnimatType) {}
    /// Called when the attacker is ready to begin. Override to start the first animation.
    virtual void OnLookAtEnd() {}

    /// Plays the hit effects, such as projectiles, and calls `onHit` for every hit until the attack
    /// ends. If the target no longer exists, calls `onHit` immediately.
    void LaunchHitEffect(std::function<void()> onHit);
    /// Notifies the camera that it can stop framing the attacker.
    void StopFramingAttacker() const;
    std::vector<ParticleHandle> SpawnParticles(std::string_view eventKey) const;
    void PlaySound(Def::SkillSoundEffectType type) const;
    void PlayAnimation(Def::AnimatType animation) const {
        GetAnimatControl().PlayAnimation(animation, true);
    }
    /// Seeks to a position in the attack animation. `normalizedTime` ranges from 0 (start) to 1
    /// (end).
    void SeekAttackAnimation(float normalizedTime) const;

    host::Ref<CharacterControl> targetChar;
    currentActionState actionState = currentActionState::Idle;

private:
    void ReplaySkillAnimation(AnimatorState state, const host::Animator::StateEvent& stateEvent);

    std::size_t currentAnimLoopIdx = 0;
};

}  // namespace ruvo
