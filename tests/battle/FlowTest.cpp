#include <gmock/gmock.h>

#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/RivalMonitor.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "host/Random.h"
#include "host/time/Clock.h"
#include "tests/battle/Arena.h"
#include "tools/play/battle/HeadlessPartners.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using enum Def::TeamSide;

/// A stage that records its calls.
struct Stage : HeadlessStage {
    using HeadlessStage::HeadlessStage;
    void FadeOut(ZeqCharacter& character, Callback onEnd) override {
        fading.push_back(&character);
        // All creatures except the first take one more tick to fade out.
        if (fading.size() > 1) {
            onEnd = [this, &character, onEnd] { HeadlessStage::FadeOut(character, onEnd); };
        }
        HeadlessStage::FadeOut(character, std::move(onEnd));
    }
    void ShowReserveEntry(ZeqCharacter& character) override { filled.push_back(&character); }
    void Play(BattleDisplayDetailData record, Callback onEnd) override {
        ++records;
        if (!record.attacks.empty()) areFollowed.push_back(record.hasFollowUp);
        HeadlessStage::Play(std::move(record), std::move(onEnd));
    }
    std::vector<ZeqCharacter*> fading, filled;
    int records = 0;
    /// Whether each attack is followed by another one.
    std::vector<bool> areFollowed;
};

struct Interface : HeadlessUI {
    using HeadlessUI::HeadlessUI;
    void ShowInput(Callback onShown) override {
        ++inputs;
        HeadlessUI::ShowInput(std::move(onShown));
    }
    void ShowResult(const BattleResultData& data) override { results.push_back(data); }
    void UpdateSelectTarget(ZeqCharacter* character) override { marked = character; }
    void QTEGroup_ShowResult(QTEResult result, int32_t, int32_t skillId, Callback onEnd) override {
        qteResults.push_back(result);
        qteSkill = skillId;
        HeadlessUI::QTEGroup_ShowResult(result, 0, 0, std::move(onEnd));
    }
    void ShowWaitingPopup() override { isWaitingShown = true; }
    void ShowKeepWaitingConfirmation(std::function<void(bool)> onAnswer) override {
        answer = std::move(onAnswer);
    }
    void CloseWaitingPopups() override {
        answer = nullptr;
        isWaitingShown = false;
    }
    int inputs = 0;
    std::vector<QTEResult> qteResults;
    int32_t qteSkill = -1;
    std::function<void(bool)> answer;
    bool isWaitingShown = false;
    std::vector<BattleResultData> results;
    ZeqCharacter* marked = nullptr;
};

struct Outside : HeadlessServices {
    bool Send(const BattleRequest& request) override {
        sent.push_back(request);
        return isConnected;
    }
    bool BattleAuto() const override { return isAuto; }
    /// Returns the types of all sent requests.
    std::vector<int32_t> Types() const {
        std::vector<int32_t> types;
        for (const BattleRequest& request : sent) {
            types.push_back(std::visit(
                []<class Request>(const Request&) {
                    if constexpr (std::is_same_v<Request, std::monostate>)
                        return 0;
                    else
                        return static_cast<int32_t>(Request::TYPE);
                },
                request));
        }
        return types;
    }
    std::vector<BattleRequest> sent;
    void Disconnect() override { hasLeft = true; }
    bool isConnected = true;
    bool hasLeft = false;
    bool isAuto = true;
};

struct BattleFlow : testing::Test {
    MainGameMgr& Begin() {
        arena.Fill();
        Service<StaticDataContainer>().Load(arena.tables, "the arena");
        auto& mgr = MainGameMgr::Instance();
        mgr.Init(arena.setup, {stage, displayUI, outside});
        return mgr;
    }
    /// Makes the QTE skill deadly.
    void MakeSkillDeadly() {
        Json& skill = arena.tables["skillTypeData"][1];
        skill["group"] = static_cast<int32_t>(Def::SkillTypeGroup::ForceDamage);
        skill["triggerTime"] = static_cast<int32_t>(Def::SkillAddTime::Debuff);
    }
    /// Runs all pending callbacks without advancing the clock.
    void Settle() {
        while (ticks.Run()) {
        }
    }
    void RunUntil(const std::function<bool()>& isDone) {
        for (int i = 0; i < 1000 && !isDone(); ++i) {
            if (!ticks.Run()) app.AdvanceFrame(1);
        }
        ASSERT_TRUE(isDone());
    }

