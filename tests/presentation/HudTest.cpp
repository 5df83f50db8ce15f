#include <gmock/gmock.h>

#include "app/waiting/Components.h"
#include "battle/hud/BattleSettingPopup.h"
#include "battle/hud/BattleUIDisplayMgr.h"
#include "battle/hud/waiting/BattleSettingSkill.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/rules/flow/OpponentMonitor.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/rows/Skills.h"
#include "host/Random.h"
#include "host/time/Clock.h"
#include "tests/battle/Arena.h"
#include "tests/screens/Seen.h"
#include "tests/ui/Game.h"
#include "tools/play/battle/HeadlessPartners.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

using enum Def::TeamSide;
using Mode = BattleUIDisplayMgr::UIMode;
using testing::ElementsAre;
using testing::IsEmpty;

/// A fixture with the user interface of a battle, but no visible battlefield.
struct BattleHud : GameWithData {
    BattleHud() {
        // The left position stays empty.
        arena.AddCreature(Player);
        arena.AddCreature(Player);
        arena.setup.playerData[1].position = Def::MainGameTeamLocator::Right;
        for (int i = 0; i < 3; ++i) arena.AddCreature(Enemy);
        for (auto* side : {&arena.setup.playerData, &arena.setup.enemyData}) {
            for (NetBattleData& entry : *side) entry.enermy.hp = 100000;
        }
    }
    BattleUIDisplayMgr& StartBattle() {
        game.Init(arena.setup, {stage, *battleUi, services});
        return *battleUi;
    }
    void RunUntil(const std::function<bool()>& condition) {
        for (int i = 0; i < 2000 && !condition(); ++i) {
            ticks.RunDue();
            app.AdvanceFrame();
        }
        ASSERT_TRUE(condition());
    }
    void PlayToInput() {
        RunUntil([this] {
            return game.CurrentGameState() == MainGameMgr::GameState::Input &&
                   game.input.IsCountDownRunning();
        });
        app.RunFor(1);
    }
    static void Defeat(ZeqCharacter& character) { character.OnHurt(character.HP()); }
    static void LoseConnectionToRival() {
        NotificationHelper::Instance().notice(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    }
    bool IsShown(std::string_view path) const {
        return battleUi->GetNode().Find(path)->IsActiveInHierarchy();
    }
    std::string GetTextAt(std::string_view path) const {
        return battleUi->GetNode().Find(path)->Get<host::Text>()->GetText();
    }
    std::string GetEnemyCount() const { return GetTextAt("SettingGroup/MonsterCount/Text"); }

    /// Opens the pause popup, and returns the first icon of the command that it recommends.
    std::string GetFirstRecommendedBall() {
        auto& popup = *OpenPopup<BattleSettingPopup>();
        popup.Init(game);
        const host::Node& command = *popup.GetNode().Find(
            "bg/Container/RuvoGroup/BestCommandLocator/BestCommandCommon/Bg/CommandContainer");
        return command.GetAllInChildren<host::Image>().at(0)->GetSprite()->Name();
    }
    /// Taps the exit button in the pause popup, which opens a confirmation.
    void TapExitButton() {
        host::Finger().Tap("BattleSettingHUD/bg/BtnExit");
        app.RunFor(popupAnimation);
    }
    static std::string GetConfirmationText() {
        const std::string path = "TroviHUD/Bg/ContentContainer/Container/Text";
        return Service<host::Scenes>().FindNodeByPath(path)->Get<host::Text>()->GetText();
    }

    struct RecordingServices : HeadlessServices {
        bool BattleAuto() const override { return isAuto; }
        void SetAutoBattle(bool value) override { saved.push_back(value ? "auto" : "by hand"); }
        void SetBattleSpeedUp(bool value) override { saved.push_back(value ? "fast" : "slow"); }
        bool isAuto = false;
        std::vector<std::string> saved;
    };

    /// The time in which a popup appears or disappears, in seconds.
    static constexpr double popupAnimation = 0.5;

    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    RecordingServices services;
    Arena arena;
    BattleUIDisplayMgr* battleUi =
        host::CreateFromTemplate("UILayer/BattleHUD").Get<BattleUIDisplayMgr>();
    MainGameMgr& game = MainGameMgr::Instance();
};

/// A fixture that requests panels, and records which requests have been completed.
struct PanelRequests : BattleHud {
    PanelRequests() { StartBattle(); }
    Callback Record(const char* event) {
        return [this, event] { events.push_back(event); };
    }
    std::vector<std::string> GetVisiblePanels() const {
        std::vector<std::string> panels;
        for (const char* const panel : {"BallPanel/base", "BallPoolUI", "ActionQ", "Dock"}) {
            if (IsShown(panel)) panels.push_back(panel);
        }
        return panels;
    }

