#include <gmock/gmock.h>

#include <source_location>

#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/OpponentMonitor.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "host/time/Clock.h"
#include "tests/battle/Arena.h"
#include "tools/play/battle/HeadlessPartners.h"
#include "wire/messages/Catalogue.h"

namespace ruvo {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::Optional;
using enum Def::TeamSide;

/// A stage that records its calls.
struct RecordingStage : HeadlessStage {
    using HeadlessStage::HeadlessStage;
    void FadeOut(ZeqCharacter& character, Callback onEnd) override {
        fadeOuts.push_back(onEnd);
        if (!isFadeOutManual) HeadlessStage::FadeOut(character, std::move(onEnd));
    }
    void PlayEntrance(ZeqCharacter& character) override { createdModels.push_back(&character); }
    void Play(BattleDisplayDetailData record, Callback onEnd) override {
        ++playedRecordCount;
        if (!record.attacks.empty()) followUpFlags.push_back(record.hasFollowUpSkills);
        HeadlessStage::Play(std::move(record), std::move(onEnd));
    }
    void EndFadeOut(std::size_t index) const { fadeOuts.at(index)(); }
    /// If true, each fade-out lasts until the test calls `EndFadeOut`.
    bool isFadeOutManual = false;
    std::vector<Callback> fadeOuts;
    /// The creatures for which a new model has appeared.
    std::vector<ZeqCharacter*> createdModels;
    int playedRecordCount = 0;
    /// For each record with attacks: whether more attacks immediately follow it.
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
        constexpr const char* names[] = {"win", "lose", "draw"};
        qteResults.emplace_back(names[static_cast<std::size_t>(result)]);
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
    std::vector<std::string> qteResults;
    int32_t qteSkillId = -1;
    bool isWaitingShown = false;
    /// Receives the player's answer. Empty unless the game asks whether to keep waiting.
    std::function<void(bool)> keepWaitingCallback;
    std::vector<BattleResultData> results;
    ZeqCharacter* markedTarget = nullptr;
};

struct RecordingServices : HeadlessServices {
    bool Send(const BattleRequest& request) override {
        sentRequests.push_back(request);
        return isConnected;
    }
    bool BattleAuto() const override { return isAuto; }
    /// Fills the board with three balls of each colour.
    std::optional<std::vector<int32_t>> GetInitBallPool() const override {
        return std::vector{1, 1, 1, 2, 2, 2, 3, 3, 3, 4, 4, 4, 5, 5, 5, 6, 6, 6};
    }
    void Disconnect() override { hasDisconnected = true; }
    /// Returns the class names of all sent requests.
    std::vector<std::string_view> SentRequestNames() const {
        std::vector<std::string_view> names;
        for (const BattleRequest& request : sentRequests) {
            names.push_back(std::visit(
                []<class Request>(const Request&) -> std::string_view {
                    if constexpr (std::is_same_v<Request, std::monostate>)
                        return "empty";
                    else
                        return FindCatalogueEntry(Request::TYPE)->request;
                },
                request));
        }
        return names;
    }
    /// Returns the last sent request. Throws an exception if it has another type.
    template <class Request>
    const Request& GetLastRequest() const {
        return std::get<Request>(sentRequests.at(sentRequests.size() - 1));
    }
    std::vector<BattleRequest> sentRequests;
    bool isConnected = true;
    bool hasDisconnected = false;
    bool isAuto = true;
};

/// A fixture for battles with one creature in each team. The AI controls both teams.
struct BattleFlow : testing::Test {
    using State = MainGameMgr::GameState;
    using Location = std::source_location;
    /// The HP of creatures that survive all attacks.
    static constexpr int32_t hugeHP = 9999;
    /// How long players can tap balls during a QTE, in seconds.
    static constexpr double qteTime = 5;
    /// The number of balls that a player needs to complete a QTE.
    static constexpr int32_t requiredBalls = 10;

    BattleFlow() {
        // A speed contest with balls of any colour. The winner attacks.
        arena.tables["battleQTEData"] = {
            {{"id", 0}},
            {{"id", 1},
             {"duration", qteTime},
             {"condition", {{{"key", -1}, {"amount", requiredBalls}}}}}};
        arena.tables["battleQTEResultData"] = {{{"id", 0}},
                                               {{"id", 1}, {"skillid", {Arena::basicAttack}}}};
    }