    host::Application app;
    Arena arena;
    TickQueue ticks{false};
    Stage stage{ticks};
    Interface displayUI{ticks};
    Outside outside;
};

TEST_F(BattleFlow, BattleResultIsResentUntilItSucceeds) {
    MainGameMgr& mgr = Begin();
    outside.isConnected = false;
    RunUntil([&] { return !outside.sent.empty(); });
    mgr.QuitGame();
    outside.isConnected = true;
    mgr.SendRoundNext();
    mgr.SendRoundNext();
    EXPECT_EQ(outside.sent.size(), 2u);
    EXPECT_EQ(std::get<C2SFinishAggressionRequest>(outside.sent[1]).win,
              mgr.GetBattle().Result() == Battle::ResultState::Victory ? NetFinishStatus::Win
                                                                       : NetFinishStatus::Lose);
}

TEST_F(BattleFlow, ServerResultEndsBattleOnce) {
    MainGameMgr& mgr = Begin();
    RunUntil([&] { return mgr.CurrentGameState() == MainGameMgr::GameState::AttackPlaybackStart; });
    const int32_t draws = mgr.GetBattle().random.GeneratedCount();
    BattleReward reward;
    reward.firstItems = {{1, {}, 5}};
    reward.fixedItems = {{2, {}, 6}};
    mgr.OnGameEnd(reward);
    mgr.OnGameEnd({});
    Settle();
    app.AdvanceFrame(10);
    Settle();
    EXPECT_EQ(mgr.GetBattle().random.GeneratedCount(), draws);
    ASSERT_EQ(displayUI.results.size(), 1u);
    EXPECT_EQ(displayUI.results[0].items.size(), 2u);
    EXPECT_EQ(displayUI.results[0].ruvoExp.size(), 1u) << "every creature is shown";
}

TEST_F(BattleFlow, QuittingIsReportedAsRetirement) {
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    MainGameMgr& mgr = Begin();
    RunUntil([&] { return mgr.CurrentGameState() == MainGameMgr::GameState::Input; });
    mgr.QuitGame();
    mgr.QuitGame();
    for (int i = 0; i < 20; ++i) {
        Settle();
        app.AdvanceFrame(1);
    }
    ASSERT_EQ(outside.sent.size(), 1u);
    const auto& report = std::get<C2SFinishDungeonRequest>(outside.sent[0]);
    EXPECT_EQ(report.win, NetFinishStatus::Retire);
    EXPECT_THAT(*report.hp, ElementsAre(0, 0, 0));
}

TEST_F(BattleFlow, ReservesEnterAfterAllDefeatedFadeOut) {
    for (int i = 0; i < 4; ++i) arena.Add(Enemy).hp = 1;
    arena.Add(Player).hp = 9999;
    MainGameMgr& mgr = Begin();
    const auto& enemyTeam = mgr.GetBattle().enemyTeam;
    for (ZeqCharacter* enemy : enemyTeam.AllCharacters()) {
        if (enemy->BattleUID() != 2) enemy->OnHurt(1);
    }
    RunUntil([&] { return !stage.fading.empty(); });
    EXPECT_GE(stage.fading.size(), 2u) << "all defeated creatures fade out at the same time";
    ticks.Run();
    EXPECT_EQ(enemyTeam.BackUpCharacters().size(), 1u)
        << "reserves wait until all defeated creatures have faded out";
    ticks.Run();
    EXPECT_TRUE(enemyTeam.BackUpCharacters().empty());
}

TEST_F(BattleFlow, ClearRuleIsFirstCheckedAfterPlanning) {
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    arena.setup.dungeonId = 1;  // won by surviving 0 rounds
    MainGameMgr& mgr = Begin();
    RunUntil([&] { return !outside.sent.empty(); });
    EXPECT_EQ(mgr.GetBattle().Result(), Battle::ResultState::Victory);
    EXPECT_FALSE(mgr.BattleActionManager().GetActionList().empty());
    EXPECT_EQ(stage.records, 0) << "no actions are played";
}

