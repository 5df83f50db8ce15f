#include <gmock/gmock.h>

#include <set>

#include "battle/rules/input/BattleQTEHandlers.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Skills.h"
#include "host/Application.h"
#include "tests/battle/Arena.h"

namespace ruvo {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using enum Def::SkillTypeGroup;
using enum Def::TeamSide;

/// A fixture for the balls of a new pool, which contains 36 balls.
struct BallSequence : testing::Test {
    /// Returns the number of balls of each colour, given their relative frequencies.
    static std::vector<int32_t> CountBalls(const std::vector<float>& ratio) {
        std::vector<int32_t> counts(ratio.size());
        for (const int32_t ball : GenerateBallSequence(ratio)) {
            ++counts[static_cast<std::size_t>(ball - 1)];
        }
        return counts;
    }
};

TEST_F(BallSequence, BallCountsAreProportionalToRatios) {
    EXPECT_THAT(CountBalls({0.16f, 0.16f, 0.16f, 0.16f, 0.16f, 0.16f}), Each(6));
    EXPECT_THAT(CountBalls({2, 1, 1}), ElementsAre(18, 9, 9));
}

TEST_F(BallSequence, BallCountsAreRounded) {
    EXPECT_THAT(CountBalls({1, 1, 1, 1, 1}), Each(7)) << "36 / 5 = 7.2";
    EXPECT_THAT(CountBalls({0.32f, 0.32f, 0.16f, 0.16f, 0.16f, 0.16f}),
                ElementsAre(9, 9, 5, 5, 5, 5))
        << "with single precision, 36 / 8 is just above 4.5";
}

TEST_F(BallSequence, InvalidRatiosCountAsZero) {
    EXPECT_THAT(CountBalls({-1, 1, NAN, INFINITY, 1}), ElementsAre(0, 18, 0, 0, 18));
    EXPECT_THAT(CountBalls({0, 0}), ElementsAre(0, 0));
}

/// A fixture with a board of 18 balls.
struct BallPoolTest : testing::Test {
    BallPoolTest() {
        subscription =
            ballPool.OnBallChanged.Subscribe([this](auto type, const BattleBalls& balls) {
                constexpr const char* typeNames[] = {"add ", "remove ", "change "};
                changes.push_back(typeNames[static_cast<std::size_t>(type)] +
                                  std::to_string(balls.size()));
            });
        ballPool.Init();
        initialChanges = TakeChanges();
    }
    /// Applies a skill to the board. Returns false if the skill doesn't affect the board.
    bool UseSkill(Def::SkillTypeGroup group, std::vector<float> param) {
        const Arena skillArena({{group, std::move(param)}});
        return ballPool.OnActiveSkill(skillArena.GetSkill(Arena::firstSkill));
    }
    /// When all balls of a pool have been used, the next pool follows.
    static constexpr int32_t ballsPerPool = 36;
    /// Taps one ball after the other, and returns their numbers.
    std::set<int32_t> TapBalls(int32_t count) {
        std::set<int32_t> ids;
        for (int32_t i = 0; i < count; ++i) {
            const int32_t id = Board().front().uid;
            ids.insert(id);
            ballPool.OnBallClick(id);
        }
        return ids;
    }
    const BattleBalls& Board() const { return ballPool.GetCurrentBallsList(); }
    auto CountBalls(int32_t colour) const {
        return std::ranges::count(Board(), colour, &BattleBallData::ballId);
    }
    /// Returns the changes since the last call, such as "add 1" for an added ball.
    std::vector<std::string> TakeChanges() { return std::exchange(changes, {}); }

