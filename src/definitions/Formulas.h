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

/// Game rules that are used by several screens.
namespace ruvo::Def {

/// The platform to report to the server.
inline constexpr PlatformType Platform = PlatformType::Android;

/// Convert an attribute between the client's and the server's numbering. Invalid values are
/// converted to HP.
int32_t ConvertToServerAttr(RuvoAttributeType attribute);
RuvoAttributeType ConvertToClientAttr(int32_t attribute);

/// Returns the grade of a shift. `maxShift` is the maximum for the species.
RuvoCrownLv GetAttributeCrownLv(int32_t shift, int32_t maxShift);
/// Returns an egg's grade, from 1 to 5. `shifts` must contain all five shifts in the client's
/// order.
int32_t FindEggRate(std::span<const int32_t> shifts, int32_t species);

/// Returns a creature's power, a weighted sum of its attributes.
constexpr int32_t GetPower(int32_t hp, int32_t attack, int32_t defence, int32_t abilityAttack,
                           int32_t abilityDefence) {
    return 3 * (attack + defence + abilityAttack + abilityDefence) + hp;
}
/// True if a dungeon chapter belongs to an event rather than to the story.
constexpr bool IsEventChapter(int32_t id) {
    return id > 1000;
}

/// Returns the IDs of all species. The IDs may have gaps.
std::vector<int32_t> GetSpeciesIds();
/// True if a team meets an entry condition of a dungeon. `team` contains species IDs.
bool FulfillsCondition(const EnterDungeonConditionSetting& setting, std::span<const int32_t> team);

// Prices. `std::nullopt` means that the purchase isn't available, e.g. because a setting is
// missing. Other prices are 0 if their setting is missing.

/// Returns the price of a creature's next level in coins, or `std::nullopt` at the maximum level.
std::optional<int32_t> FindLevelUpCost(const RuvoData& species, int32_t experience);
/// Returns the number of coins that a player receives for releasing a creature.
constexpr int32_t GetReleaseValue(int32_t level) {
    return level * 100;
}
/// Returns the price in gems for skipping the remaining time in a nest or in jail.
std::optional<int32_t> FindBoostCost(int64_t secondsLeft);
/// Returns the fee in coins for posting an offer on the market.
int32_t GetPostingFee();
/// Returns the price in coins for founding an alliance.
int32_t GetAllianceCost();
/// Returns the price in gems for another search for invasion targets.
int32_t GetSearchCost();

// Limits.

/// The number of nests that each player owns.
inline constexpr int32_t nestCount = 4;
/// The maximum number of attribute rerolls for a new egg.
inline constexpr int32_t maxRerolls = 3;
/// Returns how long an offer stays on the market. The creature then has a cooldown of the same
/// length.
int32_t GetPostingSeconds();
/// Returns the maximum number of offers that a player can have on the market.
int32_t GetPostingLimit();
/// Returns the limit of the value that an item increases, e.g. the castle's capacity. Returns
/// `std::nullopt` if there is no limit.
std::optional<int32_t> FindMaxAmount(ItemCategory category);
/// Returns the inventory for items of this category, or `std::nullopt` if they aren't creatures or
/// eggs.
std::optional<InventoryType> FindInventoryType(ItemCategory category);

/// The attribute that an egg inherits from each parent.
struct InheritedAttributes {
    RuvoAttributeType left{}, right{};
};
/// Selects one of the highest attributes of each parent. The two attributes are always different.
/// `left` and `right` are the parents' shifts in the client's order.
InheritedAttributes FindInheritedAttributes(std::span<const int32_t, 5> left,
                                            std::span<const int32_t, 5> right);

}  // namespace ruvo::Def
