#pragma once

#include <functional>

#include "host/render/ModelRenderer.h"

namespace ruvo {

/// Moves a piece of scenery for as long as it exists.
class EnvAnimator : public host::Component {
protected:
    /// There and back for ever. The way back is the way there, reversed.
    void Swing(std::function<float(float)> ease, std::function<void(float share)> set);

    /// Seconds for one way, or one turn.
    float time = 1;

public:
    static constexpr auto fields = Fields(Field("time", &EnvAnimator::time));
};

/// Lets the flag of its model wave: the joint "crest" swings up to `value`, in degrees.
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