    host::Application app;
    Arena arena;
    BallPoolMgr& ballPool = arena.StartBattle().ballPoolMgr;
    std::vector<std::string> initialChanges, changes;
    Subscription subscription;
};

TEST_F(BallPoolTest, BoardStartsWith18Balls) {
    EXPECT_THAT(initialChanges, ElementsAre("add 18"));
    EXPECT_EQ(Board().size(), 18u);
}

TEST_F(BallPoolTest, TappedBallIsReplaced) {
    const int32_t tappedBall = Board().front().uid;
    ballPool.OnBallClick(tappedBall);
    EXPECT_THAT(TakeChanges(), ElementsAre("remove 1", "add 18")) << "a refill reports all balls";
    EXPECT_EQ(Board().size(), 18u);
}

TEST_F(BallPoolTest, BallCannotBeTappedTwice) {
    const int32_t tappedBall = Board().front().uid;
    ballPool.OnBallClick(tappedBall);
    TakeChanges();
    ballPool.OnBallClick(tappedBall);
    EXPECT_THAT(TakeChanges(), IsEmpty());
}

TEST_F(BallPoolTest, FeverBallIsNotReplaced) {
    ballPool.CreateFeverBall();
    ASSERT_TRUE(ballPool.GetFeverBall());
    ballPool.OnBallClick(ballPool.GetFeverBall()->uid);
    EXPECT_THAT(TakeChanges(), ElementsAre("add 1", "remove 1"));
    EXPECT_FALSE(ballPool.GetFeverBall());
}

TEST_F(BallPoolTest, FeverBallDoesNotTakePlaceOfOtherBalls) {
    ballPool.CreateFeverBall();
    ballPool.OnBallClick(Board().front().uid);
    EXPECT_EQ(Board().size(), 18u + 1);
}

TEST_F(BallPoolTest, BallsAreNumberedConsecutively) {
    ballPool.CreateFeverBall();
    constexpr int32_t feverBalls = 1, allBalls = 2 * ballsPerPool + feverBalls;
    const std::set<int32_t> ids = TapBalls(allBalls);
    EXPECT_EQ(ids.size(), allBalls) << "each number should occur once";
    EXPECT_EQ(*ids.begin(), 1) << "the tutorial specifies balls by their numbers";
    EXPECT_EQ(*ids.rbegin(), allBalls);
}

TEST_F(BallPoolTest, BoardStaysFullWhenPoolIsUsedUp) {
    TapBalls(ballsPerPool);
    EXPECT_EQ(Board().size(), 18u);
}

TEST_F(BallPoolTest, SkillChangesBallColour) {
    constexpr int32_t fire = 1, wood = 2;
    const auto fireBalls = CountBalls(fire), woodBalls = CountBalls(wood);
    EXPECT_GT(fireBalls, 0);
    EXPECT_TRUE(UseSkill(ChangeBallColor, {fire, wood}));
    EXPECT_EQ(CountBalls(fire), 0);
    EXPECT_EQ(CountBalls(wood), woodBalls + fireBalls);
    EXPECT_THAT(TakeChanges(), ElementsAre("change " + std::to_string(fireBalls)));
}

TEST_F(BallPoolTest, SkillAddsBallsOfOneColour) {
    constexpr int32_t unusedColour = 7;
    UseSkill(ChangeBallColorOccurrenceRate, {unusedColour, 3});
    EXPECT_THAT(TakeChanges(), ElementsAre("add 3"));
    EXPECT_EQ(CountBalls(unusedColour), 3);
}

TEST_F(BallPoolTest, BallAddedBySkillIsNotReplaced) {
    constexpr int32_t unusedColour = 7;
    UseSkill(ChangeBallColorOccurrenceRate, {unusedColour, 3});
    TakeChanges();
    ballPool.OnBallClick(Board().back().uid);
    EXPECT_THAT(TakeChanges(), ElementsAre("remove 1"));
}

TEST_F(BallPoolTest, SkillRemovesBallsOfOneColour) {
    constexpr int32_t unusedColour = 7;
    UseSkill(ChangeBallColorOccurrenceRate, {unusedColour, 3});
    TakeChanges();
    UseSkill(ChangeBallColorOccurrenceRate, {unusedColour, -2});
    EXPECT_THAT(TakeChanges(), ElementsAre("remove 2"));
    UseSkill(ChangeBallColorOccurrenceRate, {unusedColour, -2});
    EXPECT_THAT(TakeChanges(), ElementsAre("remove 1")) << "only one ball was left";
}

TEST_F(BallPoolTest, SkillChangesNumberOfBalls) {
    UseSkill(ChangeBallAmount, {2});
    EXPECT_EQ(Board().size(), 18u + 2);
    UseSkill(ChangeBallAmount, {-5});
    EXPECT_EQ(Board().size(), 18u + 2 - 5);
}

TEST_F(BallPoolTest, ChangingNumberOfBallsRequiresTenBalls) {
    constexpr int32_t initialBalls = 18, requiredBalls = 10;
    UseSkill(ChangeBallAmount, {requiredBalls - initialBalls});
    EXPECT_TRUE(UseSkill(ChangeBallAmount, {-1}));
    EXPECT_FALSE(UseSkill(ChangeBallAmount, {-1}));
    EXPECT_EQ(Board().size(), requiredBalls - 1u);
}

TEST_F(BallPoolTest, SkillNeverRemovesFeverBall) {
    ballPool.CreateFeverBall();
    UseSkill(ChangeBallAmount, {-18});
    ASSERT_EQ(Board().size(), 1u);
    EXPECT_TRUE(Board().front().IsFever());
}

TEST_F(BallPoolTest, SkillReplacesAllBalls) {
    UseSkill(ClearBall, {});
    EXPECT_THAT(TakeChanges(), ElementsAre("remove 18", "add 18"));
}

TEST_F(BallPoolTest, SkillReplacesFeverBallToo) {
    ballPool.CreateFeverBall();
    ASSERT_TRUE(ballPool.GetFeverBall());
    const int32_t oldFeverBall = ballPool.GetFeverBall()->uid;
    TakeChanges();
    UseSkill(ClearBall, {});
    EXPECT_THAT(TakeChanges(), ElementsAre("remove 19", "add 1", "add 19"))
        << "the new fever ball is reported first, and then the whole board";
    ASSERT_TRUE(ballPool.GetFeverBall());
    EXPECT_NE(ballPool.GetFeverBall()->uid, oldFeverBall);
}

TEST_F(BallPoolTest, AttackSkillDoesNotAffectBoard) {
    EXPECT_FALSE(UseSkill(ATK, {1}));
}

/// A fixture that records the events of the command being entered.
struct CommandRecord : testing::Test {
    void AddBalls(const std::vector<int32_t>& balls) {
        for (const int32_t ball : balls) record.AddBall(ball);
    }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    BattleBallRecordMgr record;
    std::vector<std::string> events;
    const Subscription subscriptions[3] = {
        record.OnRecordChanged.Subscribe([this](int32_t place, int32_t ball) {
            events.push_back("ball " + std::to_string(ball) + " at " + std::to_string(place));
        }),
        record.OnRecordFull.Subscribe([this](const std::vector<int32_t>& balls) {
            events.push_back("full with " + std::to_string(balls.size()) + " balls");
        }),
        record.OnRecordClear.Subscribe([this] { events.push_back("clear"); })};
};

TEST_F(CommandRecord, FullRecordIsClearedByNextBall) {
    AddBalls({1, 2, 3, 4});
    EXPECT_THAT(TakeEvents(), ElementsAre("ball 1 at 0", "ball 2 at 1", "ball 3 at 2",
                                          "ball 4 at 3", "full with 4 balls"));
    AddBalls({5});
    EXPECT_THAT(TakeEvents(), ElementsAre("clear", "ball 5 at 0"));
}

TEST_F(CommandRecord, TotalIncludesClearedBalls) {
    AddBalls({1, 2, 3, 4, 5});
    EXPECT_EQ(record.TotalBallCount(), 5);
}

TEST_F(CommandRecord, ShorterLimitCompletesCommand) {
    AddBalls({1, 2, 3});
    TakeEvents();
    record.ChangeMaxRecord(3);
    EXPECT_THAT(TakeEvents(), ElementsAre("full with 3 balls"));
    AddBalls({4});
    EXPECT_THAT(TakeEvents(), ElementsAre("clear", "ball 4 at 0"));
}

TEST_F(CommandRecord, CompletedCommandMayShortenLimitAgain) {
    const Subscription skill =
        record.OnRecordFull.Subscribe([this](const auto&) { record.ChangeMaxRecord(2); });
    AddBalls({1, 2, 3});
    TakeEvents();
    record.ChangeMaxRecord(3);
    EXPECT_THAT(TakeEvents(), ElementsAre("full with 3 balls")) << "it is completed only once";
}

/// A fixture for a team whose only command is 1-2. Each tapped ball adds one point to the gauge.
struct FeverGauge : testing::Test {
    static constexpr int32_t highAttack = 125, lowAttack = 75;
    // The damage with an average attack of 100
    static constexpr int32_t fourBallBonus = 50, ballOfCommand = 15, otherBall = 5;

