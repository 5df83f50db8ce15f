#include <gmock/gmock.h>

#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/OpponentMonitor.h"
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
struct RecordingStage : HeadlessStage {
    using HeadlessStage::HeadlessStage;
    void FadeOut(ZeqCharacter& character, Callback onEnd) override {
        fadingCharacters.push_back(&character);
        // All creatures except the first take one more tick to fade out.
        if (fadingCharacters.size() > 1) {
            onEnd = [this, &character, onEnd] { HeadlessStage::FadeOut(character, onEnd); };
        }
        HeadlessStage::FadeOut(character, std::move(onEnd));
    }
    void PlayReserveEntrance(ZeqCharacter& character) override {
        enteredReserves.push_back(&character);
    }
    void Play(BattleDisplayDetailData record, Callback onEnd) override {
        ++records;
        if (!record.attacks.empty()) followUpFlags.push_back(record.hasFollowUpSkills);
        HeadlessStage::Play(std::move(record), std::move(onEnd));
    }
    std::vector<ZeqCharacter*> fadingCharacters, enteredReserves;
    int records = 0;
    /// For each attack: whether another one immediately follows it.
    std::vector<bool> followUpFlags;
};

struct RecordingUI : HeadlessUI {
    using HeadlessUI::HeadlessUI;
    void ShowInputPanel(Callback onShown) override {
        ++inputPhaseCount;
        HeadlessUI::ShowInputPanel(std::move(onShown));
    }
    void ShowResult(const BattleResultData& data) override { results.push_back(data); }
    void UpdateSelectTarget(ZeqCharacter* character) override { markedTarget = character; }
    void QTEGroup_ShowResult(QTEResult result, int32_t, int32_t skillId, Callback onEnd) override {
        qteResults.push_back(result);
        qteSkillId = skillId;
        HeadlessUI::QTEGroup_ShowResult(result, 0, 0, std::move(onEnd));
    }
    void ShowWaitingPopup() override { isWaitingShown = true; }
    void ShowKeepWaitingConfirmation(std::function<void(bool)> onAnswer) override {
        keepWaitingCallback = std::move(onAnswer);
    }
    void CloseWaitingPopups() override {
        keepWaitingCallback = nullptr;
        isWaitingShown = false;
    }
    int inputPhaseCount = 0;
    std::vector<QTEResult> qteResults;
    int32_t qteSkillId = -1;
    std::function<void(bool)> keepWaitingCallback;
    bool isWaitingShown = false;
    std::vector<BattleResultData> results;
    ZeqCharacter* markedTarget = nullptr;
};

