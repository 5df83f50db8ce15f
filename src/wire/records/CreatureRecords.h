#pragma once

#include "definitions/Character.h"
#include "wire/WireTypes.h"

/// Record types for server messages about creatures, eggs and breeding. Times are Unix timestamps
/// in seconds.
namespace ruvo {

/// The fields shared by owned creatures and creature snapshots.
struct MPBaseRuvoStruct {
    NullableText uid;
    /// The species ID.
    int32_t id = 0;
    int32_t exp = 0;
    /// The inheritable bonuses to the five attributes.
    int32_t hpShift = 0;
    int32_t attackShift = 0, defenseShift = 0, abilityAttackShift = 0, abilityDefenseShift = 0;
    int64_t hatchTime = 0, lastBreedingTime = 0;
    NullableList<int32_t> skillIds;
    NullableText firstOwnerAlias;
    int64_t creationTime = 0;
    bool viewed = false;

    static constexpr auto fields =
        Fields(Field("uid", &MPBaseRuvoStruct::uid), Field("id", &MPBaseRuvoStruct::id),
               Field("exp", &MPBaseRuvoStruct::exp), Field("uvhp", &MPBaseRuvoStruct::hpShift),
               Field("uvad", &MPBaseRuvoStruct::attackShift),
               Field("uvpr", &MPBaseRuvoStruct::defenseShift),
               Field("uvap", &MPBaseRuvoStruct::abilityAttackShift),
               Field("uvmr", &MPBaseRuvoStruct::abilityDefenseShift),
               Field("hatchTimeStamp", &MPBaseRuvoStruct::hatchTime),
               Field("lastCoupleTimeStamp", &MPBaseRuvoStruct::lastBreedingTime),
               Field("activeSkillSet", &MPBaseRuvoStruct::skillIds),
               Field("ownerAlias", &MPBaseRuvoStruct::firstOwnerAlias),
               Field("createTimeStamp", &MPBaseRuvoStruct::creationTime),
               Field("viewed", &MPBaseRuvoStruct::viewed));
};

/// An owned creature or egg.
struct MPRuvoStruct : MPBaseRuvoStruct {
    RuvoStatus lastStatus{};
    int64_t lastInteractionTime = 0;
    int32_t lifePoint = 0, maxLifePoint = 0;

    static constexpr auto fields =
        Fields(Field("status", &MPRuvoStruct::lastStatus),
               Field("lastInteractTimeStamp", &MPRuvoStruct::lastInteractionTime),
               Field("lp", &MPRuvoStruct::lifePoint), Field("maxlp", &MPRuvoStruct::maxLifePoint),
               MPBaseRuvoStruct::fields);
};

/// A snapshot of a creature. Used for one-time breeding partners and market listings.
struct MPRuvoSnapshot : MPBaseRuvoStruct {
    static constexpr auto fields = Fields(MPBaseRuvoStruct::fields);
};

using RuvoUnion = Union<MPRuvoStruct, MPRuvoSnapshot>;
template <>
inline constexpr std::string_view wireName<RuvoUnion> = "MPBaseRuvoStruct";

struct MPRuvoAttribute {
    int32_t hpShift = 0, attackShift = 0, defenseShift = 0, abilityAttackShift = 0,
            abilityDefenseShift = 0;
    NullableText uid;

    static constexpr auto fields = Fields(
        Field("uvhp", &MPRuvoAttribute::hpShift), Field("uvad", &MPRuvoAttribute::attackShift),
        Field("uvpr", &MPRuvoAttribute::defenseShift),
        Field("uvap", &MPRuvoAttribute::abilityAttackShift),
        Field("uvmr", &MPRuvoAttribute::abilityDefenseShift), Field("uid", &MPRuvoAttribute::uid));
};

/// A creature's experience and life points after a battle.
struct MPRuvoExpStruct {
    NullableText uid;
    int32_t exp = 0, lp = 0;