    Battle& StartBattle() {
        arena.AddCreature(Player).attack = highAttack;
        arena.AddCreature(Player).attack = lowAttack;
        for (auto& entry : arena.setup.playerData) entry.enermy.abilityAttack = 70;
        return arena.StartBattle();
    }
    void TapBalls(const std::vector<int32_t>& balls) {
        for (const int32_t ball : balls) fever.OnReceiveBallInput(ball);
    }
    /// Taps more balls than the gauge needs.
    void FillGauge() { TapBalls(std::vector(120, 1)); }
    /// Starts a fever and collects the given balls.
    void StartFever(const std::vector<int32_t>& balls) {
        FillGauge();
        fever.ActiveFever();
        TapBalls(balls);
    }
    auto CountFeverBalls() const {
        return std::ranges::count_if(battle.ballPoolMgr.GetCurrentBallsList(),
                                     &BattleBallData::IsFever);
    }

    const host::Application app;
    Arena arena;
    Battle& battle = StartBattle();
    BattleFeverMgr& fever = battle.feverMgr;
    ZeqCharacter& strongCreature = *battle.selfTeam.AllCharacters()[0];
    ZeqCharacter& weakCreature = *battle.selfTeam.AllCharacters()[1];
};

TEST_F(FeverGauge, FeverStartsOnlyIfGaugeIsFull) {
    fever.ActiveFever();
    EXPECT_FALSE(fever.WasActivatedThisRound());
    FillGauge();
    fever.ActiveFever();
    EXPECT_TRUE(fever.WasActivatedThisRound());
}

TEST_F(FeverGauge, FullGaugeAddsFeverBall) {
    EXPECT_EQ(CountFeverBalls(), 0);
    FillGauge();
    EXPECT_EQ(CountFeverBalls(), 1);
}

TEST_F(FeverGauge, FeverAddsNoSecondFeverBall) {
    FillGauge();
    fever.ActiveFever();
    fever.Update(0);
    EXPECT_EQ(CountFeverBalls(), 1);
}

TEST_F(FeverGauge, FeverEmptiesGauge) {
    StartFever({});
    EXPECT_FALSE(fever.IsFeverReady());
    constexpr float moreThanDuration = 6;
    fever.Update(moreThanDuration);
    EXPECT_EQ(fever.State(), BattleFeverMgr::FeverState::Charge);
    EXPECT_EQ(fever.FeverValue(), 0);
}

TEST_F(FeverGauge, DamageDependsOnCollectedBalls) {
    StartFever({1, 2, 1, 2, 1, 2, 1});
    EXPECT_EQ(fever.CalculateFeverDamage(), fourBallBonus + 7 * ballOfCommand);
    TapBalls({3, 4});
    EXPECT_EQ(fever.CalculateFeverDamage(), 2 * fourBallBonus + 7 * ballOfCommand + 2 * otherBall);
}

TEST_F(FeverGauge, DamageDependsOnAverageAttackOfLivingCreatures) {
    // With these balls, the damage equals the average attack.
    StartFever({1, 2, 1, 3});
    EXPECT_EQ(fever.CalculateFeverDamage(), (highAttack + lowAttack) / 2);
    Arena::Defeat(weakCreature);
    EXPECT_EQ(fever.CalculateFeverDamage(), highAttack);
    Arena::Defeat(strongCreature);
    EXPECT_EQ(fever.CalculateFeverDamage(), 0);
}

TEST_F(FeverGauge, DamageIsRoundedUp) {
    Arena::Defeat(weakCreature);
    StartFever({3});
    EXPECT_EQ(fever.CalculateFeverDamage(), 7) << "5 damage * 125 / 100 attack = 6.25";
}

TEST_F(FeverGauge, DamageIncludesAllFeversOfRound) {
    StartFever({1, 2, 1, 2, 1});
    fever.StopFever();
    StartFever({1, 2});
    EXPECT_EQ(fever.CalculateFeverDamage(), fourBallBonus + 7 * ballOfCommand);
}

TEST_F(FeverGauge, DamageExcludesPreviousRounds) {
    StartFever({1, 2, 1, 2, 1});
    fever.StopFever();
    ++battle.currentRound;
    EXPECT_FALSE(fever.WasActivatedThisRound());
    StartFever({});
    EXPECT_EQ(fever.CalculateFeverDamage(), 0);
}

/// A fixture for skills with the commands 1-2, 3-4 and 5-5.
struct FeverCharge : testing::Test {
    static constexpr int32_t skill12 = Arena::basicAttack;
    static constexpr int32_t skill34 = Arena::firstSkill;
    static constexpr int32_t skill55 = skill34 + 1;

