#pragma once

#include <array>
#include <functional>
#include <optional>

#include "creatures/model/Ruvo.h"
#include "host/ui/Image.h"

/// Helpers for displaying creature attributes.
namespace ruvo {

/// The display order of the attributes in each type of view.
namespace AttributeOrder {

using enum Def::RuvoAttributeType;

/// The attribute order in lists, including the list of gains after a level-up.
inline constexpr std::array List = {HP, AD, AP, PR, MR};
inline constexpr std::array Basic = {AD, HP, AP, PR, MR};
/// The cell order in `RuvoAttributeCommonUI`. `std::nullopt` stands for life points.
inline constexpr std::array<std::optional<Def::RuvoAttributeType>, 6> Common = {HP, {}, AD,
                                                                                PR, AP, MR};
/// The attribute order in the radar chart, clockwise from the top corner.
inline constexpr std::array Chart = {PR, MR, AP, HP, AD};

}  // namespace AttributeOrder

namespace Def {

int32_t GetAttribute(const Ruvo& ruvo, RuvoAttributeType type);

}  // namespace Def

/// The maximum shift (innate attribute bonus) assumed for unknown species.
inline constexpr int32_t defaultMaxShift = 74;

/// Updates a radar chart of a creature's attributes. `current` shows the values returned by
/// `getValue`, and `best` shows the species' maximum values.
void ShowAttributeChart(host::Polygon& best, host::Polygon& current, const RuvoData& species,
                        const std::function<int32_t(Def::RuvoAttributeType)>& getValue);

/// Shows the crown icon for a shift (innate attribute bonus), or hides the image if the shift is
/// too low for a crown.
void ShowCrown(host::Image& image, int32_t shift, int32_t maxShift);

}  // namespace ruvo