    /// The time after which panels have slid in or out, in seconds.
    static constexpr double slideTime = 0.4;
    std::vector<std::string> events;
};

TEST_F(PanelRequests, ShowingEndsWhenPanelsHaveSlidIn) {
    battleUi->ShowUI(Mode::Input, Record("input shown"));
    EXPECT_THAT(GetVisiblePanels(), ElementsAre("BallPanel/base", "BallPoolUI", "Dock"));
    app.RunFor(slideTime / 2);
    EXPECT_THAT(events, IsEmpty());
    app.RunFor(slideTime);
    EXPECT_THAT(events, ElementsAre("input shown"));
}

TEST_F(PanelRequests, ShowingIsIgnoredIfPanelsAreAlreadyShown) {
    battleUi->ShowUI(Mode::Input, {});
    battleUi->ShowUI(Mode::Attack, Record("attack shown"));
    app.RunFor(slideTime);
    EXPECT_EQ(battleUi->CurrentMode(), Mode::Input);
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(PanelRequests, AttackReplacesBallsWithActionOrder) {
    battleUi->ChangeUIMode(Mode::Input);
    battleUi->ChangeUIMode(Mode::Attack);
    EXPECT_THAT(GetVisiblePanels(), ElementsAre("ActionQ", "Dock")) << "the dock should slide out";
    app.RunFor(slideTime);
    EXPECT_THAT(GetVisiblePanels(), ElementsAre("ActionQ"));
}

TEST_F(PanelRequests, HidingEndsWhenPanelsHaveSlidOut) {
    battleUi->ShowUI(Mode::Input, {});
    battleUi->HideUI(Record("hidden"));
    app.RunFor(slideTime / 2);
    EXPECT_THAT(events, IsEmpty());
    app.RunFor(slideTime);
    EXPECT_THAT(events, ElementsAre("hidden"));
    EXPECT_THAT(GetVisiblePanels(), IsEmpty());
    EXPECT_EQ(battleUi->CurrentMode(), Mode::RoundEnd);
}

TEST_F(PanelRequests, HidingIsIgnoredIfNothingIsShown) {
    battleUi->HideUI(Record("hidden"));
    app.RunFor(slideTime);
    EXPECT_THAT(events, IsEmpty());
    EXPECT_THAT(GetVisiblePanels(), IsEmpty());
}

TEST_F(PanelRequests, DockReturnsIfNextInputBeginsEarly) {
    battleUi->ChangeUIMode(Mode::Input);
    battleUi->ChangeUIMode(Mode::Attack);
    constexpr double untilDockIsHalfHidden = 0.1;
    app.RunFor(untilDockIsHalfHidden);
    battleUi->ChangeUIMode(Mode::Input);
    app.RunFor(slideTime);
    EXPECT_TRUE(IsShown("Dock"));
}

TEST_F(PanelRequests, ButtonsStayHiddenAfterBattle) {
    battleUi->StartReadyCounter({});
    const auto buttons = {"RightBottom", "SettingGroup", "ReadyCounter"};
    for (const char* const button : buttons) EXPECT_TRUE(IsShown(button)) << button;

    battleUi->OnGameEnd();
    battleUi->ShowUI(Mode::Input, {});
    for (const char* const button : buttons) EXPECT_FALSE(IsShown(button)) << button;
}

TEST_F(BattleHud, RoundIsShownWithMaximumIfThereIsOne) {
    StartBattle();
    EXPECT_FALSE(IsShown("SettingGroup/Round/MaxRound"));
    constexpr int32_t round = 5, maxRound = 7;
    battleUi->UpdateRound(round, maxRound);
    EXPECT_TRUE(IsShown("SettingGroup/Round/MaxRound"));
    EXPECT_EQ(GetTextAt("SettingGroup/Round/MaxRound"), "7");
    EXPECT_EQ(GetTextAt("SettingGroup/Round/currentRound"), "5");
}

TEST_F(BattleHud, ShownMaximumRoundIsBetween0And99) {
    StartBattle();
    constexpr int32_t round = 1;
    battleUi->UpdateRound(round, 150);
    EXPECT_EQ(GetTextAt("SettingGroup/Round/MaxRound"), "99");
    battleUi->UpdateRound(round, -3);
    EXPECT_EQ(GetTextAt("SettingGroup/Round/MaxRound"), "0");
}

TEST_F(BattleHud, OnlyLivingEnemiesAreCounted) {
    StartBattle();
    EXPECT_EQ(GetEnemyCount(), "x3");
    Defeat(*game.GetBattle().enemyTeam.AllCharacters()[0]);
    constexpr int32_t round = 2, maxRound = 7;
    battleUi->UpdateRound(round, maxRound);
    EXPECT_EQ(GetEnemyCount(), "x2");
}

TEST_F(BattleHud, EnemyCountIsUpdatedBeforeInput) {
    StartBattle();
    // A QTE can defeat an enemy in the middle of a round.
    Defeat(*game.GetBattle().enemyTeam.AllCharacters()[0]);
    battleUi->ChangeUIMode(Mode::Input);
    EXPECT_EQ(GetEnemyCount(), "x2");
}

/// A fixture with the user interface and the camera of a battle.
struct HudWithCamera : BattleHud {
    CameraMotionMgr& cameras =
        *host::CreateFromTemplate("Prefab/Battle/BattleCamera").Get<CameraMotionMgr>();
};

TEST_F(HudWithCamera, InputPhaseReturnsToOverview) {
    StartBattle();
    // The QTE has ended with a skill.
    cameras.PlayAttackClip({});
    EXPECT_EQ(cameras.CurrentCamClip()->ClipType(), Def::CameraMotionType::Attack);
    battleUi->ChangeUIMode(Mode::Input);
    EXPECT_EQ(cameras.CurrentCamClip()->ClipType(), Def::CameraMotionType::Normal);
}

TEST_F(HudWithCamera, AttackViewFillsWideWindowBesideActionOrder) {
    Service<host::Screen>().Resize({1920, 1080});
    StartBattle();
    app.AdvanceFrame();
    battleUi->ChangeUIMode(Mode::Attack);
    // The window extends from -1 to 1. The action order is a narrow bar at its left edge.
    constexpr float margin = 0.03f, actionOrderWidth = 0.07f;
    const Rect& fightersArea = cameras.clear;
    EXPECT_LT(fightersArea.min.x, -1 + actionOrderWidth + margin);
    EXPECT_FLOAT_EQ(fightersArea.max.x, 1 - margin);
}

TEST_F(BattleHud, TogglesAreRestoredWithoutBeingSaved) {
    services.isAuto = true;
    StartBattle();
    const host::Node& toggles = *battleUi->GetNode().Find("RightBottom");
    EXPECT_TRUE(toggles.Find("tgAuto")->Get<host::Toggle>()->IsOn());
    EXPECT_FALSE(toggles.Find("tgSpeedUp")->Get<host::Toggle>()->IsOn());
    EXPECT_THAT(services.saved, IsEmpty());
}

TEST_F(BattleHud, TappedTogglesAreSaved) {
    services.isAuto = true;
    StartBattle();
    host::Finger().Tap("BattleHUD/RightBottom/tgAuto");
    host::Finger().Tap("BattleHUD/RightBottom/tgSpeedUp/Name");
    host::Finger().Tap("BattleHUD/RightBottom/tgSpeedUp/Name");
    EXPECT_THAT(services.saved, ElementsAre("by hand", "fast", "slow"));
}

TEST_F(BattleHud, ToggleEndsAutoMode) {
    services.isAuto = true;
    StartBattle();
    EXPECT_TRUE(game.IsAutoBattle());
    host::Finger().Tap("BattleHUD/RightBottom/tgAuto");
    EXPECT_FALSE(game.IsAutoBattle());
}

TEST_F(BattleHud, AutoToggleIsHiddenInDuels) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    StartBattle();
    EXPECT_FALSE(IsShown("RightBottom/tgAuto"));
    battleUi->ShowUI(Mode::Input, {});
    EXPECT_FALSE(IsShown("RightBottom/tgAuto"));
}

TEST_F(BattleHud, AutoToggleIsHiddenDuringCountdown) {
    StartBattle();
    EXPECT_TRUE(IsShown("RightBottom/tgAuto"));
    PlayToInput();
    EXPECT_FALSE(IsShown("RightBottom/tgAuto"));
}

TEST_F(BattleHud, DuelsCannotBeLeft) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    StartBattle();
    auto& settings = *OpenPopup<BattleSettingPopup>();
    settings.Init(game);
    EXPECT_FALSE(settings.GetNode().Find("bg/BtnExit")->IsActive());
}

