#include <gmock/gmock.h>

#include "base/Json.h"
#include "battle/rules/BattleSetup.h"

namespace ruvo {
namespace {

/// A fixture for battles in a dungeon with an event. Creatures have 101 HP, attack and defence.
struct BattleSetupTest : testing::Test {
    static constexpr int32_t eventSpecies = 1, otherSpecies = 2, eventGroup = 6;
    /// An alliance skill that raises HP by 5%.
    static constexpr AllianceSkill hpSkill{.id = 3, .exp = 10};

    BattleSetupTest() {
        // The event raises the HP (10) and defence (1) of the event species.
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
    static NetBattleData MakeEntry(int32_t species, int32_t order = 0) {
        NetBattleData entry;
        entry.order = order;
        entry.enermy.id = species;
        entry.enermy.hp = entry.enermy.attack = entry.enermy.defense = 101;
        return entry;
    }
    StaticDataContainer data;
    BattleSceneData sceneData;
};

TEST_F(BattleSetupTest, EventBonusAppliesToMatchingSpecies) {
    PlayerBonuses bonuses;
    bonuses.unlockedEvents = {{eventGroup, 0.1f}};
    const BattleSetup setup = CreateBattleSetup(
        data, sceneData, {MakeEntry(eventSpecies), MakeEntry(otherSpecies)}, bonuses);
    EXPECT_EQ(setup.playerData[0].enermy.hp, 112) << "101 + 10%, rounded up";
    EXPECT_EQ(setup.playerData[0].enermy.defense, 112);
    EXPECT_EQ(setup.playerData[0].enermy.attack, 101) << "the event doesn't raise this attribute";
    EXPECT_EQ(setup.playerData[1].enermy.hp, 101) << "the species doesn't match";
    EXPECT_EQ(setup.enemyData[0].enermy.hp, 101) << "the bonus is only for players";
}

TEST_F(BattleSetupTest, AllianceBonusAppliesOnlyToMembers) {
    PlayerBonuses bonuses;
    bonuses.allianceSkills = {hpSkill};
    const auto getHP = [&] {
        return CreateBattleSetup(data, sceneData, {MakeEntry(otherSpecies)}, bonuses)
            .playerData[0]
            .enermy.hp;
    };
    bonuses.allianceRole = AllianceRole::kAInReivew;
    EXPECT_EQ(getHP(), 101);
    bonuses.allianceRole = AllianceRole::kAMember;
    EXPECT_EQ(getHP(), 107) << "101 + 5%, rounded up";
}

TEST_F(BattleSetupTest, LastOfDuplicateAllianceSkillsCounts) {
    constexpr AllianceSkill untrainedHpSkill{.id = hpSkill.id, .exp = 0};
    constexpr AllianceSkill unknownSkill{.id = 9, .exp = 10};
    sceneData.enemyAllianceSkills = {untrainedHpSkill, hpSkill, unknownSkill};
    const BattleSetup setup = CreateBattleSetup(data, sceneData, {MakeEntry(otherSpecies)}, {});
    EXPECT_EQ(setup.enemyData[0].enermy.hp, 107) << "101 + 5%, rounded up";
    EXPECT_EQ(setup.enemyData[0].enermy.attack, 101);
    EXPECT_EQ(setup.playerData[0].enermy.hp, 101) << "only the enemies have this bonus";
}

TEST_F(BattleSetupTest, EnemiesAreSortedByOrder) {
    sceneData.enemyData = {MakeEntry(eventSpecies, 2), MakeEntry(eventSpecies, 1)};
    EXPECT_EQ(CreateBattleSetup(data, sceneData, {}, {}).enemyData[0].order, 1);
}

TEST_F(BattleSetupTest, ReadsBattleParametersFromSceneData) {
    constexpr DataKey<std::vector<NetBattleData>> fightersKey{"battleData"};
    constexpr DataKey<int32_t> level{"dungeonid"};
    constexpr DataKey<Def::GameBattleMode> mode{"battleGameMode"};
    EXPECT_FALSE(ParseBattleSceneData({{level, 3}})) << "there are no fighters";
    const auto read = ParseBattleSceneData({{fightersKey, std::vector{MakeEntry(otherSpecies)}},
                                            {level, 3},
                                            {mode, Def::GameBattleMode::PVPRescue}});
    ASSERT_TRUE(read);
    EXPECT_EQ(read->enemyData.size(), 1u);
    EXPECT_EQ(read->dungeonid, 3);
    EXPECT_EQ(read->gameMode, Def::GameBattleMode::PVPRescue);
    // Missing parameters have default values.
    EXPECT_EQ(read->backgroundId, 1);
    EXPECT_EQ(read->aiSetting.numCharTriggerCommand, 2);
}

}  // namespace
}  // namespace ruvo
