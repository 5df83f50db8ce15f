#pragma once

#include <cstdint>
#include <ranges>
#include <string>
#include <string_view>
#include <vector>

#include "base/Fields.h"
#include "base/Vectors.h"
#include "definitions/rows/Levels.h"
#include "definitions/rows/RuvoUiDisplay.h"
#include "definitions/rows/Skills.h"

/// Static data for species: attributes, appearance and animations.
namespace ruvo {

/// A creature species.
class RuvoData {
public:
    int32_t GetLevel(int32_t experience) const;
    int32_t GetRequiredExp(int32_t level) const;

    int32_t GetHP(int32_t experience, int32_t shift) const;
    int32_t GetAD(int32_t experience, int32_t shift) const;
    int32_t GetAP(int32_t experience, int32_t shift) const;
    int32_t GetPR(int32_t experience, int32_t shift) const;
    int32_t GetMR(int32_t experience, int32_t shift) const;
    int32_t GetAttr(Def::RuvoAttributeType type, int32_t experience, int32_t shift) const;
    /// Returns the attribute's value at level 50 for the given shift.
    int32_t GetMaxAttr(Def::RuvoAttributeType type, int32_t shift) const;
    /// Returns the species' maximum shift for an attribute.
    int32_t GetRankAttr(Def::RuvoAttributeType type) const;

    /// Returns the static data for the skills in `skillList`, in the same order.
    auto SkillData() const {
        return std::views::transform(
            skillList,
            [table = skills](int32_t id) -> const RuvoSkillData& { return (*table)[id]; });
    }

    /// Resolves the references to the level and skill tables. Must be called after all tables have
    /// been loaded.
    void LinkTables(const LevelTable& levelTable, const RowTable<RuvoSkillData>& skillTable);

    int32_t id = 0;
    /// The name of the 3D model, which is also used in the species' sprite paths.
    std::string modelName;
    Def::ExpType expType{};
    Def::Nature nature{};
    Def::Bodysize bodySize{};
    int32_t rarity = 0;
    int32_t baseHp = 0, baseAd = 0, basePr = 0, baseAp = 0, baseMr = 0;
    std::vector<int32_t> skillList;
    /// The maximum shift of each attribute.
    int32_t rankHp = 0, rankAd = 0, rankPr = 0, rankAp = 0, rankMr = 0;
    int32_t albumNumber = 0;
    RuvoUiDisplay teamEditDisplay;
    RuvoUiDisplay coupleDisplay;
    RuvoUiDisplay infoDisplay;

    static constexpr auto fields =
        Fields(Field("id", &RuvoData::id), Field("src", &RuvoData::modelName),
               Field("exp", &RuvoData::expType), Field("nature", &RuvoData::nature),
               Field("bodySize", &RuvoData::bodySize), Field("rarity", &RuvoData::rarity),
               Field("baseHp", &RuvoData::baseHp), Field("baseAd", &RuvoData::baseAd),
               Field("basePr", &RuvoData::basePr), Field("baseAp", &RuvoData::baseAp),
               Field("baseMr", &RuvoData::baseMr), Field("skillList", &RuvoData::skillList),
               Field("rankHp", &RuvoData::rankHp), Field("rankAd", &RuvoData::rankAd),
               Field("rankPr", &RuvoData::rankPr), Field("rankAp", &RuvoData::rankAp),
               Field("rankMr", &RuvoData::rankMr), Field("album_no", &RuvoData::albumNumber),
               Field("teamEditDisplay", &RuvoData::teamEditDisplay),
               Field("coupleDisplay", &RuvoData::coupleDisplay),
               Field("infoDisplay", &RuvoData::infoDisplay));

private:
    const LevelTable* levels = &DefaultRow<LevelTable>();
    const RowTable<RuvoSkillData>* skills = &DefaultRow<RowTable<RuvoSkillData>>();
};

struct AnimLoopData {
    float startLoop = 0.0f, endLoop = 0.0f;

