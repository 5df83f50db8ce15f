#pragma once

#include <string_view>
#include <vector>

#include "definitions/rows/Creatures.h"

namespace ruvo {

/// Experimental skill and animation data for designers.
class SkillDummyData {
public:
    /// Returns the effect object for an animation event, or a default object if there is none.
    LocatorObjectPair GetObjectPair(std::string_view eventKey) const {
        for (const SkillObjectData& entry : objectList) {
            if (entry.eventKey == eventKey) return entry.objectPair;
        }
        return {};
    }

    int32_t id = 0;
    bool isAttackDamage = true;
    float power = 1, defaultAccuracy = 1;
    Def::Nature nature = Def::Nature::Fire;
    Def::AnimatType characterAnimation{};
    Def::SkillAnimType skillAnimType{};
    Def::SkillTargetCount targetCount{};
    Def::SkillEffectTargetType skillEffectTargetType{};
    int32_t buffId = 0;
    Def::SkillBuffTarget buffTarget{};
    int32_t curveId = 0;
    bool applyDirection = true;
    std::vector<int32_t> startCameraIds, hitCameraIds;
    float animSpeed = 1, moveTime = 1;
    std::vector<AnimLoopData> loopData;
    std::vector<SkillObjectData> objectList;

    static constexpr auto fields = Fields(
        Field("ID", &SkillDummyData::id), Field("IsTypeAD", &SkillDummyData::isAttackDamage),
        Field("power", &SkillDummyData::power),
        Field("DefaultAccuracy", &SkillDummyData::defaultAccuracy),
        Field("Nature", &SkillDummyData::nature),
        Field("CharacterAnimtion", &SkillDummyData::characterAnimation),
        Field("SkillAnimType", &SkillDummyData::skillAnimType),
        Field("SkillDamageType", &SkillDummyData::targetCount),
        Field("SkillEffectTargetType", &SkillDummyData::skillEffectTargetType),
        Field("BuffId", &SkillDummyData::buffId), Field("BuffTarget", &SkillDummyData::buffTarget),
        Field("CurveId", &SkillDummyData::curveId),
        Field("applyDirection", &SkillDummyData::applyDirection),
        Field("StartCamID", &SkillDummyData::startCameraIds),
        Field("OnHitCamID", &SkillDummyData::hitCameraIds),
        Field("animSpeed", &SkillDummyData::animSpeed),
        Field("moveTime", &SkillDummyData::moveTime), Field("loopData", &SkillDummyData::loopData),
        Field("objectList", &SkillDummyData::objectList));
};

}  // namespace ruvo