TEST_F(BattleHud, RivalLeftNoticeIsShownUntilBattleEnds) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    StartBattle();
    EXPECT_FALSE(IsShown("RivalLeft"));

    LoseConnectionToRival();
    EXPECT_TRUE(IsShown("RivalLeft"));

    battleUi->OnGameEnd();
    EXPECT_FALSE(IsShown("RivalLeft"));
}

TEST_F(BattleHud, RivalLeftNoticeIsShownIfRivalLeftDuringLoading) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    // The duel's data has arrived, but its scene isn't loaded yet.
    Service<OpponentMonitor>().Reset();
    LoseConnectionToRival();
    StartBattle();
    EXPECT_TRUE(IsShown("RivalLeft"));
}

/// A fixture with a battle in which the player can tap balls.
struct InputPhase : BattleHud {
    InputPhase() {
        // Lets the balls fall in the same way each time.
        Service<host::Random>().Seed(1);
        StartBattle();
        PlayToInput();
        ball = GetBoard().GetCurrentBallsList()[6];
    }
    BallPoolMgr& GetBoard() const { return game.GetBattle().ballPoolMgr; }
    /// Touches the ball for longer than a tap.
    void HoldBall() {
        host::Finger finger;
        finger.Press(GetBallPath());
        app.RunFor(0.4);
        finger.Release();
        app.RunFor(0.4);
    }
    std::string GetBallPath() const {
        return "BattleHUD/BallPanel/Container/" + std::to_string(ball.uid);
    }

