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
struct Key {
    float time = 0;
    Value value{};
    static constexpr auto fields = Fields(Field("time", &Key::time), Field("value", &Key::value));
};

void AddTrack(const std::string& object, const std::string& name, std::vector<Curve::Key> keys,
              const JsonPlace& place, std::vector<AnimatorTrack>& tracks) {
    const auto& known = Service<AnimatedValues>();
    const auto value = known.find(name);
    if (value == known.end()) {
        std::string names = "color, position, rotation";
        for (const auto& [other, unused] : known) {
            if (other.find('.') == other.npos) names += ", " + other;
        }
        place.Fail("unknown; there are " + names);
    }
    if (keys.empty()) place.Fail("there is no point");
    const bool isOrdered =
        std::ranges::is_sorted(keys, std::ranges::less_equal(), [](auto& key) { return key.time; });
    if (!isOrdered || keys.front().time < 0) place.Fail("the times must grow, from 0 on");
    tracks.push_back({object, name, &value->second, std::move(keys)});
}

/// Through each point without a halt, and at rest at both ends.
void Smoothen(std::vector<Curve::Key>& keys) {
    for (std::size_t i = 0; i < keys.size(); ++i) {
        const bool isEnd = i == 0 || i + 1 == keys.size();
        const float slope =
            isEnd ? 0
                  : (keys[i + 1].value - keys[i - 1].value) / (keys[i + 1].time - keys[i - 1].time);
        keys[i].in = keys[i].out = slope;
    }
}

/// A track for each field of a value, such as "color.r".
template <class Value>
void ReadParts(const Json& points, const std::string& object, const std::string& name,
               bool isSmooth, const JsonPlace& place, std::vector<AnimatorTrack>& tracks) {
    std::vector<Key<Value>> values;
    ReadJson(points, values, place);
    ForEachField<Value>([&](const auto& part) {
        std::vector<Curve::Key> keys;
        for (const auto& key : values) keys.push_back({key.time, key.value.*part.member});
        if (isSmooth) Smoothen(keys);
        AddTrack(object, name + "." + std::string(part.name), std::move(keys), place, tracks);
    });
}

void ReadTracks(const Json& json, const std::string& object, const JsonPlace& place,
                std::vector<AnimatorTrack>& tracks) {
    if (!json.is_object()) place.Expected("an object", json);
    for (const auto& [name, points] : json.items()) {
        const JsonPlace member(place, name);
        if (name.starts_with('/')) {
            ReadTracks(points, object.empty() ? name.substr(1) : object + name, member, tracks);
        } else if (name == "color") {
            ReadParts<Color>(points, object, name, false, member, tracks);
        } else if (name == "position" || name == "rotation") {
            ReadParts<Vector3>(points, object, name, true, member, tracks);
        } else {
            std::vector<Curve::Key> keys;
            ReadJson(points, keys, member);
            AddTrack(object, name, std::move(keys), member, tracks);
        }
    }
}

/// Puts the state in order, and finds what cannot work.
void Complete(AnimatorState& state, const JsonPlace& place) {
    std::ranges::stable_sort(state.events, {}, &AnimatorEvent::time);
    for (const auto& event : state.events) {
        if (event.time < 0) place.Fail("an event's time is below 0");
        state.length = std::max(state.length, event.time);
    }
    for (const auto& track : state.moves) {
        state.length = std::max(state.length, track.keys.back().time);
    }
    for (const ClipPtr& clip : state.clips) state.length = std::max(state.length, clip->Seconds());
    if (state.loop && state.length <= 0) place.Fail("a loop needs a length");
}

void CheckTargets(const AnimatorLayer& layer, const std::vector<AnimatorTransition>& transitions,
                  const JsonPlace& place) {
    for (const auto& transition : transitions) {
        if (!layer.Find(transition.to)) {
            place.Fail("there is no state \"" + transition.to + "\"");
        }
    }
}

void Complete(AnimatorLayer& layer, const JsonPlace& place) {
    if (layer.states.empty()) place.Fail("there is no state");
    for (auto& state : layer.states) {
        const JsonPlace statePlace(place, state.name);
        Complete(state, statePlace);
        CheckTargets(layer, state.next, statePlace);
    }
    CheckTargets(layer, layer.next, place);
}

}  // namespace
}  // namespace host

void JsonForm<std::vector<host::AnimatorTrack>>::Read(const Json& json,
                                                      std::vector<host::AnimatorTrack>& value,
                                                      const JsonPlace& place) {
    value.clear();
    host::ReadTracks(json, "", place, value);
}

void JsonForm<host::AnimatorArgument>::Read(const Json& json, host::AnimatorArgument& value,
                                            const JsonPlace& place) {
    if (json.is_number()) {
        int32_t number = 0;
        ReadJson(json, number, place);
        value.value = number;
    } else {
        std::string text;
        ReadJson(json, text, place);
        value.value = std::move(text);
    }
}

void JsonForm<host::AnimatorParameter>::Read(const Json& json, host::AnimatorParameter& value,
                                             const JsonPlace& place) {
    if (json.is_boolean()) {
        value.value = json.get<bool>() ? 1 : 0;
    } else {
        ReadJson(json, value.value, place);
    }
}

void JsonForm<host::AnimatorControllerPtr>::Read(const Json& json,
                                                 host::AnimatorControllerPtr& value,
                                                 const JsonPlace& place) {
    if (!json.is_string()) place.Expected("the path of a controller", json);
    const std::string path = json.get<std::string>() + ".json";
    const auto file = Service<host::Assets>().Find(path);
    if (file.empty()) place.Fail("there is no controller \"" + path + "\"");
    Service<host::Templates>().Follow(path);

    auto controller = std::make_shared<host::AnimatorController>();
    const JsonPlace top = JsonPlace::HandWritten(path);
    ReadJson(ParseJson(host::ReadFile(file).value_or(""), path), *controller, top);
    host::Complete(*controller, top);
    for (auto& layer : controller->layers) host::Complete(layer, top);
    value = std::move(controller);
}

}  // namespace ruvo
