#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Fields.h"
#include "base/Vectors.h"
#include "definitions/RowTable.h"
#include "definitions/def/Creatures.h"
#include "definitions/def/Skills.h"

/// Static data for skills.
namespace ruvo {

/// A command: the sequence of balls that triggers a skill.
struct CommandData {
    int32_t commandId = 0;
    std::vector<int32_t> command;

    static constexpr auto fields = Fields(Field("commandId", &CommandData::commandId),
                                          Field("command", &CommandData::command));
};

/// The effect, targets and duration shared by all skills of one type.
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
    /// The effect parameters. Their meaning depends on `group`.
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
    /// Returns the sequence of balls that triggers the skill.
    const std::vector<int32_t>& Command() const { return *balls; }
    /// Returns an effect parameter, or 0 if unset. The skill's own parameters override those of its
    /// type.
    float GetSkillTypeParam(int32_t index) const;
    /// Returns the skill's description in the current language.
    std::string GetSkillLang() const;

    /// Resolves the references to the skill's type and command. Must be called after all tables
    /// have been loaded.
    void LinkTables(const RowTable<SkillTypeData>& types, const RowTable<CommandData>& commands);

    int32_t id = 0;
    Def::Nature nature{};
    bool isUltra = false;
    /// Whether damage is based on ability attack and ability defence instead of attack and defence.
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
    const SkillTypeData* type = &DefaultRow<SkillTypeData>();
    const std::vector<int32_t>* balls = &DefaultRow<CommandData>().command;
};

}  // namespace ruvo
