#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Fields.h"
#include "base/Vectors.h"
#include "definitions/def/Battles.h"
#include "definitions/def/Creatures.h"
#include "definitions/def/Skills.h"

/// Static data for battles: cameras, effects, sounds, quick-time events and AI.
namespace ruvo {

struct BezierPointData {
    /// The progress along the path, from 0 to 1.
    float percent = 0.0f;
    Vector3 point{};

    static constexpr auto fields = Fields(Field("percent", &BezierPointData::percent),
                                          Field("point", &BezierPointData::point));
};

struct SkillMotionPath {
    std::vector<BezierPointData> data;

    static constexpr auto fields = Fields(Field("data", &SkillMotionPath::data));
};

struct CameraSettingData {
    int32_t id = 0;
    Def::CharacterLocator lookAtLocator{};
    Vector3 offset{};
    /// Whether the camera blends to the shot instead of cutting to it.
    bool isLerpCam = false;
    std::vector<int32_t> animId;

    static constexpr auto fields = Fields(Field("id", &CameraSettingData::id),
                                          Field("lookAtLocator", &CameraSettingData::lookAtLocator),
                                          Field("offset", &CameraSettingData::offset),
                                          Field("isLerpCam", &CameraSettingData::isLerpCam),
                                          Field("animId", &CameraSettingData::animId));
};

/// Camera settings for simultaneous attacks by `ruvoCount` creatures. The camera in `camIDs` with
/// the best view is chosen.
struct BattleCameraStaticData {
    int32_t id = 0, ruvoCount = 0;
    std::vector<int32_t> camIDs;

    static constexpr auto fields = Fields(Field("id", &BattleCameraStaticData::id),
                                          Field("ruvoCount", &BattleCameraStaticData::ruvoCount),
                                          Field("camIDs", &BattleCameraStaticData::camIDs));
};

struct ShakeCameraData {
    Def::CameraShakeType type{};
    float duration = 0.0f, amount = 0.0f;

    static constexpr auto fields =
        Fields(Field("type", &ShakeCameraData::type), Field("duration", &ShakeCameraData::duration),
               Field("amount", &ShakeCameraData::amount));
};

struct EffectData {
    int32_t id = 0;
    std::string effectName;
    Def::RangedAttackType type{};
    int32_t speed = 0;
    float damageDelay = 0.0f;

    static constexpr auto fields =
        Fields(Field("id", &EffectData::id), Field("effectName", &EffectData::effectName),
               Field("type", &EffectData::type), Field("speed", &EffectData::speed),
               Field("damageDelay", &EffectData::damageDelay));
};

struct SoundData {
    int32_t id = 0;
    std::string fileName;

    static constexpr auto fields =
        Fields(Field("id", &SoundData::id), Field("fileName", &SoundData::fileName));
};

struct BattleQTEDataConditiion {
    /// The ball colour or command to count (`key`) and the required count (`amount`).
    int32_t key = 0, amount = 0;

    static constexpr auto fields = Fields(Field("key", &BattleQTEDataConditiion::key),
                                          Field("amount", &BattleQTEDataConditiion::amount));
};

struct BattleQTEData {
    int32_t id = 0;
    /// The action to count: 0 for hits, 1 for balls, 2 for commands, 3 for combos.
    int32_t type = 0;
    /// The type of contest: 0 for speed, 1 for quantity.
    int32_t category = 0;
    float duration = 0.0f;
    std::vector<BattleQTEDataConditiion> condition;

    static constexpr auto fields = Fields(
        Field("id", &BattleQTEData::id), Field("type", &BattleQTEData::type),
        Field("category", &BattleQTEData::category), Field("duration", &BattleQTEData::duration),
        Field("condition", &BattleQTEData::condition));
};

struct BattleQTEResultData {
    int32_t id = 0, type = 0;
    /// IDs of the possible reward skills. One is picked at random and triggered for the winner.
    std::vector<int32_t> skillid;
    /// If 1, the event only starts while a defeated creature is on the field.
    int32_t condition = 0;

    static constexpr auto fields =
        Fields(Field("id", &BattleQTEResultData::id), Field("type", &BattleQTEResultData::type),
               Field("skillid", &BattleQTEResultData::skillid),
               Field("condition", &BattleQTEResultData::condition));
};

struct AIDuractionOffset {
    Vector2 range{};
    float method = 0.0f;

    static constexpr auto fields = Fields(Field("range", &AIDuractionOffset::range),
                                          Field("method", &AIDuractionOffset::method));
};

struct AIActionSequence {
    float frequency = 0.0f;
    AIDuractionOffset actionDurationOffset;

    static constexpr auto fields =
        Fields(Field("frequency", &AIActionSequence::frequency),
               Field("actionDurationOffset", &AIActionSequence::actionDurationOffset));
};

/// AI settings for a team.
struct AIStageSetting {
    int32_t maxNumOfAction = 6, maxNumOfAttacker = 4, numCharTriggerCommand = 2;
    std::vector<AIActionSequence> aiActionSequence = {{}};
    std::vector<int32_t> enforceSkills = {0};

    static constexpr auto fields =
        Fields(Field("maxNumOfAction", &AIStageSetting::maxNumOfAction),
               Field("maxNumOfAttacker", &AIStageSetting::maxNumOfAttacker),
               Field("numCharTriggerCommand", &AIStageSetting::numCharTriggerCommand),
               Field("aiActionSequence", &AIStageSetting::aiActionSequence),
               Field("enforceSkills", &AIStageSetting::enforceSkills));
};

}  // namespace ruvo
