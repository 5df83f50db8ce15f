#pragma once

#include <array>
#include <functional>
#include <optional>

#include "creatures/model/Ruvo.h"
#include "host/ui/Image.h"

/// What all screens that show attributes have in common.
namespace ruvo {

/// In which order they stand: each list is read from its first cell on.
namespace AttributeOrder {

using enum Def::RuvoAttributeType;

/// Also that of the numbers which a new level brings.
inline constexpr std::array List = {HP, AD, AP, PR, MR};
inline constexpr std::array Basic = {AD, HP, AP, PR, MR};
/// None are the life points.
inline constexpr std::array<std::optional<Def::RuvoAttributeType>, 6> Common = {HP, {}, AD,
                                                                                PR, AP, MR};
inline constexpr std::array TeamDetail = {HP, AD, PR, AP, MR};
/// The corners of charts, clockwise from the top.
inline constexpr std::array Chart = {PR, MR, AP, HP, AD};

}  // namespace AttributeOrder

namespace Def {

int32_t GetAttribute(const Ruvo& ruvo, RuvoAttributeType type);

}  // namespace Def

/// The largest shift where no species is known.
inline constexpr int32_t commonLargestShift = 74;

/// Shows how far attributes have grown towards the best of the species, in `AttributeOrder::Chart`.
void ShowAttributeChart(host::Polygon& best, host::Polygon& present, const RuvoData& species,
                        const std::function<int32_t(Def::RuvoAttributeType)>& valueOf);

/// Shows the crown that a shift has earned, or hides the picture.
void ShowCrown(host::Image& image, int32_t shift, int32_t largestShift);

}  // namespace ruvo
