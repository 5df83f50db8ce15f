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

/// A creature's data from the server. Times are in Unix seconds.
struct RuvoValues {
    /// The species ID.
    int32_t id = -1;
    int32_t exp = 0;
    std::string firstOwnerAlias;
    std::vector<int32_t> skillIDs;
    RuvoShiftValue attrShift;
    int32_t lifePoint = 0, maxLifePoint = 0;
    int64_t createTime = 0, hatchTime = 0, lastCoupingTime = 0, lastInteractTime = 0;
    RuvoStatus status{};
    bool viewed = false;

    /// Resets all times except the creation time, for copies and the examples in the album.
    void ClearHistory() { hatchTime = lastCoupingTime = lastInteractTime = -1; }
};

/// A creature that the player owns. All screens share the same object, which is updated in place.
class Ruvo {
public:
    /// Throws `std::out_of_range` for an unknown species or an invalid time.
    Ruvo(std::string uid, RuvoValues values);
    void UpdateRuvo(RuvoValues values);
    const RuvoValues& Values() const { return values; }

    const std::string& UID() const { return uid; }
    /// Returns the species ID.
    int32_t PID() const { return values.id; }
    const ruvo::RuvoData& RuvoData() const { return *characterInfo; }
    const std::string& OwnerAlias() const { return values.firstOwnerAlias; }
    /// Returns the skill IDs in ascending order.
    const std::vector<int32_t>& SkillList() const { return values.skillIDs; }
    const RuvoShiftValue& RuvoUV() const { return values.attrShift; }
    int32_t GetUVvalue(Def::RuvoAttributeType type) const;
    /// Returns the grade of the creature's egg, from 1 to 5. The grade depends on the shifts.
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
    /// Sets the experience. Returns true if the creature reaches a higher level. The level never
    /// decreases.
    bool LevelUp(int32_t newExp);
    void ChangeLP(int32_t lp);

    RuvoStatus Status() const { return values.status; }
    void SetStatus(RuvoStatus status) { values.status = status; }
    bool Viewed() const { return values.viewed; }
    /// True for an egg whose content hasn't been revealed yet.
    bool IsHideDetail() const;

    int64_t CreateDateTime() const { return values.createTime; }
    int64_t HatchTimeStamp() const { return values.hatchTime; }
    int64_t LastCoupingTime() const { return values.lastCoupingTime; }
    int64_t LastInteractTimeStamp() const { return values.lastInteractTime; }
    void SetHatchTimeStamp(int64_t unixTime);
    void SetLastInteractTimeStamp(int64_t unixTime);
    /// Returns the end of the creature's market offer, or the minimum date if there is no offer.
    DateTime GetPostingTimeStamp() const;
    /// Returns when the creature can be offered again, or a default `DateTime` if it isn't
    /// available.
    DateTime GetPostingCooldownTimeStamp() const;

private:
    void UpdateData();
    DateTime GetPostingEnd(RuvoStatus inStatus) const;

    std::string uid;
    RuvoValues values;
    const ruvo::RuvoData* characterInfo = nullptr;
    int32_t level = 1, hp = 0, attack = 0, defense = 0, abilityAttack = 0, abilityDefense = 0;
};

/// True unless the creature is still an egg.
bool IsHatched(const Ruvo& ruvo);

}  // namespace ruvo
