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
    bool IsShown(std::string_view path) const {
        return battleUi->GetNode().Find(path)->IsActiveInHierarchy();
    }
    std::string GetTextAt(std::string_view path) const {
        return battleUi->GetNode().Find(path)->Get<host::Text>()->GetText();
    }

    static std::string GetPopupText() {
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

    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    RecordingServices services;
    Arena arena;
    BattleUIDisplayMgr* battleUi =
        host::CreateFromTemplate("UILayer/BattleHUD").Get<BattleUIDisplayMgr>();
    MainGameMgr& game = MainGameMgr::Instance();
};

TEST_F(BattleHud, PanelsAppearAndDisappearInOrder) {
    StartBattle();
    int shownCount = 0, hiddenCount = 0;
    battleUi->HideUI([&] { ++hiddenCount; });
    EXPECT_FALSE(IsShown("BallPanel/base") || IsShown("BallPoolUI") || IsShown("ActionQ"));
    battleUi->ShowUI(Mode::Input, [&] { ++shownCount; });
    EXPECT_EQ(battleUi->CurrentMode(), Mode::Input);
    EXPECT_TRUE(IsShown("BallPanel/base") && IsShown("BallPoolUI"));
    battleUi->ShowUI(Mode::Attack, [&] { shownCount += 10; });
    app.RunFor(0.25);
    EXPECT_EQ(shownCount, 0);
    app.RunFor(0.2);
    EXPECT_EQ(shownCount, 1);
    EXPECT_EQ(battleUi->CurrentMode(), Mode::Input);

    battleUi->ChangeUIMode(Mode::Attack);
    EXPECT_TRUE(IsShown("ActionQ") && !IsShown("BallPanel/base") && !IsShown("BallPoolUI"));
    EXPECT_TRUE(IsShown("Dock")) << "the dock is still sliding out";
    battleUi->HideUI([&] { ++hiddenCount; });
    app.RunFor(0.4);
    EXPECT_EQ(hiddenCount, 1);
    EXPECT_EQ(battleUi->CurrentMode(), Mode::RoundEnd);
    EXPECT_FALSE(IsShown("Dock"));

    // The next input phase begins before the panel has slid out.
    battleUi->ChangeUIMode(Mode::Input);
    battleUi->ChangeUIMode(Mode::Attack);
    app.RunFor(0.1);
    battleUi->ChangeUIMode(Mode::Input);
    app.RunFor(0.4);
    EXPECT_TRUE(IsShown("Dock"));

    battleUi->OnGameEnd();
    battleUi->ShowUI(Mode::Input, {});
    EXPECT_FALSE(IsShown("RightBottom") || IsShown("SettingGroup") || IsShown("ReadyCounter"));
}

TEST_F(BattleHud, CountsRoundsAndEnemies) {
    StartBattle();
    EXPECT_FALSE(IsShown("SettingGroup/Round/MaxRound"))
        << "only duels have a maximum number of rounds";
    EXPECT_EQ(GetTextAt("SettingGroup/MonsterCount/Text"), "x3");
    // In a duel, fallen creatures stay in their team.
    game.GetBattle().enemyTeam.AllCharacters()[0]->OnHurt(100000);
    for (const auto [max, text] : {std::pair(150, "99"), std::pair(-3, "0"), std::pair(7, "7")}) {
        battleUi->UpdateRound(5, max);
        EXPECT_EQ(GetTextAt("SettingGroup/Round/currentRound"), "5");
        EXPECT_EQ(GetTextAt("SettingGroup/Round/MaxRound"), text);
        EXPECT_TRUE(IsShown("SettingGroup/Round/MaxRound"));
    }
    EXPECT_EQ(GetTextAt("SettingGroup/MonsterCount/Text"), "x2");
    // A QTE has defeated another enemy.
    game.GetBattle().enemyTeam.AllCharacters()[1]->OnHurt(100000);
    battleUi->ChangeUIMode(Mode::Input);
    EXPECT_EQ(GetTextAt("SettingGroup/MonsterCount/Text"), "x1");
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
    EXPECT_TRUE(clear.min.x < -0.9f && clear.max.x > 0.9f) << clear.min.x << ' ' << clear.max.x;
}

