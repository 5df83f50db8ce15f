#pragma once

#include <array>
#include <functional>
#include <optional>

#include "creatures/model/Ruvo.h"
#include "host/ui/Image.h"

/// Helpers for displaying attributes.
namespace ruvo {

/// The display order of the attributes in each type of view.
namespace AttributeOrder {

using enum Def::RuvoAttributeType;

/// Also the order of the growth values after a level-up.
inline constexpr std::array List = {HP, AD, AP, PR, MR};
inline constexpr std::array Basic = {AD, HP, AP, PR, MR};
/// `std::nullopt` represents the life points.
inline constexpr std::array<std::optional<Def::RuvoAttributeType>, 6> Common = {HP, {}, AD,
                                                                                PR, AP, MR};
inline constexpr std::array TeamDetail = {HP, AD, PR, AP, MR};
/// Clockwise from the top of the chart.
inline constexpr std::array Chart = {PR, MR, AP, HP, AD};

}  // namespace AttributeOrder

namespace Def {

int32_t GetAttribute(const Ruvo& ruvo, RuvoAttributeType type);

}  // namespace Def

/// The maximum shift for unknown species.
inline constexpr int32_t defaultMaxShift = 74;

/// Fills an attribute chart: `current` shows the creature's attributes, and `best` the maximum for
/// its species. The corners are in the order of `AttributeOrder::Chart`.
void ShowAttributeChart(host::Polygon& best, host::Polygon& current, const RuvoData& species,
                        const std::function<int32_t(Def::RuvoAttributeType)>& valueOf);

/// Shows the crown for a shift, or hides the image if the shift is too low.
void ShowCrown(host::Image& image, int32_t shift, int32_t maxShift);

}  // namespace ruvo
