#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "base/Event.h"
#include "host/motion/AnimatorController.h"
#include "host/objects/Component.h"
#include "host/render/ModelRenderer.h"

namespace ruvo::host {

/// Plays the states of a controller and moves what is below its object, and the model there.
///
/// A change of state is instant for those who listen, while a model glides into its new pose. An
/// object that becomes active again starts in the entry state and keeps its parameters. Once a clip
/// that does not loop has ended, or while the animator is switched off, others may move its
/// objects.
class Animator : public Component {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    bool HasController() const { return controller != nullptr; }

    // Parameters and triggers may be set at any time, and count when the animators have their turn.
    // A whole number, true and false are numbers, too.
    void Set(std::string_view parameter, float value);
    float Get(std::string_view parameter) const;
    void SetTrigger(std::string_view trigger) { triggers.emplace(trigger); }
    void ResetTrigger(std::string_view trigger);
    /// Goes to a state at the animators' next turn, at a share of its clip.
    void Play(std::string_view state, float share = 0, int layer = 0);

    /// 0 lets it stand still.
    void SetSpeed(float value) { speed = value; }
    float Speed() const { return speed; }
    /// How much a layer has to say about what it moves, from 0 to 1.
    void SetLayerWeight(int layer, float weight);

    struct Report {
        enum class Kind { Entry, Update, Exit };

        Kind kind;
        const AnimatorState& state;
        /// How often the clip has been played, 1 at its first end.
        float normalizedTime;
        /// The state is left and entered again.
        bool isRestart = false;
        int layer = 0;
    };
    /// When states are entered and left, and in each frame between.
    Event<const Report&> Reported;

private:
    struct Jump {
        const AnimatorState* to;
        float share = 0;
        /// How long ago the change was due.
        double late = 0;
    };
    struct Move {
        Ref<Node> node;
        const AnimatedValue* value;
        Curve curve;
        /// The value when the state began.
        float before;
    };
    /// A layer at play.
    struct Player {
        const AnimatorLayer* layer;
        int number;
        float weight = 1;
        std::optional<Jump> jump{};
        const AnimatorState* state = nullptr;
        /// Since the state was entered, with all rounds of a loop.
        double time = 0;
        /// Up to which the events have been sent.
        double sentTime = 0;
        std::vector<Move> moves{};
        bool isMoving = false;
    };

    void TakeTurn();
    void TakeTurn(Player& player, double seconds);
    const AnimatorTransition* TakeTransition(const Player& player);
    bool IsOpen(const Player& player, const AnimatorTransition& transition) const;
    void Enter(Player& player, Jump jump);
    void Tell(const Player& player, Report::Kind kind, const AnimatorState& about, double at,
              bool isRestart = false);
    void SendEvents(Player& player);
    void Perform(const AnimatorEvent& event);
    void ShowMoves(Player& player);
    void ShowGestures(float seconds);

    AnimatorControllerPtr controller;
    bool realTime = false;
    float speed = 1;

    std::map<std::string, AnimatorParameter, std::less<>> parameters;
    std::set<std::string, std::less<>> triggers;
    std::vector<Player> players;

    Ref<ModelRenderer> model;
    /// The pose that the model leaves, and the share that is left of it.
    Gestures leaving{};
    float left = 0;
    Subscription turn, firstTurn;
    bool isNew = false;

public:
    static constexpr auto fields =
        Fields(Field("controller", &Animator::controller), Field("realTime", &Animator::realTime),
               Field("speed", &Animator::speed), Field("parameters", &Animator::parameters));
};

}  // namespace ruvo::host
