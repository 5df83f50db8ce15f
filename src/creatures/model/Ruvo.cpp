#include "creatures/model/Ruvo.h"

#include <algorithm>
#include <stdexcept>

#include "base/Numbers.h"
#include "base/Services.h"
#include "base/Text.h"
#include "core/DateTimeHelper.h"
#include "definitions/Formulas.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

namespace {

constexpr int32_t maxExp = 10'000'000;

/// Returns `unixTime` unchanged. Throws if it is out of range for a `DateTime`.
int64_t ValidateUnixTime(int64_t unixTime) {
    DateTimeHelper::FromUnixTime(unixTime);
    return unixTime;
}

}  // namespace

Ruvo::Ruvo(std::string uid, RuvoValues values) : uid(std::move(uid)) {
    UpdateRuvo(std::move(values));
}

void Ruvo::UpdateRuvo(RuvoValues newValues) {
    for (const int64_t time : {newValues.createTime, newValues.hatchTime,
                               newValues.lastBreedingTime, newValues.lastInteractTime}) {
        ValidateUnixTime(time);
    }
    const auto* species = Service<StaticDataContainer>().GetRuvoData().Find(newValues.id);
    if (!species) throw std::out_of_range(Format("Unknown species: {0}", newValues.id));
    std::ranges::sort(newValues.skillIds);
    values = std::move(newValues);
    values.exp = std::clamp(values.exp, 0, maxExp);
    speciesData = species;
    level = speciesData->GetLevel(values.exp);
    UpdateData();
}

void Ruvo::UpdateData() {
    if (values.lifePoint == 0) {
        hp = attack = defense = abilityAttack = abilityDefense = 1;
        return;
    }
    const RuvoShiftValue& shift = values.attributeShifts;
    hp = speciesData->GetHP(values.exp, shift.fvHP);
    attack = speciesData->GetAD(values.exp, shift.fvAttack);
    defense = speciesData->GetPR(values.exp, shift.fvDefense);
    abilityAttack = speciesData->GetAP(values.exp, shift.fvAbilityAttack);
    abilityDefense = speciesData->GetMR(values.exp, shift.fvAbilityDefense);
}

int32_t Ruvo::GetUVvalue(Def::RuvoAttributeType type) const {
    switch (type) {
        case Def::RuvoAttributeType::HP:
            return values.attributeShifts.fvHP;
        case Def::RuvoAttributeType::AD:
            return values.attributeShifts.fvAttack;
        case Def::RuvoAttributeType::AP:
            return values.attributeShifts.fvAbilityAttack;
        case Def::RuvoAttributeType::PR:
            return values.attributeShifts.fvDefense;
        case Def::RuvoAttributeType::MR:
            return values.attributeShifts.fvAbilityDefense;
    }
    return 0;
}

int32_t Ruvo::FindEggRate() const {
    const RuvoShiftValue& shift = values.attributeShifts;
    const int32_t shifts[] = {shift.fvHP, shift.fvAttack, shift.fvAbilityAttack, shift.fvDefense,
                              shift.fvAbilityDefense};
    return Def::FindEggRate(shifts, values.id);
}

bool Ruvo::LevelUp(int32_t newExp) {
    values.exp = std::clamp(newExp, 0, maxExp);
    const int32_t newLevel = speciesData->GetLevel(values.exp);
    if (newLevel <= level) return false;
    level = newLevel;
    UpdateData();
    return true;
}

void Ruvo::ChangeLP(int32_t lp) {
    values.lifePoint = lp;
    UpdateData();
}

bool Ruvo::IsHideDetail() const {
    const bool isEgg =
        values.status == RuvoStatus::kLocateHatch || values.status == RuvoStatus::kLocateEgg;
    return isEgg && !values.viewed;
}

bool IsHatched(const Ruvo& ruvo) {
    using enum RuvoStatus;
    return ruvo.Status() == kLocateUnknown || ruvo.Status() == kKidnapped ||
           ruvo.Status() == kLocateAuctions;
}

void Ruvo::SetHatchTimeStamp(int64_t unixTime) {
    values.hatchTime = ValidateUnixTime(unixTime);
}

void Ruvo::SetLastInteractTimeStamp(int64_t unixTime) {
    values.lastInteractTime = ValidateUnixTime(unixTime);
}

DateTime Ruvo::GetPostingEndTime(RuvoStatus requiredStatus) const {
    if (values.status != requiredStatus) return {0, DateTime::Kind::Utc};
    return DateTimeHelper::FromUnixTime(values.lastInteractTime) +
           TimeSpan{Def::GetPostingDuration() * TimeSpan::ticksPerSecond};
}

DateTime Ruvo::GetPostingTimeStamp() const {
    return GetPostingEndTime(RuvoStatus::kLocateAuctions);
}

DateTime Ruvo::GetPostingCooldownTimeStamp() const {
    return GetPostingEndTime(RuvoStatus::kLocateUnknown);
}

}  // namespace ruvo
