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

Vector3 KeyframeValue(const Vector4& key) {
    return {key.y, key.z, key.w};
}

/// Evaluates a monotone cubic spline through the keyframes, which doesn't overshoot.
Vector3 EvaluateKeyframes(const std::vector<Vector4>& keys, float time, Vector3 rest) {
    if (keys.empty()) return rest;
    std::size_t next = 0;
    while (next < keys.size() && keys[next].x <= time) ++next;
    if (next == 0) return KeyframeValue(keys.front());
    if (next == keys.size()) return KeyframeValue(keys.back());
    const Vector4 &a = keys[next - 1], &b = keys[next];
    const auto speed = [&](std::size_t i) {
        if (i == 0 || i + 1 == keys.size()) return Vector3(0);
        const auto slope = [&](std::size_t to) {
            return (KeyframeValue(keys[to]) - KeyframeValue(keys[to - 1])) /
                   (keys[to].x - keys[to - 1].x);
        };
        const Vector3 before = slope(i), after = slope(i + 1), both = before * after;
        return glm::mix(Vector3(0), 2.0f * both / (before + after + 1e-9f),
                        glm::greaterThan(both, Vector3(1e-9f)));
    };
    const float length = b.x - a.x, t = (time - a.x) / length;
    return KeyframeValue(a) * (1 + 2 * t) * (1 - t) * (1 - t) +
           speed(next - 1) * (length * t * (1 - t) * (1 - t)) +
           KeyframeValue(b) * t * t * (3 - 2 * t) + speed(next) * (length * t * t * (t - 1));
}

bool IsRight(Joint joint) {
    return joint >= Joint::LeftEar && static_cast<int>(joint) % 2 == 1;
}

}  // namespace

JointTransforms Interpolate(const JointTransforms& from, const JointTransforms& to,
                            float fraction) {
    JointTransforms mixed;
    for (std::size_t i = 0; i < jointCount; ++i) {
        const Vector3 rounds = glm::round((from[i].rotation - to[i].rotation) / 360.0f);
        mixed[i].translation = glm::mix(from[i].translation, to[i].translation, fraction);
        mixed[i].rotation = glm::mix(from[i].rotation - rounds * 360.0f, to[i].rotation, fraction);
        mixed[i].scale = glm::mix(from[i].scale, to[i].scale, fraction);
    }
    return mixed;
}

Pose CalculatePose(const Model& model, const JointTransforms& transforms) {
    Pose pose;
    for (std::size_t i = 0; i < jointCount; ++i) {
        const Joint joint = Joint(i), parent = ParentOf(joint);
        // Clips are defined for the left side, with x pointing left, and are mirrored for the right
        // side.
        const float side = IsRight(joint) ? 1 : -1;
        const Vector3 pivot = model.JointPivots()[joint];
        const Vector3 move = transforms[i].translation * model.BoundsMax().y * Vector3(side, 1, 1);
        const Vector3 angles = glm::radians(transforms[i].rotation) * Vector3(1, side, side);
        glm::mat4 jointMatrix = glm::translate(glm::mat4(1), pivot + move);
        jointMatrix = glm::rotate(jointMatrix, angles.y, {0, 1, 0});
        jointMatrix = glm::rotate(jointMatrix, angles.x, {1, 0, 0});
        jointMatrix = glm::rotate(jointMatrix, angles.z, {0, 0, 1});
        jointMatrix = glm::scale(jointMatrix, transforms[i].scale);
        jointMatrix = glm::translate(jointMatrix, -pivot);
        pose[i] = i ? pose[parent] * jointMatrix : jointMatrix;
    }
    float lowest = 0;
    for (const Model::GroundContact& contact : model.GroundContacts()) {
        lowest = std::min(lowest, (pose[contact.joint] * Vector4(contact.position, 1)).y);
    }
    for (glm::mat4& matrix : pose) matrix[3].y -= lowest;
    return pose;
}

JointTransforms Clip::Sample(float progress) const {
    JointTransforms transforms;
    for (const JointTrack& jointTrack : jointTracks) {
        const Track& track = tracks[jointTrack.trackIndex];
        transforms[jointTrack.joint] = {
            EvaluateKeyframes(track.translationKeys, progress, Vector3(0)),
            EvaluateKeyframes(track.rotationKeys, progress, Vector3(0)),
            EvaluateKeyframes(track.scaleKeys, progress, Vector3(1))};
    }
    return transforms;
}

void Clip::Prepare(const JsonPath& jsonPath) {
    jointTracks.clear();
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        const std::string& name = tracks[i].jointName;
        const std::size_t previousCount = jointTracks.size();
        for (std::size_t joint = 0; joint < jointCount; ++joint) {
            const bool isNamed = name == enumNames<Joint>[joint];
            if (isNamed || FindJoint(name, IsRight(Joint(joint))) == Joint(joint)) {
                jointTracks.push_back({Joint(joint), i});
            }
        }
        if (jointTracks.size() == previousCount)
            jsonPath.ThrowError("unknown joint \"" + name + "\"");
    }
    if (seconds <= 0) jsonPath.ThrowError("the clip has no length");
}

}  // namespace ruvo::host

namespace ruvo {

void JsonSerializer<host::ClipPtr>::Read(const Json& json, host::ClipPtr& value,
                                         const JsonPath& jsonPath) {
    if (!json.is_string()) jsonPath.ThrowMismatch("the path of a clip", json);
    const std::string path = json.get<std::string>() + ".json";
    const auto file = Service<host::Assets>().Find(path);
    if (file.empty()) jsonPath.ThrowError("can't find the clip \"" + path + "\"");
    Service<host::Templates>().AddDependency(path);
    auto clip = std::make_shared<host::Clip>();
    const JsonPath top = JsonPath::HandWritten(path);
    ReadJson(ParseJson(host::ReadFile(file).value_or(""), path), *clip, top);
    clip->Prepare(top);
    value = std::move(clip);
}

}  // namespace ruvo
