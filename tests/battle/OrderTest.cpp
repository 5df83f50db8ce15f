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
using testing::Pair;
using enum Def::TeamSide;

/// A fixture for a team whose creatures "mid" and "right" can use the command `attack`.
struct CommandOrder : testing::Test {
    static constexpr int32_t attack = Arena::basicAttack;
    static constexpr int32_t unknownCommand = 7;

    Battle& StartBattle() {
        constexpr int32_t unknownSkill = 99;
        arena.AddCreature(Player, {Arena::basicAttack}).uid = "mid";
        arena.AddCreature(Player, {unknownSkill}).uid = "left";
        arena.AddCreature(Player, {Arena::basicAttack}).uid = "right";
        arena.AddCreature(Enemy, {Arena::basicAttack}).uid = "enemy";
        return arena.StartBattle();
    }

    Arena arena;
    Battle& battle = StartBattle();
    const host::Application app;
};

/// A fixture that predicts which creature will use each command.
struct CommandPreview : CommandOrder {
    /// Returns the time of each command, and the creature that will use it.
    std::vector<std::pair<float, std::string>> GetTurns() const {
        std::vector<std::pair<float, std::string>> turns;
        for (const auto& entry : preview.GetActionQ()) {
            turns.emplace_back(entry.input.timestamp, entry.character->UID());
        }
        return turns;
    }

    MainGamePrecalculateMgr preview{battle};
};

TEST_F(CommandPreview, CreaturesTakeTurnsInOrderOfEntry) {
    preview.PrecalculateAttackOrder({{attack, 5}, {attack, 3}, {unknownCommand, 2}, {attack, 4}},
                                    Player);
    EXPECT_THAT(GetTurns(), ElementsAre(Pair(3, "right"), Pair(4, "mid"), Pair(5, "mid")))
        << "the commands are listed by time";
}

TEST_F(CommandPreview, TurnOfRemovedCommandIsReused) {
    preview.PrecalculateAttackOrder({{attack, 2}, {attack, 1}}, Player);
    preview.RemoveAttackOrder({attack, 1}, Player);
    preview.PrecalculateAttackOrder({{attack, 3}}, Player);
    EXPECT_THAT(GetTurns(), ElementsAre(Pair(2, "mid"), Pair(3, "right")));
}

TEST_F(CommandPreview, PlayedCommandShowsItsActualUser) {
    preview.PrecalculateAttackOrder({{attack, 1}, {attack, 2}, {attack, 3}}, Player);
    ZeqCharacter* const right = battle.selfTeam.AllCharacters()[2];
    preview.RefreshAttackOrderOnPlaying(right, {attack, 3}, Player);
    EXPECT_THAT(GetTurns(), ElementsAre(Pair(1, "mid"), Pair(2, "right"), Pair(3, "right")));
}

TEST_F(CommandOrder, PlaybackSkipsStunnedCreaturesAndUnknownCommands) {
    auto& playback = host::CreateNode("Playback").Add<PlaybackMgr>();
    playback.Init(battle);
    ZeqCharacter& mid = *battle.selfTeam.AllCharacters()[0];
    mid.OnStun(true);
    const std::vector<ComboInput> playersCommands = {{attack, 2}, {unknownCommand, 0}};
    const std::vector<ComboInput> enemysCommands = {{attack, 2}, {attack, 1}};
    playback.CopyCommandList(PlaybackMgr::MergeCommands(playersCommands, enemysCommands));

    const auto getNextAttacker = [&] {
        playback.PlayQueuePlayback();
        const auto& turn = playback.CurrentPlayback();
        return turn ? turn->character->UID() : "nobody";
    };
    EXPECT_EQ(getNextAttacker(), "enemy");
    EXPECT_EQ(getNextAttacker(), "right") << "the player comes first if the time is the same";
    EXPECT_EQ(getNextAttacker(), "enemy");
    EXPECT_EQ(getNextAttacker(), "nobody");
}

TEST(DefinitionParser, ReadsPatternOfEachLine) {
    const auto patterns = DefinitionParser::ParsePatternDefinitions("no\n 1 + 2+3 = 7\n4=5\n6+=1");
    ASSERT_EQ(patterns.size(), 2u) << "the first and the last line are invalid";
    EXPECT_THAT(patterns[0].pattern, ElementsAre(3, 2, 1)) << "in reverse order";
    EXPECT_EQ(patterns[0].result, 7);
}

TEST(DefinitionParser, ReadsCombatValuesOfEachLine) {
    const auto combats = DefinitionParser::ParseCombatDefinitions("@5 = {1, 3,2}\n@6={2,2,1}");
    ASSERT_EQ(combats.size(), 2u);
    EXPECT_EQ(combats[0].Prop(), 2) << "the second value is the highest";
    EXPECT_EQ(combats[0].SumValue(), 6);
    EXPECT_EQ(combats[1].Prop(), 0) << "the highest value occurs twice";
}

TEST(PlayerBattleData, BallsAreReplacedWithNewOnesOfThreeColours) {
    const host::Application app;
    PlayerBattleData side;
    side.FillBalls(40);
    side.FillBalls(30);
    EXPECT_EQ(side.balls.size(), 30u);
    EXPECT_THAT(std::set(side.balls.begin(), side.balls.end()), ElementsAre(0, 1, 2));
}

/// A fixture for a creature with three skills, each of which takes four seconds.
struct SkillPlanning : testing::Test {
    static constexpr int32_t weakest = Arena::basicAttack;
    static constexpr int32_t strongest = Arena::firstSkill;
    static constexpr int32_t medium = strongest + 1;
    /// Countdowns in seconds. The AI leaves one second to spare.
    static constexpr float timeForTwoSkills = 10, timeForOneSkill = 5, noTime = 0.9f;

    SkillPlanning() {
        for (Json& skill : arena.tables["skillDatas"]) skill["refTime"] = {{"x", 4}, {"y", 4}};
        arena.data.Replace(arena.tables);
        arena.AddCreature(Player, {weakest, strongest, medium});
        arena.StartBattle();
    }
    /// Returns the IDs of the skills that the AI would use.
    std::vector<int32_t> Plan(AIThinkPriority priority, float time) {
        std::vector<int32_t> skills;
        for (const auto& action : AIAgent(*arena.battle, Player, {priority}).AI(time)) {
            skills.push_back(action.skill->id);
        }
        return skills;
    }

    const host::Application app;
    Arena arena{std::vector<Arena::Skill>{{Def::SkillTypeGroup::ATK, {9}},
                                          {Def::SkillTypeGroup::ATK, {2}}}};
};

TEST_F(SkillPlanning, StrongestSkillsAreUsedWithinTimeLimit) {
    EXPECT_THAT(Plan(AIThinkPriority::kAbilityPower, timeForTwoSkills),
                ElementsAre(strongest, medium));
    EXPECT_THAT(Plan(AIThinkPriority::kSkillSpeed, timeForOneSkill), ElementsAre(strongest));
    EXPECT_THAT(Plan(AIThinkPriority::kAbilityPower, noTime), ElementsAre());
}

TEST_F(SkillPlanning, KillerUsesOnlyLethalSkills) {
    EXPECT_THAT(Plan(AIThinkPriority::kKiller, timeForTwoSkills), ElementsAre(strongest, medium))
        << "the weakest skill deals less than 100 damage";
}

}  // namespace
}  // namespace ruvo
