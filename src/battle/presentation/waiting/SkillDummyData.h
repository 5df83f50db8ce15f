#pragma once

#include <string_view>
#include <vector>

#include "definitions/rows/Creatures.h"

namespace ruvo {

/// A skill and its animation, for designers' experiments.
class SkillDummyData {
public:
    /// Returns the object for an animation event, or a default one if the event has no entry.
    LocatorObjectPair GetObjectPair(std::string_view eventKey) const {
        for (const SkillObjectData& entry : objectList) {
            if (entry.eventKey == eventKey) return entry.objectPair;
        }
        return {};
    }

    int32_t id = 0;
    bool isTypeAD = true;
    float power = 1, defaultAccuracy = 1;
    Def::Nature nature = Def::Nature::Fire;
    Def::AnimatType characterAnimtion{};
    Def::SkillAnimType skillAnimType{};
    Def::SkillTargetCount skillDamageType{};
    Def::SkillEffectTargetType skillEffectTargetType{};
    int32_t buffId = 0;
    Def::SkillBuffTarget buffTarget{};
    int32_t curveId = 0;
    bool applyDirection = true;
    std::vector<int32_t> startCamID, onHitCamID;
    float animSpeed = 1, moveTime = 1;
    std::vector<AnimLoopData> loopData;
    std::vector<SkillObjectData> objectList;

    static constexpr auto fields = Fields(
        Field("ID", &SkillDummyData::id), Field("IsTypeAD", &SkillDummyData::isTypeAD),
        Field("power", &SkillDummyData::power),
        Field("DefaultAccuracy", &SkillDummyData::defaultAccuracy),
        Field("Nature", &SkillDummyData::nature),
        Field("CharacterAnimtion", &SkillDummyData::characterAnimtion),
        Field("SkillAnimType", &SkillDummyData::skillAnimType),
        Field("SkillDamageType", &SkillDummyData::skillDamageType),
        Field("SkillEffectTargetType", &SkillDummyData::skillEffectTargetType),
        Field("BuffId", &SkillDummyData::buffId), Field("BuffTarget", &SkillDummyData::buffTarget),
        Field("CurveId", &SkillDummyData::curveId),
        Field("applyDirection", &SkillDummyData::applyDirection),
        Field("StartCamID", &SkillDummyData::startCamID),
        Field("OnHitCamID", &SkillDummyData::onHitCamID),
        Field("animSpeed", &SkillDummyData::animSpeed),
        Field("moveTime", &SkillDummyData::moveTime), Field("loopData", &SkillDummyData::loopData),
        Field("objectList", &SkillDummyData::objectList));
};

}  // namespace ruvo
