#pragma once

#include <functional>

#include "host/render/ModelRenderer.h"

namespace ruvo {

/// The base class for continuous scenery animations.
class EnvAnimator : public host::Component {
protected:
    /// Calls `set` every frame with a value that oscillates between 0 and 1. `ease` shapes the
    /// rise, and the fall mirrors it.
    void Oscillate(std::function<float(float)> ease, std::function<void(float share)> set);

    /// The duration of a rotation or of half an oscillation, in seconds.
    float time = 1;

public:
    static constexpr auto fields = Fields(Field("time", &EnvAnimator::time));
};

/// Waves a flag by swinging the model's "crest" joint by up to `value` degrees.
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
