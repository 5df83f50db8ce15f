#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"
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

/// Calls `OnMessage` of the components on the animator's object.
struct AnimatorEvent {
    float time = 0;
    std::string call;
    std::string with;

    static constexpr auto fields =
        Fields(Field("time", &AnimatorEvent::time), Field("call", &AnimatorEvent::call),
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

    static constexpr auto fields =
        Fields(Field("to", &AnimatorTransition::to), Field("on", &AnimatorTransition::on),
               Field("if", &AnimatorTransition::conditions));
};

struct AnimatorState {
    std::string name;
    /// In seconds; at least up to the last point and event.
    float length = 0;
    bool loop = false;
    std::vector<AnimatorTrack> moves;
    std::vector<AnimatorEvent> events;
    std::vector<AnimatorTransition> next;

    static constexpr auto fields =
        Fields(Field("name", &AnimatorState::name), Field("length", &AnimatorState::length),
               Field("loop", &AnimatorState::loop), Field("moves", &AnimatorState::moves),
               Field("events", &AnimatorState::events), Field("next", &AnimatorState::next));
};

/// What an animator can play, and what leads from one state to the next. `docs/templates.md` tells
/// how to write one.
struct AnimatorController {
    /// The first one is the entry state.
    std::vector<AnimatorState> states;
    /// Ways that are open in every state, after the state's own. Only a trigger leads to the state
    /// that is playing, which then starts over.
    std::vector<AnimatorTransition> next;

    const AnimatorState* Find(std::string_view state) const;

    static constexpr auto fields = Fields(Field("states", &AnimatorController::states),
                                          Field("next", &AnimatorController::next));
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
struct JsonForm<host::AnimatorParameter> {
    static void Read(const Json& json, host::AnimatorParameter& value, const JsonPlace& place);
};

/// Templates name a controller's file, such as "Motions/Button".
template <>
struct JsonForm<host::AnimatorControllerPtr> {
    static void Read(const Json& json, host::AnimatorControllerPtr& value, const JsonPlace& place);
};

}  // namespace ruvo
