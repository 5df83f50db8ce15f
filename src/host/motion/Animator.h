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

/// Animates its object and all descendants using the state machines of an `AnimatorController`.
/// Model clips play on the first `ModelRenderer` found among these objects.
///
/// Listeners are notified of state changes immediately, while the model is still blending into its
/// new pose.
///
/// When the object is reactivated, the animator restarts in the entry state but keeps its
/// parameters.
///
/// The animator overwrites the animated properties every frame, unless it is disabled or a
/// non-looping state has ended.
class Animator : public Component {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    bool HasController() const { return controller != nullptr; }

    // Changes to parameters and triggers take effect at the next update. Booleans are represented
    // as 1 or 0.
    void SetParameter(std::string_view parameter, float value);
    float GetParameter(std::string_view parameter) const;
    void SetTrigger(std::string_view trigger) { triggers.emplace(trigger); }
    void ResetTrigger(std::string_view trigger);
    /// Enters a state at the next update, starting at `progress` (a fraction of the state's
    /// length). Does nothing if the layer doesn't have this state or the object is inactive.
    void Play(std::string_view state, float progress = 0, int layer = 0);

    /// Sets the playback speed multiplier for all states. 0 pauses them, but allows transitions.
    void SetSpeed(float value) { speed = value; }
    float Speed() const { return speed; }
    /// Sets the blend weight of a layer, from 0 to 1.
    void SetLayerWeight(int layer, float weight);

    struct StateEvent {
        enum class Kind { Entry, Update, Exit };

        Kind kind;
        const AnimatorState& state;
        /// The playback time as a multiple of the state's length. 1 is the end of the first loop.
        float normalizedTime;
        /// True if the event was caused by a state's transition to itself.
        bool isRestart = false;
        int layer = 0;
    };
    /// Raised when a state is entered or exited, and every frame while it is active. Not raised
    /// when the object is deactivated.
    Event<const StateEvent&> StateUpdated;

private:
    struct Jump {
        const AnimatorState* targetState;
        float progress = 0;
        /// How many seconds ago the transition was due.
        double secondsOverdue = 0;
    };
    struct Move {
        Ref<Node> node;
        const AnimatableProperty* value;
        Curve curve;
        /// The property's value when the state was entered.
        float startValue;
    };
    /// The playback state of a layer.
    struct Player {
        const AnimatorLayer* layer;
        int number;
        float weight = 1;
        std::optional<Jump> pendingJump{};
        const AnimatorState* state = nullptr;
        /// The playback time in the state, in seconds, including all loops.
        double time = 0;
        /// The playback time up to which `AnimatorEvent`s have been processed.
        double lastEventTime = 0;
        std::vector<Move> activeTracks{};
        bool isMoving = false;
    };

    void Update();
    void Update(Player& player, double seconds);
    const AnimatorTransition* SelectTransition(const Player& player);
    bool AreConditionsMet(const Player& player, const AnimatorTransition& transition) const;
    void EnterState(Player& player, Jump jump);
    void RaiseStateEvent(const Player& player, StateEvent::Kind kind, const AnimatorState& state,
                         double time, bool isRestart = false);
    void PerformDueEvents(Player& player);
    void PerformEvent(const AnimatorEvent& event);
    void ApplyTracks(Player& player);
    void ApplyPose(float seconds);

    AnimatorControllerPtr controller;
    bool isRealTime = false;
    float speed = 1;

    std::map<std::string, AnimatorParameter, std::less<>> parameters;
    std::set<std::string, std::less<>> triggers;
    std::vector<Player> layerPlayers;

    Ref<ModelRenderer> model;
    /// The pose that the model is blending out of.
    JointTransforms previousPose{};
    /// The remaining fraction of the blend, from 1 (just started) to 0 (complete).
    float left = 0;
    Subscription updateSubscription, lateUpdateSubscription;
    bool needsFirstUpdate = false;

public:
    static constexpr auto fields =
        Fields(Field("controller", &Animator::controller), Field("realTime", &Animator::isRealTime),
               Field("speed", &Animator::speed), Field("parameters", &Animator::parameters));
};

}  // namespace ruvo::host
