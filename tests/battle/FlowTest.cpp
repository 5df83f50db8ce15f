#include <gmock/gmock.h>

#include "bench/battle/HeadlessPartners.h"
#include "host/time/Clock.h"
#include "tests/battle/Arena.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using enum Def::TeamSide;

/// Notes what it is asked to do.
struct Stage : HeadlessStage {
    using HeadlessStage::HeadlessStage;
    void Destroy(ZeqCharacter& character, Callback onEnd) override {
        fading.push_back(&character);
        HeadlessStage::Destroy(character, std::move(onEnd));
    }
    std::vector<ZeqCharacter*> fading;
};

struct Interface : HeadlessInterface {
    using HeadlessInterface::HeadlessInterface;
    void ShowInput(Callback onShown) override {
        ++inputs;
        HeadlessInterface::ShowInput(std::move(onShown));
    }
    void ShowResult(const BattleResultData& data) override { results.push_back(data); }
    int inputs = 0;
    std::vector<BattleResultData> results;
};

struct Outside : HeadlessOutside {
    bool Send(const BattleRequest& request) override {
        sent.push_back(request);
        return isConnected;
    }
    bool BattleAuto() const override { return isAuto; }
    std::vector<BattleRequest> sent;
    bool isConnected = true;
    bool isAuto = true;
};

/// Leaves every step to the server, who is silent unless the test speaks.
struct SilentServer : IMainGameStateHandler {
    explicit SilentServer(std::vector<NetState>& steps) : steps(steps) {}
    void OnMainGameStateChanged(NetState state, const BattleRequest&) override {
        steps.push_back(state);
    }
    std::vector<NetState>& steps;
};

struct Flow : testing::Test {
    MainGameMgr& Begin(std::unique_ptr<IMainGameStateHandler> network = nullptr) {
        arena.Fill();
        Service<StaticDataContainer>().Load(arena.tables, "the arena");
        auto& mgr = MainGameMgr::Instance();
        mgr.Init(arena.setup, {stage, displayUI, outside}, std::move(network));
        return mgr;
    }
    /// Plays until nothing happens without time passing.
    void Settle() {
        while (ticks.Run()) {
        }
    }
    void PlayUntil(const std::function<bool()>& isDone) {
        for (int i = 0; i < 1000 && !isDone(); ++i) {
            if (!ticks.Run()) app.Frame(1);
        }
        ASSERT_TRUE(isDone());
    }

    host::Application app;
    Arena arena;
    Ticks ticks{false};
    Stage stage{ticks};
    Interface displayUI{ticks};
    Outside outside;
};

TEST_F(Flow, TheEndIsReportedUntilTheConnectionTakesIt) {
    MainGameMgr& mgr = Begin();
    outside.isConnected = false;
    PlayUntil([&] { return !outside.sent.empty(); });
    outside.isConnected = true;
    mgr.SendRoundNext();
    mgr.SendRoundNext();
    EXPECT_EQ(outside.sent.size(), 2u);
    EXPECT_EQ(std::get<C2SFinishAggressionRequest>(outside.sent[1]).win,
              mgr.GetBattle().Result() == Battle::ResultState::Victory ? NetFinishStatus::Win
                                                                       : NetFinishStatus::Lose);
}

TEST_F(Flow, AnswersOfTheServerStopTheBattleOnce) {
    MainGameMgr& mgr = Begin();
    PlayUntil(
        [&] { return mgr.CurrentGameState() == MainGameMgr::GameState::AttackPlaybackStart; });
    const int32_t draws = mgr.GetBattle().random.DrawCount();
    BattleReward reward;
    reward.firstItems = {{1, {}, 5}};
    reward.fixedItems = {{2, {}, 6}};
    mgr.OnGameEnd(reward);
    mgr.OnGameEnd({});
    Settle();
    app.Frame(10);
    Settle();
    EXPECT_EQ(mgr.GetBattle().random.DrawCount(), draws);
    ASSERT_EQ(displayUI.results.size(), 1u);
    EXPECT_EQ(displayUI.results[0].items.size(), 2u);
    EXPECT_EQ(displayUI.results[0].ruvoExp.size(), 1u) << "every creature is shown";
}

TEST_F(Flow, GivingUpIsReportedAsSuch) {
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    MainGameMgr& mgr = Begin();
    PlayUntil([&] { return mgr.CurrentGameState() == MainGameMgr::GameState::Input; });
    mgr.QuitGame();
    mgr.QuitGame();
    for (int i = 0; i < 20; ++i) {
        Settle();
        app.Frame(1);
    }
    ASSERT_EQ(outside.sent.size(), 1u);
    const auto& report = std::get<C2SFinishDungeonRequest>(outside.sent[0]);
    EXPECT_EQ(report.win, NetFinishStatus::Retire);
    EXPECT_THAT(*report.hp, ElementsAre(0, 0, 0));
}

TEST_F(Flow, ReservesComeWhenAllTheFallenHaveGone) {
    for (int i = 0; i < 4; ++i) arena.Add(Enemy).hp = 1;
    arena.Add(Player).hp = 9999;
    MainGameMgr& mgr = Begin();
    const auto& enemyTeam = mgr.GetBattle().enemyTeam;
    for (ZeqCharacter* enemy : enemyTeam.AllCharacters()) {
        if (enemy->BattleUID() != 2) enemy->OnHurt(1);
    }
    PlayUntil([&] { return !stage.fading.empty(); });
    EXPECT_GE(stage.fading.size(), 2u) << "all begin to fade before the first has gone";
    EXPECT_EQ(enemyTeam.BackUpCharacters().size(), 1u);
    ticks.Run();
    EXPECT_TRUE(enemyTeam.BackUpCharacters().empty());
}

