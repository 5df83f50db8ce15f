#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/Services.h"
#include "definitions/Character.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"
#include "wire/records/ItemRecords.h"

/// How creatures and items come into being.
namespace ruvo::practice {

/// After the same seed, `Chance` and `Happens` decide the same, and what is made has the same ids.
void SeedChance(uint32_t seed);

/// Random letters and digits that are hard to mistake for each other. Nobody can guess them,
/// whatever the seed.
std::string RandomId(std::size_t length);
/// The same for what the game keeps, by the seed.
std::string NewThingId(std::size_t length = 16);
/// The date at the program's start plus what has passed, in Unix seconds. The game counts in the
/// same way, so that both agree whatever date the computer is given meanwhile.
int64_t Now();
/// From 0 to `count` - 1.
int32_t Chance(int32_t count);
/// Any of them; there must be one.
template <class T>
T DrawOne(const std::vector<T>& all) {
    return all[static_cast<std::size_t>(Chance(static_cast<int32_t>(all.size())))];
}
/// Whether something of this likelihood happens.
bool Happens(float rate);

inline constexpr int64_t secondsPerHour = 60 * 60;
inline constexpr int64_t secondsPerDay = 24 * secondsPerHour;
/// Counted from 1970.
int64_t Today();

MPRuvoStruct MakeRuvo(int32_t species, const std::string& owner, RuvoStatus status);
/// A partner for one breeding.
MPRuvoSnapshot MakeSnapshot(const MPRuvoStruct& of);

/// The shifts in the server's order.
using Shifts = std::array<int32_t, 5>;
Shifts ShiftsOf(const MPBaseRuvoStruct& ruvo);
void SetShifts(MPBaseRuvoStruct& ruvo, const Shifts& shifts);
/// This share of the largest ones that a species has.
Shifts ShareOfShifts(int32_t species, float share);

/// An amount of an item, or the creature that it stands for.
MPItemInstance MakeItem(int32_t itemId, int32_t amount, const std::string& owner);
/// The same for what a player receives, where each creature is one of its own.
std::vector<MPItemInstance> MakeItems(int32_t itemId, int32_t amount, const std::string& owner);
/// What a row of the rewards brings.
std::vector<MPItemInstance> MakeReward(int32_t rewardId, const std::string& owner);

inline Def::ItemCategory CategoryOf(int32_t itemId) {
    return Service<StaticDataContainer>().GetItemData()[itemId].category;
}

}  // namespace ruvo::practice
