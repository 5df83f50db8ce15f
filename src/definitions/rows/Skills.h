#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Fields.h"
#include "base/Vectors.h"
#include "definitions/RowTable.h"
#include "definitions/def/Creatures.h"
#include "definitions/def/Skills.h"

/// What creatures can do.
namespace ruvo {

/// The balls that fire a skill, in order.
struct CommandData {
    int32_t commandId = 0;
    std::vector<int32_t> command;

    static constexpr auto fields = Fields(Field("commandId", &CommandData::commandId),
                                          Field("command", &CommandData::command));
};

/// What many skills share: the effect, whom it meets and how long it lasts.
struct SkillTypeData {
    int32_t id = 0;
    Def::SkillType type{};
    Def::SkillTypeGroup group{};
    Def::SkillBuffTarget targetSide{};
    Def::SkillTargetCount targetCount{};
    int32_t duration = 0;
    bool clearRoundEnd = false;
    Def::SkillAddTime triggerTime{};
    Def::SkillActiveTime activeTime{};
    Def::SkillExecuteTime executeTime{};
    Def::SkillDecreaseTime decreaseTime{};
    /// Their meaning depends on the group.
    std::vector<float> param;
    std::string icon;
    int32_t effectID = 0;
    Def::CharacterLocator effectLocator{};
    bool isFollow = false;

    static constexpr auto fields = Fields(
        Field("id", &SkillTypeData::id), Field("type", &SkillTypeData::type),
        Field("group", &SkillTypeData::group), Field("targetSide", &SkillTypeData::targetSide),
        Field("targetCount", &SkillTypeData::targetCount),
        Field("duration", &SkillTypeData::duration),
        Field("clearRoundEnd", &SkillTypeData::clearRoundEnd),
        Field("triggerTime", &SkillTypeData::triggerTime),
        Field("activeTime", &SkillTypeData::activeTime),
        Field("executeTime", &SkillTypeData::executeTime),
        Field("decreaseTime", &SkillTypeData::decreaseTime), Field("param", &SkillTypeData::param),
        Field("icon", &SkillTypeData::icon), Field("effectID", &SkillTypeData::effectID),
        Field("effectLocator", &SkillTypeData::effectLocator),
        Field("isFollow", &SkillTypeData::isFollow));
};

struct SkillSoundEffect {
    int32_t soundID = 0;
    float soundDelay = 0.0f;

    static constexpr auto fields = Fields(Field("soundID", &SkillSoundEffect::soundID),
                                          Field("soundDelay", &SkillSoundEffect::soundDelay));
};

class RuvoSkillData {
public:
    const SkillTypeData& SkillType() const { return *type; }
    /// The balls that fire the skill, in order.
    const std::vector<int32_t>& Command() const { return *balls; }
    /// The skill's own value or else its type's; 0 when neither has one.
    float GetSkillTypeParam(int32_t index) const;
    /// What the skill does, in the current language.
    std::string GetSkillLang() const;

    /// Finds the rows that the skill names, once the tables are read.
    void Link(const RowTable<SkillTypeData>& types, const RowTable<CommandData>& commands);

    int32_t id = 0;
    Def::Nature nature{};
    bool isUltra = false;
    /// Ability attack against ability defence instead of attack against defence.
    bool isTypeAP = false;
    int32_t skillType = 0, commandId = 0, ultraBgID = 0;
    Vector2 refTime{};
    SkillSoundEffect ultraSE;
    std::vector<float> overrideSkillTypeParam;

    static constexpr auto fields = Fields(
        Field("id", &RuvoSkillData::id), Field("nature", &RuvoSkillData::nature),
        Field("isUltra", &RuvoSkillData::isUltra), Field("isTypeAP", &RuvoSkillData::isTypeAP),
        Field("skillType", &RuvoSkillData::skillType),
        Field("commandId", &RuvoSkillData::commandId),
        Field("ultraBgID", &RuvoSkillData::ultraBgID), Field("refTime", &RuvoSkillData::refTime),
        Field("ultraSE", &RuvoSkillData::ultraSE),
        Field("overrideSkillTypeParam", &RuvoSkillData::overrideSkillTypeParam));

private:
    const SkillTypeData* type = &NeutralRow<SkillTypeData>();
    const std::vector<int32_t>* balls = &NeutralRow<CommandData>().command;
};

}  // namespace ruvo