    /// Makes the QTE winner's skill defeat an opponent.
    void MakeQteSkillLethal() {
        Json& skill = arena.tables["skillTypeData"][Arena::basicAttack];
        skill["group"] = Def::SkillTypeGroup::ForceDamage;
        skill["triggerTime"] = Def::SkillAddTime::Debuff;
    }
    /// Makes the QTE winner's skill revive the winner's creatures.
    void MakeQteSkillRevive() {
        Json& skill = arena.tables["skillTypeData"][Arena::basicAttack];
        skill["group"] = Def::SkillTypeGroup::Resurrect;
        skill["triggerTime"] = Def::SkillAddTime::Buff;
    }
    /// Makes attacks defeat their target at the end of the round, without dealing any damage.
    void MakeAttacksLethalAtRoundEnd() {
        constexpr float damage = 0, alwaysSuccessful = 2;
        arena.tables["skillTypeData"][Arena::basicAttack].update(
            {{"group", Def::SkillTypeGroup::DeathATK},
             {"param", {damage, alwaysSuccessful}},
             {"duration", 1},
             {"executeTime", Def::SkillExecuteTime::RoundEnd}});
    }
    /// Starts a dungeon battle in which only the first round has a QTE.
    void StartBattleWithOneQte() {
        arena.tables["dungeonQTEData"] = {
            {{"id", 0}}, {{"id", 1}, {"enforceQTEid", 1}, {"enforeQTEResultid", 1}}};
        arena.tables["dungeonChapterData"][0]["Levels"] = Json::array(
            {{{"id", 1}, {"maxCost", 3}, {"qteMax", 1}, {"qteRate", 1}, {"QTEs", {1}}}});
        arena.setup.gameMode = Def::GameBattleMode::PVE;
        arena.setup.dungeonId = 1;
        StartBattle();
    }
    Battle& StartBattle() {
        arena.FillEmptyTeams();
        Service<StaticDataContainer>().Load(arena.tables, "the arena");
        game.Init(arena.setup, {stage, ui, services});
        return game.GetBattle();
    }
    void RetrySendingResult() { game.SendRoundNext(); }
    void ReceiveResult(const BattleReward& reward = {}) { game.OnGameEnd(reward); }

    /// Runs all pending callbacks without advancing the clock.
    void RunPendingCallbacks() {
        while (ticks.RunDue()) {
        }
    }
    /// Runs the battle for a time in which the AI would play several rounds.
    void RunSeveralRounds() {
        for (int second = 0; second < 20; ++second) {
            RunPendingCallbacks();
            app.AdvanceFrame(1);
        }
        RunPendingCallbacks();
    }
    /// Runs the battle until the condition holds. Throws an exception if that takes too long.
    void RunUntil(const std::function<bool()>& condition, Location caller = Location::current()) {
        for (int i = 0; i < 1000; ++i) {
            if (condition()) return;
            if (!ticks.RunDue()) app.AdvanceFrame(1);
        }
        throw std::runtime_error("Line " + std::to_string(caller.line()) + " has waited too long");
    }
    void RunUntilState(State state, Location caller = Location::current()) {
        RunUntil([&] { return game.CurrentGameState() == state; }, caller);
    }
    /// Runs the battle until its result is sent to the server.
    void RunToEnd(Location caller = Location::current()) {
        RunUntil([this] { return !services.sentRequests.empty(); }, caller);
    }

