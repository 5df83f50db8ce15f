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
using testing::IsEmpty;
using testing::Pair;
using enum Def::TeamSide;

/// A fixture for a team in which Ada and Cid can use the command `attack`, but Bob can't.
struct CommandOrder : testing::Test {
    static constexpr int32_t attack = Arena::basicAttack;
    static constexpr int32_t unknownCommand = 7;

    Battle& StartBattle() {
        constexpr int32_t unknownSkill = 99;
        arena.AddCreature(Player, {Arena::basicAttack}).uid = "Ada";
        arena.AddCreature(Player, {unknownSkill}).uid = "Bob";
        arena.AddCreature(Player, {Arena::basicAttack}).uid = "Cid";
        arena.AddCreature(Enemy, {Arena::basicAttack}).uid = "enemy";
        return arena.StartBattle();
    }

    const host::Application app;
    Arena arena;
    Battle& battle = StartBattle();
    ZeqCharacter& ada = *battle.selfTeam.AllCharacters()[0];
    ZeqCharacter& cid = *battle.selfTeam.AllCharacters()[2];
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

TEST_F(CommandPreview, CreaturesTakeTurns) {
    preview.PrecalculateAttackOrder({{attack, 1}, {attack, 2}, {attack, 3}}, Player);
    EXPECT_THAT(GetTurns(), ElementsAre(Pair(1, "Ada"), Pair(2, "Cid"), Pair(3, "Ada")));
}

TEST_F(CommandPreview, UnknownCommandIsIgnored) {
    preview.PrecalculateAttackOrder({{unknownCommand, 1}, {attack, 2}}, Player);
    EXPECT_THAT(GetTurns(), ElementsAre(Pair(2, "Ada")));
}

TEST_F(CommandPreview, IsSortedByTime) {
    preview.PrecalculateAttackOrder({{attack, 2}, {attack, 1}}, Player);
    EXPECT_THAT(GetTurns(), ElementsAre(Pair(1, "Cid"), Pair(2, "Ada")));
}

TEST_F(CommandPreview, TurnOfRemovedCommandIsReused) {
    preview.PrecalculateAttackOrder({{attack, 1}, {attack, 2}}, Player);
    preview.RemoveAttackOrder({attack, 2}, Player);
    preview.PrecalculateAttackOrder({{attack, 3}}, Player);
    EXPECT_THAT(GetTurns(), ElementsAre(Pair(1, "Ada"), Pair(3, "Cid")));
}

TEST_F(CommandPreview, PlayedCommandShowsItsActualUser) {
    preview.PrecalculateAttackOrder({{attack, 1}, {attack, 2}, {attack, 3}}, Player);
    preview.RefreshAttackOrderOnPlaying(&cid, {attack, 3}, Player);
    EXPECT_THAT(GetTurns(), ElementsAre(Pair(1, "Ada"), Pair(2, "Cid"), Pair(3, "Cid")));
}

struct CommandPlayback : CommandOrder {
    /// Plays both teams' commands, and returns the creatures that use them.
    std::vector<std::string> Play(const std::vector<ComboInput>& playerCommands,
                                  const std::vector<ComboInput>& enemyCommands = {}) {
        auto& playback = host::CreateNode("Playback").Add<PlaybackMgr>();
        playback.Init(battle);
        playback.CopyCommandList(PlaybackMgr::MergeCommands(playerCommands, enemyCommands));
        std::vector<std::string> attackers;
        for (playback.PlayQueuePlayback(); playback.CurrentPlayback();
             playback.PlayQueuePlayback()) {
            attackers.push_back(playback.CurrentPlayback()->character->UID());
        }
        return attackers;
    }
};

TEST_F(CommandPlayback, PlayerPrecedesEnemyAtSameTime) {
    EXPECT_THAT(Play({{attack, 2}}, {{attack, 2}, {attack, 1}}),
                ElementsAre("enemy", "Ada", "enemy"));
}

TEST_F(CommandPlayback, StunnedCreatureIsReplaced) {
    ada.OnStun(true);
    EXPECT_THAT(Play({{attack, 1}}), ElementsAre("Cid"));
}

TEST_F(CommandPlayback, UnknownCommandIsSkipped) {
    EXPECT_THAT(Play({{unknownCommand, 1}, {attack, 2}}), ElementsAre("Ada"));
}

TEST(DefinitionParser, ReadsPatternOfEachLine) {
    const auto patterns = DefinitionParser::ParsePatternDefinitions(" 1 + 2+3 = 7\n4=5");
    ASSERT_EQ(patterns.size(), 2u);
    EXPECT_THAT(patterns[0].pattern, ElementsAre(3, 2, 1)) << "in reverse order";
    EXPECT_EQ(patterns[0].result, 7);
    EXPECT_THAT(patterns[1].pattern, ElementsAre(4));
    EXPECT_EQ(patterns[1].result, 5);
}

TEST(DefinitionParser, IgnoresInvalidPatterns) {
    EXPECT_THAT(DefinitionParser::ParsePatternDefinitions("no pattern\n6+=1"), IsEmpty());
}

TEST(DefinitionParser, ReadsCombatValuesOfEachLine) {
    const auto combats = DefinitionParser::ParseCombatDefinitions("@5 = {1, 3,2}\n@6={2,2,1}");
    ASSERT_EQ(combats.size(), 2u);
    EXPECT_EQ(combats[0].Prop(), 2) << "the second value is the highest";
    EXPECT_EQ(combats[0].SumValue(), 1 + 3 + 2);
    EXPECT_EQ(combats[1].Prop(), 0) << "the highest value occurs twice";
}

TEST(PlayerBattleData, NewBallsReplaceOldOnes) {
    const host::Application app;
    PlayerBattleData side;
    side.FillBalls(40);
    side.FillBalls(30);
    EXPECT_EQ(side.balls.size(), 30u);
}

TEST(PlayerBattleData, BallsHaveThreeColours) {
    const host::Application app;
    PlayerBattleData side;
    side.FillBalls(100);
    EXPECT_THAT(std::set(side.balls.begin(), side.balls.end()), ElementsAre(0, 1, 2));
}

/// A fixture for an AI that plans the skills of a creature.
struct SkillPlanning : testing::Test {
    static constexpr int32_t weakest = Arena::basicAttack;
    static constexpr int32_t strongest = Arena::firstSkill;
    static constexpr int32_t medium = strongest + 1;
    static constexpr float skillTime = 4;
    /// The AI finishes one second before the end of the countdown.
    static constexpr float spareTime = 1;

