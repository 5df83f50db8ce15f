#include <gmock/gmock.h>

#include "app/waiting/Components.h"
#include "battle/hud/BattleSettingPopup.h"
#include "battle/hud/BattleUIDisplayMgr.h"
#include "battle/hud/waiting/BattleSettingSkill.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/rules/flow/OpponentMonitor.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/Icons.h"
#include "definitions/rows/Skills.h"
#include "host/time/Clock.h"
#include "tests/battle/Arena.h"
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
    bool IsShown(std::string_view path) const {
        return battleUi->GetNode().Find(path)->IsActiveInHierarchy();
    }
    std::string GetTextAt(std::string_view path) const {
        return battleUi->GetNode().Find(path)->Get<host::Text>()->GetText();
    }

    /// Taps the exit button in the pause popup. Returns the text of the confirmation.
    std::string TapExitButton() {
        host::Finger().Tap("BattleSettingHUD/bg/BtnExit");
        app.RunFor(popupAnimation);
        return Service<host::Scenes>()
            .FindNodeByPath("TroviHUD/Bg/ContentContainer/Container/Text")
            ->Get<host::Text>()
            ->GetText();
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

TEST_F(PanelRequests, OnlyOneModeCanBeShown) {
    battleUi->ShowUI(Mode::Input, Record("input shown"));
    battleUi->ShowUI(Mode::Attack, Record("attack shown"));
    EXPECT_EQ(battleUi->CurrentMode(), Mode::Input);
    EXPECT_THAT(GetVisiblePanels(), ElementsAre("BallPanel/base", "BallPoolUI", "Dock"));

    app.RunFor(0.25);
    EXPECT_THAT(events, IsEmpty()) << "the panels are still sliding in";
    app.RunFor(slideTime);
    EXPECT_THAT(events, ElementsAre("input shown"));
    EXPECT_EQ(battleUi->CurrentMode(), Mode::Input);
}

TEST_F(PanelRequests, HidingEndsWhenPanelsHaveSlidOut) {
    battleUi->ShowUI(Mode::Input, {});
    app.RunFor(slideTime);
    battleUi->ChangeUIMode(Mode::Attack);
    EXPECT_THAT(GetVisiblePanels(), ElementsAre("ActionQ", "Dock"))
        << "the dock is still sliding out";

    battleUi->HideUI(Record("hidden"));
    app.RunFor(slideTime);
    EXPECT_THAT(events, ElementsAre("hidden"));
    EXPECT_EQ(battleUi->CurrentMode(), Mode::RoundEnd);
    EXPECT_THAT(GetVisiblePanels(), IsEmpty());
}

TEST_F(PanelRequests, HidingNothingIsIgnored) {
    battleUi->HideUI(Record("hidden"));
    EXPECT_THAT(GetVisiblePanels(), IsEmpty());
    app.RunFor(slideTime);
    EXPECT_THAT(events, IsEmpty());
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
    battleUi->OnGameEnd();
    battleUi->ShowUI(Mode::Input, {});
    for (const char* const panel : {"RightBottom", "SettingGroup", "ReadyCounter"}) {
        EXPECT_FALSE(IsShown(panel)) << panel;
    }
}

TEST_F(BattleHud, OnlyDuelsShowMaximumRound) {
    const std::string maxRound = "SettingGroup/Round/MaxRound";
    StartBattle();
    EXPECT_FALSE(IsShown(maxRound));

    for (const auto& [max, text] : {std::pair(150, "99"), std::pair(-3, "0"), std::pair(7, "7")}) {
        battleUi->UpdateRound(5, max);
        EXPECT_EQ(GetTextAt("SettingGroup/Round/currentRound"), "5");
        EXPECT_EQ(GetTextAt(maxRound), text);
        EXPECT_TRUE(IsShown(maxRound));
    }
}

TEST_F(BattleHud, LivingEnemiesAreCounted) {
    const auto getCount = [&] { return GetTextAt("SettingGroup/MonsterCount/Text"); };
    StartBattle();
    EXPECT_EQ(getCount(), "x3");

    // In a duel, fallen creatures stay in their team.
    Defeat(*game.GetBattle().enemyTeam.AllCharacters()[0]);
    battleUi->UpdateRound(2, 7);
    EXPECT_EQ(getCount(), "x2");

    // A QTE has defeated another enemy.
    Defeat(*game.GetBattle().enemyTeam.AllCharacters()[1]);
    battleUi->ChangeUIMode(Mode::Input);
    EXPECT_EQ(getCount(), "x1");
}

TEST_F(BattleHud, InputPhaseUsesTheOverviewCamera) {
    const host::Node& cameraRig = host::CreateFromTemplate("Prefab/Battle/BattleCamera");
    auto& cameras = *cameraRig.Get<CameraMotionMgr>();
    StartBattle();
    // The QTE has ended with a skill.
    cameras.PlayAttackClip({});
    battleUi->ChangeUIMode(Mode::Input);
    EXPECT_EQ(cameras.CurrentCamClip()->ClipType(), Def::CameraMotionType::Normal);
}

TEST_F(BattleHud, AttackViewFillsWideWindow) {
    Service<host::Screen>().Resize({1920, 1080});
    const host::Node& cameraRig = host::CreateFromTemplate("Prefab/Battle/BattleCamera");
    StartBattle();
    app.AdvanceFrame();
    battleUi->ChangeUIMode(Mode::Attack);
    const Rect& clear = cameraRig.Get<CameraMotionMgr>()->clear;
    EXPECT_LT(clear.min.x, -0.9f);
    EXPECT_GT(clear.max.x, 0.9f);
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
    EXPECT_FALSE(game.IsAutoBattle());
}

TEST_F(BattleHud, AutoModeIsHiddenInDuels) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    services.isAuto = true;
    StartBattle();
    EXPECT_FALSE(IsShown("RightBottom/tgAuto"));
    battleUi->ShowUI(Mode::Input, {});
    EXPECT_FALSE(IsShown("RightBottom/tgAuto"));
}