    host::Application app;
    Arena arena;
    TickQueue ticks{false};
    RecordingStage stage{ticks};
    RecordingUI ui{ticks};
    RecordingServices services;
    MainGameMgr& game = MainGameMgr::Instance();
};

TEST_F(BattleFlow, ResultIsResentUntilItSucceeds) {
    StartBattle();
    services.isConnected = false;
    RunToEnd();

    services.isConnected = true;
    RetrySendingResult();
    RetrySendingResult();

    EXPECT_THAT(services.SentRequestNames(),
                ElementsAre("C2SFinishAggressionRequest", "C2SFinishAggressionRequest"))
        << "only the first attempt has failed";
}

TEST_F(BattleFlow, QuittingDecidedBattleDoesNotForfeitIt) {
    // The player loses.
    arena.AddCreature(Enemy).hp = hugeHP;
    const Battle& battle = StartBattle();
    RunUntil([&] { return battle.IsGameEnd(); });

    game.QuitGame();
    RunToEnd();

    EXPECT_EQ(services.GetLastRequest<C2SFinishAggressionRequest>().finishStatus,
              NetFinishStatus::Lose);
}

TEST_F(BattleFlow, QuittingIsReportedAsForfeit) {
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    StartBattle();
    RunUntilState(State::Input);

    game.QuitGame();

    const auto& report = services.GetLastRequest<C2SFinishDungeonRequest>();
    EXPECT_EQ(report.finishStatus, NetFinishStatus::Retire);
    EXPECT_THAT(report.hp, Optional(ElementsAre(0, 0, 0)))
        << "a forfeit should count as the defeat of all three creatures that a team may have";
}

TEST_F(BattleFlow, QuittingTwiceIsReportedOnce) {
    StartBattle();
    RunUntilState(State::Input);
    game.QuitGame();
    game.QuitGame();
    RunSeveralRounds();
    EXPECT_EQ(services.sentRequests.size(), 1u);
}

TEST_F(BattleFlow, ServerResultStopsAttacks) {
    StartBattle();
    RunUntilState(State::AttackPlaybackStart);
    const int playedRecordCount = stage.playedRecordCount;

    ReceiveResult();
    RunSeveralRounds();

    EXPECT_EQ(stage.playedRecordCount, playedRecordCount);
}

TEST_F(BattleFlow, OnlyFirstServerResultIsShown) {
    StartBattle();
    BattleReward tenCoins;
    tenCoins.money = 10;
    ReceiveResult(tenCoins);
    ReceiveResult();
    RunSeveralRounds();
    ASSERT_EQ(ui.results.size(), 1u);
    EXPECT_EQ(ui.results[0].deltaCoin, 10);
}

TEST_F(BattleFlow, ResultShowsAllItems) {
    StartBattle();
    BattleReward reward;
    reward.firstVictoryItems.resize(1);
    reward.fixedItems.resize(2);
    ReceiveResult(reward);
    RunPendingCallbacks();
    ASSERT_EQ(ui.results.size(), 1u);
    EXPECT_EQ(ui.results[0].items.size(),
              reward.firstVictoryItems.size() + reward.fixedItems.size());
}

TEST_F(BattleFlow, ResultShowsCreaturesWithoutExperience) {
    arena.AddCreature(Player).uid = "Mochi";
    StartBattle();
    ReceiveResult();
    RunPendingCallbacks();
    ASSERT_EQ(ui.results.size(), 1u);
    ASSERT_EQ(ui.results[0].ruvoExp.size(), 1u);
    EXPECT_EQ(ui.results[0].ruvoExp[0].ruvoid, "Mochi");
}

TEST_F(BattleFlow, ReserveEntersAfterAllDefeatedCreaturesFadeOut) {
    arena.AddCreature(Player).hp = hugeHP;
    // Three enemies are on the field, and one is in reserve.
    for (int i = 0; i < 4; ++i) arena.AddCreature(Enemy).hp = hugeHP;
    const auto& enemyTeam = StartBattle().enemyTeam;
    Arena::Defeat(*enemyTeam.AllCharacters()[1]);
    Arena::Defeat(*enemyTeam.AllCharacters()[2]);

    stage.isFadeOutManual = true;
    RunUntil([&] { return stage.fadeOuts.size() == 2; });
    stage.EndFadeOut(0);
    EXPECT_EQ(enemyTeam.BackUpCharacters().size(), 1u) << "the other creature is still fading out";
    stage.EndFadeOut(1);
    EXPECT_TRUE(enemyTeam.BackUpCharacters().empty());
}

TEST_F(BattleFlow, PlannedAttacksAreNotPlayedIfPlayerHasWon) {
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    // The player wins this dungeon by surviving 0 rounds.
    arena.setup.dungeonId = 1;
    const Battle& battle = StartBattle();
    RunToEnd();
    EXPECT_EQ(battle.Result(), Battle::ResultState::Victory);
    EXPECT_FALSE(game.BattleActionManager().GetActionList().empty());
    EXPECT_EQ(stage.playedRecordCount, 0);
}

TEST_F(BattleFlow, InputPhaseIsSkippedIfQteDecidesBattle) {
    MakeQteSkillLethal();
    StartBattleWithOneQte();
    RunToEnd();
    EXPECT_EQ(ui.inputPhaseCount, 0);
}

TEST_F(BattleFlow, DungeonLimitsNumberOfQtes) {
    StartBattleWithOneQte();
    // Each round tries to start a QTE.
    EXPECT_TRUE(game.BattleQTEManager().ActiveQTE());
    EXPECT_FALSE(game.BattleQTEManager().ActiveQTE());
}

TEST_F(BattleFlow, MessagesBeforeSetupAreIgnored) {
    // The scene exists, but it doesn't have a battle yet.
    app.AdvanceFrame(1);
    game.OnReceivePacket({InnerGamePacketType::kGameBattleStart, MPBattleStart()});
    ReceiveResult();

    StartBattle();
    RunPendingCallbacks();
    EXPECT_THAT(ui.results, IsEmpty()) << "the early result shouldn't end this battle";
    ReceiveResult();
    RunPendingCallbacks();
    EXPECT_EQ(ui.results.size(), 1u);
}

TEST_F(BattleFlow, AttacksCanBeSpedUp) {
    const auto& clock = Service<host::Clock>();
    StartBattle();
    RunUntilState(State::AttackPlaybackStart);
    game.TriggerSpeedUp(true);
    EXPECT_EQ(clock.TimeScale(), 1.5f);
    game.TriggerSpeedUp(false);
    EXPECT_EQ(clock.TimeScale(), 1);
}

TEST_F(BattleFlow, ChangingSpeedDoesNotResumePausedBattle) {
    const auto& clock = Service<host::Clock>();
    StartBattle();
    RunUntilState(State::AttackPlaybackStart);
    game.PauseGame(true);
    game.TriggerSpeedUp(true);
    EXPECT_EQ(clock.TimeScale(), 0);
    game.PauseGame(false);
    EXPECT_EQ(clock.TimeScale(), 1.5f);
}

/// A fixture for battles with manual input, especially duels.
struct ManualBattle : BattleFlow {
    /// How long players can tap balls in the input phase, in seconds.
    static constexpr double inputTime = 10;

    /// A command whose first two balls trigger one attack.
    static inline const std::vector<int32_t> attackCommand = {1, 2, 3, 4};