struct RecordingServices : HeadlessServices {
    bool Send(const BattleRequest& request) override {
        sentRequests.push_back(request);
        return isConnected;
    }
    bool BattleAuto() const override { return isAuto; }
    /// Returns the types of all sent requests.
    std::vector<int32_t> SentTypes() const {
        std::vector<int32_t> types;
        for (const BattleRequest& request : sentRequests) {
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
    std::vector<BattleRequest> sentRequests;
    void Disconnect() override { hasDisconnected = true; }
    bool isConnected = true;
    bool hasDisconnected = false;
    bool isAuto = true;
};

struct BattleFlow : testing::Test {
    MainGameMgr& StartBattle() {
        arena.FillEmptyTeams();
        Service<StaticDataContainer>().Load(arena.tables, "the arena");
        auto& game = MainGameMgr::Instance();
        game.Init(arena.setup, {stage, ui, services});
        return game;
    }
    void MakeQteSkillLethal() {
        Json& skill = arena.tables["skillTypeData"][1];
        skill["group"] = static_cast<int32_t>(Def::SkillTypeGroup::ForceDamage);
        skill["triggerTime"] = static_cast<int32_t>(Def::SkillAddTime::Debuff);
    }
    /// Runs all pending callbacks without advancing the clock.
    void RunPendingCallbacks() {
        while (ticks.RunDue()) {
        }
    }
    void RunUntil(const std::function<bool()>& condition) {
        for (int i = 0; i < 1000 && !condition(); ++i) {
            if (!ticks.RunDue()) app.AdvanceFrame(1);
        }
        ASSERT_TRUE(condition());
    }

    host::Application app;
    Arena arena;
    TickQueue ticks{false};
    RecordingStage stage{ticks};
    RecordingUI ui{ticks};
    RecordingServices services;
};

TEST_F(BattleFlow, BattleResultIsResentUntilItSucceeds) {
    MainGameMgr& game = StartBattle();
    services.isConnected = false;
    RunUntil([&] { return !services.sentRequests.empty(); });
    game.QuitGame();
    services.isConnected = true;
    game.SendRoundNext();
    game.SendRoundNext();
    EXPECT_EQ(services.sentRequests.size(), 2u);
    EXPECT_EQ(std::get<C2SFinishAggressionRequest>(services.sentRequests[1]).finishStatus,
              game.GetBattle().Result() == Battle::ResultState::Victory ? NetFinishStatus::Win
                                                                        : NetFinishStatus::Lose);
}

TEST_F(BattleFlow, DuplicateServerResultIsIgnored) {
    MainGameMgr& game = StartBattle();
    RunUntil(
        [&] { return game.CurrentGameState() == MainGameMgr::GameState::AttackPlaybackStart; });
    const int32_t randomCount = game.GetBattle().random.GeneratedCount();
    BattleReward reward;
    reward.firstVictoryItems = {{1, {}, 5}};
    reward.fixedItems = {{2, {}, 6}};
    game.OnGameEnd(reward);
    game.OnGameEnd({});
    RunPendingCallbacks();
    app.AdvanceFrame(10);
    RunPendingCallbacks();
    EXPECT_EQ(game.GetBattle().random.GeneratedCount(), randomCount);
    ASSERT_EQ(ui.results.size(), 1u);
    EXPECT_EQ(ui.results[0].items.size(), 2u);
    EXPECT_EQ(ui.results[0].ruvoExp.size(), 1u) << "every creature is shown";
}

TEST_F(BattleFlow, QuittingIsReportedAsForfeit) {
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    MainGameMgr& game = StartBattle();
    RunUntil([&] { return game.CurrentGameState() == MainGameMgr::GameState::Input; });
    game.QuitGame();
    game.QuitGame();
    for (int i = 0; i < 20; ++i) {
        RunPendingCallbacks();
        app.AdvanceFrame(1);
    }
    ASSERT_EQ(services.sentRequests.size(), 1u);
    const auto& report = std::get<C2SFinishDungeonRequest>(services.sentRequests[0]);
    EXPECT_EQ(report.finishStatus, NetFinishStatus::Retire);
    EXPECT_THAT(*report.hp, ElementsAre(0, 0, 0));
}

TEST_F(BattleFlow, ReservesEnterAfterDefeatedCreaturesFadeOut) {
    for (int i = 0; i < 4; ++i) arena.AddCreature(Enemy).hp = 1;
    arena.AddCreature(Player).hp = 9999;
    MainGameMgr& game = StartBattle();
    const auto& enemyTeam = game.GetBattle().enemyTeam;
    for (ZeqCharacter* enemy : enemyTeam.AllCharacters()) {
        if (enemy->BattleUID() != 2) enemy->OnHurt(1);
    }
    RunUntil([&] { return !stage.fadingCharacters.empty(); });
    EXPECT_GE(stage.fadingCharacters.size(), 2u)
        << "all defeated creatures fade out at the same time";
    ticks.RunDue();
    EXPECT_EQ(enemyTeam.BackUpCharacters().size(), 1u)
        << "reserves wait until all defeated creatures have faded out";
    ticks.RunDue();
    EXPECT_TRUE(enemyTeam.BackUpCharacters().empty());
}

TEST_F(BattleFlow, WinConditionIsFirstCheckedAfterPlanning) {
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    arena.setup.dungeonId = 1;  // won by surviving 0 rounds
    MainGameMgr& game = StartBattle();
    RunUntil([&] { return !services.sentRequests.empty(); });
    EXPECT_EQ(game.GetBattle().Result(), Battle::ResultState::Victory);
    EXPECT_FALSE(game.BattleActionManager().GetActionList().empty());
    EXPECT_EQ(stage.records, 0) << "no actions are played";
}

TEST_F(BattleFlow, InputPhaseIsSkippedIfQteDecidesBattle) {
    MakeQteSkillLethal();
    arena.tables["battleQTEData"] = {{{"id", 0}}, {{"id", 1}, {"duration", 5}}};
    arena.tables["battleQTEResultData"] = {{{"id", 0}}, {{"id", 1}, {"skillid", {1}}}};
    arena.tables["dungeonQTEData"] = {{{"id", 0}},
                                      {{"id", 1}, {"enforceQTEid", 1}, {"enforeQTEResultid", 1}}};
    arena.tables["dungeonChapterData"][0]["Levels"] =
        Json::array({{{"id", 1}, {"maxCost", 3}, {"qteMax", 1}, {"qteRate", 1}, {"QTEs", {1}}}});
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    arena.setup.dungeonId = 1;
    MainGameMgr& game = StartBattle();
    RunUntil([&] { return !services.sentRequests.empty(); });
    EXPECT_EQ(ui.inputPhaseCount, 0);
    EXPECT_FALSE(game.BattleQTEManager().ActiveQTE()) << "the dungeon has only one QTE";
}

TEST_F(BattleFlow, MessagesBeforeSetupAreIgnored) {
    auto& game = MainGameMgr::Instance();
    app.AdvanceFrame(1);
    game.OnReceivePacket({InnerGamePacketType::kGameBattleStart, MPBattleStart()});
    game.OnGameEnd({});
    StartBattle();
    RunUntil([&] { return !services.sentRequests.empty(); });
}

TEST_F(BattleFlow, ChangingSpeedDoesNotResumePausedBattle) {
    const auto& clock = Service<host::Clock>();
    MainGameMgr& game = StartBattle();
    RunUntil(
        [&] { return game.CurrentGameState() == MainGameMgr::GameState::AttackPlaybackStart; });
    game.PauseGame(true);
    game.TriggerSpeedUp(true);
    EXPECT_EQ(clock.TimeScale(), 0);
    game.PauseGame(false);
    EXPECT_EQ(clock.TimeScale(), 1.5f);
    game.TriggerSpeedUp(false);
    EXPECT_EQ(clock.TimeScale(), 1);
}

TEST_F(BattleFlow, QueuesEarlyMessagesAndDropsLateOnes) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    MainGameMgr& game = StartBattle();
    const BattlePacket start{InnerGamePacketType::kGameBattleStart, MPBattleStart()};
    const BattlePacket skill{InnerGamePacketType::kPvpInputSkillReceivePush,
                             MPPvpInputSkill{{{1, 99}}, 8}};
    const BattlePacket end{InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0}};
    game.OnReceivePacket(skill);
    game.OnReceivePacket(end);
    RunPendingCallbacks();
    EXPECT_THAT(services.SentTypes(), ElementsAre(502))
        << "the server hasn't started the round yet";
    game.OnReceivePacket(start);
    RunPendingCallbacks();
    EXPECT_EQ(game.CurrentGameState(), MainGameMgr::GameState::Input);
    ASSERT_EQ(game.SkillMgr().GetActiveSkill_Enemy().size(), 1u);
    EXPECT_EQ(game.SkillMgr().GetActiveSkill_Enemy()[0].activedSkills.size(), 1u);

