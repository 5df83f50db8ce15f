#pragma once

#include "battle/presentation/RangedAttackObjects.h"

namespace ruvo {

/// Runs along the ground.
class OnGroundFlyingObject final : public baseFlyingObject {
public:
    void Play() override;
};

/// Is gone as soon as it hits, as all flying objects are.
class InstantHideFlyingObject final : public baseFlyingObject {};

}  // namespace ruvo