    ManualBattle() { services.isAuto = false; }
    /// Runs the battle until the player can tap balls.
    void RunUntilInputPhase(Location caller = Location::current()) {
        RunUntilState(State::Input, caller);
        RunPendingCallbacks();
    }

    // The player

    void TapBall(const BattleBallData& ball) { game.OnReceiveBallInput(ball.uid, {}); }
    void TapAnyBalls(int count) {
        for (int i = 0; i < count; ++i) {
            TapBall(game.GetBattle().ballPoolMgr.GetCurrentBallsList().front());
        }
    }
    /// Taps one ball of each given colour. The board starts with three balls of each colour.
    void TapBalls(const std::vector<int32_t>& colours) {
        for (const int32_t colour : colours) {
            const auto& balls = game.GetBattle().ballPoolMgr.GetCurrentBallsList();
            TapBall(*std::ranges::find(balls, colour, &BattleBallData::ballId));
        }
    }
    void FillFeverGauge() {
        game.GetBattle().feverMgr.ChangeFeverValue(BattleFeverMgr::MaxFeverValue);
    }
    void TapFeverBall() { TapBall(*game.GetBattle().ballPoolMgr.GetFeverBall()); }
    void TriggerAttack() { TapBalls(attackCommand); }
    /// Returns false if the target can't be changed.
    bool SelectTarget(ZeqCharacter& target) { return game.OnSelectTargetChange(target, true); }
    /// Lets the game choose a target. Returns false if the target can't be changed.
    bool DeselectTarget(ZeqCharacter& target) { return game.OnSelectTargetChange(target, false); }

    // The server and the rival

    void ReceiveMessage(InnerGamePacketType type, decltype(BattlePacket::body) body = {}) {
        game.OnReceivePacket({type, std::move(body)});
        RunPendingCallbacks();
    }
    /// Starts a duel with the given number of creatures in each team.
    void StartDuel(int teamSize = 2) {
        arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
        for (int i = 0; i < teamSize; ++i)
            arena.AddCreature(Player).hp = arena.AddCreature(Enemy).hp = hugeHP;
        StartBattle();
        RunPendingCallbacks();
    }
    void ReceiveRoundStart() {
        ReceiveMessage(InnerGamePacketType::kGameBattleStart, MPBattleStart());
    }
    /// Starts a duel of two creatures that ends in a draw if nobody wins the first round.
    void StartDuelWithOneRound() {
        constexpr int32_t firstRoundNotPlayed = 2;
        constexpr int singleCreature = 1;
        arena.ChangeSetting("PvPMaxRound", firstRoundNotPlayed);
        StartDuel(singleCreature);
        ReceiveRoundStart();
    }
    void ReceiveRoundStartWithQte() {
        ReceiveMessage(InnerGamePacketType::kGameBattleStart, MPBattleStart{{{1, 1}}});
    }
    void ReceiveRivalQteScore(int32_t score) {
        ReceiveMessage(InnerGamePacketType::kGamePvpQTEInputEndResponse, MPPvpQTEInputEnd{score});
    }
    /// Ends a QTE in which the rival has tapped more balls than the player.
    void LoseQte() {
        constexpr int32_t highScore = 99;
        app.AdvanceFrame(qteTime);
        ReceiveRivalQteScore(highScore);
        ReceiveMessage(InnerGamePacketType::kGamePvpQTEResultEndResponse);
    }
    /// Receives skills that the rival triggered `time` seconds after the start of the input phase.
    void ReceiveRivalSkills(const std::vector<int32_t>& skills, double time = 1) {
        ReceiveMessage(InnerGamePacketType::kPvpInputSkillReceivePush,
                       MPPvpInputSkill{skills, static_cast<float>(inputTime - time)});
    }
    void ReceiveRivalInputEnd() {
        ReceiveMessage(InnerGamePacketType::kPvpInputEndReceive, MPPvpInputEnd{0, 0});
    }
    /// Ends both players' input, and plays the attacks until the next round starts.
    void FinishRound(Location caller = Location::current()) {
        app.AdvanceFrame(inputTime);
        ReceiveRivalInputEnd();
        RunUntilNextRound(caller);
    }
    void RunUntilNextRound(Location caller = Location::current()) {
        const auto hasStarted = [this] {
            return std::holds_alternative<C2SBattleInitFinish>(services.sentRequests.back());
        };
        RunUntil(hasStarted, caller);
    }
    void DisconnectRival() {
        NotificationHelper::Instance().notice(NotificationDef::kEventBattlePlayerBecomeDisconnect);
        RunPendingCallbacks();
    }
};

/// A fixture for a round that has just started, with three enemies.
struct DefeatedTarget : ManualBattle {
    DefeatedTarget() { RunUntilState(State::RoundStart); }
    Battle& StartBattleAgainstThree() {
        for (int i = 0; i < 3; ++i) arena.AddCreature(Enemy);
        return StartBattle();
    }
    void SelectAndDefeatEnemy() {
        ZeqCharacter& enemy = *battle.enemyTeam.AllCharacters()[0];
        EXPECT_TRUE(SelectTarget(enemy));
        Arena::Defeat(enemy);
    }

