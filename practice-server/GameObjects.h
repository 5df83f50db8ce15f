#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/Services.h"
#include "definitions/Character.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"
#include "wire/records/ItemRecords.h"

/// Creates creatures and items, and provides random values and the current time.
namespace ruvo::practice {

/// Seeds the random number generator. This makes `RandomInt`, `RandomBool` and the IDs of new
/// objects reproducible.
void SeedRandom(uint32_t seed);

/// Returns a random ID that can't be guessed, since it doesn't depend on the seed. Omits characters
/// that are easily confused.
std::string RandomId(std::size_t length);
/// Returns a random ID for a new object. The ID depends on the seed.
std::string NewObjectId(std::size_t length = 16);
/// Returns the current time in Unix seconds. Like the client, reads the system clock only at the
/// start, so that both agree even if the clock is changed later.
int64_t Now();
/// Returns a random number from 0 to `count` - 1.
int32_t RandomInt(int32_t count);
/// Returns a random element. `all` must not be empty.
template <class T>
T PickOne(const std::vector<T>& all) {
    return all[static_cast<std::size_t>(RandomInt(static_cast<int32_t>(all.size())))];
}
/// Returns true with a probability of `rate`.
bool RandomBool(float rate);

inline constexpr int64_t secondsPerHour = 60 * 60;
inline constexpr int64_t secondsPerDay = 24 * secondsPerHour;
/// Returns the number of days since 1970.
int64_t Today();

MPRuvoStruct MakeRuvo(int32_t species, const std::string& owner, RuvoStatus status);
/// Creates a single-use breeding partner from a creature.
MPRuvoSnapshot MakeSnapshot(const MPRuvoStruct& of);

/// Inherited attribute bonuses, in the server's order.
using Shifts = std::array<int32_t, 5>;
Shifts ShiftsOf(const MPBaseRuvoStruct& ruvo);
void SetShifts(MPBaseRuvoStruct& ruvo, const Shifts& shifts);
/// Returns the species' maximum bonuses, multiplied by `fraction`.
Shifts ScaledMaxShifts(int32_t species, float fraction);

/// Creates an item, including the egg or creature that it contains, if any.
MPItemInstance MakeItem(int32_t itemId, int32_t amount, const std::string& owner);
/// Like `MakeItem`, but for items that a player receives. Each egg or creature is a separate item.
std::vector<MPItemInstance> MakeItems(int32_t itemId, int32_t amount, const std::string& owner);
std::vector<MPItemInstance> MakeReward(int32_t rewardId, const std::string& owner);

inline Def::ItemCategory CategoryOf(int32_t itemId) {
    return Service<StaticDataContainer>().GetItemData()[itemId].category;
}

}  // namespace ruvo::practice