TEST_F(BattleFlow, DecisiveQteSkipsTheInputPhase) {
    MakeSkillDeadly();
    arena.tables["battleQTEData"] = {{{"id", 0}}, {{"id", 1}, {"duration", 5}}};
    arena.tables["battleQTEResultData"] = {{{"id", 0}}, {{"id", 1}, {"skillid", {1}}}};
    arena.tables["dungeonQTEData"] = {{{"id", 0}},
                                      {{"id", 1}, {"enforceQTEid", 1}, {"enforeQTEResultid", 1}}};
    arena.tables["dungeonChapterData"][0]["Levels"] =
        Json::array({{{"id", 1}, {"maxCost", 3}, {"qteMax", 1}, {"qteRate", 1}, {"QTEs", {1}}}});
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    arena.setup.dungeonId = 1;
    MainGameMgr& mgr = Begin();
    RunUntil([&] { return !outside.sent.empty(); });
    EXPECT_EQ(displayUI.inputs, 0);
    EXPECT_FALSE(mgr.BattleQTEManager().ActiveQTE()) << "the dungeon has only one QTE";
}

TEST_F(BattleFlow, MessagesBeforeSetupAreIgnored) {
    auto& mgr = MainGameMgr::Instance();
    app.AdvanceFrame(1);
    mgr.OnReceivePacket({InnerGamePacketType::kGameBattleStart, MPBattleStart()});
    mgr.OnGameEnd({});
    Begin();
    RunUntil([&] { return !outside.sent.empty(); });
}

TEST_F(BattleFlow, ChangingSpeedDoesNotEndPause) {
    const auto& clock = Service<host::Clock>();
    MainGameMgr& mgr = Begin();
    RunUntil([&] { return mgr.CurrentGameState() == MainGameMgr::GameState::AttackPlaybackStart; });
    mgr.PauseGame(true);
    mgr.TriggerSpeedUp(true);
    EXPECT_EQ(clock.TimeScale(), 0);
    mgr.PauseGame(false);
    EXPECT_EQ(clock.TimeScale(), 1.5f);
    mgr.TriggerSpeedUp(false);
    EXPECT_EQ(clock.TimeScale(), 1);
}

TEST_F(BattleFlow, QueuesEarlyMessagesAndDropsLateOnes) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    MainGameMgr& mgr = Begin();
    const BattlePacket start{InnerGamePacketType::kGameBattleStart, MPBattleStart()};
    const BattlePacket skill{InnerGamePacketType::kPvpInputSkillReceivePush,
                             MPPvpInputSkill{{{1, 99}}, 8}};
    const BattlePacket end{InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0}};
    mgr.OnReceivePacket(skill);
    mgr.OnReceivePacket(end);
    Settle();
    EXPECT_THAT(outside.Types(), ElementsAre(502)) << "the server hasn't started the round yet";
    mgr.OnReceivePacket(start);
    Settle();
    EXPECT_EQ(mgr.CurrentGameState(), MainGameMgr::GameState::Input);
    ASSERT_EQ(mgr.SkillMgr().GetActiveSkill_Enemy().size(), 1u);
    EXPECT_EQ(mgr.SkillMgr().GetActiveSkill_Enemy()[0].activedSkills.size(), 1u);

    // The rival has finished, but the player still has time left.
    app.AdvanceFrame(9);
    EXPECT_EQ(mgr.CurrentGameState(), MainGameMgr::GameState::Input);
    app.AdvanceFrame(2);
    EXPECT_EQ(outside.Types().back(), 507);
    EXPECT_EQ(mgr.CurrentGameState(), MainGameMgr::GameState::AttackPlaybackStart);

    mgr.OnReceivePacket(end);
    mgr.OnReceivePacket(start);
    RunUntil([&] { return outside.Types().back() == 502; });
    Settle();
    EXPECT_EQ(mgr.CurrentGameState(), MainGameMgr::GameState::RoundStart)
        << "late messages are ignored";
}

