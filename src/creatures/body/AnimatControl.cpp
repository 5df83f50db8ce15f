#include "creatures/body/AnimatControl.h"

#include <algorithm>
#include <array>

namespace ruvo {

namespace {

using Def::AnimatType;

/// How an animation is switched: its name in the controller, what stays on while it plays, and what
/// starts it.
struct Switch {
    std::string_view name, flag, trigger;
};

constexpr std::array<Switch, 23> switches = {{{},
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

AnimatType TypeNamed(std::string_view kind) {
    const auto found = std::ranges::find(switches, kind, &Switch::name);
    const bool isKnown = !kind.empty() && found != switches.end();
    return isKnown ? AnimatType(found - switches.begin()) : AnimatType::Idle;
}

}  // namespace

void AnimatControl::OnCreated() {
    if (!animator) animator = GetNode().Get<host::Animator>();
    if (!animator) return;
    Listen(animator->Reported, [this](const auto& report) { OnReport(report); });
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
    const auto place = static_cast<std::size_t>(anim);
    if (place >= switches.size() || !animator) return;
    const auto& [name, flag, trigger] = switches[place];
    if (trigger == "tAttack") {
        const auto first = static_cast<int32_t>(AnimatType::Attack01);
        animator->Set("attack", play ? static_cast<float>(static_cast<int32_t>(anim) - first) : 0);
    }
    if (!flag.empty()) animator->Set(flag, play ? 1 : 0);
    if (trigger.empty()) return;
    play ? animator->SetTrigger(trigger) : animator->ResetTrigger(trigger);
}

void AnimatControl::SetAnimationMode(Def::AnimationMode mode) {
    for (const char* type : {"idleType", "moveType"}) {
        animator->Set(type, static_cast<float>(static_cast<int32_t>(mode)));
    }
}

void AnimatControl::OnReport(const host::Animator::Report& report) {
    using Kind = host::Animator::Report::Kind;
    const AnimatorState state = report.kind == Kind::Entry  ? AnimatorState::OnStateEnter
                                : report.kind == Kind::Exit ? AnimatorState::OnStateExit
                                                            : AnimatorState::OnStateUpdate;
    playingAnimation = TypeNamed(report.state.kind);
    if (callback) {
        callback->OnAnimatorStateChange(state, playingAnimation, *animator, report, report.layer);
    }
}

void AnimatControl::OnAnimEvent(const std::string& msg) {
    if (callback) callback->OnAnimEvent(msg);
}

void AnimationEventReceiver::OnMessage(std::string_view message, const std::any& argument) {
    const auto* const text = std::any_cast<std::string>(&argument);
    if (message == "AnimEvent" && text) AnimEvent(*text);
}

void AnimationEventReceiver::AnimEvent(const std::string& msg) {
    OnAnimEvent(msg);
    if (animatControl) animatControl->OnAnimEvent(msg);
}

}  // namespace ruvo