TEST_F(BattleHud, TogglesAreRestoredAndSaved) {
    services.isAuto = true;
    StartBattle();
    const host::Node& group = *battleUi->GetNode().Find("RightBottom");
    EXPECT_TRUE(group.Find("tgAuto")->Get<host::Toggle>()->IsOn());
    EXPECT_FALSE(group.Find("tgSpeedUp")->Get<host::Toggle>()->IsOn());
    EXPECT_THAT(services.saved, testing::IsEmpty());
    host::Finger().Tap(*group.Find("tgAuto"));
    for (int i = 0; i < 2; ++i) host::Finger().Tap(*group.Find("tgSpeedUp/Name"));
    EXPECT_THAT(services.saved, testing::ElementsAre("by hand", "fast", "slow"));
    EXPECT_FALSE(game.IsAutoBattle());
}

TEST_F(BattleHud, DuelsHaveNoAutoModeOrExit) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    services.isAuto = true;
    StartBattle();
    EXPECT_FALSE(IsShown("RightBottom/tgAuto"));
    battleUi->ShowUI(Mode::Input, {});
    EXPECT_FALSE(IsShown("RightBottom/tgAuto"));
    // Players can't leave a duel, either.
    auto& settings = *OpenPopup<BattleSettingPopup>();
    settings.Init(game);
    EXPECT_FALSE(settings.GetNode().Find("bg/BtnExit")->IsActive());
}

TEST_F(BattleHud, ReportsRivalLeavingDuringBattle) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    Service<OpponentMonitor>().Reset();
    StartBattle();
    EXPECT_FALSE(IsShown("RivalLeft"));
    NotificationHelper::Instance().notice(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    EXPECT_TRUE(IsShown("RivalLeft"));
    battleUi->OnGameEnd();
    EXPECT_FALSE(IsShown("RivalLeft"));
}

TEST_F(BattleHud, ReportsRivalLeavingDuringLoading) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    Service<OpponentMonitor>().Reset();
    NotificationHelper::Instance().notice(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    StartBattle();
    EXPECT_TRUE(IsShown("RivalLeft"));
}

TEST_F(BattleHud, TouchReplacesOneBall) {
    StartBattle();
    PlayToInput();
    EXPECT_FALSE(IsShown("RightBottom/tgAuto")) << "hidden during the countdown";
    auto& board = game.GetBattle().ballPoolMgr;
    const BattleBallData ball = board.GetCurrentBallsList()[6];
    std::vector<std::size_t> changes;
    const auto subscription =
        board.OnBallChanged.Subscribe([&](BallPoolMgr::BallChangeType, const BattleBalls& balls) {
            changes.push_back(balls.size());
        });
    host::Finger finger;
    finger.Press("BattleHUD/BallPanel/Container/" + std::to_string(ball.uid));
    app.RunFor(0.4);
    finger.Release();
    app.RunFor(0.4);
    EXPECT_EQ(changes.size(), 2u);
    EXPECT_EQ(board.GetCurrentBall(ball.uid), nullptr);
    EXPECT_THAT(game.GetBattle().ballRecordMgr.GetRecord(), testing::ElementsAre(ball.ballId));
    EXPECT_TRUE(IsShown("BallPoolUI/CommandGroup/Record/Slot0/icon"));
    EXPECT_FALSE(IsShown("BallPoolUI/CommandGroup/Record/Slot1/icon"));
}