    // The rival has finished, but the player still has time left.
    app.AdvanceFrame(9);
    EXPECT_EQ(game.CurrentGameState(), MainGameMgr::GameState::Input);
    app.AdvanceFrame(2);
    EXPECT_EQ(services.SentTypes().back(), 507);
    EXPECT_EQ(game.CurrentGameState(), MainGameMgr::GameState::AttackPlaybackStart);

    game.OnReceivePacket(end);
    game.OnReceivePacket(start);
    RunUntil([&] { return services.SentTypes().back() == 502; });
    RunPendingCallbacks();
    EXPECT_EQ(game.CurrentGameState(), MainGameMgr::GameState::RoundStart)
        << "late messages are ignored";
}

/// A fixture for battles with manual input.
struct ManualBattle : BattleFlow {
    ManualBattle() {
        // With this seed, the board has every colour that the tests tap.
        Service<host::Random>().Seed(1);
        services.isAuto = false;
        arena.tables["battleQTEData"] = {
            {{"id", 0}},
            {{"id", 1}, {"duration", 5}, {"condition", {{{"key", -1}, {"amount", 10}}}}}};
        arena.tables["battleQTEResultData"] = {{{"id", 0}}, {{"id", 1}, {"skillid", {1}}}};
    }
    /// Taps one ball of each given colour.
    void TapBalls(const std::vector<int32_t>& colours) {
        for (const int32_t colour : colours) {
            const auto& balls = game->GetBattle().ballPoolMgr.GetCurrentBallsList();
            game->OnReceiveBallInput(std::ranges::find(balls, colour, &BattleBallData::ballId)->uid,
                                     {});
        }
    }
    void ReceiveMessage(InnerGamePacketType type, decltype(BattlePacket::body) body = {}) {
        game->OnReceivePacket({type, std::move(body)});
        RunPendingCallbacks();
    }
    void StartDuel() {
        arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
        for (int i = 0; i < 2; ++i)
            arena.AddCreature(Player).hp = arena.AddCreature(Enemy).hp = 9999;
        game = &StartBattle();
        RunPendingCallbacks();
    }
    void StartRound(bool hasQte) {
        ReceiveMessage(InnerGamePacketType::kGameBattleStart,
                       hasQte ? MPBattleStart{{{1, 1}}} : MPBattleStart());
    }
    MainGameMgr* game = nullptr;
};

