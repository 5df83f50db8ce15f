#pragma once

#include <gtest/gtest.h>

#include "base/Json.h"
#include "battle/rules/Battle.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Skills.h"
#include "host/Application.h"

namespace ruvo {

/// A minimal battle for tests. All creatures belong to the same species, and each test defines its
/// own skills.
class Arena {
public:
    /// The ID of the predefined skill: an attack on a single opponent, triggered by the balls 1 and
    /// 2.
    static constexpr int32_t basicAttack = 1;
    /// The ID of the first skill that a test defines.
    static constexpr int32_t firstSkill = 2;

    struct Skill {
        Def::SkillTypeGroup group{};
        std::vector<float> param;
        /// Additional JSON fields of the skill's `skillTypeData` row, which override the defaults.
        Json extraFields = Json::object();
        std::vector<int32_t> command = {1, 2};
    };
    /// Returns an attack on a single opponent that is triggered by the given balls.
    static Skill MakeAttack(std::vector<int32_t> command) {
        return {Def::SkillTypeGroup::ATK, {1}, Json::object(), std::move(command)};
    }

    /// Creates an arena with the given skills, which are assigned consecutive IDs starting at
    /// `firstSkill`.
    explicit Arena(const std::vector<Skill>& skills = {}) {
        tables = ParseJson(R"({
            "ruvoDatas": [{}, {"id": 1, "src": "one"}],
            "skillTypeData": [{}], "skillDatas": [{}], "commandDatas": [{}],
            "bodySizeDamageTablePhy": {"entries": [{"values": [1, 1.1]}, {"values": [1, 1]}]},
            "natureDamageTable": {"entries": [{"values": [1, 1.5, 1, 1]}]},
            "buffLvValuePair": {"entries": [{"values": [0.4, 0.6, 0.8, 1, 1.2, 1.4, 1.6]}]},
            "gmSettings": [{"key": "CriticalPower", "value": 2},
                           {"key": "CommandEntryTime", "value": 10},
                           {"key": "PvPMaxRound", "value": 5},
                           {"key": "Fever_group1", "value": 0.25},
                           {"key": "Fever_group2", "value": 0.5},
                           {"key": "Fever_group3", "value": 1},
                           {"key": "FeverActiveDuration", "value": 5},
                           {"key": "FeverDamageFourCommand", "value": 10},
                           {"key": "FeverDamageGoodCommand", "value": 3},
                           {"key": "FeverDamageBadCommand", "value": 1},
                           {"key": "FeverDamageCtrlValue", "value": 0.05}],
            "itemData": [{}, {"_id": 1, "_amount": 2}, {"_id": 2, "_amount": 3}],
            "dungeonChapterData": [{"Levels": [{"id": 1, "maxCost": 3, "winCondition": [3]}]}],
            "playerAIJson": {"aiActionSequence": [{"frequency": 2}]}
        })",
                           "the arena");
        const auto addSkill = [&](const Skill& skill) {
            const auto id = static_cast<int32_t>(tables["skillDatas"].size());
            Json type = {{"id", id}, {"type", 1}, {"triggerTime", 3}, {"targetSide", 1}};
            type["group"] = static_cast<int32_t>(skill.group);
            type["param"] = skill.param;
            type.update(skill.extraFields);
            tables["skillTypeData"].push_back(type);
            tables["skillDatas"].push_back(
                {{"id", id}, {"nature", 1}, {"skillType", id}, {"commandId", id}});
            tables["commandDatas"].push_back({{"commandId", id}, {"command", skill.command}});
        };
        addSkill(MakeAttack({1, 2}));
        for (const Skill& skill : skills) addSkill(skill);
        data.Load(tables, "the arena");
        setup.gameMode = Def::GameBattleMode::PVPAggression;
        setup.enemyAi = data.GetStaticPlayerAI();
    }

    /// Adds a level 10 creature with 100 HP, 100 attack and 60 defence. The result is only valid
    /// until the next creature joins the same team.
    Character& AddCreature(Def::TeamSide side, std::vector<int32_t> skills = {basicAttack},
                           int32_t cost = 1) {
        auto& entries = side == Def::TeamSide::Enemy ? setup.enemyData : setup.playerData;
        NetBattleData& entry = entries.emplace_back();
        entry.order = static_cast<int32_t>(entries.size());
        entry.position = static_cast<Def::MainGameTeamLocator>((entries.size() - 1) % 3);
        entry.cost = cost;
        entry.enermy.id = 1;
        entry.enermy.level = 10;
        entry.enermy.hp = 100;
        entry.enermy.attack = entry.enermy.abilityAttack = 100;
        entry.enermy.defense = entry.enermy.abilityDefense = 60;
        entry.enermy.nature = Def::Nature::Fire;
        entry.enermy.skillList = std::move(skills);
        return entry.enermy;
    }

    /// Changes a setting in `tables`. `data` isn't affected.
    void ChangeSetting(const std::string& key, int32_t value) {
        for (Json& setting : tables["gmSettings"]) {
            if (setting["key"] == key) setting["value"] = value;
        }
    }
    /// Adds a default creature to each empty team.
    void FillEmptyTeams() {
        if (setup.playerData.empty()) AddCreature(Def::TeamSide::Player);
        if (setup.enemyData.empty()) AddCreature(Def::TeamSide::Enemy);
    }
    Battle& StartBattle() {
        FillEmptyTeams();
        return battle.emplace(data, setup);
    }

    static void Defeat(ZeqCharacter& creature) { creature.OnHurt(creature.HP()); }

    const RuvoSkillData& GetSkill(int32_t id) const { return data.SkillData()[id]; }

    Json tables;
    StaticDataContainer data;
    BattleSetup setup;
    std::optional<Battle> battle;
};

}  // namespace ruvo