TEST_F(BattleHud, EnemyBarsAreVisibleDuringQteResult) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
    StartBattle();
    game.BattleQTEManager().SetPvpQTE(1, 2);
    ASSERT_TRUE(game.BattleQTEManager().ActiveQTE());
    const auto& enemyBars = *battleUi->GetNode().Find("EnemyTeam")->Get<host::CanvasGroup>();
    const auto beginQte = [&] {
        battleUi->QTEGroup_PlayShowAnim(1, 1, 2, {});
        EXPECT_EQ(enemyBars.Alpha(), 0);
        app.RunFor(5);
        EXPECT_EQ(battleUi->CurrentMode(), Mode::QTE);
    };
    beginQte();
    battleUi->HideUI();
    EXPECT_EQ(enemyBars.Alpha(), 0);
    std::optional<float> barAlpha;
    battleUi->QTEGroup_ShowResult(QTEResult::Win, 2, 0, [&] { barAlpha = enemyBars.Alpha(); });
    app.RunFor(5);
    EXPECT_EQ(barAlpha, 1);

    beginQte();
    battleUi->OnGameEnd();
    app.RunFor(1);
    EXPECT_FALSE(IsShown("QTEGroup")) << "hidden after the player has left";

    double seconds = 0;
    battleUi->QTEGroup_PlayShowAnim(1, 1, 2, {});
    for (; battleUi->CurrentMode() != Mode::QTE && seconds < 9; seconds += 0.05)
        app.AdvanceFrame(0.05);
    battleUi->QTEGroup_PlayShowAnim(1, 1, 2, {});
    app.RunFor(seconds - 0.1);
    battleUi->OnGameEnd();
    app.RunFor(1);
    EXPECT_EQ(battleUi->CurrentMode(), Mode::GameEnd)
        << "also if the battle ends just before the QTE starts";
}

