#include "app/MainApplication.h"
#include "app/model/LocalDataMgr.h"
#include "battle/hud/BattleResultPopup.h"
#include "battle/rules/BattleSetup.h"
#include "battle/rules/flow/BattleResultData.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "battle/scene/GameBattleServices.h"
#include "connection/answers/MainGameControl.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "host/device/Input.h"
#include "host/time/Clock.h"
#include "tests/ui/Game.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {
namespace {

struct BattleScene : GameWithData {
    BattleScene() {
        LocalDataMgr::Instance().BattleAuto = true;
        // Leaves the first slot empty.
        me.Teams().SetTeam({});
        me.Teams().UpdateTeamMember(0, 1, "r1");
        me.Teams().UpdateTeamMember(0, 2, "r2");
        sceneData.gameMode = Def::GameBattleMode::PVPRescue;
        sceneData.enemyData = {{0, Def::MainGameTeamLocator::Mid, 1, false,
                                Def::RuvoToCharacter(*me.Ruvos().getRuvo("r3"))}};
    }
    void Enter() {
        SceneManager::Instance().replaceScene("Home");
        app.RunFor(1.2);
        SceneManager::Instance().replaceScene("MainGame2", ToDictionary(sceneData));
        app.RunFor(1.2);
    }

    /// Simulates an error response, confirms its popup, and returns the name of the next scene.
    std::string ConfirmServerError() {
        MainGameControl::onSocketError({"117"});
        app.RunFor(2);
        EXPECT_EQ(SceneManager::Instance().getCurrentSceneName(), "MainGame2")
            << "the message is still open";
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        app.RunFor(2);
        return SceneManager::Instance().getCurrentSceneName();
    }
    static std::string GetPopupText() {
        return Service<host::Scenes>()
            .FindNodeByPath("TroviHUD/Bg/ContentContainer/Container/Text")
            ->Get<UIText>()
            ->GetText();
    }

