#pragma once

#include <optional>
#include <vector>

#include "base/Fields.h"

namespace ruvo::host {

/// A function given by points. Before the first and after the last it keeps their values.
class Curve {
public:
    struct Key {
        float time = 0;
        float value = 0;
        /// The slopes before and after the point; without one, the line to the neighbour is
        /// straight.
        std::optional<float> in{}, out{};
        static constexpr auto fields =
            Fields(Field("time", &Key::time), Field("value", &Key::value), Field("in", &Key::in),
                   Field("out", &Key::out));
    };

    Curve() = default;
    /// In the order of their times.
    explicit Curve(std::vector<Key> keys) : keys(std::move(keys)) {}

    bool IsEmpty() const { return keys.empty(); }
    float Evaluate(float time) const;

private:
    std::vector<Key> keys;

public:
    static constexpr auto fields = Fields(Field("keys", &Curve::keys));
};

}  // namespace ruvo::host
