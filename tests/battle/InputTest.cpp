#include <gmock/gmock.h>

#include "battle/rules/input/BattleQTEHandlers.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Skills.h"
#include "host/Application.h"
#include "tests/battle/Arena.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using enum Def::SkillTypeGroup;
using enum Def::TeamSide;

TEST(BallSequence, BallCountsMatchRequestedRatios) {
    const auto countBalls = [](const std::vector<float>& ratio) {
        std::vector<int32_t> result(ratio.size());
        for (const int32_t ball : GenerateBallSequence(ratio)) {
            ++result[static_cast<std::size_t>(ball - 1)];
        }
        return result;
    };
    EXPECT_THAT(countBalls(std::vector(6, 0.16f)), ElementsAre(6, 6, 6, 6, 6, 6));
    EXPECT_THAT(countBalls(std::vector(5, 0.2f)), ElementsAre(7, 7, 7, 7, 7));
    EXPECT_THAT(countBalls({0.32f, 0.32f, 0.16f, 0.16f, 0.16f, 0.16f}),
                ElementsAre(9, 9, 5, 5, 5, 5));
    EXPECT_THAT(countBalls({0, 0}), ElementsAre(0, 0));
    EXPECT_THAT(countBalls({-1, 1, NAN, INFINITY, 1}), ElementsAre(0, 18, 0, 0, 18))
        << "invalid ratios count as 0";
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
    }
    /// Applies a skill to the board. Returns false if the skill doesn't affect the board.
    bool UseSkill(Def::SkillTypeGroup group, std::vector<float> param) {
        const Arena skillArena({{group, std::move(param)}});
        return ballPool.OnActiveSkill(skillArena.GetSkill(Arena::firstSkill));
    }
    const BattleBalls& Board() const { return ballPool.GetCurrentBallsList(); }
    /// Returns the changes since the last call, such as "add 1" for an added ball.
    std::vector<std::string> TakeChanges() { return std::exchange(changes, {}); }

    host::Application app;
    Arena arena;
    BallPoolMgr& ballPool = arena.StartBattle().ballPoolMgr;
    std::vector<std::string> changes;
    Subscription subscription;
};

TEST_F(BallPoolTest, TappedBallIsReplaced) {
    // The fever ball doesn't count towards the 18 balls.
    ballPool.CreateFeverBall();
    const int32_t tappedBall = Board().front().uid;
    ballPool.OnBallClick(tappedBall);
    EXPECT_THAT(TakeChanges(), ElementsAre("add 18", "add 1", "remove 1", "add 19"))
        << "a refill reports all balls";
    ballPool.OnBallClick(tappedBall);
    EXPECT_THAT(TakeChanges(), IsEmpty()) << "the ball is no longer on the board";
}

TEST_F(BallPoolTest, FeverBallIsNotReplaced) {
    TakeChanges();
    ballPool.CreateFeverBall();
    ballPool.OnBallClick(ballPool.GetFeverBall()->uid);
    EXPECT_THAT(TakeChanges(), ElementsAre("add 1", "remove 1"));
    EXPECT_FALSE(ballPool.GetFeverBall());
}

TEST_F(BallPoolTest, BoardIsRefilledWithNewBalls) {
    ballPool.CreateFeverBall();
    TakeChanges();
    // Taps all balls of the first two pools, which contain 36 balls each.
    constexpr std::size_t tapCount = 100;
    std::set<int32_t> tappedBalls;
    while (tappedBalls.size() < tapCount) {
        const int32_t uid = Board().front().uid;
        ASSERT_TRUE(tappedBalls.insert(uid).second) << "the ID " << uid << " is used twice";
        ballPool.OnBallClick(uid);
    }
    EXPECT_TRUE(tappedBalls.contains(38)) << "follows the first 36 balls and the fever ball";
    EXPECT_EQ(Board().size(), 18u);
    EXPECT_EQ(changes.size(), 2 * tapCount - 1)
        << "all balls except the fever ball are removed and replaced";
}

TEST_F(BallPoolTest, SkillChangesBallColour) {
    constexpr int32_t fire = 1, wood = 2;
    EXPECT_TRUE(UseSkill(ChangeBallColor, {fire, wood}));
    EXPECT_THAT(Board(), testing::Each(testing::Field(&BattleBallData::ballId, testing::Ne(fire))));
}