TEST_F(ManualBattle, SendsEachPhaseOfRoundToServer) {
    arena.setup.seed = 1;
    StartDuel();
    StartRound(true);
    TapBalls({1, 2, 3, 4, 5, 6, 1, 2, 3});
    app.AdvanceFrame(5 - 2.3456);
    TapBalls({4, 5});
    EXPECT_EQ(game->BattleQTEManager().GetQTEFinalScore(), 2355);
    app.AdvanceFrame(3);
    TapBalls({1});
    EXPECT_EQ(std::get<C2SPvpQTEInputEnd>(services.sentRequests.back()).score, 2355);
    ReceiveMessage(InnerGamePacketType::kGamePvpQTEInputEndResponse, MPPvpQTEInputEnd{2354});
    EXPECT_EQ(ui.qteResults, std::vector{QTEResult::Win});
    ReceiveMessage(InnerGamePacketType::kGamePvpQTEResultEndResponse);
    EXPECT_EQ(game->CurrentGameState(), MainGameMgr::GameState::Input);

    TapBalls({1, 2, 1, 3});
    TapBalls({4, 4, 4, 4});
    EXPECT_THAT(*std::get<C2SPvpInputSkill>(services.sentRequests.back()).skillID, ElementsAre());
    EXPECT_EQ(game->SkillMgr().GetActiveSkillCount(), 1);
    ZeqCharacter& target = *game->GetBattle().enemyTeam.AllCharacters()[1];
    EXPECT_NE(game->GetBattle().selfTeam.GetTarget(), &target);
    EXPECT_TRUE(game->OnSelectTargetChange(target, true));
    app.AdvanceFrame(10);
    EXPECT_FALSE(game->OnSelectTargetChange(target, false))
        << "the target has already been sent to the rival";
    EXPECT_EQ(std::get<C2SPvpInputEnd>(services.sentRequests.back()).target, 1);
    ReceiveMessage(InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0});
    RunUntil([&] { return services.SentTypes().back() == 502; });
    EXPECT_THAT(services.SentTypes(), ElementsAre(502, 508, 509, 505, 505, 507, 504, 502));
    EXPECT_TRUE(game->OnSelectTargetChange(target, false));
}