    const Battle& battle = StartBattleAgainstThree();
};

TEST_F(DefeatedTarget, IsReplaced) {
    SelectAndDefeatEnemy();
    RunUntilState(State::Input);
    EXPECT_FALSE(battle.selfTeam.GetTarget()->IsDead());
}

TEST_F(DefeatedTarget, ReplacementIsNotMarked) {
    SelectAndDefeatEnemy();
    RunUntilState(State::Input);
    EXPECT_EQ(ui.markedTarget, nullptr) << "only the player's own choice should be marked";
}

TEST_F(DefeatedTarget, ReplacementDoesNotAffectOtherRandomDecisions) {
    const int32_t randomCount = battle.random.GeneratedCount();

    Arena::Defeat(*battle.selfTeam.GetTarget());
    RunUntilState(State::Input);

    EXPECT_FALSE(battle.selfTeam.GetTarget()->IsDead());
    EXPECT_EQ(battle.random.GeneratedCount(), randomCount);
}

TEST_F(ManualBattle, DefeatedCreatureCannotBeTargeted) {
    ZeqCharacter& enemy = *StartBattle().enemyTeam.AllCharacters()[0];
    Arena::Defeat(enemy);
    EXPECT_FALSE(SelectTarget(enemy));
    EXPECT_EQ(ui.markedTarget, nullptr);
}

TEST_F(ManualBattle, AutoPlayDiscardsPlayersTarget) {
    ZeqCharacter& target = *StartBattle().enemyTeam.AllCharacters()[0];
    RunUntilInputPhase();
    EXPECT_TRUE(SelectTarget(target));
    EXPECT_EQ(ui.markedTarget, &target);

    game.TriggerAuto(true);
    app.AdvanceFrame(inputTime);
    EXPECT_EQ(ui.markedTarget, nullptr);
}

TEST_F(ManualBattle, UnknownBallIsIgnored) {
    const Battle& battle = StartBattle();
    RunUntilInputPhase();
    constexpr int32_t unknownBall = 999;
    game.OnReceiveBallInput(unknownBall, {});
    EXPECT_THAT(battle.ballRecordMgr.GetRecord(), IsEmpty());
}

TEST_F(ManualBattle, FeverBallIsNotPartOfCommand) {
    const Battle& battle = StartBattle();
    RunUntilInputPhase();
    FillFeverGauge();
    TapFeverBall();
    EXPECT_TRUE(battle.feverMgr.WasActivatedThisRound());
    EXPECT_THAT(battle.ballRecordMgr.GetRecord(), IsEmpty());
}

TEST_F(ManualBattle, FeverBallWorksOnlyDuringInputPhase) {
    const Battle& battle = StartBattle();
    FillFeverGauge();
    TapFeverBall();
    ASSERT_TRUE(battle.ballPoolMgr.GetFeverBall()) << "the tap should be ignored";

    RunUntilInputPhase();
    TapFeverBall();
    EXPECT_FALSE(battle.ballPoolMgr.GetFeverBall());
}

TEST_F(ManualBattle, FeverAttackDealsDamageForTappedBalls) {
    arena.AddCreature(Player).hp = arena.AddCreature(Enemy).hp = hugeHP;
    const ZeqCharacter& enemy = *StartBattle().enemyTeam.AllCharacters()[0];
    RunUntilInputPhase();
    FillFeverGauge();
    TapFeverBall();
    // The creature's command is 1-2, so these balls don't trigger it.
    TapBalls({2, 2, 1, 3});
    app.AdvanceFrame(inputTime);
    RunPendingCallbacks();

    constexpr int32_t fourBallBonus = 50, ballOfCommand = 15, otherBall = 5;
    EXPECT_EQ(enemy.HP(), hugeHP - (fourBallBonus + 3 * ballOfCommand + otherBall));
}

TEST_F(ManualBattle, SkillsOfRivalAreQueuedUntilRoundStarts) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    StartBattle();
    EXPECT_EQ(game.CurrentGameState(), State::Opening);
    const auto& rivalSkills = game.SkillMgr().GetActiveSkill_Enemy();
    ReceiveRivalSkills({Arena::basicAttack});
    EXPECT_EQ(rivalSkills.size(), 0u);
    ReceiveRoundStart();
    EXPECT_EQ(rivalSkills.size(), 1u);
}

TEST_F(ManualBattle, InputEndOfRivalIsQueuedUntilRoundStarts) {
    StartDuel();
    ReceiveRivalInputEnd();
    EXPECT_EQ(game.CurrentGameState(), State::RoundStart);

    ReceiveRoundStart();
    app.AdvanceFrame(inputTime);
    EXPECT_EQ(game.CurrentGameState(), State::AttackPlaybackStart);
}

