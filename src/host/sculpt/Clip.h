#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/sculpt/Model.h"

namespace ruvo::host {

/// A joint's offset from its rest pose, relative to its parent. `move` is in fractions of the
/// model's height, `turn` in degrees, and `stretch` is a scale factor.
struct JointTransform {
    Vector3 translation{0}, rotation{0}, scale{1};
};
using JointTransforms = PerJoint<JointTransform>;

/// Interpolates between two poses. Rotations take the shortest path.
JointTransforms Interpolate(const JointTransforms& from, const JointTransforms& to, float fraction);
/// Returns the joint matrices for a pose. Lifts the model if it would sink into the ground.
Pose CalculatePose(const Model& model, const JointTransforms& transforms);

/// An animation clip that works with every model.
class Clip {
public:
    /// The keyframes of a joint. Each consists of its time, as a fraction of the clip, and the x, y
    /// and z values.
    ///
    /// A joint name without a side, such as "ear", applies to both joints. Their movements are
    /// mirrored.
    struct Track {
        std::string joint;
        std::vector<Vector4> move, turn, stretch;

        static constexpr auto fields =
            Fields(Field("joint", &Track::joint), Field("move", &Track::move),
                   Field("turn", &Track::turn), Field("stretch", &Track::stretch));
    };

    float Duration() const { return seconds; }
    bool Loops() const { return loops; }
    /// Returns the pose at a position in the clip, from 0 to 1.
    JointTransforms At(float progress) const;

    /// Resolves the joint names of the tracks. Throws if a joint is unknown or the clip has no
    /// length.
    void Prepare(const JsonPath& jsonPath);

private:
    struct JointTrack {
        Joint joint;
        std::size_t track;
    };

    float seconds = 1;
    bool loops = false;
    std::vector<Track> tracks;
    std::vector<JointTrack> jointTracks;

public:
    static constexpr auto fields =
        Fields(Field("seconds", &Clip::seconds), Field("loops", &Clip::loops),
               Field("tracks", &Clip::tracks));
};

using ClipPtr = std::shared_ptr<const Clip>;

}  // namespace ruvo::host

namespace ruvo {

/// Loads a clip from a path such as "Clips/Idle".
template <>
struct JsonSerializer<host::ClipPtr> {
    static void Read(const Json& json, host::ClipPtr& value, const JsonPath& jsonPath);
};

}  // namespace ruvo
