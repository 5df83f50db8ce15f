#pragma once

#include "wire/records/ItemRecords.h"

/// Record types for server messages about battle setups and the opponent's actions.
namespace ruvo {

struct MPRange {
    NullableList<float> values;

    static constexpr auto fields = Fields(Field("range", &MPRange::values));
};

struct MPAIActionPeriodStruct {
    int32_t frequency = 0;
    MPRange ranges;

    static constexpr auto fields = Fields(Field("frequency", &MPAIActionPeriodStruct::frequency),
                                          Field("delta", &MPAIActionPeriodStruct::ranges));
};

/// The configuration of an AI opponent.
struct MPAIStruct {
    int32_t numOfTrigger = 0;
    NullableList<int32_t> enforceSkill;
    NullableList<MPAIActionPeriodStruct> actionPeriods;

    static constexpr auto fields = Fields(Field("numOfTrigger", &MPAIStruct::numOfTrigger),
                                          Field("enforceSkill", &MPAIStruct::enforceSkill),
                                          Field("actionPeriod", &MPAIStruct::actionPeriods));
};

struct MPAllianceSkillStruct {
    int32_t id = 0, exp = 0;

    static constexpr auto fields =
        Fields(Field("id", &MPAllianceSkillStruct::id), Field("exp", &MPAllianceSkillStruct::exp));
};

/// A creature's battle stats, including the bonuses (`hpShift` to `abilityDefenseShift`).
struct MPCharacterStruct {
    int32_t id = 0, lv = 0, hp = 0, attack = 0, defense = 0, abilityAttack = 0, abilityDefense = 0,
            nature = 0, hpShift = 0, attackShift = 0, defenseShift = 0, abilityAttackShift = 0,
            abilityDefenseShift = 0;
    NullableList<int32_t> skillIds;

    static constexpr auto fields = Fields(
        Field("pid", &MPCharacterStruct::id), Field("lv", &MPCharacterStruct::lv),
        Field("hp", &MPCharacterStruct::hp), Field("ad", &MPCharacterStruct::attack),
        Field("pr", &MPCharacterStruct::defense), Field("ap", &MPCharacterStruct::abilityAttack),
        Field("mr", &MPCharacterStruct::abilityDefense),
        Field("nature", &MPCharacterStruct::nature), Field("uvhp", &MPCharacterStruct::hpShift),
        Field("uvad", &MPCharacterStruct::attackShift),
        Field("uvpr", &MPCharacterStruct::defenseShift),
        Field("uvap", &MPCharacterStruct::abilityAttackShift),
        Field("uvmr", &MPCharacterStruct::abilityDefenseShift),
        Field("skilllist", &MPCharacterStruct::skillIds));
};

/// A slot in the opposing team.
struct MPBattleData {
    int32_t order = 0, position = 0;
    MPCharacterStruct enermy;
    int32_t cost = 0;

    static constexpr auto fields =
        Fields(Field("order", &MPBattleData::order), Field("position", &MPBattleData::position),
               Field("enemy", &MPBattleData::enermy), Field("cost", &MPBattleData::cost));
};

struct MPBattleInitStruct {
    NullableList<MPBattleData> rivalteam;
    int32_t seed = 0;
    MPAIStruct ai;
    NullableList<MPAllianceSkillStruct> allianceSkills;

    static constexpr auto fields =
        Fields(Field("rivalteam", &MPBattleInitStruct::rivalteam),
               Field("seed", &MPBattleInitStruct::seed), Field("ai", &MPBattleInitStruct::ai),
               Field("skills", &MPBattleInitStruct::allianceSkills));
};

struct MPBattleStartQTEData {
    int32_t qteID = 0, rewardID = 0;

    static constexpr auto fields = Fields(Field("qte", &MPBattleStartQTEData::qteID),
                                          Field("reward", &MPBattleStartQTEData::rewardID));
};

struct MPBattleStart {
    std::optional<MPBattleStartQTEData> qteData;

    static constexpr auto fields = Fields(Field("qte", &MPBattleStart::qteData));
};

/// A command entered by the opponent.
struct MPComboInputStruct {
    float timestamp = 0;
    int32_t cmdid = 0;

    static constexpr auto fields = Fields(Field("time", &MPComboInputStruct::timestamp),
                                          Field("cmdid", &MPComboInputStruct::cmdid));
};

struct MPBattleEndStruct {
    NullableList<MPComboInputStruct> comboInput;
    int32_t target = 0, combo = 0;

    static constexpr auto fields = Fields(Field("rivalInput", &MPBattleEndStruct::comboInput),
                                          Field("target", &MPBattleEndStruct::target),
                                          Field("combo", &MPBattleEndStruct::combo));
};

struct MPBattleFinishStruct {
    NullableList<std::optional<MPItemInstance>> rewards;
    int32_t trophies = 0, winCombo = 0;

    static constexpr auto fields = Fields(Field("rewards", &MPBattleFinishStruct::rewards),
                                          Field("trophies", &MPBattleFinishStruct::trophies),
                                          Field("wincombo", &MPBattleFinishStruct::winCombo));
};

struct MPPvpInputSkill {
    NullableList<int32_t> list;
    float time = 0;

    static constexpr auto fields =
        Fields(Field("skills", &MPPvpInputSkill::list), Field("time", &MPPvpInputSkill::time));
};

struct MPPvpInputEnd {
    int32_t feverValue = 0, target = 0;

    static constexpr auto fields = Fields(Field("feverValue", &MPPvpInputEnd::feverValue),
                                          Field("target", &MPPvpInputEnd::target));
};

struct MPPvpQTEInputEnd {
    int32_t enemyScore = 0;

    static constexpr auto fields = Fields(Field("enemyScore", &MPPvpQTEInputEnd::enemyScore));
};

using BattleRecords =
    WireTypes<MPRange, MPAIActionPeriodStruct, MPAIStruct, MPAllianceSkillStruct, MPCharacterStruct,
              MPBattleData, MPBattleInitStruct, MPBattleStartQTEData, MPBattleStart,
              MPComboInputStruct, MPBattleEndStruct, MPBattleFinishStruct, MPPvpInputSkill,
              MPPvpInputEnd, MPPvpQTEInputEnd>;

}  // namespace ruvo
