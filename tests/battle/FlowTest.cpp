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
using enum Def::TeamSide;

/// A stage that records its calls.
struct RecordingStage : HeadlessStage {
    using HeadlessStage::HeadlessStage;
    void FadeOut(ZeqCharacter& character, Callback onEnd) override {
        fadeOuts.push_back(onEnd);
        if (!isFadeOutManual) HeadlessStage::FadeOut(character, std::move(onEnd));
    }
    void PlayEntrance(ZeqCharacter& character) override { enteredReserves.push_back(&character); }
    void Play(BattleDisplayDetailData record, Callback onEnd) override {
        ++playedRecordCount;
        if (!record.attacks.empty()) followUpFlags.push_back(record.hasFollowUpSkills);
        HeadlessStage::Play(std::move(record), std::move(onEnd));
    }
    /// If true, each fade-out lasts until the test calls its callback in `fadeOuts`.
    bool isFadeOutManual = false;
    std::vector<Callback> fadeOuts;
    std::vector<ZeqCharacter*> enteredReserves;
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

    BattleFlow() {
        // A speed contest: the player needs ten balls of any colour. The winner attacks.
        arena.tables["battleQTEData"] = {
            {{"id", 0}},
            {{"id", 1}, {"duration", qteTime}, {"condition", {{{"key", -1}, {"amount", 10}}}}}};
        arena.tables["battleQTEResultData"] = {{{"id", 0}},
                                               {{"id", 1}, {"skillid", {Arena::basicAttack}}}};
    }

    /// Makes the QTE winner's skill defeat an opponent.
    void MakeQteSkillLethal() {
        Json& skill = arena.tables["skillTypeData"][Arena::basicAttack];
        skill["group"] = Def::SkillTypeGroup::ForceDamage;
        skill["triggerTime"] = Def::SkillAddTime::Debuff;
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
    static void Defeat(ZeqCharacter& creature) { creature.OnHurt(creature.HP()); }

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
    game.SendRoundNext();
    game.SendRoundNext();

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

    EXPECT_EQ(std::get<C2SFinishAggressionRequest>(services.sentRequests[0]).finishStatus,
              NetFinishStatus::Lose);
}

TEST_F(BattleFlow, QuittingIsReportedOnceAsForfeit) {
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    StartBattle();
    RunUntilState(State::Input);

    game.QuitGame();
    game.QuitGame();
    RunSeveralRounds();

    ASSERT_EQ(services.sentRequests.size(), 1u);
    const auto& report = std::get<C2SFinishDungeonRequest>(services.sentRequests[0]);
    EXPECT_EQ(report.finishStatus, NetFinishStatus::Retire);
    EXPECT_THAT(*report.hp, ElementsAre(0, 0, 0));
}

TEST_F(BattleFlow, ServerResultStopsAttacks) {
    const Battle& battle = StartBattle();
    RunUntilState(State::AttackPlaybackStart);
    const int32_t randomCount = battle.random.GeneratedCount();

    game.OnGameEnd({});
    RunSeveralRounds();

    EXPECT_EQ(battle.random.GeneratedCount(), randomCount) << "each attack uses random numbers";
}

TEST_F(BattleFlow, OnlyFirstServerResultIsShown) {
    StartBattle();
    BattleReward reward;
    reward.firstVictoryItems.resize(1);
    reward.fixedItems.resize(1);

    game.OnGameEnd(reward);
    game.OnGameEnd({});
    RunSeveralRounds();

    ASSERT_EQ(ui.results.size(), 1u);
    EXPECT_EQ(ui.results[0].items.size(), 2u);
    EXPECT_EQ(ui.results[0].ruvoExp.size(), 1u) << "creatures without experience are shown, too";
}

TEST_F(BattleFlow, ReserveEntersAfterAllDefeatedCreaturesFadeOut) {
    arena.AddCreature(Player).hp = hugeHP;
    // Three enemies are on the field, and one is in reserve.
    for (int i = 0; i < 4; ++i) arena.AddCreature(Enemy).hp = hugeHP;
    const auto& enemyTeam = StartBattle().enemyTeam;
    Defeat(*enemyTeam.AllCharacters()[1]);
    Defeat(*enemyTeam.AllCharacters()[2]);

    stage.isFadeOutManual = true;
    RunUntil([&] { return stage.fadeOuts.size() == 2; });
    stage.fadeOuts[0]();
    EXPECT_EQ(enemyTeam.BackUpCharacters().size(), 1u) << "the other creature is still fading out";
    stage.fadeOuts[1]();
    EXPECT_TRUE(enemyTeam.BackUpCharacters().empty());
}

TEST_F(BattleFlow, WinConditionIsCheckedBetweenPlanningAndPlayback) {
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    // The player wins this dungeon by surviving 0 rounds.
    arena.setup.dungeonId = 1;
    const Battle& battle = StartBattle();
    RunToEnd();
    EXPECT_EQ(battle.Result(), Battle::ResultState::Victory);
    EXPECT_FALSE(game.BattleActionManager().GetActionList().empty()) << "actions must be planned";
    EXPECT_EQ(stage.playedRecordCount, 0) << "no actions are played";
}

TEST_F(BattleFlow, InputPhaseIsSkippedIfQteDecidesBattle) {
    MakeQteSkillLethal();
    StartBattleWithOneQte();
    RunToEnd();
    EXPECT_EQ(ui.inputPhaseCount, 0);
}

TEST_F(BattleFlow, DungeonLimitsNumberOfQtes) {
    StartBattleWithOneQte();
    EXPECT_TRUE(game.BattleQTEManager().ActiveQTE());
    EXPECT_FALSE(game.BattleQTEManager().ActiveQTE());
}

TEST_F(BattleFlow, MessagesBeforeSetupAreIgnored) {
    app.AdvanceFrame(1);
    game.OnReceivePacket({InnerGamePacketType::kGameBattleStart, MPBattleStart()});
    game.OnGameEnd({});

    StartBattle();
    EXPECT_NO_THROW(RunToEnd()) << "the battle must not be over yet";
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
    game.TriggerSpeedUp(false);
    EXPECT_EQ(clock.TimeScale(), 1);
}

/// A fixture for battles with manual input, especially duels.
struct ManualBattle : BattleFlow {
    /// How long players can tap balls in the input phase, in seconds.
    static constexpr double inputTime = 10;

