#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/DateTime.h"
#include "creatures/model/RuvoList.h"
#include "definitions/Character.h"
#include "definitions/def/Creatures.h"

namespace ruvo {

class RuvoData;

/// A creature's data, as received from the server. Times are Unix timestamps in seconds.
struct RuvoValues {
    /// The species ID.
    int32_t id = -1;
    int32_t exp = 0;
    std::string firstOwnerAlias;
    std::vector<int32_t> skillIds;
    RuvoShiftValue attributeShifts;
    int32_t lifePoint = 0, maxLifePoint = 0;
    int64_t createTime = 0, hatchTime = 0, lastBreedingTime = 0, lastInteractTime = 0;
    RuvoStatus status{};
    bool viewed = false;

    /// Resets all timestamps except the creation time.
    void ClearHistory() { hatchTime = lastBreedingTime = lastInteractTime = -1; }
};

/// A creature. Each of the player's creatures has a single shared instance, which is updated in
/// place.
class Ruvo {
public:
    /// Creates a creature with the given data. Throws `std::out_of_range` if the species is unknown
    /// or a timestamp is invalid.
    Ruvo(std::string uid, RuvoValues values);
    void UpdateRuvo(RuvoValues values);
    const RuvoValues& Values() const { return values; }

    const std::string& UID() const { return uid; }
    int32_t SpeciesId() const { return values.id; }
    const ruvo::RuvoData& RuvoData() const { return *speciesData; }
    const std::string& OwnerAlias() const { return values.firstOwnerAlias; }
    /// Returns the skill IDs in ascending order.
    const std::vector<int32_t>& SkillList() const { return values.skillIds; }
    const RuvoShiftValue& RuvoUV() const { return values.attributeShifts; }
    int32_t GetUVvalue(Def::RuvoAttributeType type) const;
    /// Returns the egg's grade, from 1 to 5. The grade depends on the shifts (inherited attribute
    /// bonuses).
    int32_t FindEggRate() const;

    // All attributes of a creature without life points are 1.

    int32_t Exp() const { return values.exp; }
    int32_t Level() const { return level; }
    int32_t HP() const { return hp; }
    int32_t Attack() const { return attack; }
    int32_t Defense() const { return defense; }
    int32_t AbilityAttack() const { return abilityAttack; }
    int32_t AbilityDefense() const { return abilityDefense; }
    int32_t LP() const { return values.lifePoint; }
    int32_t MaxLP() const { return values.maxLifePoint; }
    /// Sets the experience. Returns true if the creature levels up. The level never decreases.
    bool LevelUp(int32_t newExp);
    void ChangeLP(int32_t lp);

    RuvoStatus Status() const { return values.status; }
    void SetStatus(RuvoStatus status) { values.status = status; }
    bool Viewed() const { return values.viewed; }
    /// Returns true if this is an egg whose contents are yet to be revealed.
    bool IsHideDetail() const;

    int64_t CreateDateTime() const { return values.createTime; }
    int64_t HatchTimeStamp() const { return values.hatchTime; }
    int64_t LastCoupingTime() const { return values.lastBreedingTime; }
    int64_t LastInteractTimeStamp() const { return values.lastInteractTime; }
    void SetHatchTimeStamp(int64_t unixTime);
    void SetLastInteractTimeStamp(int64_t unixTime);
    /// Returns the time at which the creature's market listing expires, or a `DateTime` of 0 ticks
    /// if the creature isn't listed.
    DateTime GetPostingTimeStamp() const;
    /// Returns the end of the creature's market cooldown, or a `DateTime` of 0 ticks if the
    /// creature isn't at home.
    DateTime GetPostingCooldownTimeStamp() const;

private:
    void UpdateData();
    DateTime GetPostingEndTime(RuvoStatus requiredStatus) const;

    std::string uid;
    RuvoValues values;
    const ruvo::RuvoData* speciesData = nullptr;
    int32_t level = 1, hp = 0, attack = 0, defense = 0, abilityAttack = 0, abilityDefense = 0;
};

/// Returns true if the creature is no longer an egg.
bool IsHatched(const Ruvo& ruvo);

}  // namespace ruvo
