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

/// The getter and setter for an animatable numeric property.
struct AnimatableProperty {
    /// Returns the property's value, or `std::nullopt` if the object doesn't have this property.
    std::optional<float> (*get)(Node&);
    void (*set)(Node&, float);
};
/// All animatable properties, keyed by their names in controller files.
using AnimatableProperties = std::map<std::string, AnimatableProperty, std::less<>>;

/// A keyframe track for one property of an object.
struct AnimatorTrack {
    /// The path from the animator's object to the animated object, or empty for the animator's
    /// object itself.
    std::string object;
    std::string name;
    const AnimatableProperty* value = nullptr;
    /// The keyframes. If the first one isn't at time 0, the track starts at the property's current
    /// value.
    std::vector<Curve::Keyframe> keys;
};

/// An event argument: a `std::string` or an `int32_t`.
struct AnimatorArgument {
    std::any value = std::string();
};

/// An event that performs actions at a given time in a state. Object paths are relative to the
/// animator's object, with "." for that object itself.
struct AnimatorEvent {
    float time = 0;
    /// The paths of an object to activate (`show`) and an object to deactivate (`hide`).
    std::string show, hide;
    /// The path of an object. Plays all particle systems on it and its descendants.
    std::string play;
    /// The path of the sound to play.
    std::string soundPath;
    /// The message to send to the components on the animator's object (see `Component::OnMessage`).
    std::string message;
    /// The argument to send with `message`.
    AnimatorArgument argument;

    static constexpr auto fields =
        Fields(Field("time", &AnimatorEvent::time), Field("show", &AnimatorEvent::show),
               Field("hide", &AnimatorEvent::hide), Field("play", &AnimatorEvent::play),
               Field("sound", &AnimatorEvent::soundPath), Field("call", &AnimatorEvent::message),
               Field("with", &AnimatorEvent::argument));
};

/// The value of a state machine parameter. Booleans are stored as 1 or 0.
struct AnimatorParameter {
    float value = 0;
};

/// A transition to another state. If it has no trigger or conditions, it is taken when the current
/// state ends.
struct AnimatorTransition {
    std::string targetState;
    /// The required trigger, if any. Taking the transition resets the trigger.
    std::string trigger;
    /// The required parameter values, keyed by parameter name. Parameters that were never set
    /// default to 0.
    std::map<std::string, AnimatorParameter> conditions;

    bool IsUnconditional() const { return trigger.empty() && conditions.empty(); }

    static constexpr auto fields = Fields(Field("to", &AnimatorTransition::targetState),
                                          Field("on", &AnimatorTransition::trigger),
                                          Field("if", &AnimatorTransition::conditions));
};

struct AnimatorState {
    std::string name;
    /// A custom category for use by listeners. Doesn't affect the animation.
    std::string kind;
    /// The length in seconds. When the state is loaded, it is extended if necessary to fit all of
    /// its keyframes, events and clips.
    float length = 0;
    bool isLooping = false;
    float speed = 1;
    /// The name of the parameter to use as a speed multiplier. Ignored if the parameter hasn't been
    /// set.
    std::string speedParameter;
    /// The model's animation clips. `clipParameter` selects the one to play. Looping clips play at
    /// their own speed. Other clips are stretched to the state's duration.
    std::vector<ClipPtr> clips;
    /// The name of the parameter that holds the index of the clip to play.
    std::string clipParameter;
    std::vector<AnimatorTrack> tracks;
    std::vector<AnimatorEvent> events;
    std::vector<AnimatorTransition> next;

    static constexpr auto fields = Fields(
        Field("name", &AnimatorState::name), Field("kind", &AnimatorState::kind),
        Field("length", &AnimatorState::length), Field("loop", &AnimatorState::isLooping),
        Field("speed", &AnimatorState::speed), Field("speedBy", &AnimatorState::speedParameter),
        Field("clips", &AnimatorState::clips), Field("clipBy", &AnimatorState::clipParameter),
        Field("moves", &AnimatorState::tracks), Field("events", &AnimatorState::events),
        Field("next", &AnimatorState::next));
};

/// One of the state machines in an `AnimatorController`.
struct AnimatorLayer {
    /// The states. The first one is the entry state.
    std::vector<AnimatorState> states;
    /// Transitions that can be taken from any state. The current state's own transitions take
    /// precedence. A transition to the current state restarts it, but must have a trigger.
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

/// Loads a controller from its asset path, e.g. "Motions/Button".
template <>
struct JsonSerializer<host::AnimatorControllerPtr> {
    static void Read(const Json& json, host::AnimatorControllerPtr& value,
                     const JsonPath& jsonPath);
};

}  // namespace ruvo