    /// One of the balls on the board.
    BattleBallData ball;
};

TEST_F(InputPhase, HeldBallIsReplacedOnce) {
    using enum BallPoolMgr::BallChangeType;
    std::vector<BallPoolMgr::BallChangeType> changes;
    const auto subscription = GetBoard().OnBallChanged.Subscribe(
        [&](auto type, const BattleBalls&) { changes.push_back(type); });
    HoldBall();
    EXPECT_THAT(changes, ElementsAre(remove, add));
    EXPECT_EQ(GetBoard().GetCurrentBall(ball.uid), nullptr);
}

TEST_F(InputPhase, TappedBallIsAddedToCommand) {
    host::Finger().Tap(GetBallPath());
    EXPECT_THAT(game.GetBattle().ballRecordMgr.GetRecord(), ElementsAre(ball.ballId));
    EXPECT_TRUE(IsShown("BallPoolUI/CommandGroup/Record/Slot0/icon"));
    EXPECT_FALSE(IsShown("BallPoolUI/CommandGroup/Record/Slot1/icon"));
}

TEST_F(InputPhase, BarsStaySideBySideWhenEnemiesChange) {
    const host::Node& bars = *battleUi->GetNode().Find("EnemyTeam");
    const auto getGap = [&] {
        return ScreenBounds(*bars.Find("Right")).min.x - ScreenBounds(*bars.Find("Mid")).max.x;
    };
    ZeqCharacter& enemy =
        *game.GetBattle().enemyTeam.GetCharacterByPos(Def::MainGameTeamLocator::Right);
    battleUi->RemoveCharState(enemy);
    EXPECT_NEAR(getGap(), 0, 0.01f) << "the smaller bar of an empty slot should leave no gap";
    battleUi->InitStateDisplay(enemy, enemy.HP());
    EXPECT_NEAR(getGap(), 0, 0.01f) << "the new enemy's bar shouldn't cover its neighbour";
}