    ManualBattle() { services.isAuto = false; }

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
    void TapFeverBall() { TapBall(*game.GetBattle().ballPoolMgr.GetFeverBall()); }
    /// Enters a command whose first two balls trigger one attack.
    void TriggerAttack() { TapBalls({1, 2, 3, 4}); }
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
    void StartRound() { ReceiveMessage(InnerGamePacketType::kGameBattleStart, MPBattleStart()); }
    void StartRoundWithQte() {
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
    /// Receives skills that the rival triggered with `timeLeft` seconds on the countdown.
    void ReceiveRivalSkills(const std::vector<int32_t>& skills, double timeLeft) {
        ReceiveMessage(InnerGamePacketType::kPvpInputSkillReceivePush,
                       MPPvpInputSkill{skills, static_cast<float>(timeLeft)});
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

TEST_F(ManualBattle, DefeatedTargetIsReplaced) {
    for (int i = 0; i < 3; ++i) arena.AddCreature(Enemy);
    Battle& battle = StartBattle();
    RunUntilState(State::RoundStart);
    ZeqCharacter& target = *battle.enemyTeam.AllCharacters()[0];
    EXPECT_TRUE(SelectTarget(target));
    Defeat(target);
    const int32_t randomCount = battle.random.GeneratedCount();

    RunUntilState(State::Input);

    EXPECT_FALSE(battle.selfTeam.GetTarget()->IsDead());
    EXPECT_EQ(ui.markedTarget, nullptr) << "only the player's own choice is marked";
    EXPECT_EQ(battle.random.GeneratedCount(), randomCount)
        << "the choice mustn't affect the battle's other random decisions";
}

TEST_F(ManualBattle, DefeatedCreatureCannotBeTargeted) {
    ZeqCharacter& enemy = *StartBattle().enemyTeam.AllCharacters()[0];
    Defeat(enemy);
    EXPECT_FALSE(SelectTarget(enemy));
    EXPECT_EQ(ui.markedTarget, nullptr);
}

TEST_F(ManualBattle, AutoPlayDiscardsPlayersTarget) {
    ZeqCharacter& target = *StartBattle().enemyTeam.AllCharacters()[0];
    RunPendingCallbacks();
    EXPECT_TRUE(SelectTarget(target));
    EXPECT_EQ(ui.markedTarget, &target);

    game.TriggerAuto(true);
    app.AdvanceFrame(inputTime);
    EXPECT_EQ(ui.markedTarget, nullptr);
}

TEST_F(ManualBattle, FeverAndUnknownBallsAreNotPartOfCommands) {
    Battle& battle = StartBattle();
    RunPendingCallbacks();
    battle.feverMgr.ChangeFeverValue(BattleFeverMgr::MaxFeverValue);
    TapFeverBall();
    constexpr int32_t unknownBall = 999;
    game.OnReceiveBallInput(unknownBall, {});
    EXPECT_THAT(battle.ballRecordMgr.GetRecord(), IsEmpty());
}

TEST_F(ManualBattle, FeverBallWorksOnlyDuringInputPhase) {
    Battle& battle = StartBattle();
    battle.feverMgr.ChangeFeverValue(BattleFeverMgr::MaxFeverValue);
    TapFeverBall();
    ASSERT_TRUE(battle.ballPoolMgr.GetFeverBall()) << "the input phase hasn't started yet";
    RunPendingCallbacks();
    TapFeverBall();
    EXPECT_FALSE(battle.ballPoolMgr.GetFeverBall());
}

TEST_F(ManualBattle, FeverAttackDependsOnTappedBalls) {
    arena.AddCreature(Player).hp = hugeHP;
    Battle& battle = StartBattle();
    RunPendingCallbacks();
    battle.feverMgr.ChangeFeverValue(BattleFeverMgr::MaxFeverValue);
    TapFeverBall();
    // These balls trigger no other attack.
    TapBalls({2, 2, 1, 1, 3});
    app.AdvanceFrame(inputTime);
    RunPendingCallbacks();

    EXPECT_EQ(battle.feverMgr.FeverDamage_Player(), 115)
        << "(10 for four balls + 4 * 3 + 1 for a colour without a command) * 0.05 * 100 attack";
    EXPECT_TRUE(battle.enemyTeam.IsAllDead()) << "the enemy had 100 HP";
}

TEST_F(ManualBattle, EarlyInputOfRivalIsQueued) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    StartBattle();
    // The rival's input arrives before the message that starts the round.
    constexpr int32_t unknownSkill = 99;
    ReceiveRivalSkills({Arena::basicAttack, unknownSkill}, inputTime - 2);
    ReceiveRivalInputEnd();
    EXPECT_EQ(game.CurrentGameState(), State::RoundStart) << "the server hasn't started the round";

    StartRound();
    const auto& rivalSkills = game.SkillMgr().GetActiveSkill_Enemy();
    ASSERT_EQ(rivalSkills.size(), 1u);
    EXPECT_EQ(rivalSkills[0].activedSkills.size(), 1u) << "the unknown skill is ignored";
    app.AdvanceFrame(inputTime);
    EXPECT_EQ(game.CurrentGameState(), State::AttackPlaybackStart)
        << "the rival has already finished";
}

TEST_F(ManualBattle, DoesNotWaitForRivalDisconnectedDuringLoading) {
    // The game starts to load a duel.
    Service<OpponentMonitor>().Reset();
    DisconnectRival();
    StartDuel();
    EXPECT_EQ(game.CurrentGameState(), State::Input);
    EXPECT_THAT(services.sentRequests, IsEmpty());
}

TEST_F(ManualBattle, AllPhasesAreReportedIfQteDecidesBattle) {
    MakeQteSkillLethal();
    constexpr int singleCreature = 1;
    StartDuel(singleCreature);
    StartRoundWithQte();
    LoseQte();
    EXPECT_EQ(services.SentRequestNames().back(), "C2SPvpInputEnd");
    ReceiveRivalInputEnd();
    RunUntil([&] { return services.SentRequestNames().back() == "C2SBattleRoundNext"; });
    EXPECT_THAT(services.SentRequestNames(),
                ElementsAre("C2SBattleInitFinish", "C2SPvpQTEInputEnd", "C2SPvpQTEResultEnd",
                            "C2SPvpInputEnd", "C2SBattleRoundNext"));
    EXPECT_EQ(ui.inputPhaseCount, 0);
}

TEST_F(ManualBattle, RevivalWithoutDefeatedCreaturesIsNotAnnounced) {
    // The QTE's winner revives a creature.
    Json& skill = arena.tables["skillTypeData"][Arena::basicAttack];
    skill["group"] = Def::SkillTypeGroup::Resurrect;
    skill["triggerTime"] = Def::SkillAddTime::Buff;
    StartDuel();
    ZeqCharacter& ownCreature = *game.GetBattle().selfTeam.AllCharacters()[0];
    Defeat(ownCreature);

    StartRoundWithQte();
    LoseQte();

    EXPECT_THAT(ui.qteResults, ElementsAre("lose"));
    EXPECT_EQ(ui.qteSkillId, 0) << "the rival has no defeated creatures";
    EXPECT_TRUE(ownCreature.IsDead());
}

TEST_F(ManualBattle, DefeatAtEndOfLastRoundDecidesBattle) {
    // Without a winner, the duel ends in a draw when the second round would start.
    arena.ChangeSetting("PvPMaxRound", 2);
    // The skill deals no damage, but always defeats its target at the end of the round.
    constexpr float noDamage = 0;
    constexpr float highProbability = 2;
    arena.tables["skillTypeData"][Arena::basicAttack].update(
        {{"group", Def::SkillTypeGroup::DeathATK},
         {"param", {noDamage, highProbability}},
         {"duration", 1},
         {"executeTime", Def::SkillExecuteTime::RoundEnd}});
    StartDuel();
    StartRound();
    Battle& battle = game.GetBattle();
    for (ZeqCharacter* rival : battle.enemyTeam.AllCharacters()) {
        battle.buffMgr.AddBuff(Def::SkillAddTime::Attack, *rival->GetSkills()[0], rival);
    }

    app.AdvanceFrame(inputTime);
    ReceiveRivalInputEnd();
    RunUntil([&] { return battle.IsGameEnd(); });

    EXPECT_EQ(battle.Result(), Battle::ResultState::Victory);
}

/// A fixture for a duel in which the player can enter commands.
struct DuelRound : ManualBattle {
    DuelRound() {
        StartDuel();
        StartRound();
    }
};

TEST_F(DuelRound, CommandWithoutSkillIsSentToServer) {
    TapBalls({3, 4, 5, 6});
    EXPECT_THAT(*std::get<C2SPvpInputSkill>(services.sentRequests.back()).skillID, IsEmpty());
}

TEST_F(DuelRound, PlayerHasFullTimeIfRivalFinishesEarly) {
    ReceiveRivalInputEnd();
    app.AdvanceFrame(inputTime - 1);
    EXPECT_EQ(game.CurrentGameState(), State::Input);
    app.AdvanceFrame(1);
    EXPECT_EQ(game.CurrentGameState(), State::AttackPlaybackStart);
}

TEST_F(DuelRound, LateMessagesDoNotAffectNextRound) {
    ReceiveRivalInputEnd();
    app.AdvanceFrame(inputTime);

    // The messages of this round arrive again after its input phase.
    ReceiveRivalInputEnd();
    StartRound();
    RunUntilNextRound();
    RunPendingCallbacks();

    EXPECT_EQ(game.CurrentGameState(), State::RoundStart) << "the next round hasn't been started";
}

TEST_F(DuelRound, AttackKnowsWhetherMoreAttacksFollow) {
    ReceiveRivalSkills({Arena::basicAttack}, inputTime + 0.5);
    TriggerAttack();
    ReceiveRivalSkills({Arena::basicAttack}, inputTime - 0.5);
    FinishRound();

    // The first record contains the rival's first attack and the player's response. The rival's
    // other attack immediately follows, so that one camera shot can show both records.
    EXPECT_THAT(stage.followUpFlags, ElementsAre(true, false));
}

TEST_F(DuelRound, MissionsCountPlayersSkillsInAllRounds) {
    TriggerAttack();
    ReceiveRivalSkills({Arena::basicAttack}, inputTime - 0.5);
    FinishRound();
    StartRound();
    TriggerAttack();
    FinishRound();
    EXPECT_EQ(game.GetBattle().missionProgress.maxBattleCmdCount, 2)
        << "the rival's attack doesn't count";
}

TEST_F(DuelRound, TargetIsFixedOnceSentToRival) {
    const auto& rivals = game.GetBattle().enemyTeam.AllCharacters();
    EXPECT_TRUE(SelectTarget(*rivals[0]));
    EXPECT_TRUE(SelectTarget(*rivals[1]));
    app.AdvanceFrame(inputTime);
    EXPECT_EQ(std::get<C2SPvpInputEnd>(services.sentRequests.back()).target, 1)
        << "the rival's second creature";
    EXPECT_FALSE(DeselectTarget(*rivals[1]));

    ReceiveRivalInputEnd();
    RunUntilNextRound();
    EXPECT_TRUE(DeselectTarget(*rivals[1]));
}

TEST_F(DuelRound, DefeatedRivalFadesOutOnlyOnce) {
    Defeat(*game.GetBattle().enemyTeam.AllCharacters()[0]);
    FinishRound();
    StartRound();
    FinishRound();
    EXPECT_EQ(stage.fadeOuts.size(), 1u);
}

TEST_F(DuelRound, RevivedRivalGetsNewModel) {
    const auto& rivalTeam = game.GetBattle().enemyTeam;
    ZeqCharacter& rival = *rivalTeam.AllCharacters()[0];
    Defeat(rival);
    FinishRound();
    EXPECT_EQ(rivalTeam.GetAllDeadCharacters().size(), 1) << "the creature stays in the team";

    rival.OnResurrect(5);
    EXPECT_THAT(stage.enteredReserves, ElementsAre(&rival)) << "the old model has faded out";
}

/// A fixture for a duel whose first round has just started with a QTE.
struct DuelQte : ManualBattle {
    DuelQte() {
        StartDuel();
        StartRoundWithQte();
    }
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

TEST_F(DuelQte, BallsAreNotPartOfCommands) {
    // In the input phase, these balls would trigger an attack and start another command.
    TriggerAttack();
    TapBalls({4, 5, 6});
    LoseQte();
    EXPECT_THAT(services.SentRequestNames(), Not(Contains("C2SPvpInputSkill")));

    TriggerAttack();
    EXPECT_EQ(game.SkillMgr().GetActiveSkillCount(), 1);
}

TEST_F(DuelQte, ScoreIncludesTimeLeft) {
    TapAnyBalls(9);
    constexpr double timeLeft = 2.3456;
    app.AdvanceFrame(qteTime - timeLeft);
    // Only the first of these balls is needed.
    TapAnyBalls(2);
    app.AdvanceFrame(qteTime);

    constexpr int32_t score = 2355;
    EXPECT_EQ(std::get<C2SPvpQTEInputEnd>(services.sentRequests.back()).score, score)
        << "10 required balls + 2345 milliseconds left";
    ReceiveRivalQteScore(score - 1);
    EXPECT_THAT(ui.qteResults, ElementsAre("win"));
}

TEST_F(DuelQte, EqualScoresResultInDraw) {
    TapAnyBalls(3);
    ReceiveRivalQteScore(3);
    EXPECT_THAT(ui.qteResults, IsEmpty()) << "the player still has time";
    app.AdvanceFrame(qteTime);
    EXPECT_THAT(ui.qteResults, ElementsAre("draw"));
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

TEST_F(DuelQte, AiReplacesDisconnectedRival) {
    DisconnectRival();
    const Battle& battle = game.GetBattle();
    RunUntil([&] { return battle.IsGameEnd(); });

    const auto& ownTeam = battle.selfTeam.AllCharacters();
    EXPECT_LT(ownTeam[0]->HP() + ownTeam[1]->HP(), 2 * hugeHP) << "the AI has never attacked";
    EXPECT_EQ(battle.currentRound, 5) << "the duel must end before the fifth round";
    EXPECT_EQ(battle.Result(), Battle::ResultState::Draw);
    EXPECT_EQ(ui.qteResults.size(), 1u) << "later rounds have no QTE";
    EXPECT_THAT(services.SentRequestNames(),
                ElementsAre("C2SBattleInitFinish", "C2SBattleRoundNext"))
        << "after the disconnect, only the duel's result is reported";
}

/// A fixture for a player who waits for the server or the rival.
struct WaitingPlayer : ManualBattle {
    /// After this many seconds, the game shows a popup.
    static constexpr double popupDelay = 2;
    /// After this many seconds, the game also asks whether to keep waiting.
    static constexpr double questionDelay = 30;

    void AnswerQuestion(bool shouldKeepWaiting) {
        std::exchange(ui.keepWaitingCallback, nullptr)(shouldKeepWaiting);
    }
};

TEST_F(WaitingPlayer, SeesPopupAndLaterQuestion) {
    StartDuel();
    app.AdvanceFrame(popupDelay - 0.5);
    EXPECT_FALSE(ui.isWaitingShown);
    app.AdvanceFrame(1);
    EXPECT_TRUE(ui.isWaitingShown);

    app.AdvanceFrame(questionDelay - popupDelay - 1);
    EXPECT_FALSE(ui.keepWaitingCallback);
    app.AdvanceFrame(1);
    EXPECT_TRUE(ui.keepWaitingCallback);
}

TEST_F(WaitingPlayer, IsAskedAgain) {
    StartDuel();
    app.AdvanceFrame(questionDelay);
    constexpr bool shouldKeepWaiting = true;
    AnswerQuestion(shouldKeepWaiting);
    app.AdvanceFrame(questionDelay);
    EXPECT_TRUE(ui.keepWaitingCallback);
}

TEST_F(WaitingPlayer, NoLongerSeesPopupsOnceRoundStarts) {
    StartDuel();
    app.AdvanceFrame(questionDelay);
    StartRound();
    app.AdvanceFrame(1);
    EXPECT_FALSE(ui.isWaitingShown);
    EXPECT_FALSE(ui.keepWaitingCallback);
}

TEST_F(WaitingPlayer, CanLeaveIfRivalDoesNotFinishInput) {
    StartDuel();
    StartRound();
    app.AdvanceFrame(inputTime);
    app.AdvanceFrame(questionDelay);
    constexpr bool shouldKeepWaiting = false;
    AnswerQuestion(shouldKeepWaiting);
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

TEST_F(BattleTimerTest, CountsDownOnceStarted) {
    timer.ResetTimer();
    timer.Update(5);
    EXPECT_EQ(timer.TimeLeft(), duration) << "the timer hasn't started";

    timer.CountDownStart();
    timer.Update(1.5f);
    EXPECT_EQ(expiryCount, 0);
    timer.Update(1.5f);
    EXPECT_EQ(expiryCount, 1);
}

TEST_F(BattleTimerTest, EmptyCountdownEndsImmediately) {
    duration = 0;
    timer.CountDownStart();
    EXPECT_EQ(expiryCount, 1);
}

}  // namespace
}  // namespace ruvo
