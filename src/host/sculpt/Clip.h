#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/sculpt/Model.h"

namespace ruvo::host {

/// A joint's local transform, relative to the rest pose. The translation is in fractions of the
/// model's height. The rotation is in degrees.
struct JointTransform {
    Vector3 translation{0}, rotation{0}, scale{1};
};
using JointTransforms = PerJoint<JointTransform>;

/// Interpolates between two poses. Rotations take the shortest path.
JointTransforms Interpolate(const JointTransforms& from, const JointTransforms& to, float fraction);
/// Returns the skinning matrices for a set of joint transforms. Raises creatures that would
/// otherwise sink into the ground.
Pose CalculatePose(const Model& model, const JointTransforms& transforms);

/// An animation clip that can be played on any model.
class Clip {
public:
    /// The keyframes of a joint, in strictly ascending order. Each has a time, as a fraction of
    /// the clip's duration, and x, y and z values.
    ///
    /// If `jointName` is a base name such as "ear", the left and right joints are animated
    /// symmetrically.
    struct Track {
        std::string jointName;
        std::vector<Vector4> translationKeys, rotationKeys, scaleKeys;

        static constexpr auto fields =
            Fields(Field("joint", &Track::jointName), Field("move", &Track::translationKeys),
                   Field("turn", &Track::rotationKeys), Field("stretch", &Track::scaleKeys));
    };

    float Duration() const { return seconds; }
    bool IsLooping() const { return isLooping; }
    /// Samples the clip. `progress` runs from 0 (start) to 1 (end).
    JointTransforms Sample(float progress) const;

    /// Resolves the tracks' joint names. Throws if a name is unknown or the clip has no duration.
    void Prepare(const JsonPath& jsonPath);

private:
    struct JointTrack {
        Joint joint;
        std::size_t trackIndex;
    };

    float seconds = 1;
    bool isLooping = false;
    std::vector<Track> tracks;
    std::vector<JointTrack> jointTracks;

public:
    static constexpr auto fields =
        Fields(Field("seconds", &Clip::seconds), Field("loops", &Clip::isLooping),
               Field("tracks", &Clip::tracks));
};

using ClipPtr = std::shared_ptr<const Clip>;

}  // namespace ruvo::host

namespace ruvo {

/// Reads an asset path such as "Clips/Idle" and loads the clip.
template <>
struct JsonSerializer<host::ClipPtr> {
    static void Read(const Json& json, host::ClipPtr& value, const JsonPath& jsonPath);
};

}  // namespace ruvo