/// A fixture for battles in which the player taps balls.
struct ManualBattle : BattleFlow {
    ManualBattle() {
        // With this seed, the board has every colour that the tests tap.
        Service<host::Random>().Seed(1);
        outside.isAuto = false;
        arena.tables["battleQTEData"] = {
            {{"id", 0}},
            {{"id", 1}, {"duration", 5}, {"condition", {{{"key", -1}, {"amount", 10}}}}}};
        arena.tables["battleQTEResultData"] = {{{"id", 0}}, {{"id", 1}, {"skillid", {1}}}};
    }
    /// Taps one ball of each given colour.
    void Tap(const std::vector<int32_t>& colours) {
        for (const int32_t colour : colours) {
            const auto& balls = mgr->GetBattle().ballPoolManager.GetCurrentBallsList();
            mgr->OnReceiveBallInput(std::ranges::find(balls, colour, &BattleBallData::ballId)->uid,
                                    {});
        }
    }
    void Receive(InnerGamePacketType type, decltype(BattlePacket::body) body = {}) {
        mgr->OnReceivePacket({type, std::move(body)});
        Settle();
    }
    void BeginDuel() {
        arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
        for (int i = 0; i < 2; ++i) arena.Add(Player).hp = arena.Add(Enemy).hp = 9999;
        mgr = &Begin();
        Settle();
    }
    void StartRound(bool withQte) {
        Receive(InnerGamePacketType::kGameBattleStart,
                withQte ? MPBattleStart{{{1, 1}}} : MPBattleStart());
    }
    MainGameMgr* mgr = nullptr;
};

TEST_F(ManualBattle, SendsEachStepOfTheRound) {
    arena.setup.seed = 1;
    BeginDuel();
    StartRound(true);
    Tap({1, 2, 3, 4, 5, 6, 1, 2, 3});
    app.AdvanceFrame(5 - 2.3456);
    Tap({4, 5});
    EXPECT_EQ(mgr->BattleQTEManager().GetQTEFinalScore(), 2355);
    app.AdvanceFrame(3);
    Tap({1});
    EXPECT_EQ(std::get<C2SPvpQTEInputEnd>(outside.sent.back()).score, 2355);
    Receive(InnerGamePacketType::kGamePvpQTEInputEndResponse, MPPvpQTEInputEnd{2354});
    EXPECT_EQ(displayUI.qteResults, std::vector{QTEResult::Win});
    Receive(InnerGamePacketType::kGamePvpQTEResultEndResponse);
    EXPECT_EQ(mgr->CurrentGameState(), MainGameMgr::GameState::Input);

    Tap({1, 2, 1, 3});
    Tap({4, 4, 4, 4});
    EXPECT_THAT(*std::get<C2SPvpInputSkill>(outside.sent.back()).skillID, ElementsAre());
    EXPECT_EQ(mgr->SkillMgr().GetActiveSkillCount(), 1);
    ZeqCharacter& target = *mgr->GetBattle().enemyTeam.AllCharacters()[1];
    EXPECT_NE(mgr->GetBattle().selfTeam.GetTarget(), &target);
    EXPECT_TRUE(mgr->OnSelectTargetChange(target, true));
    app.AdvanceFrame(10);
    EXPECT_FALSE(mgr->OnSelectTargetChange(target, false))
        << "the target has already been sent to the rival";
    EXPECT_EQ(std::get<C2SPvpInputEnd>(outside.sent.back()).target, 1);
    Receive(InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0});
    RunUntil([&] { return outside.Types().back() == 502; });
    EXPECT_THAT(outside.Types(), ElementsAre(502, 508, 509, 505, 505, 507, 504, 502));
    EXPECT_TRUE(mgr->OnSelectTargetChange(target, false));
}

TEST_F(ManualBattle, AttacksIndicateWhetherAnotherFollows) {
    BeginDuel();
    StartRound(false);
    Tap({1, 2, 1, 3});
    mgr->GetBattle().missions.maxBattleCmdCount = 2;
    for (const float time : {10.5f, 9.5f}) {
        Receive(InnerGamePacketType::kPvpInputSkillReceivePush, MPPvpInputSkill{{{1}}, time});
    }
    app.AdvanceFrame(11);
    Receive(InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0});
    RunUntil([&] { return outside.Types().back() == 502; });
    // The second attack immediately follows the first, so that one camera shot can show both.
    EXPECT_THAT(stage.areFollowed, ElementsAre(true, false));
    EXPECT_EQ(mgr->GetBattle().missions.maxBattleCmdCount, 3);
}