TEST_F(BallPoolTest, SkillAddsOrRemovesBallsOfOneColour) {
    constexpr int32_t unusedColour = 7;
    TakeChanges();
    UseSkill(ChangeBallColorOccurrenceRate, {unusedColour, 3});
    EXPECT_THAT(TakeChanges(), ElementsAre("add 3"));
    ballPool.OnBallClick(Board().back().uid);
    EXPECT_THAT(TakeChanges(), ElementsAre("remove 1")) << "extra balls aren't replaced";
    UseSkill(ChangeBallColorOccurrenceRate, {unusedColour, -5});
    EXPECT_THAT(TakeChanges(), ElementsAre("remove 2")) << "only two balls were left";
}

TEST_F(BallPoolTest, SkillAddsOrRemovesRandomBalls) {
    UseSkill(ChangeBallAmount, {2});
    EXPECT_EQ(Board().size(), 20u);
    UseSkill(ChangeBallAmount, {-10});
    UseSkill(ChangeBallAmount, {-1});
    EXPECT_EQ(Board().size(), 9u);
    EXPECT_FALSE(UseSkill(ChangeBallAmount, {-1})) << "the skill needs at least 10 balls";
}

TEST_F(BallPoolTest, SkillNeverRemovesFeverBall) {
    ballPool.CreateFeverBall();
    UseSkill(ChangeBallAmount, {-18});
    ASSERT_EQ(Board().size(), 1u);
    EXPECT_TRUE(Board().front().IsFever());
}

TEST_F(BallPoolTest, SkillReplacesAllBalls) {
    ballPool.CreateFeverBall();
    const int32_t feverBall = ballPool.GetFeverBall()->uid;
    TakeChanges();
    UseSkill(ClearBall, {});
    EXPECT_THAT(TakeChanges(), ElementsAre("remove 19", "add 1", "add 19"));
    EXPECT_NE(ballPool.GetFeverBall()->uid, feverBall) << "there is a new fever ball, too";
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
    EXPECT_EQ(record.TotalBallCount(), 5);
}

TEST_F(CommandRecord, ShorterLimitCompletesCommandOnce) {
    AddBalls({1, 2, 3});
    TakeEvents();
    // The completed command triggers a skill that lowers the limit again.
    const Subscription skill =
        record.OnRecordFull.Subscribe([this](const auto&) { record.ChangeMaxRecord(2); });
    record.ChangeMaxRecord(3);
    EXPECT_THAT(TakeEvents(), ElementsAre("full with 3 balls"));
    AddBalls({4});
    EXPECT_THAT(TakeEvents(), ElementsAre("clear", "ball 4 at 0"));
}

