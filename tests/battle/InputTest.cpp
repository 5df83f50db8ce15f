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
    EXPECT_THAT(countBalls({-1, 1, NAN, INFINITY, 1}), ElementsAre(0, 18, 0, 0, 18));
}

struct BallPoolTest : testing::Test {
    using Change = BallPoolMgr::BallChangeType;

    void StartBattle(std::vector<Arena::Skill> skills = {}) {
        arena.emplace(skills);
        ballPool = &arena->StartBattle().ballPoolMgr;
        subscription = ballPool->OnBallChanged.Subscribe([this](Change type, const auto& balls) {
            changes.emplace_back(static_cast<int32_t>(type), static_cast<int32_t>(balls.size()));
        });
        ballPool->Init();
    }
    int32_t BallCount() const {
        return static_cast<int32_t>(ballPool->GetCurrentBallsList().size());
    }
    std::vector<std::pair<int32_t, int32_t>> TakeChanges() { return std::exchange(changes, {}); }

    host::Application app;
    std::optional<Arena> arena;
    BallPoolMgr* ballPool = nullptr;
    std::vector<std::pair<int32_t, int32_t>> changes;
    Subscription subscription;
};

using BallChange = std::pair<int32_t, int32_t>;

TEST_F(BallPoolTest, ReplacementBallsHaveUniqueIds) {
    StartBattle();
    EXPECT_THAT(TakeChanges(), ElementsAre(BallChange(0, 18)));
    ballPool->CreateFeverBall();
    EXPECT_THAT(TakeChanges(), ElementsAre(BallChange(0, 1)));
    std::set<int32_t> uids;
    for (int i = 0; i < 100; ++i) {
        const int32_t uid = ballPool->GetCurrentBallsList().front().uid;
        EXPECT_TRUE(uids.insert(uid).second);
        ballPool->OnBallClick(uid);
        ballPool->OnBallClick(uid);
    }
    EXPECT_EQ(changes.size(), 199u)
        << "the fever ball isn't replaced, and clicks on removed balls are ignored";
    EXPECT_EQ(BallCount(), 18);
    EXPECT_FALSE(ballPool->GetFeverBall());
    EXPECT_TRUE(uids.contains(38));
}

TEST_F(BallPoolTest, SkillsChangeBallColoursAndAmounts) {
    using enum Def::SkillTypeGroup;
    StartBattle({{ChangeBallColor, {1, 2}},
                 {ChangeBallColorOccurrenceRate, {7, 3}},
                 {ChangeBallColorOccurrenceRate, {7, -5}},
                 {ChangeBallAmount, {-9}},
                 {ChangeBallAmount, {2}},
                 {ClearBall, {}}});
    const auto useSkill = [&](int32_t skill) {
        return ballPool->OnActiveSkill(arena->GetSkill(skill));
    };
    EXPECT_TRUE(useSkill(2));
    EXPECT_TRUE(std::ranges::none_of(ballPool->GetCurrentBallsList(),
                                     [](const auto& ball) { return ball.ballId == 1; }));
    TakeChanges();
    useSkill(3);
    EXPECT_THAT(TakeChanges(), ElementsAre(BallChange(0, 3)));
    ballPool->OnBallClick(ballPool->GetCurrentBallsList().back().uid);
    EXPECT_EQ(BallCount(), 20) << "extra balls aren't replaced";
    TakeChanges();
    useSkill(4);
    EXPECT_THAT(TakeChanges(), ElementsAre(BallChange(1, 2))) << "only two balls were left";
    ballPool->CreateFeverBall();
    useSkill(5);
    EXPECT_EQ(BallCount(), 10);
    useSkill(5);
    EXPECT_EQ(BallCount(), 1) << "the fever ball stays";
    EXPECT_FALSE(useSkill(5)) << "there are too few balls";
    const int32_t feverBallUid = ballPool->GetFeverBall()->uid;
    TakeChanges();
    useSkill(7);
    EXPECT_THAT(TakeChanges(), ElementsAre(BallChange(1, 1), BallChange(0, 1), BallChange(0, 19)));
    EXPECT_NE(ballPool->GetFeverBall()->uid, feverBallUid);
    useSkill(6);
    EXPECT_EQ(BallCount(), 21);
    EXPECT_FALSE(useSkill(1));
}

