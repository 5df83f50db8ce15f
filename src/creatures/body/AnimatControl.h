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

/// Hears what a creature's animator does.
class IAnimationControl {
public:
    virtual ~IAnimationControl() = default;
    virtual void OnAnimatorStateChange(AnimatorState state, Def::AnimatType animation,
                                       host::Animator& animator,
                                       const host::Animator::Report& stateInfo,
                                       int32_t layerIndex) = 0;
    virtual void OnAnimEvent(const std::string& msg) = 0;
};

/// Turns the game's animations into the parameters of a creature's animator.
class AnimatControl final : public host::Component {
public:
    void OnCreated() override;

    void PlayAnimation(Def::AnimatType anim, bool stopOthers);
    void StopAnimation(Def::AnimatType anim) { ChangeAnimParam(anim, false); }
    void ResetAnimParam();
    void ChangeAnimParam(Def::AnimatType anim, bool play);
    void SetAnimationMode(Def::AnimationMode mode);
    void PauseAnimation(bool pause) { animator->SetSpeed(pause ? 0 : 1); }
    /// Goes on with a state from a share of its clip.
    void AnimationFrameJumping(std::string_view stateName, float normalizedTime) {
        animator->Play(stateName, normalizedTime);
    }
    void ImmediateTriggerOn() { animator->SetTrigger("tImmediate"); }

    void SetCallback(IAnimationControl* listener) { callback = listener; }
    host::Animator& CurrentAnimator() const { return *animator; }
    /// What the animator told of last, which may not be what was asked for last.
    Def::AnimatType PlayingAnimation() const { return playingAnimation; }

    void OnAnimEvent(const std::string& msg);

private:
    void OnReport(const host::Animator::Report& report);

    host::Ref<host::Animator> animator;
    host::Ref<IAnimationControl> callback;
    Def::AnimatType playingAnimation{};

public:
    static constexpr auto fields = Fields(Field("animator", &AnimatControl::animator));
};

/// Takes the events of animation clips, which call `AnimEvent` by name.
class AnimationEventReceiver final : public host::Component {
public:
    void OnMessage(std::string_view message, const std::any& argument) override;
    void AnimEvent(const std::string& msg);

    Event<const std::string&> OnAnimEvent;

private:
    host::Ref<AnimatControl> animatControl;

public:
    static constexpr auto fields =
        Fields(Field("animatControl", &AnimationEventReceiver::animatControl));
};

}  // namespace ruvo