    static constexpr auto fields = Fields(Field("startLoop", &AnimLoopData::startLoop),
                                          Field("endLoop", &AnimLoopData::endLoop));
};

/// Describes an object to spawn on an animation event.
struct LocatorObjectPair {
    Def::SkillObjectType objType{};
    Def::CharacterLocator locatorType{};
    Def::SkillTargetPosition objStartPoint{};
    int32_t objectId = 0;
    float delay = 0.0f;
    int32_t loopCount = 0;
    bool setParent = false;
    int32_t shakeCamType = 0;

    static constexpr auto fields = Fields(Field("objType", &LocatorObjectPair::objType),
                                          Field("locatorType", &LocatorObjectPair::locatorType),
                                          Field("objStartPoint", &LocatorObjectPair::objStartPoint),
                                          Field("objectId", &LocatorObjectPair::objectId),
                                          Field("delay", &LocatorObjectPair::delay),
                                          Field("loopCount", &LocatorObjectPair::loopCount),
                                          Field("setParent", &LocatorObjectPair::setParent),
                                          Field("shakeCamType", &LocatorObjectPair::shakeCamType));
};

struct SkillObjectData {
    std::string eventKey;
    LocatorObjectPair objectPair;

    static constexpr auto fields = Fields(Field("eventKey", &SkillObjectData::eventKey),
                                          Field("objectPair", &SkillObjectData::objectPair));
};

/// A species' skill animation.
struct RuvoAnimStaticData {
    int32_t id = 0, ruvoId = 0;
    /// How melee attackers approach their target: 1 for jumping, 3 for walking, otherwise dashing.
    int32_t meleeStartAnim = 0;
    /// The minimum number of skills triggered at once for this animation to be used.
    int32_t triggerSkillCount = 0;
    float animSpeed = 1.0f, moveTime = 0.0f;
    std::vector<int32_t> curveId;
    /// Whether the attacker faces its direction of movement while following a curve.
    bool applyDirection = false;
    std::vector<AnimLoopData> loopData;
    std::vector<SkillObjectData> effectList;
    /// The sound effects, indexed by `Def::SkillSoundEffectType`.
    std::vector<SkillSoundEffect> soundEffect;
    Def::AnimatType charAnim{};
    Def::SkillAnimType skillAnimType{};
    Def::SkillEffectTargetType skillEffectTargetType{};

    const SkillSoundEffect& GetSkillSoundEffect(Def::SkillSoundEffectType type) const;
    /// Returns the object to spawn on the animation event, or a default-constructed one if there is
    /// none.
    const LocatorObjectPair& GetObjectPair(std::string_view eventKey) const;
    /// Returns a random element of `curveId`, or 0 if it is empty. Doesn't affect the battle's
    /// random number generator.
    int32_t GetRandomCurveID() const;

    bool IsRanged() const {
        return skillAnimType == Def::SkillAnimType::Ranged ||
               skillAnimType == Def::SkillAnimType::RangedAOE;
    }

    std::vector<int32_t> UltraStartCamID() const { return {1}; }
    std::vector<int32_t> StartCamID() const { return {1}; }
    std::vector<int32_t> MovingCamID() const { return {1}; }
    std::vector<int32_t> OnHitCamID() const { return {1}; }

    static constexpr auto fields =
        Fields(Field("id", &RuvoAnimStaticData::id), Field("ruvoId", &RuvoAnimStaticData::ruvoId),
               Field("meleeStartAnim", &RuvoAnimStaticData::meleeStartAnim),
               Field("triggerSkillCount", &RuvoAnimStaticData::triggerSkillCount),
               Field("animSpeed", &RuvoAnimStaticData::animSpeed),
               Field("moveTime", &RuvoAnimStaticData::moveTime),
               Field("curveId", &RuvoAnimStaticData::curveId),
               Field("applyDirection", &RuvoAnimStaticData::applyDirection),
               Field("loopData", &RuvoAnimStaticData::loopData),
               Field("effectList", &RuvoAnimStaticData::effectList),
               Field("soundEffect", &RuvoAnimStaticData::soundEffect),
               Field("charAnim", &RuvoAnimStaticData::charAnim),
               Field("skillAnimType", &RuvoAnimStaticData::skillAnimType),
               Field("skillEffectTargetType", &RuvoAnimStaticData::skillEffectTargetType));
};

}  // namespace ruvo
