#include <gmock/gmock.h>

#include "base/Json.h"
#include "battle/rules/BattleSetup.h"

namespace ruvo {
namespace {

struct BattleSetupTest : testing::Test {
    BattleSetupTest() {
        data.Load(ParseJson(R"({
            "allianceSkillData": [{}, {}, {}, {"type": 3, "xp": [0, 10], "multiplier": [0, 0.05]}],
            "dungeonChapterData": [{"ChapterID": 4, "Levels": [{"id": 2, "chapter": 4}]}],
            "dungeonEventData": [{"eventgroup": 6, "chapter": 4, "type": 1,
                                  "rewards": [{"dungeonId": 1, "rewardIds": [10, 1]}]}]
        })",
                            "setup"));
        sceneData.gameMode = Def::GameBattleMode::PVE;
        sceneData.dungeonid = 2;
        sceneData.enemyData = {MakeEntry(2, 1), MakeEntry(1, 1)};
    }
    static NetBattleData MakeEntry(int32_t order, int32_t species) {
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
    const PlayerBonuses bonuses{{}, {}, {{6, 0.1f}}};
    const BattleSetup setup =
        CreateBattleSetup(data, sceneData, {MakeEntry(0, 1), MakeEntry(1, 2)}, bonuses);
    EXPECT_EQ(setup.playerData[0].enermy.hp, 112);
    EXPECT_EQ(setup.playerData[0].enermy.attack, 101);
    EXPECT_EQ(setup.playerData[0].enermy.defense, 112);
    EXPECT_EQ(setup.playerData[1].enermy.hp, 101);
    EXPECT_EQ(setup.enemyData[0].enermy.hp, 101);
    EXPECT_EQ(setup.enemyData[0].order, 1);
}

TEST_F(BattleSetupTest, AllianceBonusAppliesOnlyToMembers) {
    sceneData.enemyAllianceSkills = {{3, 0}, {3, 10}, {9, 10}};
    PlayerBonuses bonuses{AllianceRole::kAInReivew, {{3, 10}}, {}};
    EXPECT_EQ(
        CreateBattleSetup(data, sceneData, {MakeEntry(0, 2)}, bonuses).playerData[0].enermy.hp,
        101);
    bonuses.allianceRole = AllianceRole::kAMember;
    const BattleSetup setup = CreateBattleSetup(data, sceneData, {MakeEntry(0, 2)}, bonuses);
    EXPECT_EQ(setup.playerData[0].enermy.hp, 107);
    EXPECT_EQ(setup.enemyData[0].enermy.hp, 107)
        << "of two skills with the same ID, the last one counts";
    EXPECT_EQ(setup.enemyData[0].enermy.attack, 101);
}

TEST_F(BattleSetupTest, ReadsBattleParametersFromSceneData) {
    constexpr DataKey<std::vector<NetBattleData>> fightersKey{"battleData"};
    constexpr DataKey<int32_t> level{"dungeonid"};
    constexpr DataKey<Def::GameBattleMode> mode{"battleGameMode"};
    EXPECT_FALSE(ParseBattleSceneData({{level, 3}}));
    const auto read = ParseBattleSceneData({{fightersKey, std::vector{MakeEntry(0, 1)}},
                                            {level, 3},
                                            {mode, Def::GameBattleMode::PVPRescue}});
    ASSERT_TRUE(read);
    EXPECT_EQ(read->enemyData.size(), 1u);
    EXPECT_EQ(read->dungeonid, 3);
    EXPECT_EQ(read->gameMode, Def::GameBattleMode::PVPRescue);
    EXPECT_EQ(read->backgroundId, 1);
    EXPECT_EQ(read->aiSetting.numCharTriggerCommand, 2);
}

}  // namespace
}  // namespace ruvo
