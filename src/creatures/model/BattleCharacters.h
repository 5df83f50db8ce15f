#pragma once

#include <array>

#include "definitions/Character.h"

namespace ruvo {

/// Factors on HP, attack, defence, ability attack and ability defence, the server's order.
using StatMultipliers = std::array<float, 5>;

/// Each attribute times its factor, rounded up.
void MultiplyStats(Character& creature, const StatMultipliers& multipliers);

}  // namespace ruvo
