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

/// How strong a creature with these values is, in one number.
constexpr int32_t GetPower(int32_t hp, int32_t attack, int32_t defence, int32_t magic,
                           int32_t ward) {
    return 3 * (attack + defence + magic + ward) + hp;
}
/// Whether a chapter of dungeons belongs to an event, not to the story.
constexpr bool IsEventChapter(int32_t id) {
    return id > 1000;
}

/// The ids of all species. Some between them may not be in use.
std::vector<int32_t> AllSpecies();
/// Whether a team of these species may enter a dungeon.
bool FulfillsCondition(const EnterDungeonConditionSetting& setting, std::span<const int32_t> team);

// Prices. A fee that is missing from the game's settings counts as 0. Without its rate, something
// has no price and cannot be had.

/// The coins that take a creature to its next level.
std::optional<int32_t> FindLevelUpCost(const RuvoData& species, int32_t experience);
/// The coins for a creature that is released.
constexpr int32_t GetReleaseValue(int32_t level) {
    return level * 100;
}
/// The gems that end a wait in a nest or in jail.
std::optional<int32_t> FindBoostGem(int64_t secondsLeft);
/// The coins for an offer on the market.
int32_t GetPostingFee();
/// The coins for a new alliance.
int32_t GetAllianceCost();
/// The gems for other players to invade.
int32_t GetSearchCost();

// Limits.

/// The player's own nests.
inline constexpr int32_t nests = 4;
/// How often the attributes of a new egg can be drawn anew.
inline constexpr int32_t rerolls = 3;
/// How long an offer stays on the market, and how long its creature rests afterwards.
int32_t GetPostingSeconds();
/// How many offers a player may have there.
int32_t GetPostingLimit();
/// How much a player may have of what enlarges something, such as places in the castle. All other
/// items pile up.
std::optional<int32_t> FindLargestAmount(ItemCategory category);
/// Where the creatures live that an item stands for; none for all other items.
std::optional<InventoryType> FindHome(ItemCategory category);

/// What an egg gets from its parents.
struct InheritedAttributes {
    RuvoAttributeType left{}, right{};
};
/// Each parent passes on one of its best attributes, and never both the same. The shifts are in the
/// client's order.
InheritedAttributes FindInheritedAttributes(std::span<const int32_t, 5> left,
                                            std::span<const int32_t, 5> right);

}  // namespace ruvo::Def