TEST_F(ManualBattle, DoesNotWaitForRivalDisconnectedDuringLoading) {
    // The game starts to load a duel.
    Service<OpponentMonitor>().Reset();
    DisconnectRival();
    StartDuel();
    EXPECT_EQ(game.CurrentGameState(), State::Input);
    EXPECT_THAT(services.sentRequests, IsEmpty());
}

/// A fixture for a duel whose first round has just started with a QTE that defeats the loser.
struct DecisiveQte : ManualBattle {
    DecisiveQte() {
        MakeQteSkillLethal();
        constexpr int singleCreature = 1;
        StartDuel(singleCreature);
        ReceiveRoundStartWithQte();
    }
};

TEST_F(DecisiveQte, SkipsInputPhase) {
    LoseQte();
    EXPECT_EQ(ui.inputPhaseCount, 0);
    EXPECT_THAT(services.SentRequestNames(), ElementsAre("C2SBattleInitFinish", "C2SPvpQTEInputEnd",
                                                         "C2SPvpQTEResultEnd", "C2SPvpInputEnd"))
        << "the server still expects the end of the input phase";
}

TEST_F(DecisiveQte, IsNotFollowedByAnotherRound) {
    LoseQte();
    services.sentRequests.clear();
    ReceiveRivalInputEnd();
    RunSeveralRounds();
    EXPECT_THAT(services.SentRequestNames(), ElementsAre("C2SBattleRoundNext"))
        << "another round would begin with C2SBattleInitFinish";
}

TEST_F(ManualBattle, QteWinnerDoesNotReviveLosersCreature) {
    MakeQteSkillRevive();
    StartDuel();
    ZeqCharacter& ownCreature = *game.GetBattle().selfTeam.AllCharacters()[0];
    Arena::Defeat(ownCreature);

    ReceiveRoundStartWithQte();
    LoseQte();

    EXPECT_TRUE(ownCreature.IsDead());
    constexpr int32_t noSkill = 0;
    EXPECT_EQ(ui.qteSkillId, noSkill) << "the winner has no defeated creature to revive";
}

TEST_F(ManualBattle, PlayerWinsIfRivalIsDefeatedAtEndOfLastRound) {
    MakeAttacksLethalAtRoundEnd();
    StartDuelWithOneRound();
    TriggerAttack();
    app.AdvanceFrame(inputTime);
    ReceiveRivalInputEnd();
    const Battle& battle = game.GetBattle();
    RunUntil([&] { return battle.IsGameEnd(); });

    EXPECT_EQ(battle.Result(), Battle::ResultState::Victory);
}

/// A fixture for a duel in which the player can enter commands.
struct DuelRound : ManualBattle {
    DuelRound() {
        StartDuel();
        ReceiveRoundStart();
    }
};

TEST_F(DuelRound, CommandWithoutSkillIsSentToServer) {
    TapBalls({3, 4, 5, 6});
    EXPECT_THAT(services.GetLastRequest<C2SPvpInputSkill>().skillID, Optional(IsEmpty()));
}

TEST_F(DuelRound, UnknownSkillOfRivalIsIgnored) {
    constexpr int32_t unknownSkill = 99;
    ReceiveRivalSkills({Arena::basicAttack, unknownSkill});
    const auto& rivalSkills = game.SkillMgr().GetActiveSkill_Enemy();
    ASSERT_EQ(rivalSkills.size(), 1u);
    EXPECT_THAT(rivalSkills[0].activedSkills,
                ElementsAre(testing::Field(&RuvoSkillData::id, Arena::basicAttack)));
}

TEST_F(DuelRound, PlayerHasFullTimeIfRivalFinishesEarly) {
    ReceiveRivalInputEnd();
    app.AdvanceFrame(inputTime - 1);
    EXPECT_EQ(game.CurrentGameState(), State::Input);
    app.AdvanceFrame(1);
    EXPECT_EQ(game.CurrentGameState(), State::AttackPlaybackStart);
}

TEST_F(DuelRound, RepeatedMessagesDoNotStartNextRound) {
    ReceiveRivalInputEnd();
    app.AdvanceFrame(inputTime);

    // The messages of this round arrive again.
    ReceiveRivalInputEnd();
    ReceiveRoundStart();
    RunUntilNextRound();
    RunPendingCallbacks();

    EXPECT_EQ(game.CurrentGameState(), State::RoundStart)
        << "the next round should still wait for the server";
}

TEST_F(DuelRound, AttackSpecifiesWhetherAnotherFollows) {
    // The player responds to the rival's first attack, and the rival attacks again.
    ReceiveRivalSkills({Arena::basicAttack}, /*time=*/1);
    app.AdvanceFrame(2);
    TriggerAttack();
    ReceiveRivalSkills({Arena::basicAttack}, /*time=*/3);
    FinishRound();

    EXPECT_THAT(stage.followUpFlags, ElementsAre(true, false))
        << "the first record contains an attack and the response, the second one the last attack";
}