/// A fixture with a duel in which a QTE begins.
struct QteHud : BattleHud {
    QteHud() {
        arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
        StartBattle();
        game.BattleQTEManager().SetPvpQTE(qteId, resultId);
        EXPECT_TRUE(game.BattleQTEManager().ActiveQTE());
    }
    void AnnounceQte() {
        constexpr int32_t cindle = 1, toastoise = 2;
        battleUi->QTEGroup_PlayShowAnim(qteId, cindle, toastoise, {});
    }
    /// Announces a QTE, and waits until it starts.
    void StartQte() {
        AnnounceQte();
        app.RunFor(announcement);
        ASSERT_EQ(battleUi->CurrentMode(), Mode::QTE);
    }
    void ShowResult(Callback onEnd = {}) {
        constexpr int32_t noSkill = 0;
        battleUi->QTEGroup_ShowResult(QTEResult::Win, resultId, noSkill, std::move(onEnd));
        app.RunFor(5);
    }

    static constexpr int32_t qteId = 1, resultId = 2;
    /// The time between the announcement and the start of a QTE, in seconds.
    static constexpr double announcement = 1.85;
    const host::CanvasGroup& enemyBars =
        *battleUi->GetNode().Find("EnemyTeam")->Get<host::CanvasGroup>();
};

TEST_F(QteHud, EnemyBarsAreHiddenUntilResultHasBeenShown) {
    EXPECT_EQ(enemyBars.Alpha(), 1);
    AnnounceQte();
    EXPECT_EQ(enemyBars.Alpha(), 0);
    app.RunFor(announcement);
    battleUi->HideUI();
    EXPECT_EQ(enemyBars.Alpha(), 0);

    float alphaAtEnd = 0;
    ShowResult([&] { alphaAtEnd = enemyBars.Alpha(); });
    EXPECT_EQ(alphaAtEnd, 1) << "the bars should be visible before the winner's skill starts";
}

TEST_F(QteHud, QteCanFollowAnotherOne) {
    StartQte();
    battleUi->HideUI();
    EXPECT_NE(battleUi->CurrentMode(), Mode::QTE) << "the first QTE should have ended";
    ShowResult();

    AnnounceQte();
    EXPECT_EQ(enemyBars.Alpha(), 0) << "the enemies' bars should be hidden again";
    app.RunFor(announcement);
    EXPECT_EQ(battleUi->CurrentMode(), Mode::QTE);
}

TEST_F(QteHud, EndOfBattleHidesQte) {
    StartQte();
    EXPECT_TRUE(IsShown("QTEGroup"));
    battleUi->OnGameEnd();
    app.RunFor(1);
    EXPECT_FALSE(IsShown("QTEGroup"));
}