/// A fixture for a team whose only command is 1-2. Each tapped ball adds one point to the gauge.
struct FeverGauge : testing::Test {
    Battle& StartBattle() {
        arena.AddCreature(Player).attack = 150;
        arena.AddCreature(Player).attack = 120;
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
};

TEST_F(FeverGauge, FeverStartsOnlyIfGaugeIsFull) {
    fever.ActiveFever();
    EXPECT_FALSE(fever.WasActivatedThisRound());

    FillGauge();
    EXPECT_EQ(CountFeverBalls(), 1);
    fever.ActiveFever();
    EXPECT_TRUE(fever.WasActivatedThisRound());
}

TEST_F(FeverGauge, FeverEmptiesGauge) {
    StartFever({});
    fever.Update(0);
    EXPECT_FALSE(fever.IsFeverReady());
    EXPECT_EQ(CountFeverBalls(), 1) << "no other fever ball appears during the fever";

    constexpr float moreThanDuration = 6;
    fever.Update(moreThanDuration);
    EXPECT_EQ(fever.State(), BattleFeverMgr::FeverState::Charge);
    EXPECT_EQ(fever.FeverValue(), 0);
}

TEST_F(FeverGauge, DamageDependsOnCollectedBallsAndAttack) {
    StartFever({1, 2, 1, 2, 1, 2, 1});
    EXPECT_EQ(fever.CalculateFeverDamage(), 210)
        << "(10 for four balls + 7 * 3) * 0.05 * 135 average attack = 209.25";
    TapBalls({3, 4});
    EXPECT_EQ(fever.CalculateFeverDamage(), 291)
        << "(2 * 10 + 7 * 3 + 2 * 1 for colours without a command) * 0.05 * 135 = 290.25";

    for (ZeqCharacter* character : battle.selfTeam.AllCharacters()) character->OnHurt(100);
    EXPECT_EQ(fever.CalculateFeverDamage(), 0) << "nobody is left to attack";
}

TEST_F(FeverGauge, DamageIncludesAllFeversOfRound) {
    StartFever({1, 2, 1, 2, 1});
    fever.StopFever();
    StartFever({1, 2});
    EXPECT_EQ(fever.CalculateFeverDamage(), 210) << "the same as for seven balls in one fever";
    fever.StopFever();

    ++battle.currentRound;
    EXPECT_FALSE(fever.WasActivatedThisRound());
    StartFever({});
    EXPECT_EQ(fever.CalculateFeverDamage(), 0) << "balls from the previous round don't count";
}

TEST(FeverCharge, DependsOnNumberOfCommandColours) {
    Arena arena({Arena::MakeAttack({3, 4}), Arena::MakeAttack({5, 5})});
    constexpr int32_t skill12 = Arena::basicAttack;
    constexpr int32_t skill34 = Arena::firstSkill;
    constexpr int32_t skill55 = skill34 + 1;
    constexpr int32_t unknownSkill = 99;
    const auto getChargePerBall = [&](std::vector<int32_t> skills) {
        arena.setup.playerData.clear();
        arena.AddCreature(Player, std::move(skills));
        return arena.StartBattle().feverMgr.CurrentIncrement();
    };
    EXPECT_EQ(getChargePerBall({skill12}), 1) << "two colours";
    EXPECT_EQ(getChargePerBall({skill12, skill55}), 0.5f) << "three colours";
    EXPECT_EQ(getChargePerBall({skill12, skill34}), 0.5f) << "four colours";
    EXPECT_EQ(getChargePerBall({skill12, skill34, skill55, unknownSkill}), 0.25f) << "five colours";
}

/// A fixture for QTEs with the commands 1-2 and 2-3-4.
struct QteHandlers : testing::Test {
    static constexpr int32_t command12 = Arena::basicAttack;
    static constexpr int32_t command234 = Arena::firstSkill;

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

TEST_F(QteHandlers, SpeedContestsLimitBallsOfEachColour) {
    qte.condition = {{.key = 1, .amount = 3}, {.key = 2, .amount = 2}};
    EXPECT_EQ(GetScore(BattleQTEBallHandler(qte), {1, 1, 1, 1, 9}), 3);
    EXPECT_EQ(GetScore(BattleQTEBallHandler(qte), {1, 1, 1, 1, 2, 2}), 5);

    qte.category = static_cast<int32_t>(BattleQTEBaseHandler::Category::Quantity);
    EXPECT_EQ(GetScore(BattleQTEBallHandler(qte), {1, 1, 1, 1}), 4);
}

TEST_F(QteHandlers, CommandsCountInEachGroupOfFourBalls) {
    qte.condition = {{.key = command12, .amount = 3}, {.key = command234, .amount = 2}};
    const auto getScore = [&](const std::vector<int32_t>& balls) {
        return GetScore(BattleQTECommandHandler(qte, arena.data.GetCommandData()), balls);
    };
    EXPECT_EQ(getScore({1, 2, 1}), 0) << "the group isn't complete";
    EXPECT_EQ(getScore({1, 2, 1, 2}), 2);
    EXPECT_EQ(getScore({1, 2, 3, 4, 1, 2}), 2) << "each command occurs in the first group";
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
    Tap(handler, {2});
    EXPECT_THAT(handler.GetNextRequirementBall(), ElementsAre(1));
}

TEST_F(QteHandlers, CommandContestShowsNextBallOfFirstCommand) {
    qte.condition = {{.key = command234, .amount = 1}, {.key = command12, .amount = 1}};
    BattleQTECommandHandler handler(qte, arena.data.GetCommandData());
    constexpr int32_t wrongBall = 9;
    Tap(handler, {2, wrongBall});
    EXPECT_THAT(handler.GetNextRequirementBall(), ElementsAre(4));
    EXPECT_THAT(handler.GetTapMatches(), ElementsAre(true, false, false, false));
    Tap(handler, {4});
    EXPECT_THAT(handler.GetNextRequirementBall(), IsEmpty()) << "the command has three balls";
}

}  // namespace
}  // namespace ruvo