TEST_F(ManualBattle, AttackRecordsIndicateFollowUpAttacks) {
    StartDuel();
    StartRound(false);
    TapBalls({1, 2, 1, 3});
    game->GetBattle().missionProgress.maxBattleCmdCount = 2;
    for (const float time : {10.5f, 9.5f}) {
        ReceiveMessage(InnerGamePacketType::kPvpInputSkillReceivePush,
                       MPPvpInputSkill{{{1}}, time});
    }
    app.AdvanceFrame(11);
    ReceiveMessage(InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0});
    RunUntil([&] { return services.SentTypes().back() == 502; });
    // The second attack immediately follows the first, so that one camera shot can show both.
    EXPECT_THAT(stage.followUpFlags, ElementsAre(true, false));
    EXPECT_EQ(game->GetBattle().missionProgress.maxBattleCmdCount, 3);
}

TEST_F(ManualBattle, AllPhasesAreReportedIfQteDecidesBattle) {
    MakeQteSkillLethal();
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    game = &StartBattle();
    RunPendingCallbacks();
    StartRound(true);
    app.AdvanceFrame(5);
    ReceiveMessage(InnerGamePacketType::kGamePvpQTEInputEndResponse, MPPvpQTEInputEnd{3});
    ReceiveMessage(InnerGamePacketType::kGamePvpQTEResultEndResponse);
    EXPECT_EQ(services.SentTypes().back(), 507);
    ReceiveMessage(InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0});
    RunUntil([&] { return services.SentTypes().back() == 504; });
    EXPECT_THAT(services.SentTypes(), ElementsAre(502, 508, 509, 507, 504));
    EXPECT_EQ(ui.inputPhaseCount, 0);
}

TEST_F(ManualBattle, EqualQteScoresResultInDraw) {
    StartDuel();
    StartRound(true);
    TapBalls({1, 2, 3});
    ReceiveMessage(InnerGamePacketType::kGamePvpQTEInputEndResponse, MPPvpQTEInputEnd{3});
    EXPECT_THAT(ui.qteResults, ElementsAre()) << "the player still has time";
    app.AdvanceFrame(5);
    RunPendingCallbacks();
    EXPECT_EQ(ui.qteResults, std::vector{QTEResult::Draw});
}

TEST_F(ManualBattle, RevivalWithoutDefeatedCreaturesIsNotAnnounced) {
    Json& skill = arena.tables["skillTypeData"][1];
    skill["group"] = static_cast<int32_t>(Def::SkillTypeGroup::Resurrect);
    skill["triggerTime"] = static_cast<int32_t>(Def::SkillAddTime::Buff);
    StartDuel();
    ZeqCharacter& defeatedCharacter = *game->GetBattle().selfTeam.AllCharacters()[0];
    defeatedCharacter.OnHurt(9999);
    StartRound(true);
    app.AdvanceFrame(5);
    ReceiveMessage(InnerGamePacketType::kGamePvpQTEInputEndResponse, MPPvpQTEInputEnd{3});
    EXPECT_EQ(ui.qteResults, std::vector{QTEResult::Lose});
    EXPECT_EQ(ui.qteSkillId, 0) << "the rival has no defeated creatures";
    EXPECT_TRUE(defeatedCharacter.IsDead());
}