TEST_F(BattleHud, AutoModeIsHiddenDuringCountdown) {
    StartBattle();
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

    NotificationHelper::Instance().notice(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    EXPECT_TRUE(IsShown("RivalLeft"));

    battleUi->OnGameEnd();
    EXPECT_FALSE(IsShown("RivalLeft"));
}

TEST_F(BattleHud, RivalLeftNoticeIsShownAfterLoading) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    // The rival leaves after the duel's data has arrived, but before its scene is loaded.
    Service<OpponentMonitor>().Reset();
    NotificationHelper::Instance().notice(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    StartBattle();
    EXPECT_TRUE(IsShown("RivalLeft"));
}

TEST_F(BattleHud, TouchReplacesOneBall) {
    StartBattle();
    PlayToInput();
    auto& board = game.GetBattle().ballPoolMgr;
    const BattleBallData ball = board.GetCurrentBallsList()[6];
    int changeCount = 0;
    const auto subscription = board.OnBallChanged.Subscribe(
        [&](BallPoolMgr::BallChangeType, const BattleBalls&) { ++changeCount; });

    host::Finger finger;
    finger.Press("BattleHUD/BallPanel/Container/" + std::to_string(ball.uid));
    app.RunFor(0.4);
    finger.Release();
    app.RunFor(0.4);
    EXPECT_EQ(changeCount, 2) << "one ball is removed, and another one added";
    EXPECT_EQ(board.GetCurrentBall(ball.uid), nullptr);
    EXPECT_THAT(game.GetBattle().ballRecordMgr.GetRecord(), ElementsAre(ball.ballId));
    EXPECT_TRUE(IsShown("BallPoolUI/CommandGroup/Record/Slot0/icon"));
    EXPECT_FALSE(IsShown("BallPoolUI/CommandGroup/Record/Slot1/icon"));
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
    /// Waits until the announced QTE starts, and returns how many seconds that took.
    double WaitForQte() {
        constexpr double timeout = 9;
        double seconds = 0;
        while (battleUi->CurrentMode() != Mode::QTE && seconds < timeout) {
            app.AdvanceFrame(0.05);
            seconds += 0.05;
        }
        EXPECT_EQ(battleUi->CurrentMode(), Mode::QTE);
        return seconds;
    }

    static constexpr int32_t qteId = 1, resultId = 2;
};

TEST_F(QteHud, EnemyBarsAreHiddenUntilResultHasBeenShown) {
    const auto& enemyBars = *battleUi->GetNode().Find("EnemyTeam")->Get<host::CanvasGroup>();
    AnnounceQte();
    EXPECT_EQ(enemyBars.Alpha(), 0);
    WaitForQte();
    constexpr double qteDuration = 3;
    app.RunFor(qteDuration);
    battleUi->HideUI();
    EXPECT_EQ(enemyBars.Alpha(), 0);

    constexpr int32_t noSkill = 0;
    std::optional<float> alphaAfterResult;
    battleUi->QTEGroup_ShowResult(QTEResult::Win, resultId, noSkill,
                                  [&] { alphaAfterResult = enemyBars.Alpha(); });
    app.RunFor(5);
    EXPECT_EQ(alphaAfterResult, 1);

    // The next QTE hides them again.
    AnnounceQte();
    EXPECT_EQ(enemyBars.Alpha(), 0);
    WaitForQte();
}

TEST_F(QteHud, EndOfBattleEndsQte) {
    AnnounceQte();
    const double announcement = WaitForQte();
    battleUi->OnGameEnd();
    app.RunFor(1);
    EXPECT_FALSE(IsShown("QTEGroup"));

    // The battle ends just before the QTE starts.
    AnnounceQte();
    app.RunFor(announcement - 0.1);
    battleUi->OnGameEnd();
    app.RunFor(1);
    EXPECT_EQ(battleUi->CurrentMode(), Mode::GameEnd);
}

TEST_F(BattleHud, RefilledBarDoesNotCoverItsNeighbour) {
    StartBattle();
    PlayToInput();
    const auto& rightBar = *battleUi->GetNode().Find("EnemyTeam/Right")->Get<host::RectTransform>();
    const auto& middleBar = *battleUi->GetNode().Find("EnemyTeam/Mid")->Get<host::RectTransform>();
    const auto getDistance = [&] {
        return rightBar.AnchoredPosition().x - middleBar.AnchoredPosition().x;
    };
    ZeqCharacter& enemy =
        *game.GetBattle().enemyTeam.GetCharacterByPos(Def::MainGameTeamLocator::Right);
    battleUi->RemoveCharState(enemy);
    EXPECT_FLOAT_EQ(getDistance(), 0.8f * rightBar.Width());
    battleUi->InitStateDisplay(enemy, enemy.HP());
    EXPECT_EQ(getDistance(), rightBar.Width());
}

#ifdef RUVO_DEVELOPER
TEST_F(BattleHud, DevelopersCanReadTheLog) {
    StartBattle();
    battleUi->ShowLogDetail(true);
    EXPECT_TRUE(IsShown("DebugLogDetail"));
    battleUi->QTEGroup_Hide();
    EXPECT_FALSE(IsShown("DebugLogDetail"));
}
#endif

TEST_F(BattleHud, SkillsAreSortedById) {
    RegisterWaitingComponents();
    const auto& skills = Service<StaticDataContainer>().SkillData();
    const host::Node& group =
        host::CreateFromTemplate("Prefab/Battle/BattleSettingSkillGroup", &canvas);
    group.Get<BattleSettingSkillGroup>()->SetData({skills.Find(2), skills.Find(1)});
    const auto getName = [&](int cell) {
        return group.Find(Format("SkillCell ({0})/Name", cell))->Get<host::Text>()->GetText();
    };
    EXPECT_EQ(getName(0), skills.Find(1)->GetSkillLang());
    EXPECT_EQ(getName(1), skills.Find(2)->GetSkillLang());
    EXPECT_FALSE(group.Find("SkillCell (2)/Name")->IsActive());
}

TEST_F(BattleHud, SkillHasAnIconForEachBallOfItsCommand) {
    RegisterWaitingComponents();
    const host::Node& row = host::CreateFromTemplate("Prefab/Battle/BattleSettingSkill", &canvas);
    const auto getVisibleIcons = [&] {
        std::vector<host::SpritePtr> sprites;
        const host::Node& command = *row.Find("CommandGroup");
        for (int i = 0; i < command.ChildCount(); ++i) {
            const host::Node& image = command.Child(i);
            if (image.IsActive()) sprites.push_back(image.Get<host::Image>()->GetSprite());
        }
        return sprites;
    };
    const RuvoSkillData& burn = Service<StaticDataContainer>().SkillData()[1];
    auto icons = BattleSettingSkillGroup::GetCommandIconList(burn.commandId);
    ASSERT_GT(icons.size(), 1u);
    row.Get<BattleSettingSkill>()->SetData("Burn", icons);
    EXPECT_EQ(getVisibleIcons(), icons);

    icons.pop_back();
    row.Get<BattleSettingSkill>()->SetData("Burn", icons);
    EXPECT_EQ(getVisibleIcons(), icons);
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
};

TEST_F(PausedBattle, CanBeContinuedAndPausedAgain) {
    ASSERT_TRUE(GetPopup());
    EXPECT_EQ(GetSpeed(), 0);

    host::Finger().Tap("BattleSettingHUD/bg/BtnBack");
    EXPECT_EQ(GetSpeed(), 1);
    app.RunFor(popupAnimation);
    EXPECT_FALSE(GetPopup());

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

TEST_F(PausedBattle, EachCreatureCanBeSelected) {
    ASSERT_TRUE(GetPopup());
    const host::Node& icons = *GetPopup()->GetNode().Find("bg/Container/RuvoGroup/IconGroup");
    EXPECT_FALSE(icons.Find("L/Button")->Get<UIButton>()->IsInteractable())
        << "the left position is empty";
    EXPECT_TRUE(icons.Find("M/Selecting"));

    host::Finger().Tap(*icons.Find("R/Button"));
    EXPECT_TRUE(icons.Find("R/Selecting"));
}

TEST_F(PausedBattle, LeavingMustBeConfirmed) {
    EXPECT_THAT(TapExitButton(), testing::EndsWith("will lose a life point."));
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(popupAnimation);
    EXPECT_TRUE(GetPopup());
    EXPECT_TRUE(game.IsPause());
    EXPECT_FALSE(game.GetBattle().IsGameEnd());

    TapExitButton();
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_EQ(game.GetBattle().Result(), Battle::ResultState::Defeat);
    EXPECT_FALSE(GetPopup());
}

TEST_F(BattleHud, PausePopupShowsBestCommandOfLivingCreatures) {
    constexpr int32_t raisesAttack = 33, raisesMagic = 35;
    arena.setup.playerData[0].enermy.skillList = {raisesAttack};
    arena.setup.playerData[1].enermy.skillList = {raisesMagic};
    StartBattle();
    Defeat(*game.GetBattle().selfTeam.AllCharacters()[0]);
    auto& popup = *OpenPopup<BattleSettingPopup>();
    popup.Init(game);
    const host::Node& balls = *popup.GetNode().Find(
        "bg/Container/RuvoGroup/BestCommandLocator/BestCommandCommon/Bg/CommandContainer");
    constexpr bool isGray = false;
    EXPECT_EQ(balls.GetAllInChildren<host::Image>().at(0)->GetSprite(),
              Def::GetQuellarIcon(Def::Command::AP, isGray));
}

TEST_F(BattleHud, LeavingRescueCostsNoLifePoints) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRescue;
    StartBattle();
    OpenPopup<BattleSettingPopup>()->Init(game);
    app.RunFor(popupAnimation);
    EXPECT_EQ(TapExitButton(), "The battle will count as a loss.");
}

}  // namespace
}  // namespace ruvo
