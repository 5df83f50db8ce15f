#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

#include "base/Event.h"
#include "host/motion/AnimatorController.h"
#include "host/objects/Component.h"

namespace ruvo::host {

/// Plays the states of a controller and moves what is below its object.
///
/// A change of state is instant for those who listen. An object that becomes active again starts in
/// the entry state and keeps its parameters. Once a clip that does not loop has ended, others may
/// move its objects.
class Animator : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    bool HasController() const { return controller != nullptr; }

    // Parameters and triggers may be set at any time, and count when the animators have their turn.
    void Set(std::string_view parameter, float value);
    void SetTrigger(std::string_view trigger) { triggers.emplace(trigger); }
    void ResetTrigger(std::string_view trigger);
    /// Goes to a state at the animators' next turn, at a share of its clip.
    void Play(std::string_view state, float share = 0);

    struct Report {
        enum class Kind { Entry, Update, Exit };

        Kind kind;
        const AnimatorState& state;
        /// How often the clip has been played, 1 at its first end.
        float normalizedTime;
        /// The state is left and entered again.
        bool isRestart = false;
    };
    /// When states are entered and left, and in each frame between.
    Event<const Report&> Reported;

private:
    struct Jump {
        const AnimatorState* to;
        float share = 0;
    };
    struct Move {
        Ref<Node> node;
        const AnimatedValue* value;
        Curve curve;
    };

    void TakeTurn();
    const AnimatorTransition* TakeTransition();
    bool IsOpen(const AnimatorTransition& transition) const;
    void Enter(Jump jump);
    void Tell(Report::Kind kind, const AnimatorState& about, double at, bool isRestart = false);
    void SendEvents();
    void ShowMoves();

    AnimatorControllerPtr controller;
    bool realTime = false;

    std::map<std::string, float, std::less<>> parameters;
    std::set<std::string, std::less<>> triggers;
    std::optional<Jump> jump;
    const AnimatorState* state = nullptr;
    /// Since the state was entered, with all rounds of a loop.
    double time = 0;
    /// Up to which the events have been sent.
    double sentTime = 0;
    std::vector<Move> moves;
    bool isMoving = false;
    Subscription turn;

public:
    static constexpr auto fields =
        Fields(Field("controller", &Animator::controller), Field("realTime", &Animator::realTime));
};

}  // namespace ruvo::host
