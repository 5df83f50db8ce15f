#pragma once

#include <optional>
#include <vector>

#include "base/Fields.h"

namespace ruvo::host {

/// A curve defined by keyframes. It is constant before the first keyframe and after the last.
class Curve {
public:
    struct Key {
        float time = 0;
        float value = 0;
        /// The slopes before and after the keyframe. If unset, the curve is straight on that side.
        std::optional<float> in{}, out{};
        static constexpr auto fields =
            Fields(Field("time", &Key::time), Field("value", &Key::value), Field("in", &Key::in),
                   Field("out", &Key::out));
    };

    Curve() = default;
    /// The keys must be sorted by time.
    explicit Curve(std::vector<Key> keys) : keys(std::move(keys)) {}

    bool IsEmpty() const { return keys.empty(); }
    float Evaluate(float time) const;

private:
    std::vector<Key> keys;

public:
    static constexpr auto fields = Fields(Field("keys", &Curve::keys));
};

}  // namespace ruvo::host
