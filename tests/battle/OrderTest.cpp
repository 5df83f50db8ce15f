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

TEST(CommandOrder, CreaturesTakeTurnsByCommandTime) {
    Arena arena;
    for (int i = 0; i < 3; ++i) arena.Add(Player, {i == 1 ? 99 : 1}).uid = std::to_string(i);
    Battle& battle = arena.Begin();
    MainGamePrecalculateMgr preview(battle);
    const auto order = [&] {
        std::string uids;
        for (const auto& entry : preview.GetActionQ()) uids += entry.c->UID();
        return uids;
    };
    preview.PrecalculateAttackOrder({{1, 5}, {1, 3}, {7, 2}, {1, 4}}, Player);
    EXPECT_EQ(order(), "200") << "sorted by time: second, third, first";
    preview.RemoveAttackOrder({1, 4}, Player);
    preview.PrecalculateAttackOrder({{1, 9}}, Player);
    EXPECT_EQ(order(), "200") << "the removed action's turn is reused";
    preview.RefreshAttackOrderOnPlaying(battle.selfTeam.AllCharacters()[2], {1, 9}, Player);
    EXPECT_EQ(order(), "202");

    const host::Application app;
    auto& playback = host::CreateNode("Playback").Add<PlaybackMgr>();
    playback.Init(battle);
    battle.selfTeam.AllCharacters()[0]->OnStun(true);
    playback.CopyCommandList(PlaybackMgr::ToPlayBackList({{1, 2}, {7, 0}}, {{1, 2}, {1, 1}}));
    std::vector<Def::TeamSide> sides;
    for (playback.PlayQueuePlayback(); playback.CurrentPlayback(); playback.PlayQueuePlayback()) {
        sides.push_back(playback.CurrentPlayback()->character->TeamSide());
        EXPECT_FALSE(playback.CurrentPlayback()->character->IsStun());
    }
    EXPECT_THAT(sides, ElementsAre(Enemy, Player, Enemy));
}

TEST(Definitions, AreReadLineByLine) {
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

TEST(PlainSide, FillsBallsOfThreeKinds) {
    const host::Application app;
    PlayerBattleData side;
    for (const int32_t amount : {40, 30}) side.FillBalls(amount);
    EXPECT_EQ(side.balls.size(), 30u);
    EXPECT_EQ(std::set<int32_t>(side.balls.begin(), side.balls.end()), (std::set{0, 1, 2}));
}

TEST(RulePlanner, FillsTheTimeWithTheBestSkills) {
    const host::Application app;
    Arena arena({{Def::SkillTypeGroup::ATK, {9}}, {Def::SkillTypeGroup::ATK, {2}}});
    for (auto& skill : arena.tables["skillDatas"]) skill["refTime"] = {{"x", 4}, {"y", 4}};
    StaticDataContainer data;
    data.Load(arena.tables, "the arena");
    arena.Add(Player, {1, 2, 3});
    arena.Fill();
    Battle battle(data, arena.setup);
    const auto plan = [&](AIThinkPriority rule, float time) {
        std::vector<int32_t> skills;
        for (const auto& action : AIAgent(battle, Player, {rule}).AI(time)) {
            skills.push_back(action.skill->id);
        }
        return skills;
    };
    EXPECT_THAT(plan(AIThinkPriority::kAbilityPower, 10), ElementsAre(2, 3));
    EXPECT_THAT(plan(AIThinkPriority::kKiller, 10), ElementsAre(2, 3))
        << "each skill deals at least 100 damage";
    EXPECT_THAT(plan(AIThinkPriority::kSkillSpeed, 5), ElementsAre(2));
    EXPECT_THAT(plan(AIThinkPriority::kAbilityPower, 0.9f), ElementsAre());
}

}  // namespace
}  // namespace ruvo