TEST_F(DuelRound, MissionsCountPlayersSkillsInAllRounds) {
    TriggerAttack();
    ReceiveRivalSkills({Arena::basicAttack});
    FinishRound();
    ReceiveRoundStart();
    TriggerAttack();
    FinishRound();
    EXPECT_EQ(game.GetBattle().missionProgress.maxBattleCmdCount, 2)
        << "the rival's attack doesn't count";
}

TEST_F(DuelRound, LastTargetIsSentToRival) {
    const auto& rivals = game.GetBattle().enemyTeam.AllCharacters();
    constexpr int32_t second = 1;
    EXPECT_TRUE(SelectTarget(*rivals[0]));
    EXPECT_TRUE(SelectTarget(*rivals[second]));
    app.AdvanceFrame(inputTime);
    EXPECT_EQ(services.GetLastRequest<C2SPvpInputEnd>().target, second);
}

TEST_F(DuelRound, SentTargetIsFixedUntilNextRound) {
    ZeqCharacter& target = *game.GetBattle().enemyTeam.AllCharacters()[0];
    EXPECT_TRUE(SelectTarget(target));
    app.AdvanceFrame(inputTime);
    EXPECT_FALSE(DeselectTarget(target));

    ReceiveRivalInputEnd();
    RunUntilNextRound();
    EXPECT_TRUE(DeselectTarget(target));
}

TEST_F(DuelRound, DefeatedRivalFadesOutOnlyOnce) {
    Arena::Defeat(*game.GetBattle().enemyTeam.AllCharacters()[0]);
    FinishRound();
    ReceiveRoundStart();
    FinishRound();
    EXPECT_EQ(stage.fadeOuts.size(), 1u);
}

TEST_F(DuelRound, RevivedRivalGetsNewModel) {
    const auto& rivalTeam = game.GetBattle().enemyTeam;
    ZeqCharacter& rival = *rivalTeam.AllCharacters()[0];
    Arena::Defeat(rival);
    FinishRound();
    EXPECT_EQ(rivalTeam.GetAllDeadCharacters().size(), 1) << "the creature stays in the team";

    rival.OnResurrect(hugeHP);
    EXPECT_THAT(stage.createdModels, ElementsAre(&rival)) << "the old model has already faded out";
}

/// A fixture for a duel whose first round has just started with a QTE.
struct DuelQte : ManualBattle {
    DuelQte() {
        StartDuel();
        ReceiveRoundStartWithQte();
    }
    int32_t GetSentScore() const { return services.GetLastRequest<C2SPvpQTEInputEnd>().score; }
};

TEST_F(DuelQte, EachPhaseIsSentToServer) {
    LoseQte();
    TriggerAttack();
    FinishRound();
    EXPECT_THAT(services.SentRequestNames(),
                ElementsAre("C2SBattleInitFinish", "C2SPvpQTEInputEnd", "C2SPvpQTEResultEnd",
                            "C2SPvpInputSkill", "C2SPvpInputEnd", "C2SBattleRoundNext",
                            "C2SBattleInitFinish"));
}

TEST_F(DuelQte, BallsDoNotTriggerAttacks) {
    TapBalls(attackCommand);
    LoseQte();
    EXPECT_THAT(services.SentRequestNames(), Not(Contains("C2SPvpInputSkill")));
}

TEST_F(DuelQte, BallsAreNotPartOfNextCommand) {
    // If these balls still counted, the next four would be 4-5-6-1, which triggers nothing.
    TapBalls({4, 5, 6});
    LoseQte();
    TapBalls(attackCommand);
    EXPECT_EQ(game.SkillMgr().GetActiveSkillCount(), 1);
}

TEST_F(DuelQte, ScoreIncludesMillisecondsLeft) {
    app.AdvanceFrame(qteTime - 2.3456);
    TapAnyBalls(requiredBalls);
    app.AdvanceFrame(qteTime);
    EXPECT_EQ(GetSentScore(), requiredBalls + 2345);
}

TEST_F(DuelQte, SurplusBallDoesNotChangeScore) {
    TapAnyBalls(requiredBalls);
    app.AdvanceFrame(1);
    TapAnyBalls(1);
    app.AdvanceFrame(qteTime);
    EXPECT_EQ(GetSentScore(), requiredBalls + 1000 * qteTime);
}

TEST_F(DuelQte, HigherScoreWins) {
    TapAnyBalls(requiredBalls);
    app.AdvanceFrame(qteTime);
    ReceiveRivalQteScore(GetSentScore() - 1);
    EXPECT_THAT(ui.qteResults, ElementsAre("win"));
}

TEST_F(DuelQte, EqualScoresResultInDraw) {
    TapAnyBalls(3);
    app.AdvanceFrame(qteTime);
    ReceiveRivalQteScore(3);
    EXPECT_THAT(ui.qteResults, ElementsAre("draw"));
}

TEST_F(DuelQte, PlayerHasFullTimeIfRivalFinishesEarly) {
    ReceiveRivalQteScore(3);
    EXPECT_THAT(ui.qteResults, IsEmpty());
    app.AdvanceFrame(qteTime);
    EXPECT_THAT(ui.qteResults, ElementsAre("lose"));
}

