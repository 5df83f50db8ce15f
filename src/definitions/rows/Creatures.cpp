#include "definitions/rows/Creatures.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "host/Random.h"

namespace ruvo {

namespace {

/// However wrong a table or a shift is, the attributes of a team add up to a number.
int32_t Limited(float attribute) {
    constexpr int32_t most = 10'000'000;
    return std::clamp(Ceil(attribute), -most, most);
}

/// The attributes other than HP. Shifts come from outside, so the products need 64 bits.
int32_t Attribute(int64_t level, int64_t base, int64_t shift) {
    return Limited(static_cast<float>(level * (shift + 2 * base)) / 100.0f + 5.0f);
}

}  // namespace

host::Quaternion RuvoUiDisplay::CalculateRotation(Vector3 offset) const {
    return host::FromEuler(rotate + offset);
}

int32_t RuvoData::GetLevel(int32_t experience) const {
    return LevelOf(experience, *levels);
}

int32_t RuvoData::GetRequiredExp(int32_t level) const {
    return RequiredExp(level, *levels);
}

int32_t RuvoData::GetHP(int32_t experience, int32_t shift) const {
    const int64_t level = GetLevel(experience);
    const auto grown = static_cast<float>(level * (shift + 2 * int64_t{baseHp}));
    const auto basic = static_cast<float>(level * 35);
    return Limited(grown / 50.0f * 3.0f + basic / 50.0f);
}

int32_t RuvoData::GetAD(int32_t experience, int32_t shift) const {
    return Attribute(GetLevel(experience), baseAd, shift);
}

int32_t RuvoData::GetAP(int32_t experience, int32_t shift) const {
    return Attribute(GetLevel(experience), baseAp, shift);
}

int32_t RuvoData::GetPR(int32_t experience, int32_t shift) const {
    return Attribute(GetLevel(experience), basePr, shift);
}

int32_t RuvoData::GetMR(int32_t experience, int32_t shift) const {
    return Attribute(GetLevel(experience), baseMr, shift);
}

int32_t RuvoData::GetAttr(Def::RuvoAttributeType type, int32_t experience, int32_t shift) const {
    switch (type) {
        case Def::RuvoAttributeType::HP:
            return GetHP(experience, shift);
        case Def::RuvoAttributeType::AD:
            return GetAD(experience, shift);
        case Def::RuvoAttributeType::AP:
            return GetAP(experience, shift);
        case Def::RuvoAttributeType::PR:
            return GetPR(experience, shift);
        case Def::RuvoAttributeType::MR:
            return GetMR(experience, shift);
    }
    return 0;
}

int32_t RuvoData::GetMaxAttr(Def::RuvoAttributeType type, int32_t shift) const {
    return GetAttr(type, GetRequiredExp(50), shift);
}

int32_t RuvoData::GetRankAttr(Def::RuvoAttributeType type) const {
    switch (type) {
        case Def::RuvoAttributeType::HP:
            return rankHp;
        case Def::RuvoAttributeType::AD:
            return rankAd;
        case Def::RuvoAttributeType::AP:
            return rankAp;
        case Def::RuvoAttributeType::PR:
            return rankPr;
        case Def::RuvoAttributeType::MR:
            return rankMr;
    }
    return 0;
}

void RuvoData::Link(const LevelTable& levelTable, const RowTable<RuvoSkillData>& skillTable) {
    levels = &levelTable;
    skills = &skillTable;
}

const SkillSoundEffect& RuvoAnimStaticData::GetSkillSoundEffect(
    Def::SkillSoundEffectType type) const {
    const auto index = static_cast<std::size_t>(type);
    return index < soundEffect.size() ? soundEffect[index] : NeutralRow<SkillSoundEffect>();
}

const LocatorObjectPair& RuvoAnimStaticData::GetObjectPair(std::string_view eventKey) const {
    const auto found = std::ranges::find(effectList, eventKey, &SkillObjectData::eventKey);
    return found == effectList.end() ? NeutralRow<LocatorObjectPair>() : found->objectPair;
}

int32_t RuvoAnimStaticData::GetRandomCurveID() const {
    if (curveId.empty()) return 0;
    const int32_t chosen = Service<host::Random>().Index(static_cast<int32_t>(curveId.size()));
    return curveId[static_cast<std::size_t>(chosen)];
}

}  // namespace ruvo
