#pragma once

#include "battle/presentation/RangedAttackObjects.h"

namespace ruvo {

/// A projectile that moves along the ground.
class OnGroundFlyingObject final : public baseFlyingObject {
public:
    void Play() override;
};

/// A projectile that disappears on impact. Behaves exactly like its base class.
class InstantHideFlyingObject final : public baseFlyingObject {};

}  // namespace ruvo
