#pragma once

#include <any>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/JsonSerializer.h"
#include "host/sculpt/Clip.h"
#include "host/time/Curve.h"

namespace ruvo::host {

class Node;

/// A numeric property that can be animated.
struct AnimatedValue {
    /// Returns `std::nullopt` if the object doesn't have the property.
    std::optional<float> (*get)(Node&);
    void (*set)(Node&, float);
};
/// All animatable properties, keyed by their names in controller files.
using AnimatedValues = std::map<std::string, AnimatedValue, std::less<>>;

/// The keyframes for one property of an object.
struct AnimatorTrack {
    /// The path from the animator's object to the animated object. Empty if they are the same.
    std::string object;
    std::string name;
    const AnimatedValue* value = nullptr;
    /// If the first keyframe is later than 0, the track starts from the property's current value.
    std::vector<Curve::Key> keys;
};

/// The argument of an event: a `std::string` or an `int32_t`.
struct AnimatorArgument {
    std::any value = std::string();
};

/// Actions that are performed at a certain time in a state. Object paths are relative to the
/// animator's object. "." refers to that object itself.
struct AnimatorEvent {
    float time = 0;
    /// The objects to activate and to deactivate.
    std::string show, hide;
    /// The root of the particle systems to play.
    std::string play;
    /// The path of the sound to play.
    std::string sound;
    /// The message to send to the components on the animator's object (see `Component::OnMessage`),
    /// and its argument.
    std::string call;
    AnimatorArgument with;

    static constexpr auto fields =
        Fields(Field("time", &AnimatorEvent::time), Field("show", &AnimatorEvent::show),
               Field("hide", &AnimatorEvent::hide), Field("play", &AnimatorEvent::play),
               Field("sound", &AnimatorEvent::sound), Field("call", &AnimatorEvent::call),
               Field("with", &AnimatorEvent::with));
};

/// A state machine parameter. Booleans are stored as 1 and 0.
struct AnimatorParameter {
    float value = 0;
};

/// A transition to another state. Without a trigger or conditions, it takes place when the current
/// state ends.
struct AnimatorTransition {
    std::string to;
    /// The required trigger, if any. The transition resets it.
    std::string on;
    /// The required parameter values. Parameters that were never set are 0.
    std::map<std::string, AnimatorParameter> conditions;

    bool IsUnconditional() const { return on.empty() && conditions.empty(); }

    static constexpr auto fields =
        Fields(Field("to", &AnimatorTransition::to), Field("on", &AnimatorTransition::on),
               Field("if", &AnimatorTransition::conditions));
};

struct AnimatorState {
    std::string name;
    /// A category for listeners. It doesn't affect the animation.
    std::string kind;
    /// The minimum length in seconds. The state is extended to include all of its keyframes, events
    /// and clips.
    float length = 0;
    bool loop = false;
    float speed = 1;
    /// A parameter that multiplies the speed. Ignored until it is set.
    std::string speedBy;
    /// The alternative model animations, from which `clipBy` selects one. Looping clips play at
    /// their own speed; others are stretched to the state's length.
    std::vector<ClipPtr> clips;
    /// The parameter that contains the index of the clip.
    std::string clipBy;
    std::vector<AnimatorTrack> moves;
    std::vector<AnimatorEvent> events;
    std::vector<AnimatorTransition> next;

    static constexpr auto fields =
        Fields(Field("name", &AnimatorState::name), Field("kind", &AnimatorState::kind),
               Field("length", &AnimatorState::length), Field("loop", &AnimatorState::loop),
               Field("speed", &AnimatorState::speed), Field("speedBy", &AnimatorState::speedBy),
               Field("clips", &AnimatorState::clips), Field("clipBy", &AnimatorState::clipBy),
               Field("moves", &AnimatorState::moves), Field("events", &AnimatorState::events),
               Field("next", &AnimatorState::next));
};

/// A single state machine.
struct AnimatorLayer {
    /// The first is the entry state.
    std::vector<AnimatorState> states;
    /// Transitions from any state, checked after those of the current state. A transition to the
    /// current state restarts it, but needs a trigger.
    std::vector<AnimatorTransition> next;

    const AnimatorState* Find(std::string_view state) const;

    static constexpr auto fields =
        Fields(Field("states", &AnimatorLayer::states), Field("next", &AnimatorLayer::next));
};

/// The state machines of an `Animator`. See `docs/templates.md` for the file format.
struct AnimatorController : AnimatorLayer {
    /// Additional state machines that run in parallel. Later layers override earlier ones.
    std::vector<AnimatorLayer> layers;

    static constexpr auto fields =
        Fields(Field("layers", &AnimatorController::layers), AnimatorLayer::fields);
};
using AnimatorControllerPtr = std::shared_ptr<const AnimatorController>;

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonSerializer<std::vector<host::AnimatorTrack>> {
    static void Read(const Json& json, std::vector<host::AnimatorTrack>& value,
                     const JsonPath& jsonPath);
};

template <>
struct JsonSerializer<host::AnimatorArgument> {
    static void Read(const Json& json, host::AnimatorArgument& value, const JsonPath& jsonPath);
};

template <>
struct JsonSerializer<host::AnimatorParameter> {
    static void Read(const Json& json, host::AnimatorParameter& value, const JsonPath& jsonPath);
};

/// Loads a controller from a path such as "Motions/Button".
template <>
struct JsonSerializer<host::AnimatorControllerPtr> {
    static void Read(const Json& json, host::AnimatorControllerPtr& value,
                     const JsonPath& jsonPath);
};

}  // namespace ruvo