    /// Returns by how much each tapped ball fills the gauge of a creature with the given skills.
    static float GetChargePerBall(std::vector<int32_t> skills) {
        Arena arena({Arena::MakeAttack({3, 4}), Arena::MakeAttack({5, 5})});
        arena.AddCreature(Player, std::move(skills));
        return arena.StartBattle().feverMgr.CurrentIncrement();
    }
};

TEST_F(FeverCharge, DependsOnNumberOfCommandColours) {
    EXPECT_EQ(GetChargePerBall({skill12}), 1) << "two colours";
    EXPECT_EQ(GetChargePerBall({skill12, skill55}), 0.5f) << "three colours";
    EXPECT_EQ(GetChargePerBall({skill12, skill34}), 0.5f) << "four colours";
    EXPECT_EQ(GetChargePerBall({skill12, skill34, skill55}), 0.25f) << "five colours";
}

TEST_F(FeverCharge, UnknownSkillIsIgnored) {
    constexpr int32_t unknownSkill = 99;
    EXPECT_EQ(GetChargePerBall({skill12, unknownSkill}), 1);
}

/// A fixture for QTEs with the commands 1-2 and 2-3-4.
struct QteHandlers : testing::Test {
    static constexpr int32_t command12 = Arena::basicAttack;
    static constexpr int32_t command234 = Arena::firstSkill;
    /// A colour that no condition requires.
    static constexpr int32_t otherColour = 9;