TEST_F(BattleHud, RefilledBarDoesNotCoverItsNeighbour) {
    StartBattle();
    PlayToInput();
    const auto& right = *battleUi->GetNode().Find("EnemyTeam/Right")->Get<host::RectTransform>();
    const auto& middleBar = *battleUi->GetNode().Find("EnemyTeam/Mid")->Get<host::RectTransform>();
    const auto distance = [&] {
        return right.AnchoredPosition().x - middleBar.AnchoredPosition().x;
    };
    ZeqCharacter& enemy =
        *game.GetBattle().enemyTeam.GetCharacterByPos(Def::MainGameTeamLocator::Right);
    battleUi->RemoveCharState(enemy);
    EXPECT_FLOAT_EQ(distance(), 0.8f * right.Width());
    battleUi->InitStateDisplay(enemy, enemy.HP());
    EXPECT_EQ(distance(), right.Width());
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

TEST_F(BattleHud, SkillsAreListedWithTheirCommands) {
    RegisterWaitingComponents();
    const auto& skills = Service<StaticDataContainer>().SkillData();
    host::Node& group = host::CreateFromTemplate("Prefab/Battle/BattleSettingSkillGroup", &canvas);
    group.Get<BattleSettingSkillGroup>()->SetData({skills.Find(2), skills.Find(1)});
    const auto name = [&](int cell) {
        return group.Find(Format("SkillCell ({0})/Name", cell))->Get<host::Text>()->GetText();
    };
    EXPECT_EQ(name(0), skills.Find(1)->GetSkillLang());
    EXPECT_EQ(name(1), skills.Find(2)->GetSkillLang());
    EXPECT_FALSE(group.Find("SkillCell (2)/Name")->IsActive());

    host::Node& row = host::CreateFromTemplate("Prefab/Battle/BattleSettingSkill", &canvas);
    auto& skill = *row.Get<BattleSettingSkill>();
    auto icons = BattleSettingSkillGroup::GetCommandIconList(skills.Find(1)->commandId);
    ASSERT_GT(icons.size(), 1u);
    const auto getVisibleIcons = [&] {
        std::vector<host::SpritePtr> sprites;
        const host::Node& command = *row.Find("CommandGroup");
        for (int i = 0; i < command.ChildCount(); ++i) {
            const host::Node& image = command.Child(i);
            if (image.IsActive()) sprites.push_back(image.Get<host::Image>()->GetSprite());
        }
        return sprites;
    };
    skill.SetData("Burn", icons);
    EXPECT_EQ(getVisibleIcons(), icons);
    icons.pop_back();
    skill.SetData("Burn", icons);
    EXPECT_EQ(getVisibleIcons(), icons);
}

TEST_F(BattleHud, PausedBattleCanBeInspectedAndLeft) {
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    constexpr int32_t limitsBalls = 913;
    arena.setup.dungeonId = limitsBalls;
    StartBattle();
    PlayToInput();
    const auto& clock = Service<host::Clock>();
    const auto popup = [] { return HUDController::Instance().findHUD<BattleSettingPopup>(); };
    const auto tapPauseButton = [] { host::Finger().Tap("BattleHUD/SettingGroup/btnSetting"); };
    const auto minimise = [&] {
        app.SetPaused(true);
        app.SetPaused(false);
    };
    const auto pause = [&](const auto& openPopup) {
        openPopup();
        app.RunFor(0.5);
        ASSERT_TRUE(popup());
        EXPECT_EQ(clock.TimeScale(), 0);
    };
    game.input.OnReceiveBallInput(game.GetBattle().ballPoolMgr.GetCurrentBallsList().front());
    pause(minimise);
    EXPECT_EQ(
        popup()->GetNode().Find("bg/Container/StarGroup/0/UIText")->Get<host::Text>()->GetText(),
        "Win the battle. Orbs left: 199");
    EXPECT_TRUE(popup()->GetNode().Find("bg/BtnExit")->IsActive());
    const host::Node& icons = *popup()->GetNode().Find("bg/Container/RuvoGroup/IconGroup");
    EXPECT_FALSE(icons.Find("L/Button")->Get<UIButton>()->IsInteractable());
    EXPECT_TRUE(icons.Find("M/Selecting"));
    host::Finger().Tap(*icons.Find("R/Button"));
    EXPECT_TRUE(icons.Find("R/Selecting"));
    host::Finger().Tap("BattleSettingHUD/bg/BtnBack");
    EXPECT_EQ(clock.TimeScale(), 1);
    app.RunFor(0.3);
    EXPECT_FALSE(popup());

    pause(tapPauseButton);
    host::Finger().Tap("BattleSettingHUD/bg/BtnExit");
    app.RunFor(0.5);
    EXPECT_THAT(GetPopupText(), testing::EndsWith("will lose a life point."));
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(0.5);
    EXPECT_TRUE(popup() && game.IsPause() && !game.GetBattle().IsGameEnd());
    host::Finger().Tap("BattleSettingHUD/bg/BtnExit");
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_EQ(game.GetBattle().Result(), Battle::ResultState::Defeat);
    EXPECT_FALSE(popup());
}

TEST_F(BattleHud, PausePopupShowsBestCommandOfLivingCreatures) {
    constexpr int32_t raisesAttack = 33, raisesMagic = 35;
    arena.setup.playerData[0].enermy.skillList = {raisesAttack};
    arena.setup.playerData[1].enermy.skillList = {raisesMagic};
    StartBattle();
    game.GetBattle().selfTeam.AllCharacters()[0]->OnHurt(100000);
    auto& popup = *OpenPopup<BattleSettingPopup>();
    popup.Init(game);
    const host::Node& balls = *popup.GetNode().Find(
        "bg/Container/RuvoGroup/BestCommandLocator/BestCommandCommon/Bg/CommandContainer");
    EXPECT_EQ(balls.GetAllInChildren<host::Image>().at(0)->GetSprite(),
              Def::GetQuellarIcon(Def::Command::AP, false));
}

TEST_F(BattleHud, LeavingRescueCostsNoLifePoints) {
    arena.setup.gameMode = Def::GameBattleMode::PVPRescue;
    StartBattle();
    OpenPopup<BattleSettingPopup>()->Init(game);
    app.RunFor(0.5);
    host::Finger().Tap("BattleSettingHUD/bg/BtnExit");
    EXPECT_EQ(GetPopupText(), "The battle will count as a loss.");
}

}  // namespace
}  // namespace ruvo
