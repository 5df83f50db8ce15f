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

/// What the server tells about a creature. Times are Unix seconds.
struct RuvoValues {
    /// The species.
    int32_t id = -1;
    int32_t exp = 0;
    std::string firstOwnerAlias;
    std::vector<int32_t> skillIDs;
    RuvoShiftValue attrShift;
    int32_t lifePoint = 0, maxLifePoint = 0;
    int64_t createTime = 0, hatchTime = 0, lastCoupingTime = 0, lastInteractTime = 0;
    RuvoStatus status{};
    bool viewed = false;

    /// For one without a past of its own, such as a copy or a picture in the album.
    void ClearHistory() { hatchTime = lastCoupingTime = lastInteractTime = -1; }
};

/// A creature that the player owns. Everybody shares it: an update changes it in place.
class Ruvo {
public:
    /// Fails with an out-of-range error for an unknown species and for a time that no date can
    /// show.
    Ruvo(std::string uid, RuvoValues values);
    void UpdateRuvo(RuvoValues values);
    const RuvoValues& Values() const { return values; }

    const std::string& UID() const { return uid; }
    /// The species.
    int32_t PID() const { return values.id; }
    const ruvo::RuvoData& RuvoData() const { return *characterInfo; }
    const std::string& OwnerAlias() const { return values.firstOwnerAlias; }
    /// In ascending order.
    const std::vector<int32_t>& SkillList() const { return values.skillIDs; }
    const RuvoShiftValue& RuvoUV() const { return values.attrShift; }
    int32_t GetUVvalue(Def::RuvoAttributeType type) const;
    /// 1 to 5, by the shifts.
    int32_t FindEggRate() const;

    // A creature without life points has 1 in every attribute.

    int32_t Exp() const { return values.exp; }
    int32_t Level() const { return level; }
    int32_t HP() const { return hp; }
    int32_t Attack() const { return attack; }
    int32_t Defense() const { return defense; }
    int32_t AbilityAttack() const { return abilityAttack; }
    int32_t AbilityDefense() const { return abilityDefense; }
    int32_t LP() const { return values.lifePoint; }
    int32_t MaxLP() const { return values.maxLifePoint; }
    /// Whether the creature reached a higher level. It never loses one here.
    bool LevelUp(int32_t newExp);
    void ChangeLP(int32_t lp);

    RuvoStatus Status() const { return values.status; }
    void SetStatus(RuvoStatus status) { values.status = status; }
    bool Viewed() const { return values.viewed; }
    /// An egg whose content nobody has seen yet.
    bool IsHideDetail() const;

    int64_t CreateDateTime() const { return values.createTime; }
    int64_t HatchTimeStamp() const { return values.hatchTime; }
    int64_t LastCoupingTime() const { return values.lastCoupingTime; }
    int64_t LastInteractTimeStamp() const { return values.lastInteractTime; }
    void SetHatchTimeStamp(int64_t unixTime);
    void SetLastInteractTimeStamp(int64_t unixTime);
    /// The end of its market posting; the earliest date when it is not posted.
    DateTime GetPostingTimeStamp() const;
    /// When it may be posted again; the earliest date when it is not free.
    DateTime GetPostingCooldownTimeStamp() const;

private:
    void UpdateData();
    DateTime PostingEnd(RuvoStatus inStatus) const;

    std::string uid;
    RuvoValues values;
    const ruvo::RuvoData* characterInfo = nullptr;
    int32_t level = 1, hp = 0, attack = 0, defense = 0, abilityAttack = 0, abilityDefense = 0;
};

/// No egg: free, captured or on the market.
bool IsHatched(const Ruvo& ruvo);

}  // namespace ruvo
