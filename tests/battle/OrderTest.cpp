#include <gmock/gmock.h>

#include <set>

#include "battle/rules/ai/waiting/AIAgent.h"
#include "battle/rules/playback/waiting/DefinitionParser.h"
#include "battle/rules/playback/waiting/MainGamePrecalculateMgr.h"
#include "battle/rules/playback/waiting/PlaybackMgr.h"
#include "battle/rules/waiting/CharacterRecords.h"
#include "host/objects/Scenes.h"
#include "tests/battle/Arena.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using enum Def::TeamSide;

TEST(CommandOrder, TurnsAreOrderedByCommandTime) {
    Arena arena;
    for (int i = 0; i < 3; ++i)
        arena.AddCreature(Player, {i == 1 ? 99 : 1}).uid = std::to_string(i);
    Battle& battle = arena.StartBattle();
    MainGamePrecalculateMgr attackOrder(battle);
    const auto order = [&] {
        std::string uids;
        for (const auto& entry : attackOrder.GetActionQ()) uids += entry.character->UID();
        return uids;
    };
    attackOrder.PrecalculateAttackOrder({{1, 5}, {1, 3}, {7, 2}, {1, 4}}, Player);
    EXPECT_EQ(order(), "200") << "sorted by time: second, third, first";
    attackOrder.RemoveAttackOrder({1, 4}, Player);
    attackOrder.PrecalculateAttackOrder({{1, 9}}, Player);
    EXPECT_EQ(order(), "200") << "the removed action's turn is reused";
    attackOrder.RefreshAttackOrderOnPlaying(battle.selfTeam.AllCharacters()[2], {1, 9}, Player);
    EXPECT_EQ(order(), "202");

    const host::Application app;
    auto& playback = host::CreateNode("Playback").Add<PlaybackMgr>();
    playback.Init(battle);
    battle.selfTeam.AllCharacters()[0]->OnStun(true);
    playback.CopyCommandList(PlaybackMgr::MergeCommands({{1, 2}, {7, 0}}, {{1, 2}, {1, 1}}));
    std::vector<Def::TeamSide> sides;
    for (playback.PlayQueuePlayback(); playback.CurrentPlayback(); playback.PlayQueuePlayback()) {
        sides.push_back(playback.CurrentPlayback()->character->TeamSide());
        EXPECT_FALSE(playback.CurrentPlayback()->character->IsStun());
    }
    EXPECT_THAT(sides, ElementsAre(Enemy, Player, Enemy));
}

TEST(DefinitionParser, ParsesDefinitionsLineByLine) {
    const auto patterns = DefinitionParser::ParsePatternDefinitions("no\n 1 + 2+3 = 7\n4=5\n6+=1");
    ASSERT_EQ(patterns.size(), 2u);
    EXPECT_THAT(patterns[0].pattern, ElementsAre(3, 2, 1));
    EXPECT_EQ(patterns[0].result, 7);
    const auto combats = DefinitionParser::ParseCombatDefinitions("@5 = {1, 3,2}\n@6={2,2,1}");
    ASSERT_EQ(combats.size(), 2u);
    EXPECT_EQ(combats[0].Prop(), 2);
    EXPECT_EQ(combats[0].SumValue(), 6);
    EXPECT_EQ(combats[1].Prop(), 0);
}

TEST(PlayerBattleData, FillsUpWithBallsOfThreeColours) {
    const host::Application app;
    PlayerBattleData side;
    for (const int32_t amount : {40, 30}) side.FillBalls(amount);
    EXPECT_EQ(side.balls.size(), 30u);
    EXPECT_EQ(std::set<int32_t>(side.balls.begin(), side.balls.end()), (std::set{0, 1, 2}));
}

TEST(AIAgent, PlansBestSkillsWithinTimeLimit) {
    const host::Application app;
    Arena arena({{Def::SkillTypeGroup::ATK, {9}}, {Def::SkillTypeGroup::ATK, {2}}});
    for (auto& skill : arena.tables["skillDatas"]) skill["refTime"] = {{"x", 4}, {"y", 4}};
    StaticDataContainer data;
    data.Load(arena.tables, "the arena");
    arena.AddCreature(Player, {1, 2, 3});
    arena.FillEmptyTeams();
    Battle battle(data, arena.setup);
    const auto planSkillIds = [&](AIThinkPriority priority, float time) {
        std::vector<int32_t> skills;
        for (const auto& action : AIAgent(battle, Player, {priority}).AI(time)) {
            skills.push_back(action.skill->id);
        }
        return skills;
    };
    EXPECT_THAT(planSkillIds(AIThinkPriority::kAbilityPower, 10), ElementsAre(2, 3));
    EXPECT_THAT(planSkillIds(AIThinkPriority::kKiller, 10), ElementsAre(2, 3))
        << "each skill deals at least 100 damage";
    EXPECT_THAT(planSkillIds(AIThinkPriority::kSkillSpeed, 5), ElementsAre(2));
    EXPECT_THAT(planSkillIds(AIThinkPriority::kAbilityPower, 0.9f), ElementsAre());
}

}  // namespace
}  // namespace ruvo