TEST_F(QteHud, AnnouncedQteDoesNotStartAfterBattle) {
    AnnounceQte();
    app.RunFor(announcement - 0.1);
    EXPECT_NE(battleUi->CurrentMode(), Mode::QTE);
    battleUi->OnGameEnd();
    app.RunFor(1);
    EXPECT_EQ(battleUi->CurrentMode(), Mode::GameEnd);
}

#ifdef RUVO_DEVELOPER
TEST_F(BattleHud, DevelopersCanReadLogUntilQteEnds) {
    StartBattle();
    battleUi->ShowLogDetail(true);
    EXPECT_TRUE(IsShown("DebugLogDetail"));
    battleUi->QTEGroup_Hide();
    EXPECT_FALSE(IsShown("DebugLogDetail"));
}
#endif

/// A fixture for the panels that describe skills.
struct SkillPanels : GameWithData {
    SkillPanels() { RegisterWaitingComponents(); }
    static std::vector<std::string> GetSkillNames(const host::Node& group) {
        std::vector<std::string> names;
        for (int i = 0;
             const host::Node* const name = group.Find(Format("SkillCell ({0})/Name", i)); ++i) {
            if (name->IsActive()) names.push_back(name->Get<host::Text>()->GetText());
        }
        return names;
    }
    static std::vector<std::string> GetIconNames(const host::Node& command) {
        std::vector<std::string> names;
        for (int i = 0; i < command.ChildCount(); ++i) {
            const host::Node& icon = command.Child(i);
            if (icon.IsActive()) names.push_back(icon.Get<host::Image>()->GetSprite()->Name());
        }
        return names;
    }

    const RowTable<RuvoSkillData>& skills = Service<StaticDataContainer>().SkillData();
};

TEST_F(SkillPanels, SkillsAreSortedById) {
    const host::Node& group =
        host::CreateFromTemplate("Prefab/Battle/BattleSettingSkillGroup", &canvas);
    const RuvoSkillData &first = *skills.Find(1), &second = *skills.Find(2);
    group.Get<BattleSettingSkillGroup>()->SetData({&second, &first});
    EXPECT_THAT(GetSkillNames(group), ElementsAre(first.GetSkillLang(), second.GetSkillLang()));
}

TEST_F(SkillPanels, CommandHasAnIconForEachBall) {
    const host::Node& row = host::CreateFromTemplate("Prefab/Battle/BattleSettingSkill", &canvas);
    const host::Node& command = *row.Find("CommandGroup");
    constexpr int32_t fireAd = 1, fireApFireAp = 2;
    auto& skill = *row.Get<BattleSettingSkill>();
    skill.SetData("Inferno", BattleSettingSkillGroup::GetCommandIconList(fireApFireAp));
    EXPECT_THAT(GetIconNames(command),
                ElementsAre("Element_Fire", "Element_ap", "Element_Fire", "Element_ap"));
    skill.SetData("Burn", BattleSettingSkillGroup::GetCommandIconList(fireAd));
    EXPECT_THAT(GetIconNames(command), ElementsAre("Element_Fire", "Element_ad"))
        << "the icons of the longer command should disappear";
}

/// A fixture with a battle that has been paused because the player minimised the game. The player
/// has tapped one of at most 200 balls.
struct PausedBattle : BattleHud {
    PausedBattle() {
        arena.setup.gameMode = Def::GameBattleMode::PVE;
        constexpr int32_t limitsBallsTo200 = 913;
        arena.setup.dungeonId = limitsBallsTo200;
        StartBattle();
        PlayToInput();
        game.input.OnReceiveBallInput(game.GetBattle().ballPoolMgr.GetCurrentBallsList().front());
        app.SetPaused(true);
        app.SetPaused(false);
        app.RunFor(popupAnimation);
    }
    static BattleSettingPopup* GetPopup() {
        return HUDController::Instance().findHUD<BattleSettingPopup>();
    }
    static double GetSpeed() { return Service<host::Clock>().TimeScale(); }
    /// Returns the icon of the creature at the given position: "L", "M" or "R".
    static host::Node& GetIcon(const std::string& position) {
        return *GetPopup()->GetNode().Find("bg/Container/RuvoGroup/IconGroup/" + position);
    }
    static bool IsSelected(const std::string& position) {
        return GetIcon(position).Find("Selecting") != nullptr;
    }
};