    static void Tap(BattleQTEBaseHandler& handler, const std::vector<int32_t>& balls) {
        constexpr float timeLeft = 1;
        for (const int32_t ball : balls) handler.OnBallClick(ball, timeLeft);
    }
    /// Returns the score after tapping the given balls.
    static int32_t GetScore(BattleQTEBaseHandler&& handler, const std::vector<int32_t>& balls) {
        Tap(handler, balls);
        return handler.CalculateScore();
    }

    Arena arena{std::vector{Arena::MakeAttack({2, 3, 4})}};
    BattleQTEData qte;
};

TEST_F(QteHandlers, SpeedContestCountsOnlyRequiredBalls) {
    qte.condition = {{.key = 1, .amount = 3}, {.key = 2, .amount = 2}};
    qte.category = static_cast<int32_t>(BattleQTEBaseHandler::Category::Time);
    EXPECT_EQ(GetScore(BattleQTEBallHandler(qte), {1, 1, 1, 1}), 3);
    EXPECT_EQ(GetScore(BattleQTEBallHandler(qte), {1, 1, 1, 1, 2, 2}), 3 + 2);
}

TEST_F(QteHandlers, QuantityContestCountsAllBallsOfRequiredColours) {
    qte.condition = {{.key = 1, .amount = 3}};
    qte.category = static_cast<int32_t>(BattleQTEBaseHandler::Category::Quantity);
    EXPECT_EQ(GetScore(BattleQTEBallHandler(qte), {1, 1, 1, 1, otherColour}), 4);
}

TEST_F(QteHandlers, CommandsCountInEachGroupOfFourBalls) {
    qte.condition = {{.key = command12, .amount = 3}, {.key = command234, .amount = 2}};
    const auto getScore = [&](const std::vector<int32_t>& balls) {
        return GetScore(BattleQTECommandHandler(qte, arena.data.GetCommandData()), balls);
    };
    EXPECT_EQ(getScore({1, 2, 1}), 0) << "the group isn't complete";
    EXPECT_EQ(getScore({1, 2, 1, 2}), 2) << "1-2 occurs twice";
    EXPECT_EQ(getScore({1, 2, 3, 4}), 2) << "1-2 and 2-3-4 occur";
    EXPECT_EQ(getScore({1, 2, 3, 4, 1, 2}), 2) << "the second group isn't complete";
    EXPECT_EQ(getScore({1, 2, 3, 4, 1, 2, otherColour, otherColour}), 3)
        << "1-2 also occurs in the second group";
}

TEST_F(QteHandlers, HitContestsCountEveryBall) {
    qte.condition = {{.key = -1, .amount = 3}};
    EXPECT_EQ(GetScore(BattleQTETotalHitHandler(qte), {1, 2, 6}), 3);
}

TEST_F(QteHandlers, ComboContestsCountTriggeredSkills) {
    arena.AddCreature(Player, {command12, command234});
    const BattleSkillDetectMgr detection(arena.data, arena.setup.playerData);
    qte.condition = {{.key = -1, .amount = 3}};
    EXPECT_EQ(GetScore(BattleQTEComboHandler(qte, detection), {1, 2, 3, 4, 1, 2}), 2)
        << "the last two balls don't complete a group";
}

TEST_F(QteHandlers, BallContestShowsMissingColours) {
    qte.condition = {{.key = 2, .amount = 1}, {.key = 1, .amount = 1}};
    BattleQTEBallHandler handler(qte);
    EXPECT_THAT(handler.GetNextRequirementBall(), ElementsAre(2, 1));
    Tap(handler, {2});
    EXPECT_THAT(handler.GetNextRequirementBall(), ElementsAre(1));
}

TEST_F(QteHandlers, CommandContestShowsOnlyFirstCommand) {
    qte.condition = {{.key = command234, .amount = 1}, {.key = command12, .amount = 1}};
    BattleQTECommandHandler handler(qte, arena.data.GetCommandData());
    EXPECT_THAT(handler.GetNextRequirementBall(), ElementsAre(2));
    Tap(handler, {2});
    EXPECT_THAT(handler.GetNextRequirementBall(), ElementsAre(3));
    Tap(handler, {3, 4});
    EXPECT_THAT(handler.GetNextRequirementBall(), IsEmpty()) << "the first command is complete";
}

TEST_F(QteHandlers, WrongBallTakesPlaceInShownCommand) {
    qte.condition = {{.key = command234, .amount = 1}};
    BattleQTECommandHandler handler(qte, arena.data.GetCommandData());
    Tap(handler, {2, otherColour});
    EXPECT_THAT(handler.GetNextRequirementBall(), ElementsAre(4));
}

TEST_F(QteHandlers, CommandContestShowsWhichBallsWereRight) {
    qte.condition = {{.key = command234, .amount = 1}};
    BattleQTECommandHandler handler(qte, arena.data.GetCommandData());
    Tap(handler, {2, otherColour, 4});
    EXPECT_THAT(handler.GetTapMatches(), ElementsAre(true, false, true, false))
        << "the fourth ball hasn't been tapped yet";
}

}  // namespace
}  // namespace ruvo
