#include "creatures/body/AnimatControl.h"

#include <algorithm>
#include <array>

namespace ruvo {

namespace {

using Def::AnimatType;

/// An animation's name in the animator, the flag that is set while it plays, and the trigger that
/// starts it.
struct AnimatorParameters {
    std::string_view name, flag, trigger;
};

constexpr std::array<AnimatorParameters, 23> animatorParameters = {{{},
                                                                    {"Attack01", "", "tAttack"},
                                                                    {"Attack02", "", "tAttack"},
                                                                    {"Attack03", "", "tAttack"},
                                                                    {"Attack04", "", "tAttack"},
                                                                    {"Attack05", "", "tAttack"},
                                                                    {"Attack06", "", "tAttack"},
                                                                    {"Attack07", "", "tAttack"},
                                                                    {"Attack08", "", "tAttack"},
                                                                    {"Attack09", "", "tAttack"},
                                                                    {"Attack10", "", "tAttack"},
                                                                    {"Idle", "", ""},
                                                                    {"Move", "isWalk", ""},
                                                                    {"Sick", "isSick", ""},
                                                                    {"Hit", "", "tHit"},
                                                                    {"Dead", "isDead", ""},
                                                                    {"Backward", "", "tBackward"},
                                                                    {"Dash", "", "tDash"},
                                                                    {"Guard", "isGuard", "tGuard"},
                                                                    {"Ready", "", "tReady"},
                                                                    {"Win", "isWin", "tWin"},
                                                                    {"Jump", "", "tJump"},
                                                                    {}}};

AnimatType ParseAnimatType(std::string_view kind) {
    const auto entry = std::ranges::find(animatorParameters, kind, &AnimatorParameters::name);
    const bool isKnown = !kind.empty() && entry != animatorParameters.end();
    return isKnown ? AnimatType(entry - animatorParameters.begin()) : AnimatType::Idle;
}

}  // namespace

void AnimatControl::OnCreated() {
    if (!animator) animator = GetNode().Get<host::Animator>();
    if (!animator) return;
    Listen(animator->StateUpdated, [this](const auto& event) { OnStateEvent(event); });
}

void AnimatControl::PlayAnimation(AnimatType anim, bool stopOthers) {
    if (stopOthers) ResetAnimParam();
    ChangeAnimParam(anim, true);
}

void AnimatControl::ResetAnimParam() {
    for (int32_t i = 0; i < static_cast<int32_t>(AnimatType::Total); ++i) {
        ChangeAnimParam(AnimatType(i), false);
    }
}

void AnimatControl::ChangeAnimParam(AnimatType anim, bool play) {
    const auto index = static_cast<std::size_t>(anim);
    if (index >= animatorParameters.size() || !animator) return;
    const auto& [name, flag, trigger] = animatorParameters[index];
    if (trigger == "tAttack") {
        const auto firstAttack = static_cast<int32_t>(AnimatType::Attack01);
        animator->SetParameter(
            "attack", play ? static_cast<float>(static_cast<int32_t>(anim) - firstAttack) : 0);
    }
    if (!flag.empty()) animator->SetParameter(flag, play ? 1 : 0);
    if (trigger.empty()) return;
    play ? animator->SetTrigger(trigger) : animator->ResetTrigger(trigger);
}

void AnimatControl::SetAnimationMode(Def::AnimationMode mode) {
    for (const char* type : {"idleType", "moveType"}) {
        animator->SetParameter(type, static_cast<float>(static_cast<int32_t>(mode)));
    }
}

void AnimatControl::OnStateEvent(const host::Animator::StateEvent& event) {
    using Kind = host::Animator::StateEvent::Kind;
    const AnimatorState state = event.kind == Kind::Entry  ? AnimatorState::OnStateEnter
                                : event.kind == Kind::Exit ? AnimatorState::OnStateExit
                                                           : AnimatorState::OnStateUpdate;
    playingAnimation = ParseAnimatType(event.state.kind);
    if (callback) {
        callback->OnAnimatorStateChange(state, playingAnimation, *animator, event, event.layer);
    }
}

void AnimatControl::OnAnimEvent(const std::string& eventName) {
    if (callback) callback->OnAnimEvent(eventName);
}

void AnimationEventReceiver::OnMessage(std::string_view message, const std::any& argument) {
    const auto* const text = std::any_cast<std::string>(&argument);
    if (message == "AnimEvent" && text) AnimEvent(*text);
}

void AnimationEventReceiver::AnimEvent(const std::string& eventName) {
    OnAnimEvent(eventName);
    if (animatControl) animatControl->OnAnimEvent(eventName);
}

}  // namespace ruvo
