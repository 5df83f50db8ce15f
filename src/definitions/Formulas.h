#pragma once

#include <cstdint>
#include <span>

#include "definitions/def/Creatures.h"
#include "definitions/def/Social.h"

/// Rules of the game that many screens need.
namespace ruvo::Def {

/// What the server is told about the device.
inline constexpr PlatformType Platform = PlatformType::Android;

/// The server has another order of the attributes. Each way undoes the other; numbers that are no
/// attribute count as HP.
int32_t ConvertToServerAttr(RuvoAttributeType attribute);
RuvoAttributeType ConvertToClientAttr(int32_t attribute);

/// The grade of a shift, measured by the largest one of its species.
RuvoCrownLv GetAttributeCrownLv(int32_t shift, int32_t largestShift);
/// The grade of an egg, 1 to 5, by its five shifts in the client's order.
int32_t FindEggRate(std::span<const int32_t> shifts, int32_t species);

}  // namespace ruvo::Def