    static constexpr auto fields =
        Fields(Field("id", &MPRuvoExpStruct::uid), Field("exp", &MPRuvoExpStruct::exp),
               Field("lp", &MPRuvoExpStruct::lp));
};

struct MPRuvoLevelUpStruct {
    NullableText ruvoid;
    int32_t money = 0, exp = 0;

    static constexpr auto fields = Fields(Field("ruvoid", &MPRuvoLevelUpStruct::ruvoid),
                                          Field("money", &MPRuvoLevelUpStruct::money),
                                          Field("exp", &MPRuvoLevelUpStruct::exp));
};

struct MPRuvoStatusUpdateStruct {
    NullableList<std::optional<MPRuvoStruct>> data;

    static constexpr auto fields = Fields(Field("data", &MPRuvoStatusUpdateStruct::data));
};

struct MPRuvoSellStruct {
    int32_t money = 0;
    NullableList<NullableText> ruvoids;

    static constexpr auto fields = Fields(Field("money", &MPRuvoSellStruct::money),
                                          Field("ruvoids", &MPRuvoSellStruct::ruvoids));
};

struct MPRuvoHatchBoostStruct {
    int32_t gems = 0;
    std::optional<MPRuvoStruct> egg;

    static constexpr auto fields = Fields(Field("gem", &MPRuvoHatchBoostStruct::gems),
                                          Field("egg", &MPRuvoHatchBoostStruct::egg));
};

struct MPPetStatusUpdate {
    std::optional<MPRuvoStruct> ruvosStruct;

    static constexpr auto fields = Fields(Field("ruvo", &MPPetStatusUpdate::ruvosStruct));
};

struct MPRerollStruct {
    int32_t money = 0, gems = 0;

    static constexpr auto fields =
        Fields(Field("money", &MPRerollStruct::money), Field("gems", &MPRerollStruct::gems));
};

/// An attribute bonus inherited from a parent.
struct MPLastCoupleRecordInheritUV {
    /// The server's attribute ID (see `Def::ConvertToClientAttr`).
    int32_t type = 0;
    int32_t value = 0;
    /// The parent that passed on the bonus: 0 for the left parent, 1 for the right parent.
    int32_t parent = 0;

    static constexpr auto fields = Fields(Field("type", &MPLastCoupleRecordInheritUV::type),
                                          Field("value", &MPLastCoupleRecordInheritUV::value),
                                          Field("parent", &MPLastCoupleRecordInheritUV::parent));
};

/// A breeding result that the player hasn't yet confirmed.
struct MPLastCoupleRecord {
    NullableText ruvoUID;
    int32_t rerollCount = 0;
    /// Whether the attributes have been revealed.
    bool showDetail = false;
    NullableList<std::optional<MPLastCoupleRecordInheritUV>> inheritUV;
    NullableList<int32_t> keepSkills;
    /// The attributes that the player chose to pass on, as server attribute IDs.
    NullableList<int32_t> keepUVs;
    int32_t trend = 0;

    static constexpr auto fields = Fields(Field("id", &MPLastCoupleRecord::ruvoUID),
                                          Field("rerollCount", &MPLastCoupleRecord::rerollCount),
                                          Field("viewed", &MPLastCoupleRecord::showDetail),
                                          Field("inherituv", &MPLastCoupleRecord::inheritUV),
                                          Field("keepSkills", &MPLastCoupleRecord::keepSkills),
                                          Field("keepuv", &MPLastCoupleRecord::keepUVs),
                                          Field("trend", &MPLastCoupleRecord::trend));
};

using CreatureRecords = WireTypes<MPRuvoStruct, MPRuvoSnapshot, RuvoUnion, MPRuvoAttribute,
                                  MPRuvoExpStruct, MPRuvoLevelUpStruct, MPRuvoStatusUpdateStruct,
                                  MPRuvoSellStruct, MPRuvoHatchBoostStruct, MPPetStatusUpdate,
                                  MPRerollStruct, MPLastCoupleRecordInheritUV, MPLastCoupleRecord>;

}  // namespace ruvo
