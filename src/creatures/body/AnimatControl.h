#pragma once

#include <string_view>

#include "definitions/def/Creatures.h"
#include "host/motion/Animator.h"

namespace ruvo {

enum class AnimatorState : int32_t {
    OnStateEnter = 0,
    OnStateExit = 1,
    OnStateUpdate = 2,
    OnStateMove = 3,
    OnStateIK = 4
};

/// A listener interface for a creature animator's state changes and events.
class IAnimationControl {
public:
    virtual ~IAnimationControl() = default;
    virtual void OnAnimatorStateChange(AnimatorState state, Def::AnimatType animation,
                                       host::Animator& animator,
                                       const host::Animator::StateEvent& stateInfo,
                                       int32_t layerIndex) = 0;
    virtual void OnAnimEvent(const std::string& eventName) = 0;
};

/// Plays a creature's animations by setting its animator's parameters.
class AnimatControl final : public host::Component {
public:
    void OnCreated() override;

    void PlayAnimation(Def::AnimatType anim, bool stopOthers);
    void StopAnimation(Def::AnimatType anim) { ChangeAnimParam(anim, false); }
    void ResetAnimParam();
    void ChangeAnimParam(Def::AnimatType anim, bool play);
    void SetAnimationMode(Def::AnimationMode mode);
    void PauseAnimation(bool pause) { animator->SetSpeed(pause ? 0 : 1); }
    /// Jumps to a normalised time in an animation state, from 0 (start) to 1 (end).
    void AnimationFrameJumping(std::string_view stateName, float normalizedTime) {
        animator->Play(stateName, normalizedTime);
    }
    void ImmediateTriggerOn() { animator->SetTrigger("tImmediate"); }

    void SetCallback(IAnimationControl* listener) { callback = listener; }
    host::Animator& CurrentAnimator() const { return *animator; }
    /// Returns the animation last reported by the animator, which may differ from the last one
    /// requested.
    Def::AnimatType PlayingAnimation() const { return playingAnimation; }

    void OnAnimEvent(const std::string& eventName);

private:
    void OnStateEvent(const host::Animator::StateEvent& event);

    host::Ref<host::Animator> animator;
    host::Ref<IAnimationControl> callback;
    Def::AnimatType playingAnimation{};

public:
    static constexpr auto fields = Fields(Field("animator", &AnimatControl::animator));
};

/// Receives `AnimEvent` messages from animation clips and forwards them to listeners.
class AnimationEventReceiver final : public host::Component {
public:
    void OnMessage(std::string_view message, const std::any& argument) override;
    void AnimEvent(const std::string& eventName);

    Event<const std::string&> OnAnimEvent;

private:
    host::Ref<AnimatControl> animatControl;

public:
    static constexpr auto fields =
        Fields(Field("animatControl", &AnimationEventReceiver::animatControl));
};

}  // namespace ruvo
