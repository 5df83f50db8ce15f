#pragma once

#include <functional>

#include "host/render/ModelRenderer.h"

namespace ruvo {

/// Base class for continuous scenery animations.
class EnvAnimator : public host::Component {
protected:
    /// Calls `onUpdate` every frame with a value that oscillates between 0 and 1. `easing` is
    /// applied as the value rises and mirrored as it falls.
    void Oscillate(std::function<float(float)> easing,
                   std::function<void(float progress)> onUpdate);

    /// The duration of one rotation, or of half an oscillation, in seconds.
    float time = 1;

public:
    static constexpr auto fields = Fields(Field("time", &EnvAnimator::time));
};

/// Waves a flag by rotating the model's "crest" joint back and forth between its initial angle and
/// `value` degrees.
class FlagShapeKey final : public EnvAnimator {
public:
    using Requires = std::tuple<host::ModelRenderer>;

    void OnStarted() override;

private:
    float value = 0;

public:
    static constexpr auto fields =
        Fields(Field("value", &FlagShapeKey::value), EnvAnimator::fields);
};

}  // namespace ruvo
