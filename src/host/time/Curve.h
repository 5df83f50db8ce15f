#pragma once

#include <optional>
#include <vector>

#include "base/Fields.h"

namespace ruvo::host {

/// A curve defined by keyframes. It is constant before the first keyframe and after the last.
class Curve {
public:
    struct Keyframe {
        float time = 0;
        float value = 0;
        /// The slopes of the incoming and outgoing tangents. If a slope is `std::nullopt`, the
        /// tangent points to the neighbouring keyframe.
        std::optional<float> inSlope{}, outSlope{};
        static constexpr auto fields =
            Fields(Field("time", &Keyframe::time), Field("value", &Keyframe::value),
                   Field("in", &Keyframe::inSlope), Field("out", &Keyframe::outSlope));
    };

    Curve() = default;
    /// Creates a curve. The keyframes must be sorted by time.
    explicit Curve(std::vector<Keyframe> keys) : keys(std::move(keys)) {}

    bool IsEmpty() const { return keys.empty(); }
    float Evaluate(float time) const;

private:
    std::vector<Keyframe> keys;

public:
    static constexpr auto fields = Fields(Field("keys", &Curve::keys));
};

}  // namespace ruvo::host
