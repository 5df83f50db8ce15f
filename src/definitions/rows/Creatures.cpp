#include "definitions/rows/Creatures.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "host/Random.h"

namespace ruvo {

namespace {

/// Clamps an attribute, to prevent the sum of a team's attributes from overflowing if a table or
/// shift is invalid.
int32_t ClampAttribute(float attribute) {
    constexpr int32_t maxAttribute = 10'000'000;
    return std::clamp(Ceil(attribute), -maxAttribute, maxAttribute);
}

/// Calculates any attribute except HP. Uses 64-bit products, because invalid shifts can be very
/// large.
int32_t CalculateAttribute(int64_t level, int64_t base, int64_t shift) {
    return ClampAttribute(static_cast<float>(level * (shift + 2 * base)) / 100.0f + 5.0f);
}

}  // namespace

host::Quaternion RuvoUiDisplay::CalculateRotation(Vector3 offset) const {
    return host::FromEuler(rotation + offset);
}

int32_t RuvoData::GetLevel(int32_t experience) const {
    return LevelForExp(experience, *levels);
}

int32_t RuvoData::GetRequiredExp(int32_t level) const {
    return RequiredExp(level, *levels);
}

int32_t RuvoData::GetHP(int32_t experience, int32_t shift) const {
    const int64_t level = GetLevel(experience);
    const auto grown = static_cast<float>(level * (shift + 2 * int64_t{baseHp}));
    const auto basic = static_cast<float>(level * 35);
    return ClampAttribute(grown / 50.0f * 3.0f + basic / 50.0f);
}

int32_t RuvoData::GetAD(int32_t experience, int32_t shift) const {
    return CalculateAttribute(GetLevel(experience), baseAd, shift);
}

int32_t RuvoData::GetAP(int32_t experience, int32_t shift) const {
    return CalculateAttribute(GetLevel(experience), baseAp, shift);
}

int32_t RuvoData::GetPR(int32_t experience, int32_t shift) const {
    return CalculateAttribute(GetLevel(experience), basePr, shift);
}

int32_t RuvoData::GetMR(int32_t experience, int32_t shift) const {
    return CalculateAttribute(GetLevel(experience), baseMr, shift);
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

void RuvoData::LinkTables(const LevelTable& levelTable, const RowTable<RuvoSkillData>& skillTable) {
    levels = &levelTable;
    skills = &skillTable;
}

const SkillSoundEffect& RuvoAnimStaticData::GetSkillSoundEffect(
    Def::SkillSoundEffectType type) const {
    const auto index = static_cast<std::size_t>(type);
    return index < soundEffect.size() ? soundEffect[index] : DefaultRow<SkillSoundEffect>();
}

const LocatorObjectPair& RuvoAnimStaticData::GetObjectPair(std::string_view eventKey) const {
    const auto found = std::ranges::find(effectList, eventKey, &SkillObjectData::eventKey);
    return found == effectList.end() ? DefaultRow<LocatorObjectPair>() : found->objectPair;
}

int32_t RuvoAnimStaticData::GetRandomCurveID() const {
    if (curveId.empty()) return 0;
    const int32_t chosen = Service<host::Random>().Index(static_cast<int32_t>(curveId.size()));
    return curveId[static_cast<std::size_t>(chosen)];
}

}  // namespace ruvo
