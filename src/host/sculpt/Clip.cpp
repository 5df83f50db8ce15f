#include "host/sculpt/Clip.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "base/Services.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "host/objects/Templates.h"

namespace ruvo::host {

namespace {

Vector3 ValueOf(const Vector4& key) {
    return {key.y, key.z, key.w};
}

/// Passes smoothly through every key and rests at the highest and lowest ones.
Vector3 ValueAt(const std::vector<Vector4>& keys, float time, Vector3 rest) {
    if (keys.empty()) return rest;
    std::size_t next = 0;
    while (next < keys.size() && keys[next].x <= time) ++next;
    if (next == 0) return ValueOf(keys.front());
    if (next == keys.size()) return ValueOf(keys.back());
    const Vector4 &a = keys[next - 1], &b = keys[next];
    const auto speed = [&](std::size_t i) {
        if (i == 0 || i + 1 == keys.size()) return Vector3(0);
        const auto slope = [&](std::size_t to) {
            return (ValueOf(keys[to]) - ValueOf(keys[to - 1])) / (keys[to].x - keys[to - 1].x);
        };
        const Vector3 before = slope(i), after = slope(i + 1), both = before * after;
        return glm::mix(Vector3(0), 2.0f * both / (before + after + 1e-9f),
                        glm::greaterThan(both, Vector3(1e-9f)));
    };
    const float length = b.x - a.x, t = (time - a.x) / length;
    return ValueOf(a) * (1 + 2 * t) * (1 - t) * (1 - t) +
           speed(next - 1) * (length * t * (1 - t) * (1 - t)) + ValueOf(b) * t * t * (3 - 2 * t) +
           speed(next) * (length * t * t * (t - 1));
}

bool IsRight(Joint joint) {
    return joint >= Joint::LeftEar && static_cast<int>(joint) % 2 == 1;
}

}  // namespace

Gestures Mix(const Gestures& from, const Gestures& to, float share) {
    Gestures mixed;
    for (std::size_t i = 0; i < jointCount; ++i) {
        const Vector3 rounds = glm::round((from[i].turn - to[i].turn) / 360.0f);
        mixed[i].move = glm::mix(from[i].move, to[i].move, share);
        mixed[i].turn = glm::mix(from[i].turn - rounds * 360.0f, to[i].turn, share);
        mixed[i].stretch = glm::mix(from[i].stretch, to[i].stretch, share);
    }
    return mixed;
}

Pose PoseOf(const Model& model, const Gestures& gestures) {
    Pose pose;
    for (std::size_t i = 0; i < jointCount; ++i) {
        const Joint joint = Joint(i), parent = ParentOf(joint);
        // Clips are written for the left side, where x points away from the middle.
        const float side = IsRight(joint) ? 1 : -1;
        const Vector3 pivot = model.Joints()[joint];
        const Vector3 move = gestures[i].move * model.High().y * Vector3(side, 1, 1);
        const Vector3 turn = glm::radians(gestures[i].turn) * Vector3(1, side, side);
        glm::mat4 own = glm::translate(glm::mat4(1), pivot + move);
        own = glm::rotate(own, turn.y, {0, 1, 0});
        own = glm::rotate(own, turn.x, {1, 0, 0});
        own = glm::rotate(own, turn.z, {0, 0, 1});
        own = glm::scale(own, gestures[i].stretch);
        own = glm::translate(own, -pivot);
        pose[i] = i ? pose[parent] * own : own;
    }
    float lowest = 0;
    for (const Model::Sole& sole : model.Soles()) {
        lowest = std::min(lowest, (pose[sole.joint] * Vector4(sole.place, 1)).y);
    }
    for (glm::mat4& matrix : pose) matrix[3].y -= lowest;
    return pose;
}

Gestures Clip::At(float share) const {
    Gestures gestures;
    for (const Mover& mover : movers) {
        const Track& track = tracks[mover.track];
        gestures[mover.joint] = {ValueAt(track.move, share, Vector3(0)),
                                 ValueAt(track.turn, share, Vector3(0)),
                                 ValueAt(track.stretch, share, Vector3(1))};
    }
    return gestures;
}

void Clip::Prepare(const JsonPlace& place) {
    movers.clear();
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        const std::string& name = tracks[i].joint;
        const std::size_t before = movers.size();
        for (std::size_t joint = 0; joint < jointCount; ++joint) {
            const bool isNamed = name == enumNames<Joint>[joint];
            if (isNamed || JointNamed(name, IsRight(Joint(joint))) == Joint(joint)) {
                movers.push_back({Joint(joint), i});
            }
        }
        if (movers.size() == before) place.Fail("there is no joint \"" + name + "\"");
    }
    if (seconds <= 0) place.Fail("the clip has no length");
}

}  // namespace ruvo::host

namespace ruvo {

void JsonForm<host::ClipPtr>::Read(const Json& json, host::ClipPtr& value, const JsonPlace& place) {
    if (!json.is_string()) place.Expected("the path of a clip", json);
    const std::string path = json.get<std::string>() + ".json";
    const auto file = Service<host::Assets>().Find(path);
    if (file.empty()) place.Fail("there is no clip \"" + path + "\"");
    Service<host::Templates>().Follow(path);
    auto clip = std::make_shared<host::Clip>();
    const JsonPlace top = JsonPlace::HandWritten(path);
    ReadJson(ParseJson(host::ReadFile(file).value_or(""), path), *clip, top);
    clip->Prepare(top);
    value = std::move(clip);
}

}  // namespace ruvo