TEST_F(ManualBattle, AiReplacesDisconnectedRival) {
    StartDuel();
    StartRound(true);
    app.AdvanceFrame(5);
    NotificationHelper::Instance().notice(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    RunPendingCallbacks();
    EXPECT_EQ(ui.qteResults, std::vector{QTEResult::Win});
    game->GetBattle().enemyTeam.AllCharacters()[0]->OnHurt(9999);
    RunUntil([&] { return game->GetBattle().IsGameEnd(); });
    app.AdvanceFrame(3);
    EXPECT_EQ(ui.qteResults.size(), 1u) << "later rounds have no QTE";
    EXPECT_THAT(services.SentTypes(), ElementsAre(502, 508, 504));
    EXPECT_EQ(game->GetBattle().Result(), Battle::ResultState::Draw);
    EXPECT_EQ(game->GetBattle().currentRound, 5);
    EXPECT_EQ(stage.fadingCharacters.size(), 1u) << "defeated creatures fade out only once";
}

TEST_F(ManualBattle, DoesNotWaitForRivalDisconnectedDuringLoading) {
    Service<OpponentMonitor>().Reset();
    NotificationHelper::Instance().notice(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    StartDuel();
    EXPECT_EQ(game->CurrentGameState(), MainGameMgr::GameState::Input);
    EXPECT_THAT(services.sentRequests, ElementsAre());
}

TEST_F(ManualBattle, PlayerIsAskedWhetherToKeepWaiting) {
    StartDuel();
    app.AdvanceFrame(1);
    EXPECT_FALSE(ui.isWaitingShown);
    app.AdvanceFrame(28);
    EXPECT_TRUE(ui.isWaitingShown);
    EXPECT_FALSE(ui.keepWaitingCallback);
    app.AdvanceFrame(2);
    ASSERT_TRUE(ui.keepWaitingCallback);
    std::exchange(ui.keepWaitingCallback, nullptr)(true);
    app.AdvanceFrame(31);
    ASSERT_TRUE(ui.keepWaitingCallback);
    StartRound(false);
    app.AdvanceFrame(1);
    EXPECT_FALSE(ui.keepWaitingCallback);
    EXPECT_FALSE(ui.isWaitingShown);
    app.AdvanceFrame(10);
    app.AdvanceFrame(31);
    ui.keepWaitingCallback(false);
    EXPECT_TRUE(services.hasDisconnected);
}

TEST_F(ManualBattle, DefeatedRivalsCanBeRevived) {
    StartDuel();
    StartRound(false);
    ZeqCharacter& defeatedCharacter = *game->GetBattle().enemyTeam.AllCharacters()[0];
    defeatedCharacter.OnHurt(9999);
    app.AdvanceFrame(10);
    ReceiveMessage(InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0});
    RunUntil([&] { return services.SentTypes().back() == 502; });
    EXPECT_EQ(game->GetBattle().enemyTeam.GetAllDeadCharacters().size(), 1);
    defeatedCharacter.OnResurrect(5);
    EXPECT_EQ(stage.enteredReserves, std::vector{&defeatedCharacter})
        << "the revived creature gets a new model";
}

TEST_F(ManualBattle, OnlyLivingManuallySelectedTargetIsMarked) {
    for (int i = 0; i < 3; ++i) arena.AddCreature(Player).hp = arena.AddCreature(Enemy).hp = 9999;
    game = &StartBattle();
    RunUntil([&] { return game->CurrentGameState() == MainGameMgr::GameState::RoundStart; });
    Battle& battle = game->GetBattle();
    ZeqCharacter& defeatedCharacter = *battle.enemyTeam.AllCharacters()[0];
    EXPECT_TRUE(game->OnSelectTargetChange(defeatedCharacter, true));
    defeatedCharacter.OnHurt(9999);
    const int32_t randomCount = battle.random.GeneratedCount();
    RunPendingCallbacks();
    EXPECT_EQ(game->CurrentGameState(), MainGameMgr::GameState::Input);
    ZeqCharacter* const newTarget = battle.selfTeam.GetTarget();
    EXPECT_FALSE(newTarget->IsDead());
    EXPECT_EQ(battle.random.GeneratedCount(), randomCount);
    EXPECT_FALSE(game->OnSelectTargetChange(defeatedCharacter, true));
    EXPECT_EQ(ui.markedTarget, nullptr);

    EXPECT_TRUE(game->OnSelectTargetChange(*newTarget, true));
    EXPECT_EQ(ui.markedTarget, newTarget);
    game->TriggerAuto(true);
    app.AdvanceFrame(10);
    EXPECT_EQ(ui.markedTarget, nullptr) << "auto play chooses the target";
}

TEST_F(ManualBattle, DefeatAtEndOfLastRoundDecidesBattle) {
    arena.tables["skillTypeData"][1].update({{"group", Def::SkillTypeGroup::DeathATK},
                                             {"param", {0, 2}},
                                             {"duration", 1},
                                             {"executeTime", Def::SkillExecuteTime::RoundEnd}});
    for (Json& setting : arena.tables["gmSettings"]) {
        if (setting["key"] == "PvPMaxRound") setting["value"] = 2;
    }
    StartDuel();
    StartRound(false);
    Battle& battle = game->GetBattle();
    for (ZeqCharacter* rival : battle.enemyTeam.AllCharacters()) {
        battle.buffMgr.AddBuff(Def::SkillAddTime::Attack, *rival->GetSkills()[0], rival);
    }
    app.AdvanceFrame(10);
    ReceiveMessage(InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0});
    RunUntil([&] { return battle.IsGameEnd(); });
    EXPECT_EQ(battle.Result(), Battle::ResultState::Victory);
}

