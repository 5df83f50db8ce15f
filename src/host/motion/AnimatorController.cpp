#include "host/motion/AnimatorController.h"

#include <algorithm>

#include "base/Json.h"
#include "base/Services.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "host/objects/Templates.h"
#include "host/render/Color.h"

namespace ruvo {

namespace host {

const AnimatorState* AnimatorLayer::Find(std::string_view state) const {
    const auto found = std::ranges::find(states, state, &AnimatorState::name);
    return found == states.end() ? nullptr : &*found;
}

namespace {

template <class Value>
struct Keyframe {
    float time = 0;
    Value value{};
    static constexpr auto fields =
        Fields(Field("time", &Keyframe::time), Field("value", &Keyframe::value));
};

void AddTrack(const std::string& object, const std::string& name, std::vector<Curve::Keyframe> keys,
              const JsonPath& jsonPath, std::vector<AnimatorTrack>& tracks) {
    const auto& properties = Service<AnimatableProperties>();
    const auto value = properties.find(name);
    if (value == properties.end()) {
        std::string names = "color, position, rotation";
        for (const auto& [other, unused] : properties) {
            if (other.find('.') == other.npos) names += ", " + other;
        }
        jsonPath.ThrowError("unknown value; expected one of " + names);
    }
    if (keys.empty()) jsonPath.ThrowError("a track needs at least one keyframe");
    const bool isSorted =
        std::ranges::is_sorted(keys, std::ranges::less_equal(), [](auto& key) { return key.time; });
    if (!isSorted || keys.front().time < 0)
        jsonPath.ThrowError("the times must be in ascending order and not negative");
    tracks.push_back({object, name, &value->second, std::move(keys)});
}

/// Calculates the keyframes' slopes for a smooth curve that is flat at both ends.
void CalculateSlopes(std::vector<Curve::Keyframe>& keys) {
    for (std::size_t i = 0; i < keys.size(); ++i) {
        const bool isEnd = i == 0 || i + 1 == keys.size();
        const float slope =
            isEnd ? 0
                  : (keys[i + 1].value - keys[i - 1].value) / (keys[i + 1].time - keys[i - 1].time);
        keys[i].inSlope = keys[i].outSlope = slope;
    }
}

/// Adds a track for each component of a value, e.g. "color.r".
template <class Value>
void ReadCompoundTrack(const Json& points, const std::string& object, const std::string& name,
                       bool isSmooth, const JsonPath& jsonPath,
                       std::vector<AnimatorTrack>& tracks) {
    std::vector<Keyframe<Value>> values;
    ReadJson(points, values, jsonPath);
    ForEachField<Value>([&](const auto& component) {
        std::vector<Curve::Keyframe> keys;
        for (const auto& key : values) keys.push_back({key.time, key.value.*component.member});
        if (isSmooth) CalculateSlopes(keys);
        AddTrack(object, name + "." + std::string(component.name), std::move(keys), jsonPath,
                 tracks);
    });
}

void ReadTracks(const Json& json, const std::string& object, const JsonPath& jsonPath,
                std::vector<AnimatorTrack>& tracks) {
    if (!json.is_object()) jsonPath.ThrowMismatch("an object", json);
    for (const auto& [name, points] : json.items()) {
        const JsonPath member(jsonPath, name);
        if (name.starts_with('/')) {
            ReadTracks(points, object.empty() ? name.substr(1) : object + name, member, tracks);
        } else if (name == "color") {
            ReadCompoundTrack<Color>(points, object, name, false, member, tracks);
        } else if (name == "position" || name == "rotation") {
            ReadCompoundTrack<Vector3>(points, object, name, true, member, tracks);
        } else {
            std::vector<Curve::Keyframe> keys;
            ReadJson(points, keys, member);
            AddTrack(object, name, std::move(keys), member, tracks);
        }
    }
}

/// Sorts the state's events, calculates its length and throws if a value is invalid.
void Complete(AnimatorState& state, const JsonPath& jsonPath) {
    std::ranges::stable_sort(state.events, {}, &AnimatorEvent::time);
    for (const auto& event : state.events) {
        if (event.time < 0) jsonPath.ThrowError("the time of an event is negative");
        state.length = std::max(state.length, event.time);
    }
    for (const auto& track : state.tracks) {
        state.length = std::max(state.length, track.keys.back().time);
    }
    for (const ClipPtr& clip : state.clips) state.length = std::max(state.length, clip->Duration());
    if (state.isLooping && state.length <= 0) jsonPath.ThrowError("a looping state needs a length");
}

void ValidateTransitions(const AnimatorLayer& layer,
                         const std::vector<AnimatorTransition>& transitions,
                         const JsonPath& jsonPath) {
    for (const auto& transition : transitions) {
        if (!layer.Find(transition.targetState)) {
            jsonPath.ThrowError("unknown state \"" + transition.targetState + "\"");
        }
    }
}

void Complete(AnimatorLayer& layer, const JsonPath& jsonPath) {
    if (layer.states.empty()) jsonPath.ThrowError("a layer needs at least one state");
    for (auto& state : layer.states) {
        const JsonPath statePath(jsonPath, state.name);
        Complete(state, statePath);
        ValidateTransitions(layer, state.next, statePath);
    }
    ValidateTransitions(layer, layer.next, jsonPath);
}

}  // namespace
}  // namespace host

void JsonSerializer<std::vector<host::AnimatorTrack>>::Read(const Json& json,
                                                            std::vector<host::AnimatorTrack>& value,
                                                            const JsonPath& jsonPath) {
    value.clear();
    host::ReadTracks(json, "", jsonPath, value);
}

void JsonSerializer<host::AnimatorArgument>::Read(const Json& json, host::AnimatorArgument& value,
                                                  const JsonPath& jsonPath) {
    if (json.is_number()) {
        int32_t number = 0;
        ReadJson(json, number, jsonPath);
        value.value = number;
    } else {
        std::string text;
        ReadJson(json, text, jsonPath);
        value.value = std::move(text);
    }
}

void JsonSerializer<host::AnimatorParameter>::Read(const Json& json, host::AnimatorParameter& value,
                                                   const JsonPath& jsonPath) {
    if (json.is_boolean()) {
        value.value = json.get<bool>() ? 1 : 0;
    } else {
        ReadJson(json, value.value, jsonPath);
    }
}

void JsonSerializer<host::AnimatorControllerPtr>::Read(const Json& json,
                                                       host::AnimatorControllerPtr& value,
                                                       const JsonPath& jsonPath) {
    if (!json.is_string()) jsonPath.ThrowMismatch("the path of a controller", json);
    const std::string path = json.get<std::string>() + ".json";
    const auto file = Service<host::Assets>().Find(path);
    if (file.empty()) jsonPath.ThrowError("can't find the controller \"" + path + "\"");
    Service<host::Templates>().AddDependency(path);

    auto controller = std::make_shared<host::AnimatorController>();
    const JsonPath rootPath = JsonPath::HandWritten(path);
    ReadJson(ParseJson(host::ReadFile(file).value_or(""), path), *controller, rootPath);
    host::Complete(*controller, rootPath);
    for (auto& layer : controller->layers) host::Complete(layer, rootPath);
    value = std::move(controller);
}

}  // namespace ruvo
