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

/// Animates its object and all descendants with the state machines of an `AnimatorController`.
/// Model clips play on the first `ModelRenderer` found among them.
///
/// Listeners are notified of state changes immediately, while the model still blends into its new
/// pose. When the object is reactivated, the animator restarts in the entry state, but keeps its
/// parameters.
///
/// The animator overwrites the animated values in every frame. Other code can only change them
/// while the animator is disabled, or after a non-looping state has ended.
class Animator : public Component {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    bool HasController() const { return controller != nullptr; }

    // Parameters and triggers take effect at the next update. Integers and booleans are also passed
    // as `float`, with 1 for true.
    void SetParameter(std::string_view parameter, float value);
    float GetParameter(std::string_view parameter) const;
    void SetTrigger(std::string_view trigger) { triggers.emplace(trigger); }
    void ResetTrigger(std::string_view trigger);
    /// Enters a state at the next update. `progress` is the start position as a fraction of the
    /// state's length. Does nothing if the layer has no such state.
    void Play(std::string_view state, float progress = 0, int layer = 0);

    /// Sets the playback speed of all states. 1 is normal, and 0 pauses the animator.
    void SetSpeed(float value) { speed = value; }
    float Speed() const { return speed; }
    /// Sets the blend weight of a layer, from 0 to 1.
    void SetLayerWeight(int layer, float weight);

    struct StateEvent {
        enum class Kind { Entry, Update, Exit };

        Kind kind;
        const AnimatorState& state;
        /// The playback time in multiples of the state's length. 1 is the end of the first loop.
        float normalizedTime;
        /// True if the transition leads back to the same state.
        bool isRestart = false;
        int layer = 0;
    };
    /// Raised when a state is entered or exited, and in every frame in between.
    Event<const StateEvent&> StateUpdated;

private:
    struct Jump {
        const AnimatorState* to;
        float progress = 0;
        /// Seconds since the transition was due.
        double secondsOverdue = 0;
    };
    struct Move {
        Ref<Node> node;
        const AnimatedValue* value;
        Curve curve;
        /// The value when the state was entered.
        float startValue;
    };
    /// The playback state of a layer.
    struct Player {
        const AnimatorLayer* layer;
        int number;
        float weight = 1;
        std::optional<Jump> jump{};
        const AnimatorState* state = nullptr;
        /// Seconds since the state was entered, across all loops.
        double time = 0;
        /// The time up to which events have been sent.
        double sentTime = 0;
        std::vector<Move> moves{};
        bool isMoving = false;
    };

    void Update();
    void Update(Player& player, double seconds);
    const AnimatorTransition* TakeTransition(const Player& player);
    bool AreConditionsMet(const Player& player, const AnimatorTransition& transition) const;
    void Enter(Player& player, Jump jump);
    void RaiseStateEvent(const Player& player, StateEvent::Kind kind, const AnimatorState& about,
                         double at, bool isRestart = false);
    void SendEvents(Player& player);
    void Perform(const AnimatorEvent& event);
    void ApplyTracks(Player& player);
    void ApplyPose(float seconds);

    AnimatorControllerPtr controller;
    bool realTime = false;
    float speed = 1;

    std::map<std::string, AnimatorParameter, std::less<>> parameters;
    std::set<std::string, std::less<>> triggers;
    std::vector<Player> players;

    Ref<ModelRenderer> model;
    /// The pose to blend from, and the remaining fraction of the blend.
    JointTransforms previousPose{};
    float left = 0;
    Subscription animatorPhase, newAnimatorPhase;
    bool isNew = false;

public:
    static constexpr auto fields =
        Fields(Field("controller", &Animator::controller), Field("realTime", &Animator::realTime),
               Field("speed", &Animator::speed), Field("parameters", &Animator::parameters));
};

}  // namespace ruvo::host