    SkillPlanning() {
        for (Json& skill : arena.tables["skillDatas"]) {
            skill["refTime"] = {{"x", skillTime}, {"y", skillTime}};
        }
        arena.data.Replace(arena.tables);
        arena.AddCreature(Player, {weakest, strongest, medium});
        arena.StartBattle();
    }
    /// Returns the IDs of the skills that the AI would use during a countdown of `time` seconds.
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

TEST_F(SkillPlanning, StrongestSkillsComeFirst) {
    constexpr float timeForAllSkills = 3 * skillTime + spareTime;
    EXPECT_THAT(Plan(AIThinkPriority::kAbilityPower, timeForAllSkills),
                ElementsAre(strongest, medium, weakest));
    EXPECT_THAT(Plan(AIThinkPriority::kSkillSpeed, timeForAllSkills),
                ElementsAre(strongest, medium, weakest))
        << "all skills take the same time";
}

TEST_F(SkillPlanning, SkillsMustFitIntoCountdown) {
    EXPECT_THAT(Plan(AIThinkPriority::kAbilityPower, 2 * skillTime + spareTime),
                ElementsAre(strongest, medium));
    EXPECT_THAT(Plan(AIThinkPriority::kAbilityPower, skillTime), IsEmpty());
    EXPECT_THAT(Plan(AIThinkPriority::kAbilityPower, spareTime / 2), IsEmpty());
}

TEST_F(SkillPlanning, KillerUsesOnlyLethalSkills) {
    constexpr float timeForAllSkills = 3 * skillTime + spareTime;
    EXPECT_THAT(Plan(AIThinkPriority::kKiller, timeForAllSkills), ElementsAre(strongest, medium))
        << "the weakest skill deals less than 100 damage";
}

}  // namespace
}  // namespace ruvo
