#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/Services.h"
#include "definitions/Character.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"
#include "wire/records/ItemRecords.h"

/// Functions that create creatures and items, generate random values, and return the current time.
namespace ruvo::practice {

/// Seeds the random number generator, making random values and object IDs reproducible.
void SeedRandom(uint32_t seed);

/// Returns an unpredictable random ID. Omits easily confused characters, and isn't affected by
/// `SeedRandom`.
std::string GenerateSecureId(std::size_t length);
/// Returns a random ID for a new object. Reproducible if the generator has been seeded.
std::string GenerateObjectId(std::size_t length = 16);
/// Returns the current time as a Unix timestamp in seconds. Like the client's clock, ignores
/// changes to the system clock until restarted, so that the two stay in sync.
int64_t Now();
/// Returns a random integer in the range [0, `count`).
int32_t RandomInt(int32_t count);
/// Returns a random element. The vector must not be empty.
template <class T>
T PickRandom(const std::vector<T>& elements) {
    return elements[static_cast<std::size_t>(RandomInt(static_cast<int32_t>(elements.size())))];
}
/// Returns true with probability `rate`.
bool RandomBool(float rate);

inline constexpr int64_t secondsPerHour = 60 * 60;
inline constexpr int64_t secondsPerDay = 24 * secondsPerHour;
/// Returns the current day, in days since the Unix epoch.
int64_t GetCurrentDay();

MPRuvoStruct MakeRuvo(int32_t speciesId, const std::string& owner, RuvoStatus status);
/// Creates a single-use breeding partner with the attributes of the given creature.
MPRuvoSnapshot MakeSnapshot(const MPRuvoStruct& ruvo);

/// A creature's shifts (inherited attribute bonuses), in the order used by the wire protocol.
using AttributeShifts = std::array<int32_t, 5>;
AttributeShifts GetAttributeShifts(const MPBaseRuvoStruct& ruvo);
void SetAttributeShifts(MPBaseRuvoStruct& ruvo, const AttributeShifts& shifts);
/// Returns a species' maximum shifts (inherited attribute bonuses), scaled by `fraction`.
AttributeShifts GetScaledMaxShifts(int32_t speciesId, float fraction);

/// Creates an item. For eggs, creatures and breeding partners, also generates the creature's data.
MPItemInstance MakeItem(int32_t itemId, int32_t amount, const std::string& owner);
/// Creates the given amount of an item. Returns a separate element for each egg, creature or
/// breeding partner. For items that raise a limit or add invasions, the quantity is the total
/// increase.
std::vector<MPItemInstance> MakeItems(int32_t itemId, int32_t amount, const std::string& owner);
std::vector<MPItemInstance> MakeRewardItems(int32_t rewardId, const std::string& owner);

inline Def::ItemCategory GetItemCategory(int32_t itemId) {
    return Service<StaticDataContainer>().GetItemData()[itemId].category;
}

}  // namespace ruvo::practice