TEST_F(DuelQte, LateBallsDoNotCount) {
    app.AdvanceFrame(qteTime);
    TapAnyBalls(1);
    ReceiveRivalQteScore(0);
    EXPECT_THAT(ui.qteResults, ElementsAre("draw"));
}

TEST_F(DuelQte, DisconnectedRivalLoses) {
    app.AdvanceFrame(qteTime);
    DisconnectRival();
    EXPECT_THAT(ui.qteResults, ElementsAre("win"));
}

/// A fixture for a finished duel whose rival left during the first QTE, so that the AI took over.
struct DuelAgainstAi : DuelQte {
    DuelAgainstAi() {
        DisconnectRival();
        RunUntil([this] { return battle.IsGameEnd(); });
    }

    const Battle& battle = game.GetBattle();
};

TEST_F(DuelAgainstAi, AiAttacksPlayer) {
    const auto& ownTeam = battle.selfTeam.AllCharacters();
    EXPECT_LT(ownTeam[0]->HP() + ownTeam[1]->HP(), 2 * hugeHP);
}

TEST_F(DuelAgainstAi, DuelEndsBeforeFifthRound) {
    EXPECT_EQ(battle.currentRound, 5);
    EXPECT_EQ(battle.Result(), Battle::ResultState::Draw);
}

TEST_F(DuelAgainstAi, LaterRoundsHaveNoQte) {
    EXPECT_EQ(ui.qteResults.size(), 1u);
}

TEST_F(DuelAgainstAi, OnlyResultIsReportedAfterDisconnect) {
    EXPECT_THAT(services.SentRequestNames(),
                ElementsAre("C2SBattleInitFinish", "C2SBattleRoundNext"));
}

/// A fixture for a player who waits for the server to start a duel's first round.
struct WaitingPlayer : ManualBattle {
    /// After this many seconds, the game shows a popup.
    static constexpr double popupDelay = 2;
    /// After this many seconds, the game also asks whether to keep waiting.
    static constexpr double questionDelay = 30;

    WaitingPlayer() { StartDuel(); }
    void ChooseToKeepWaiting() { std::exchange(ui.keepWaitingCallback, nullptr)(true); }
    void ChooseToLeave() { std::exchange(ui.keepWaitingCallback, nullptr)(false); }
};

TEST_F(WaitingPlayer, SeesPopup) {
    app.AdvanceFrame(popupDelay - 0.5);
    EXPECT_FALSE(ui.isWaitingShown);
    app.AdvanceFrame(1);
    EXPECT_TRUE(ui.isWaitingShown);
}

TEST_F(WaitingPlayer, IsAskedWhetherToKeepWaiting) {
    app.AdvanceFrame(questionDelay - 0.5);
    EXPECT_FALSE(ui.keepWaitingCallback);
    app.AdvanceFrame(1);
    EXPECT_TRUE(ui.keepWaitingCallback);
}

TEST_F(WaitingPlayer, IsAskedAgain) {
    app.AdvanceFrame(questionDelay);
    ChooseToKeepWaiting();
    app.AdvanceFrame(questionDelay);
    EXPECT_TRUE(ui.keepWaitingCallback);
}

TEST_F(WaitingPlayer, NoLongerSeesPopupsOnceRoundStarts) {
    app.AdvanceFrame(questionDelay);
    EXPECT_TRUE(ui.isWaitingShown);
    ReceiveRoundStart();
    app.AdvanceFrame(1);
    EXPECT_FALSE(ui.isWaitingShown);
    EXPECT_FALSE(ui.keepWaitingCallback);
}

TEST_F(WaitingPlayer, CanLeaveIfRivalDoesNotFinishInput) {
    ReceiveRoundStart();
    app.AdvanceFrame(inputTime);
    app.AdvanceFrame(questionDelay);
    ChooseToLeave();
    EXPECT_TRUE(services.hasDisconnected);
}

/// A fixture for a timer that is set to `duration` seconds.
struct BattleTimerTest : testing::Test, IBattleTimer {
    BattleTimerTest() { timer.SetHandlerMgr(this); }
    float GetCountDownTime() override { return duration; }
    void OnTimeEnd() override { ++expiryCount; }

    float duration = 2;
    int expiryCount = 0;
    BattleTimer timer;
};

TEST_F(BattleTimerTest, DoesNotRunUntilStarted) {
    timer.ResetTimer();
    timer.Update(duration + 1);
    EXPECT_EQ(timer.TimeLeft(), duration);
    EXPECT_EQ(expiryCount, 0);
}

TEST_F(BattleTimerTest, ExpiresAfterDuration) {
    timer.CountDownStart();
    timer.Update(duration - 1);
    EXPECT_EQ(expiryCount, 0);
    timer.Update(1);
    EXPECT_EQ(expiryCount, 1);
}

TEST_F(BattleTimerTest, EmptyCountdownEndsImmediately) {
    duration = 0;
    timer.CountDownStart();
    EXPECT_EQ(expiryCount, 1);
}

}  // namespace
}  // namespace ruvo