struct BallRecordListener {
    explicit BallRecordListener(BattleBallRecordMgr& record)
        : subscriptions{record.OnRecordChanged.Subscribe([this](int32_t place, int32_t ball) {
                            text += std::to_string(place) + ":" + std::to_string(ball) + " ";
                        }),
                        record.OnRecordFull.Subscribe([this](const auto& balls) {
                            text += "full" + std::to_string(balls.size()) + " ";
                            if (onRecordFull) onRecordFull();
                        }),
                        record.OnRecordClear.Subscribe([this] { text += "clear "; })} {}
    std::string text;
    std::function<void()> onRecordFull;
    std::array<Subscription, 3> subscriptions;
};

TEST(CommandRecord, FullRecordIsClearedByNextBall) {
    BattleBallRecordMgr record;
    BallRecordListener log(record);
    for (const int32_t ball : {1, 2, 3, 4, 5}) record.AddBall(ball);
    EXPECT_EQ(log.text, "0:1 1:2 2:3 3:4 full4 clear 0:5 ");
    EXPECT_EQ(record.TotalBallCount(), 5);

    record.AddBall(6);
    record.AddBall(7);
    log.text.clear();
    log.onRecordFull = [&] { record.ChangeMaxRecord(2); };
    record.ChangeMaxRecord(3);
    EXPECT_EQ(log.text, "full3 ");
    record.AddBall(8);
    EXPECT_EQ(log.text, "full3 clear 0:8 ");
}

TEST(Fever, AttackDamageDependsOnCollectedBalls) {
    const host::Application app;
    Arena arena;
    arena.AddCreature(Player).attack = 150;
    arena.AddCreature(Player).attack = 120;
    for (auto& entry : arena.setup.playerData) entry.enermy.abilityAttack = 70;
    Battle& battle = arena.StartBattle();
    BattleFeverMgr& fever = battle.feverMgr;
    const auto fill = [&] {
        for (int i = 0; i < 120; ++i) fever.OnReceiveBallInput(1);
    };
    const auto collectBalls = [&](std::vector<int32_t> balls) {
        for (const int32_t ball : balls) fever.OnReceiveBallInput(ball);
    };
    fever.ActiveFever();
    EXPECT_FALSE(fever.WasActivatedThisRound()) << "the gauge is empty";
    fill();
    EXPECT_EQ(battle.ballPoolMgr.GetCurrentBallsList().size(), 1u)
        << "only one fever ball is created";
    fever.ActiveFever();
    fever.Update(0);
    EXPECT_FALSE(fever.IsFeverReady()) << "a fever ball is only created while the gauge is filling";
    collectBalls({1, 2, 1, 2, 1});
    fever.Update(6);
    EXPECT_EQ(fever.State(), BattleFeverMgr::FeverState::Charge);
    EXPECT_EQ(fever.FeverValue(), 0);

    fill();
    fever.ActiveFever();
    collectBalls({1, 2});
    EXPECT_EQ(fever.CalculateFeverDamage(), 210)
        << "the seven balls contain one command of four balls";
    collectBalls({3, 4});
    EXPECT_EQ(fever.CalculateFeverDamage(), 291) << "both fevers of the round count";
    for (ZeqCharacter* character : battle.selfTeam.AllCharacters()) character->OnHurt(100);
    EXPECT_EQ(fever.CalculateFeverDamage(), 0) << "nobody is left to attack";
    for (ZeqCharacter* character : battle.selfTeam.AllCharacters()) character->OnResurrect(100);
    ++battle.currentRound;
    EXPECT_FALSE(fever.WasActivatedThisRound());
    fever.StopFever();
    fill();
    fever.ActiveFever();
    EXPECT_EQ(fever.CalculateFeverDamage(), 0) << "balls from the previous round don't count";
}

