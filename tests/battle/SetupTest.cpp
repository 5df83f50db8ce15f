#include <gmock/gmock.h>

#include "base/Json.h"
#include "battle/rules/BattleSetup.h"

namespace ruvo {
namespace {

/// A fixture for battles in a dungeon with an event, which raises the HP and defence of a species.
struct BattleSetupTest : testing::Test {
    static constexpr int32_t eventSpecies = 1, otherSpecies = 2;
    static constexpr UnlockedEvent tenPercentEvent{.eventgroup = 6, .droprate = 0.1f};
    /// An alliance skill that raises HP by 5%.
    static constexpr AllianceSkill hpSkill{.id = 3, .exp = 10};

    BattleSetupTest() {
        // The event's rewards are IDs of attributes: 10 is HP, and 1 is defence.
        data.Load(ParseJson(R"({
            "allianceSkillData": [{}, {}, {}, {"type": 3, "xp": [0, 10], "multiplier": [0, 0.05]}],
            "dungeonChapterData": [{"ChapterID": 4, "Levels": [{"id": 2, "chapter": 4}]}],
            "dungeonEventData": [{"eventgroup": 6, "chapter": 4, "type": 1,
                                  "rewards": [{"dungeonId": 1, "rewardIds": [10, 1]}]}]
        })",
                            "setup"));
        sceneData.gameMode = Def::GameBattleMode::PVE;
        sceneData.dungeonid = 2;
        sceneData.enemyData = {MakeEntry(eventSpecies)};
    }
    static NetBattleData MakeEntry(int32_t species, int32_t attributes = 100) {
        NetBattleData entry;
        entry.enermy.id = species;
        entry.enermy.hp = entry.enermy.attack = entry.enermy.defense = attributes;
        return entry;
    }
    /// Returns the player's creature as it enters the battle.
    Character GetOwnCreature(const NetBattleData& entry) const {
        return CreateBattleSetup(data, sceneData, {entry}, bonuses).playerData.at(0).enermy;
    }
    /// Returns the first enemy as it enters the battle.
    Character GetEnemy() const {
        return CreateBattleSetup(data, sceneData, {}, bonuses).enemyData.at(0).enermy;
    }

    StaticDataContainer data;
    BattleSceneData sceneData;
    PlayerBonuses bonuses;
};

TEST_F(BattleSetupTest, EventRaisesSomeAttributes) {
    bonuses.unlockedEvents = {tenPercentEvent};
    const Character creature = GetOwnCreature(MakeEntry(eventSpecies));
    EXPECT_EQ(creature.hp, 110);
    EXPECT_EQ(creature.defense, 110);
    EXPECT_EQ(creature.attack, 100);
}

TEST_F(BattleSetupTest, EventAffectsOnlyPlayersCreaturesOfItsSpecies) {
    bonuses.unlockedEvents = {tenPercentEvent};
    EXPECT_EQ(GetOwnCreature(MakeEntry(eventSpecies)).hp, 110);
    EXPECT_EQ(GetOwnCreature(MakeEntry(otherSpecies)).hp, 100);
    EXPECT_EQ(GetEnemy().hp, 100);
}

TEST_F(BattleSetupTest, OnlyMembersBenefitFromAllianceSkills) {
    bonuses.allianceSkills = {hpSkill};
    bonuses.allianceRole = AllianceRole::kAInReivew;
    EXPECT_EQ(GetOwnCreature(MakeEntry(otherSpecies)).hp, 100);
    bonuses.allianceRole = AllianceRole::kAMember;
    EXPECT_EQ(GetOwnCreature(MakeEntry(otherSpecies)).hp, 105);
}

TEST_F(BattleSetupTest, EnemyHasItsOwnAllianceSkills) {
    sceneData.enemyAllianceSkills = {hpSkill};
    EXPECT_EQ(GetEnemy().hp, 105);
    EXPECT_EQ(GetEnemy().attack, 100);
    EXPECT_EQ(GetOwnCreature(MakeEntry(otherSpecies)).hp, 100);
}

TEST_F(BattleSetupTest, LastOfDuplicateAllianceSkillsCounts) {
    constexpr AllianceSkill untrainedHpSkill{.id = hpSkill.id, .exp = 0};
    sceneData.enemyAllianceSkills = {untrainedHpSkill, hpSkill};
    EXPECT_EQ(GetEnemy().hp, 105);
}

TEST_F(BattleSetupTest, UnknownAllianceSkillIsIgnored) {
    constexpr AllianceSkill unknownSkill{.id = 9, .exp = 10};
    sceneData.enemyAllianceSkills = {hpSkill, unknownSkill};
    EXPECT_EQ(GetEnemy().hp, 105);
}

TEST_F(BattleSetupTest, BonusesAreRoundedUp) {
    bonuses.unlockedEvents = {tenPercentEvent};
    EXPECT_EQ(GetOwnCreature(MakeEntry(eventSpecies, 101)).hp, 112) << "101 + 10% = 111.1";
    sceneData.enemyData = {MakeEntry(otherSpecies, 101)};
    sceneData.enemyAllianceSkills = {hpSkill};
    EXPECT_EQ(GetEnemy().hp, 107) << "101 + 5% = 106.05";
}

TEST_F(BattleSetupTest, EnemiesAreSortedByOrder) {
    sceneData.enemyData = {MakeEntry(eventSpecies), MakeEntry(otherSpecies)};
    sceneData.enemyData[0].order = 2;
    sceneData.enemyData[1].order = 1;
    EXPECT_EQ(GetEnemy().id, otherSpecies);
}

struct SceneDataTest : testing::Test {
    static constexpr DataKey<std::vector<NetBattleData>> fighters{"battleData"};
    static constexpr DataKey<int32_t> dungeon{"dungeonid"};
    static constexpr DataKey<Def::GameBattleMode> mode{"battleGameMode"};
};

TEST_F(SceneDataTest, ContainsBattleParameters) {
    const auto battle = ParseBattleSceneData({{fighters, std::vector<NetBattleData>(2)},
                                              {dungeon, 3},
                                              {mode, Def::GameBattleMode::PVPRescue}});
    ASSERT_TRUE(battle);
    EXPECT_EQ(battle->enemyData.size(), 2u);
    EXPECT_EQ(battle->dungeonid, 3);
    EXPECT_EQ(battle->gameMode, Def::GameBattleMode::PVPRescue);
}

TEST_F(SceneDataTest, MissingParametersHaveDefaults) {
    const auto battle = ParseBattleSceneData({{fighters, std::vector<NetBattleData>(2)}});
    ASSERT_TRUE(battle);
    EXPECT_EQ(battle->backgroundId, 1);
    EXPECT_EQ(battle->aiSetting.numCharTriggerCommand, 2);
}

TEST_F(SceneDataTest, BattleNeedsFighters) {
    EXPECT_FALSE(ParseBattleSceneData({{dungeon, 3}}));
}

}  // namespace
}  // namespace ruvo