TEST_F(Flow, AClearRuleIsFirstAskedWhenTheRoundIsPlanned) {
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    arena.setup.dungeonId = 1;  // won by living through no round at all
    MainGameMgr& mgr = Begin();
    PlayUntil([&] { return !outside.sent.empty(); });
    EXPECT_EQ(mgr.GetBattle().Result(), Battle::ResultState::Victory);
    EXPECT_FALSE(mgr.BattleActionManager().GetActionList().empty());
    EXPECT_EQ(mgr.GetBattle().enemyTeam.AllCharacters()[0]->HP(), 100) << "and nothing is played";
}

TEST_F(Flow, AQteThatDecidesTheBattleLeavesNothingToEnter) {
    Json& skill = arena.tables["skillTypeData"][1];
    skill["group"] = static_cast<int32_t>(Def::SkillTypeGroup::ForceDamage);
    skill["triggerTime"] = static_cast<int32_t>(Def::SkillAddTime::Debuff);
    arena.tables["battleQTEData"] = {{{"id", 0}}, {{"id", 1}, {"duration", 5}}};
    arena.tables["battleQTEResultData"] = {{{"id", 0}}, {{"id", 1}, {"skillid", {1}}}};
    arena.tables["dungeonQTEData"] = {{{"id", 0}},
                                      {{"id", 1}, {"enforceQTEid", 1}, {"enforeQTEResultid", 1}}};
    arena.tables["dungeonChapterData"][0]["Levels"] =
        Json::array({{{"id", 1}, {"maxCost", 3}, {"qteMax", 1}, {"qteRate", 1}, {"QTEs", {1}}}});
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    arena.setup.dungeonId = 1;
    Begin();
    PlayUntil([&] { return !outside.sent.empty(); });
    EXPECT_EQ(displayUI.inputs, 0);
}

TEST_F(Flow, NothingHappensBeforeTheBattleIsSetUp) {
    auto& mgr = MainGameMgr::Instance();
    app.Frame(1);
    mgr.OnReceivePacket({InnerGamePacketType::kGameBattleStart, MPBattleStart()});
    mgr.OnGameEnd({});
    Begin();
    PlayUntil([&] { return !outside.sent.empty(); });
}

TEST_F(Flow, PausingHoldsWhateverIsToggled) {
    const auto& clock = Service<host::Clock>();
    MainGameMgr& mgr = Begin();
    PlayUntil(
        [&] { return mgr.CurrentGameState() == MainGameMgr::GameState::AttackPlaybackStart; });
    mgr.PauseGame(true);
    mgr.TriggerSpeedUp(true);
    EXPECT_EQ(clock.TimeScale(), 0);
    mgr.PauseGame(false);
    EXPECT_EQ(clock.TimeScale(), 1.5f);
    mgr.TriggerSpeedUp(false);
    EXPECT_EQ(clock.TimeScale(), 1);
}

TEST_F(Flow, MessagesWaitForTheirStateAndNoLonger) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    std::vector<NetState> steps;
    MainGameMgr& mgr = Begin(std::make_unique<SilentServer>(steps));
    const BattlePacket start{InnerGamePacketType::kGameBattleStart, MPBattleStart()};
    const BattlePacket skill{InnerGamePacketType::kPvpInputSkillReceivePush,
                             MPPvpInputSkill{{{1, 99}}, 8}};
    const BattlePacket end{InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0}};
    mgr.OnReceivePacket(skill);
    mgr.OnReceivePacket(end);
    Settle();
    EXPECT_THAT(steps, ElementsAre(NetState::net_init_finish)) << "the server has not started yet";
    mgr.OnReceivePacket(start);
    Settle();
    EXPECT_EQ(mgr.CurrentGameState(), MainGameMgr::GameState::Input);
    ASSERT_EQ(mgr.SkillMgr().GetActiveSkill_Enemy().size(), 1u);
    EXPECT_EQ(mgr.SkillMgr().GetActiveSkill_Enemy()[0].activedSkills.size(), 1u);

    // The rival is done already, but the player still has time.
    app.Frame(9);
    EXPECT_EQ(mgr.CurrentGameState(), MainGameMgr::GameState::Input);
    app.Frame(2);
    EXPECT_EQ(steps.back(), NetState::net_send_fever);
    EXPECT_EQ(mgr.CurrentGameState(), MainGameMgr::GameState::AttackPlaybackStart);

    mgr.OnReceivePacket(end);
    mgr.OnReceivePacket(start);
    PlayUntil([&] { return steps.back() == NetState::net_init_finish; });
    Settle();
    EXPECT_EQ(mgr.CurrentGameState(), MainGameMgr::GameState::RoundStart) << "those were late";
}

TEST(BattleTimer, ACountdownWithoutTimeEndsAtOnce) {
    struct Handler : IBattleTimer {
        float GetCountDownTime() override { return time; }
        void OnTimeEnd() override { ++ends; }
        float time = 2;
        int ends = 0;
    } handler;
    BattleTimer timer;
    timer.SetHandlerMgr(&handler);
    timer.ResetTimer();
    timer.Update(5);
    EXPECT_EQ(timer.TimeLeft(), 2) << "not started";
    timer.CountDownStart();
    timer.Update(1.5f);
    EXPECT_EQ(handler.ends, 0);
    timer.Update(1.5f);
    EXPECT_EQ(handler.ends, 1);
    handler.time = 0;
    timer.CountDownStart();
    EXPECT_EQ(handler.ends, 2);
}

}  // namespace
}  // namespace ruvo
