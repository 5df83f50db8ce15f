#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/sculpt/Model.h"

namespace ruvo::host {

/// How joints move, apart from those that they hang on: distances as shares of the model's height,
/// turns in degrees.
struct Gesture {
    Vector3 move{0}, turn{0}, stretch{1};
};
using Gestures = PerJoint<Gesture>;

/// On the way from one to the other. Turns go the short way.
Gestures Mix(const Gestures& from, const Gestures& to, float share);
/// The model with its joints moved, lifted where it would sink into the ground.
Pose PoseOf(const Model& model, const Gestures& gestures);

/// A movement that fits every model.
class Clip {
public:
    /// Each point is a share of the clip's time, then the value; what is between them is smooth. A
    /// joint without a side, such as "ear", stands for both, which move mirrored.
    struct Track {
        std::string joint;
        std::vector<Vector4> move, turn, stretch;

        static constexpr auto fields =
            Fields(Field("joint", &Track::joint), Field("move", &Track::move),
                   Field("turn", &Track::turn), Field("stretch", &Track::stretch));
    };

    float Seconds() const { return seconds; }
    bool Loops() const { return loops; }
    /// From 0 to 1.
    Gestures At(float share) const;

    /// Finds the joints of the tracks. Fails for an unknown one.
    void Prepare(const JsonPlace& place);

private:
    struct Mover {
        Joint joint;
        std::size_t track;
    };

    float seconds = 1;
    bool loops = false;
    std::vector<Track> tracks;
    std::vector<Mover> movers;

public:
    static constexpr auto fields =
        Fields(Field("seconds", &Clip::seconds), Field("loops", &Clip::loops),
               Field("tracks", &Clip::tracks));
};

using ClipPtr = std::shared_ptr<const Clip>;

}  // namespace ruvo::host

namespace ruvo {

/// Written as the path of the clip's file, such as "Clips/Idle".
template <>
struct JsonForm<host::ClipPtr> {
    static void Read(const Json& json, host::ClipPtr& value, const JsonPlace& place);
};

}  // namespace ruvo
