#pragma once

#include <any>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/JsonForm.h"
#include "host/sculpt/Clip.h"
#include "host/time/Curve.h"

namespace ruvo::host {

class Node;

/// A number of an object that animations can change.
struct AnimatedValue {
    /// Gives none when the object has no such value.
    std::optional<float> (*get)(Node&);
    void (*set)(Node&, float);
};
/// All of them, by the names that controllers use.
using AnimatedValues = std::map<std::string, AnimatedValue, std::less<>>;

/// The course of one value of one object.
struct AnimatorTrack {
    /// Its path below the animator's own object, which is "".
    std::string object;
    std::string name;
    const AnimatedValue* value = nullptr;
    /// Without a point at 0 it begins with what the value is at that time.
    std::vector<Curve::Key> keys;
};

/// What an event tells: a text, or a whole number as an `int32_t`.
struct AnimatorArgument {
    std::any value = std::string();
};

/// What happens at a moment of a clip. Objects are named by their paths below the animator's own,
/// which is ".".
struct AnimatorEvent {
    float time = 0;
    /// Switches an object on or off.
    std::string show, hide;
    /// Starts all particles of an object and of those below it.
    std::string play;
    /// The asset of a sound.
    std::string sound;
    /// Calls `OnMessage` of the components on the animator's object.
    std::string call;
    AnimatorArgument with;

    static constexpr auto fields =
        Fields(Field("time", &AnimatorEvent::time), Field("show", &AnimatorEvent::show),
               Field("hide", &AnimatorEvent::hide), Field("play", &AnimatorEvent::play),
               Field("sound", &AnimatorEvent::sound), Field("call", &AnimatorEvent::call),
               Field("with", &AnimatorEvent::with));
};

/// A number, true (1) or false (0).
struct AnimatorParameter {
    float value = 0;
};

/// The way to another state. Without a trigger and conditions it is taken when the state's clip has
/// ended.
struct AnimatorTransition {
    std::string to;
    /// The trigger that it waits for and uses up.
    std::string on;
    /// What the parameters must be. One that was never set is 0.
    std::map<std::string, AnimatorParameter> conditions;

    bool IsAtEnd() const { return on.empty() && conditions.empty(); }

    static constexpr auto fields =
        Fields(Field("to", &AnimatorTransition::to), Field("on", &AnimatorTransition::on),
               Field("if", &AnimatorTransition::conditions));
};

struct AnimatorState {
    std::string name;
    /// For those who listen: what sort of state it is.
    std::string kind;
    /// In seconds; at least up to the last point and event, and to the end of its longest clip.
    float length = 0;
    bool loop = false;
    float speed = 1;
    /// Parameter that the speed is multiplied by, once it is set.
    std::string speedBy;
    /// What the animator's model does. Clips that loop go round at their own pace, others take the
    /// whole length. Of several, the parameter `clipBy` picks one, from 0 on.
    std::vector<ClipPtr> clips;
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

/// States of which one plays at a time, and what leads from one to the next.
struct AnimatorLayer {
    /// The first one is the entry state.
    std::vector<AnimatorState> states;
    /// Ways that are open in every state, after the state's own. Only a trigger leads to the state
    /// that is playing, which then starts over.
    std::vector<AnimatorTransition> next;

    const AnimatorState* Find(std::string_view state) const;

    static constexpr auto fields =
        Fields(Field("states", &AnimatorLayer::states), Field("next", &AnimatorLayer::next));
};

/// What an animator can play. `docs/templates.md` tells how to write one.
struct AnimatorController : AnimatorLayer {
    /// They play at the same time, and each moves things after the ones before it.
    std::vector<AnimatorLayer> layers;

    static constexpr auto fields =
        Fields(Field("layers", &AnimatorController::layers), AnimatorLayer::fields);
};
using AnimatorControllerPtr = std::shared_ptr<const AnimatorController>;

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonForm<std::vector<host::AnimatorTrack>> {
    static void Read(const Json& json, std::vector<host::AnimatorTrack>& value,
                     const JsonPlace& place);
};

template <>
struct JsonForm<host::AnimatorArgument> {
    static void Read(const Json& json, host::AnimatorArgument& value, const JsonPlace& place);
};

template <>
struct JsonForm<host::AnimatorParameter> {
    static void Read(const Json& json, host::AnimatorParameter& value, const JsonPlace& place);
};

/// Templates name a controller's file, such as "Motions/Button".
template <>
struct JsonForm<host::AnimatorControllerPtr> {
    static void Read(const Json& json, host::AnimatorControllerPtr& value, const JsonPlace& place);
};

}  // namespace ruvo