TEST_F(ManualBattle, ServerReceivesAllStepsAfterDecisiveQte) {
    MakeSkillDeadly();
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    mgr = &Begin();
    Settle();
    StartRound(true);
    app.AdvanceFrame(5);
    Receive(InnerGamePacketType::kGamePvpQTEInputEndResponse, MPPvpQTEInputEnd{3});
    Receive(InnerGamePacketType::kGamePvpQTEResultEndResponse);
    EXPECT_EQ(outside.Types().back(), 507);
    Receive(InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0});
    RunUntil([&] { return outside.Types().back() == 504; });
    EXPECT_THAT(outside.Types(), ElementsAre(502, 508, 509, 507, 504));
    EXPECT_EQ(displayUI.inputs, 0);
}

TEST_F(ManualBattle, EqualScoresAreADraw) {
    BeginDuel();
    StartRound(true);
    Tap({1, 2, 3});
    Receive(InnerGamePacketType::kGamePvpQTEInputEndResponse, MPPvpQTEInputEnd{3});
    EXPECT_THAT(displayUI.qteResults, ElementsAre()) << "the player still has time";
    app.AdvanceFrame(5);
    Settle();
    EXPECT_EQ(displayUI.qteResults, std::vector{QTEResult::Draw});
}

TEST_F(ManualBattle, RevivalWithoutDefeatedCreaturesIsNotAnnounced) {
    Json& skill = arena.tables["skillTypeData"][1];
    skill["group"] = static_cast<int32_t>(Def::SkillTypeGroup::Resurrect);
    skill["triggerTime"] = static_cast<int32_t>(Def::SkillAddTime::Buff);
    BeginDuel();
    ZeqCharacter& fallen = *mgr->GetBattle().selfTeam.AllCharacters()[0];
    fallen.OnHurt(9999);
    StartRound(true);
    app.AdvanceFrame(5);
    Receive(InnerGamePacketType::kGamePvpQTEInputEndResponse, MPPvpQTEInputEnd{3});
    EXPECT_EQ(displayUI.qteResults, std::vector{QTEResult::Lose});
    EXPECT_EQ(displayUI.qteSkill, 0) << "the rival has no defeated creatures";
    EXPECT_TRUE(fallen.IsDead());
}

