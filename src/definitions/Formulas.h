#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "definitions/def/Creatures.h"
#include "definitions/def/Items.h"
#include "definitions/def/Social.h"

namespace ruvo {

class RuvoData;
struct EnterDungeonConditionSetting;

}  // namespace ruvo

/// Game rules, prices and limits shared by several screens.
namespace ruvo::Def {

/// The platform reported to the server.
inline constexpr PlatformType Platform = PlatformType::Android;

/// Converts an attribute to its index in the server's order. Invalid values are treated as HP.
int32_t ConvertToServerAttr(RuvoAttributeType attribute);
/// Converts an index in the server's order to an attribute. Invalid values are treated as HP.
RuvoAttributeType ConvertToClientAttr(int32_t attribute);

/// Returns the crown level for an attribute's shift (inherited bonus). `maxShift` is the species'
/// maximum shift for the attribute.
RuvoCrownLv GetAttributeCrownLv(int32_t shift, int32_t maxShift);
/// Returns an egg's grade, from 1 to 5. `shifts` contains the shift (inherited bonus) of each
/// attribute, in `RuvoAttributeType` order.
int32_t FindEggRate(std::span<const int32_t> shifts, int32_t species);

/// Returns a creature's power, a weighted sum of its attributes.
constexpr int32_t GetPower(int32_t hp, int32_t attack, int32_t defence, int32_t abilityAttack,
                           int32_t abilityDefence) {
    return 3 * (attack + defence + abilityAttack + abilityDefence) + hp;
}
/// Returns true if a dungeon chapter belongs to an event rather than the story.
constexpr bool IsEventChapter(int32_t id) {
    return id > 1000;
}

/// Returns the IDs of all species. The IDs may have gaps.
std::vector<int32_t> GetSpeciesIds();
/// Returns true if a team meets a dungeon's entry condition. `team` contains species IDs.
bool MeetsEntryCondition(const EnterDungeonConditionSetting& setting,
                         std::span<const int32_t> team);

// Prices. `std::nullopt` means that the purchase isn't available, e.g. because a setting is
// missing. Other prices are 0 if their setting is missing.

/// Returns the coin cost of levelling up a creature, or `std::nullopt` if it has reached the
/// maximum level.
std::optional<int32_t> FindLevelUpCost(const RuvoData& species, int32_t experience);
/// Returns the number of coins received for releasing a creature.
constexpr int32_t GetReleaseValue(int32_t level) {
    return level * 100;
}
/// Returns the gem cost of skipping a creature's remaining time in a nest or in captivity. Returns
/// `std::nullopt` if the required setting is missing or invalid.
std::optional<int32_t> FindBoostCost(int64_t secondsLeft);
/// Returns the coin fee for listing a creature on the market.
int32_t GetPostingFee();
/// Returns the coin cost of founding an alliance.
int32_t GetAllianceFoundingCost();
/// Returns the gem cost of searching for other invasion targets.
int32_t GetInvasionSearchCost();

// Limits.

/// The number of nests per player.
inline constexpr int32_t nestCount = 4;
/// The maximum number of attribute rerolls for a new egg.
inline constexpr int32_t maxRerolls = 3;
/// Returns the duration of a market listing, and of the cooldown that follows it, in seconds.
int32_t GetPostingDuration();
/// Returns the maximum number of market listings per player.
int32_t GetMaxPostings();
/// Returns the maximum that can be reached with items of this category, such as the castle's
/// maximum capacity. Returns `std::nullopt` if there is no limit.
std::optional<int32_t> FindMaxAmount(ItemCategory category);
/// Returns the inventory that holds items of this category. Returns `std::nullopt` for categories
/// other than creatures and eggs.
std::optional<InventoryType> FindInventoryType(ItemCategory category);

/// The attributes that an egg inherits, one from each parent.
struct InheritedAttributes {
    RuvoAttributeType left{}, right{};
};
/// Returns the attributes that an egg inherits, one from each parent. Attributes with high shifts
/// (inherited bonuses) are preferred. The two attributes always differ. `left` and `right` contain
/// the parents' shifts in `RuvoAttributeType` order.
InheritedAttributes FindInheritedAttributes(std::span<const int32_t, 5> left,
                                            std::span<const int32_t, 5> right);

}  // namespace ruvo::Def