TEST(Fever, ChargeRateDependsOnTeamsBallColours) {
    Arena arena({{Def::SkillTypeGroup::ATK, {1}, Json::object(), {3, 4}},
                 {Def::SkillTypeGroup::ATK, {1}, Json::object(), {5, 5}}});
    const auto increment = [&](std::vector<int32_t> skills) {
        arena.setup.playerData.clear();
        arena.AddCreature(Player, std::move(skills));
        return arena.StartBattle().feverMgr.CurrentIncrement();
    };
    EXPECT_EQ(increment({1}), 1);
    EXPECT_EQ(increment({1, 3}), 0.5f);
    EXPECT_EQ(increment({1, 2}), 0.5f);
    EXPECT_EQ(increment({1, 2, 3, 99}), 0.25f);
}

/// Returns the QTE score after tapping the given balls.
int32_t GetQteScore(BattleQTEBaseHandler&& handler, const std::vector<int32_t>& balls) {
    for (const int32_t ball : balls) handler.OnBallClick(ball, 1);
    return handler.CalculateScore();
}

TEST(Qte, EachTypeHasItsOwnScoringRule) {
    Arena arena({{Def::SkillTypeGroup::ATK, {1}, Json::object(), {2, 3, 4}}});
    arena.AddCreature(Player, {1, 2});
    const BattleSkillDetectMgr detection(arena.data, arena.setup.playerData);
    const auto& commands = arena.data.GetCommandData();
    BattleQTEData qteData;
    qteData.condition = {{1, 3}, {2, 2}};
    EXPECT_EQ(GetQteScore(BattleQTEBallHandler(qteData), {1, 1, 1, 1, 9}), 3);
    EXPECT_EQ(GetQteScore(BattleQTEBallHandler(qteData), {1, 1, 1, 1, 2, 2}), 5);
    qteData.category = 1;
    EXPECT_EQ(GetQteScore(BattleQTEBallHandler(qteData), {1, 1, 1, 1}), 4);
    EXPECT_EQ(GetQteScore(BattleQTECommandHandler(qteData, commands), {1, 2, 1}), 0);
    EXPECT_EQ(GetQteScore(BattleQTECommandHandler(qteData, commands), {1, 2, 1, 2}), 2);
    EXPECT_EQ(GetQteScore(BattleQTECommandHandler(qteData, commands), {1, 2, 3, 4, 1, 2}), 2);
    qteData.condition = {{-1, 3}};
    EXPECT_EQ(GetQteScore(BattleQTETotalHitHandler(qteData), {1, 2, 6}), 3);
    EXPECT_EQ(GetQteScore(BattleQTEComboHandler(qteData, detection), {1, 2, 3, 4, 1, 2}), 2);
}

TEST(Qte, FindsNextRequiredBalls) {
    Arena arena({{Def::SkillTypeGroup::ATK, {1}, Json::object(), {2, 3, 4}}});
    BattleQTEData qteData;
    qteData.condition = {{2, 1}, {1, 1}};
    BattleQTEBallHandler balls(qteData);
    balls.OnBallClick(2, 1);
    EXPECT_THAT(balls.GetNextRequirementBall(), ElementsAre(1));
    BattleQTECommandHandler command(qteData, arena.data.GetCommandData());
    command.OnBallClick(2, 1);
    command.OnBallClick(9, 1);
    EXPECT_THAT(command.GetNextRequirementBall(), ElementsAre(4));
    EXPECT_THAT(command.GetTapMatches(), ElementsAre(true, false, false, false));
    command.OnBallClick(4, 1);
    EXPECT_THAT(command.GetNextRequirementBall(), IsEmpty()) << "the command has three balls";
}

}  // namespace
}  // namespace ruvo