TEST_F(ManualBattle, FeverBallWorksOnlyDuringInputPhase) {
    game = &StartBattle();
    game->GetBattle().feverMgr.ChangeFeverValue(100);
    const auto& board = game->GetBattle().ballPoolMgr;
    game->OnReceiveBallInput(board.GetFeverBall()->uid, {});
    ASSERT_TRUE(board.GetFeverBall());
    RunPendingCallbacks();
    game->OnReceiveBallInput(board.GetFeverBall()->uid, {});
    EXPECT_FALSE(board.GetFeverBall());
    TapBalls({1, 2, 1, 2, 3});
    game->OnReceiveBallInput(999, {});
    EXPECT_EQ(game->GetBattle().ballRecordMgr.TotalBallCount(), 5);
    const ZeqCharacter& enemy = *game->GetBattle().enemyTeam.AllCharacters()[0];
    app.AdvanceFrame(10);
    RunPendingCallbacks();
    EXPECT_LT(enemy.HP(), 100);
    EXPECT_EQ(game->GetBattle().feverMgr.FeverDamage_Player(), 115) << "(10 + 4 * 3 + 1) * 5";
}

TEST(BattleTimer, ZeroCountdownExpiresImmediately) {
    struct Handler : IBattleTimer {
        float GetCountDownTime() override { return time; }
        void OnTimeEnd() override { ++expiryCount; }
        float time = 2;
        int expiryCount = 0;
    } handler;
    BattleTimer timer;
    timer.SetHandlerMgr(&handler);
    timer.ResetTimer();
    timer.Update(5);
    EXPECT_EQ(timer.TimeLeft(), 2) << "the timer hasn't started";
    timer.CountDownStart();
    timer.Update(1.5f);
    EXPECT_EQ(handler.expiryCount, 0);
    timer.Update(1.5f);
    EXPECT_EQ(handler.expiryCount, 1);
    handler.time = 0;
    timer.CountDownStart();
    EXPECT_EQ(handler.expiryCount, 2);
}

}  // namespace
}  // namespace ruvo