TEST_F(PausedBattle, CanBeContinued) {
    EXPECT_TRUE(GetPopup());
    EXPECT_EQ(GetSpeed(), 0);
    host::Finger().Tap("BattleSettingHUD/bg/BtnBack");
    EXPECT_EQ(GetSpeed(), 1);
    app.RunFor(popupAnimation);
    EXPECT_FALSE(GetPopup());
}

TEST_F(PausedBattle, CanBePausedAgain) {
    host::Finger().Tap("BattleSettingHUD/bg/BtnBack");
    app.RunFor(popupAnimation);
    host::Finger().Tap("BattleHUD/SettingGroup/btnSetting");
    app.RunFor(popupAnimation);
    EXPECT_TRUE(GetPopup());
    EXPECT_EQ(GetSpeed(), 0);
}

TEST_F(PausedBattle, ShowsRemainingBalls) {
    ASSERT_TRUE(GetPopup());
    const host::Node& mission = *GetPopup()->GetNode().Find("bg/Container/StarGroup/0/UIText");
    EXPECT_EQ(mission.Get<host::Text>()->GetText(), "Win the battle. Orbs left: 199");
}

TEST_F(PausedBattle, EmptyPositionCannotBeSelected) {
    ASSERT_TRUE(GetPopup());
    EXPECT_FALSE(GetIcon("L").Find("Button")->Get<UIButton>()->IsInteractable());
    EXPECT_TRUE(GetIcon("R").Find("Button")->Get<UIButton>()->IsInteractable());
}

TEST_F(PausedBattle, TappedCreatureIsSelected) {
    ASSERT_TRUE(GetPopup());
    EXPECT_TRUE(IsSelected("M"));
    host::Finger().Tap(*GetIcon("R").Find("Button"));
    EXPECT_TRUE(IsSelected("R"));
    EXPECT_FALSE(IsSelected("M"));
}

TEST_F(PausedBattle, StaysPausedIfPlayerDoesNotWantToLeave) {
    TapExitButton();
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(popupAnimation);
    EXPECT_TRUE(GetPopup());
    EXPECT_TRUE(game.IsPause());
    EXPECT_FALSE(game.GetBattle().IsGameEnd());
}

TEST_F(PausedBattle, IsLostIfPlayerLeaves) {
    TapExitButton();
    EXPECT_THAT(GetConfirmationText(), testing::EndsWith("will lose a life point."));
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_EQ(game.GetBattle().Result(), Battle::ResultState::Defeat);
    EXPECT_FALSE(GetPopup());
}

TEST_F(BattleHud, LeavingRescueCostsNoLifePoints) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRescue;
    StartBattle();
    OpenPopup<BattleSettingPopup>()->Init(game);
    app.RunFor(popupAnimation);
    TapExitButton();
    EXPECT_EQ(GetConfirmationText(), "The battle will count as a loss.");
}

TEST_F(BattleHud, PausePopupRecommendsCommandOfLivingCreature) {
    // Skills, named after their commands.
    constexpr int32_t fireFire = 33, apAp = 35;
    arena.setup.playerData[0].enermy.skillList = {fireFire};
    arena.setup.playerData[1].enermy.skillList = {apAp};
    StartBattle();
    EXPECT_EQ(GetFirstRecommendedBall(), "Element_Fire");
    Defeat(*game.GetBattle().selfTeam.AllCharacters()[0]);
    EXPECT_EQ(GetFirstRecommendedBall(), "Element_ap");
}

}  // namespace
}  // namespace ruvo