TEST_F(ManualBattle, ComputerReplacesDisconnectedRival) {
    BeginDuel();
    StartRound(true);
    app.AdvanceFrame(5);
    NotificationHelper::Instance().notice(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    Settle();
    EXPECT_EQ(displayUI.qteResults, std::vector{QTEResult::Win});
    mgr->GetBattle().enemyTeam.AllCharacters()[0]->OnHurt(9999);
    RunUntil([&] { return mgr->GetBattle().IsGameEnd(); });
    app.AdvanceFrame(3);
    EXPECT_EQ(displayUI.qteResults.size(), 1u) << "later rounds have no QTE";
    EXPECT_THAT(outside.Types(), ElementsAre(502, 508, 504));
    EXPECT_EQ(mgr->GetBattle().Result(), Battle::ResultState::Draw);
    EXPECT_EQ(mgr->GetBattle().currentRound, 5);
    EXPECT_EQ(stage.fading.size(), 1u) << "defeated creatures fade out only once";
}

TEST_F(ManualBattle, RivalLostDuringLoadingIsNotAwaited) {
    Service<RivalMonitor>().Reset();
    NotificationHelper::Instance().notice(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    BeginDuel();
    EXPECT_EQ(mgr->CurrentGameState(), MainGameMgr::GameState::Input);
    EXPECT_THAT(outside.sent, ElementsAre());
}

TEST_F(ManualBattle, LongWaitAsksWhetherToContinue) {
    BeginDuel();
    app.AdvanceFrame(1);
    EXPECT_FALSE(displayUI.isWaitingShown);
    app.AdvanceFrame(28);
    EXPECT_TRUE(displayUI.isWaitingShown);
    EXPECT_FALSE(displayUI.answer);
    app.AdvanceFrame(2);
    ASSERT_TRUE(displayUI.answer);
    std::exchange(displayUI.answer, nullptr)(true);
    app.AdvanceFrame(31);
    ASSERT_TRUE(displayUI.answer);
    StartRound(false);
    app.AdvanceFrame(1);
    EXPECT_FALSE(displayUI.answer);
    EXPECT_FALSE(displayUI.isWaitingShown);
    app.AdvanceFrame(10);
    app.AdvanceFrame(31);
    displayUI.answer(false);
    EXPECT_TRUE(outside.hasLeft);
}

TEST_F(ManualBattle, DefeatedRivalsCanBeRevived) {
    BeginDuel();
    StartRound(false);
    ZeqCharacter& fallen = *mgr->GetBattle().enemyTeam.AllCharacters()[0];
    fallen.OnHurt(9999);
    app.AdvanceFrame(10);
    Receive(InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0});
    RunUntil([&] { return outside.Types().back() == 502; });
    EXPECT_EQ(mgr->GetBattle().enemyTeam.GetAllDeadCharacters().size(), 1);
    fallen.OnResurrect(5);
    EXPECT_EQ(stage.filled, std::vector{&fallen}) << "the revived creature gets a new model";
}

TEST_F(ManualBattle, OnlyLivingManualTargetIsMarked) {
    for (int i = 0; i < 3; ++i) arena.Add(Player).hp = arena.Add(Enemy).hp = 9999;
    mgr = &Begin();
    RunUntil([&] { return mgr->CurrentGameState() == MainGameMgr::GameState::RoundStart; });
    Battle& battle = mgr->GetBattle();
    ZeqCharacter& fallen = *battle.enemyTeam.AllCharacters()[0];
    EXPECT_TRUE(mgr->OnSelectTargetChange(fallen, true));
    fallen.OnHurt(9999);
    const int32_t draws = battle.random.GeneratedCount();
    Settle();
    EXPECT_EQ(mgr->CurrentGameState(), MainGameMgr::GameState::Input);
    ZeqCharacter* const living = battle.selfTeam.GetTarget();
    EXPECT_FALSE(living->IsDead());
    EXPECT_EQ(battle.random.GeneratedCount(), draws);
    EXPECT_FALSE(mgr->OnSelectTargetChange(fallen, true));
    EXPECT_EQ(displayUI.marked, nullptr);

    EXPECT_TRUE(mgr->OnSelectTargetChange(*living, true));
    EXPECT_EQ(displayUI.marked, living);
    mgr->TriggerAuto(true);
    app.AdvanceFrame(10);
    EXPECT_EQ(displayUI.marked, nullptr) << "auto play chooses the target";
}

TEST_F(ManualBattle, DefeatAtEndOfLastRoundCounts) {
    arena.tables["skillTypeData"][1].update({{"group", Def::SkillTypeGroup::DeathATK},
                                             {"param", {0, 2}},
                                             {"duration", 1},
                                             {"executeTime", Def::SkillExecuteTime::RoundEnd}});
    for (Json& setting : arena.tables["gmSettings"]) {
        if (setting["key"] == "PvPMaxRound") setting["value"] = 2;
    }
    BeginDuel();
    StartRound(false);
    Battle& battle = mgr->GetBattle();
    for (ZeqCharacter* rival : battle.enemyTeam.AllCharacters()) {
        battle.buffMgr.AddBuff(Def::SkillAddTime::Attack, *rival->GetSkills()[0], rival);
    }
    app.AdvanceFrame(10);
    Receive(InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0});
    RunUntil([&] { return battle.IsGameEnd(); });
    EXPECT_EQ(battle.Result(), Battle::ResultState::Victory);
}

TEST_F(ManualBattle, FeverBallWorksOnlyDuringInputPhase) {
    mgr = &Begin();
    mgr->GetBattle().feverMgr.ChangeFeverValue(100);
    const auto& board = mgr->GetBattle().ballPoolManager;
    mgr->OnReceiveBallInput(board.GetFeverBall()->uid, {});
    ASSERT_TRUE(board.GetFeverBall());
    Settle();
    mgr->OnReceiveBallInput(board.GetFeverBall()->uid, {});
    EXPECT_FALSE(board.GetFeverBall());
    Tap({1, 2, 1, 2, 3});
    mgr->OnReceiveBallInput(999, {});
    EXPECT_EQ(mgr->GetBattle().ballRecordMgr.TotalBallCount(), 5);
    const ZeqCharacter& enemy = *mgr->GetBattle().enemyTeam.AllCharacters()[0];
    app.AdvanceFrame(10);
    Settle();
    EXPECT_LT(enemy.HP(), 100);
    EXPECT_EQ(mgr->GetBattle().feverMgr.FeverDamage_Player(), 115) << "(10 + 4 * 3 + 1) * 5";
}

TEST(BattleTimer, ZeroCountdownEndsAtOnce) {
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
    EXPECT_EQ(timer.TimeLeft(), 2) << "the timer hasn't started";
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