    Player& me = SignIn();
    BattleSceneData sceneData;
};

TEST_F(BattleScene, PlayersTeamFightsAndReturnsHome) {
    Enter();
    MainGameMgr& battle = MainGameMgr::Instance();
    const auto& team = battle.GetBattle().selfTeam;
    EXPECT_EQ(team.AllCharacters().size(), 2u);
    EXPECT_EQ(team.GetCharacterByPos(Def::MainGameTeamLocator::Mid), nullptr);
    for (int i = 0; i < 3000 && !battle.GetBattle().IsGameEnd(); ++i) app.RunFor(0.2);
    ASSERT_TRUE(battle.GetBattle().IsGameEnd());
    battle.OnGameEnd({});
    const auto isHome = [] { return SceneManager::Instance().getCurrentSceneName() == "Home"; };
    for (int i = 0; i < 100 && !isHome(); ++i) {
        app.RunFor(0.5);
        if (HUDController::Instance().findHUD<BattleResultPopup>()) {
            host::Finger().Tap("BattleResultPopup/Content/btnConfirm");
        }
    }
    EXPECT_TRUE(isHome());
}

TEST_F(BattleScene, OnlyVictoryCompletesTheLevel) {
    const auto isCompleted = [&] {
        return me.CompleteDungeon().Contain(Def::DungeonType::kDungeonStory, 101);
    };
    for (const bool isWin : {false, true}) {
        BattleResultData result;
        result.isWin = isWin;
        GameBattleServices(Def::GameBattleMode::PVE, 101).OnGameEnd(result);
        EXPECT_EQ(isCompleted(), isWin);
    }
}

TEST_F(BattleScene, CaptureCutsceneStartsAfterResultIsClosed) {
    Enter();
    Def::PushPrisonCutScene(5, true);
    MainGameMgr::Instance().OnGameEnd({});
    const std::string result = "BattleResultPopup/Content/";
    const auto find = [&](const char* part) {
        return Service<host::Scenes>().FindNodeByPath(result + part);
    };
    for (int i = 0; i < 100 && !find("Next"); ++i) app.RunFor(0.2);
    EXPECT_EQ(find("Lost/Advice")->Get<UIText>()->GetText(),
              LanguageMgr::getText("battle/result/drawn"));
    app.RunFor(3);
    EXPECT_FALSE(SceneManager::Instance().IsCutSceneOpen());
    host::Finger().Tap(result + "btnConfirm");
    app.RunFor(4);
    EXPECT_TRUE(SceneManager::Instance().IsCutSceneOpen());
    EXPECT_EQ(SceneManager::Instance().getCurrentSceneName(), "Home");
}

#ifdef RUVO_DEVELOPER
TEST_F(BattleScene, DebugSwitchTogglesTheAI) {
    MainApplication::Instance().EnableDebugMode = true;
    Enter();
    const MainGameMgr& battle = MainGameMgr::Instance();
    EXPECT_TRUE(battle.GetServices().IsAIStopped());
    host::Finger().Tap(*battle.GetNode().Find("BattleHUD/DebugBattleMgr/Switches/StopAI"));
    EXPECT_FALSE(battle.GetServices().IsAIStopped());
}
#endif

TEST_F(BattleScene, PlayerReturnsHomeIfBattleResultIsRejected) {
    const Log::Capture log;
    int requestCount = 0;
    Service<ServerLink>().isConnected = [] { return true; };
    Service<ServerLink>().sendMessage = [&](InnerGamePacketType, const MessageBody&) {
        ++requestCount;
    };
    Enter();
    EXPECT_EQ(ConfirmServerError(), "MainGame2") << "the battle goes on";
    EXPECT_EQ(requestCount, 0);
    MainGameMgr::Instance().QuitGame();
    EXPECT_EQ(requestCount, 1);
    EXPECT_EQ(ConfirmServerError(), "Home");
}

TEST_F(BattleScene, PlayerReturnsHomeAfterErrorWhileWaitingForRival) {
    const Log::Capture log;
    Service<ServerLink>().isConnected = [] { return true; };
    Service<ServerLink>().sendMessage = [](InnerGamePacketType, const MessageBody&) {};
    sceneData.gameMode = Def::GameBattleMode::PVPRealTime;
    Enter();
    for (int i = 0; i < 100 && !MainGameMgr::Instance().IsWaitingForServer(); ++i) app.RunFor(0.2);
    EXPECT_EQ(ConfirmServerError(), "Home");
}

TEST_F(BattleScene, QuitPromptPausesAllBattlesExceptDuels) {
    Service<ServerLink>().isConnected = [] { return true; };
    Service<ServerLink>().sendMessage = [](InnerGamePacketType, const MessageBody&) {};
    MainApplication::Instance().useLocalData = true;
    MainApplication::Instance().StartGame();
    app.RunFor(5);
    const auto& clock = Service<host::Clock>();
    const auto isTimeRunning = [&] {
        const double before = clock.Time();
        app.RunFor(1);
        return clock.Time() > before;
    };
    using enum Def::GameBattleMode;
    for (const auto mode : {PVPRescue, PVPRealTime}) {
        sceneData.gameMode = mode;
        Enter();
        Service<host::Input>().Type(host::Key::Back);
        app.RunFor(0.5);
        EXPECT_EQ(isTimeRunning(), mode == PVPRealTime);
        EXPECT_EQ(GetPopupText(), mode == PVPRealTime
                                      ? "Close the game?\nThe battle will count as a loss."
                                      : "Close the game?");
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
        app.AdvanceFrame();
        EXPECT_TRUE(isTimeRunning());
    }
}

TEST_F(BattleScene, DisconnectIsReportedOnlyInDuels) {
    using enum Def::GameBattleMode;
    for (const auto mode : {PVPRescue, PVPRealTime}) {
        sceneData.gameMode = mode;
        Enter();
        NotificationHelper::Instance().notice(NotificationDef::kEventSocketDisconnected, false);
        SceneManager::Instance().replaceScene("Home");
        app.RunFor(1.5);
        EXPECT_EQ(HUDController::Instance().AnyAlert(), mode == PVPRealTime);
    }
    const auto title = [] {
        return Service<host::Scenes>()
            .FindNodeByPath("TroviHUD/Bg/Title")
            ->Get<UIText>()
            ->GetText();
    };
    EXPECT_EQ(title(), LanguageMgr::getText("common/networkError/title"));
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    Enter();
    MainGameMgr::Instance().GetServices().Disconnect();
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketDisconnected, false);
    SceneManager::Instance().replaceScene("Home");
    app.RunFor(1.5);
    EXPECT_EQ(title(), LanguageMgr::getText("battle/result/lostClearly"));
}

TEST_F(BattleScene, PlayerReturnsHomeIfBattleDataIsInvalid) {
    const Log::Capture log;
    for (const bool isModeWrong : {true, false}) {
        if (isModeWrong) {
            sceneData.gameMode = Def::GameBattleMode::Unknown;
        } else {
            sceneData.gameMode = Def::GameBattleMode::PVE;
            me.Teams().UpdateTeamMember(0, 0, "nobody's");
        }
        Enter();
        app.RunFor(0.5);
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        app.RunFor(1.2);
        EXPECT_EQ(SceneManager::Instance().getCurrentSceneName(), "Home");
    }
}

}  // namespace
}  // namespace ruvo
