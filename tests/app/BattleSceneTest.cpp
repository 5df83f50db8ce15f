#include <gmock/gmock.h>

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
#include "host/objects/ComponentRegistry.h"
#include "host/time/Clock.h"
#include "tests/screens/Steps.h"
#include "tests/ui/Game.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/Catalogue.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {
namespace {

struct BattleScene : GameWithData {
    using enum Def::GameBattleMode;

    BattleScene() {
        // Opens faster than the real home scene.
        Service<host::ComponentRegistry>().Register<WufScene>();
        Write("Scenes/Home.json", R"({"WufScene": {}})");
        LocalDataMgr::Instance().BattleAuto = true;
        // The team's middle slot stays empty.
        constexpr int32_t team = 0, left = 1, right = 2;
        me.Teams().SetTeam({});
        me.Teams().UpdateTeamMember(team, left, "r1");
        me.Teams().UpdateTeamMember(team, right, "r2");
    }
    void OpenHome() {
        SceneManager::Instance().replaceScene(homeScene);
        app.RunFor(sceneChangeSeconds);
    }
    void EnterBattle(Def::GameBattleMode mode) {
        BattleSceneData battle;
        battle.gameMode = mode;
        battle.enemyData = {{.position = Def::MainGameTeamLocator::Mid,
                             .cost = 1,
                             .enermy = Def::RuvoToCharacter(*me.Ruvos().getRuvo("r3"))}};
        SceneManager::Instance().replaceScene(battleScene, ToDictionary(battle));
        app.RunFor(sceneChangeSeconds);
    }
    /// Ends the battle without a reward, and waits until its result can be closed.
    void EndBattle() {
        MainGameMgr::Instance().OnGameEnd({});
        EXPECT_TRUE(RunUntil([] {
            return Service<host::Scenes>().FindNodeByPath("BattleResultPopup/Content/Next");
        }));
    }
    /// Taps the confirm button on each page of the result, until the result closes.
    void ConfirmResultPages() {
        constexpr int maxPages = 10;
        for (int page = 0; page < maxPages; ++page) {
            if (!HUDController::Instance().findHUD<BattleResultPopup>()) return;
            host::Finger().Tap(resultConfirmButton);
            app.RunFor(2);
        }
        ADD_FAILURE() << "the result should have closed";
    }

    /// Starts the title screen. From then on, the application handles the back key.
    void StartApplication() {
        MainApplication::Instance().useLocalData = true;
        MainApplication::Instance().StartGame();
        ASSERT_TRUE(RunUntil([] {
            return GetSceneName() == "MainGameStart" && !SceneManager::Instance().IsLoading();
        }));
    }
    /// Simulates a connection to a server that never responds.
    void SimulateConnection() {
        Service<ServerLink>().isConnected = [] { return true; };
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType type, const MessageBody&) {
            sentRequests.emplace_back(FindCatalogueEntry(type)->request);
        };
    }
    /// Simulates an error response, and confirms its popup.
    void ConfirmServerError() {
        constexpr const char* outOfSync = "117";
        MainGameControl::onSocketError({outOfSync});
        app.RunFor(2);
        EXPECT_EQ(GetSceneName(), battleScene) << "the message should open during the battle";
        ConfirmMessage();
    }
    /// Simulates a lost connection, after which the game returns home.
    void LoseConnection() {
        NotificationHelper::Instance().notice(NotificationDef::kEventSocketDisconnected, false);
        SceneManager::Instance().replaceScene(homeScene);
        app.RunFor(1.5);
    }

    /// Checks the condition every half second. Returns false if it doesn't hold in time.
    template <class Condition>
    bool RunUntil(Condition condition, double maxSeconds = 50) {
        for (double time = 0; time < maxSeconds; time += 0.5) {
            if (condition()) return true;
            app.RunFor(0.5);
        }
        return false;
    }
    void AnswerNo() {
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
        app.AdvanceFrame();
    }
    /// Confirms the open message, and waits for a scene that may open afterwards.
    void ConfirmMessage() {
        app.RunFor(0.5);
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        app.RunFor(2);
    }
    void PressBack() {
        Service<host::Input>().Type(host::Key::Back);
        app.RunFor(0.5);
    }
    static std::string GetSceneName() { return SceneManager::Instance().getCurrentSceneName(); }
    bool IsTimeRunning() {
        const auto& clock = Service<host::Clock>();
        const double before = clock.Time();
        app.RunFor(1);
        return clock.Time() > before;
    }

    static constexpr double sceneChangeSeconds = 1.2;
    static constexpr const char *homeScene = "Home", *battleScene = "MainGame2";
    static constexpr const char* messageTitle = "TroviHUD/Bg/Title";
    static constexpr const char* messageText = "TroviHUD/Bg/ContentContainer/Container/Text";
    static constexpr const char* resultConfirmButton = "BattleResultPopup/Content/btnConfirm";
    Player& me = SignIn();
    /// The class names of all sent requests.
    std::vector<std::string> sentRequests;
};

TEST_F(BattleScene, EmptyTeamSlotStaysEmpty) {
    EnterBattle(PVPRescue);
    const auto& team = MainGameMgr::Instance().GetBattle().selfTeam;
    EXPECT_EQ(team.AllCharacters().size(), 2u);
    EXPECT_EQ(team.GetCharacterByPos(Def::MainGameTeamLocator::Mid), nullptr);
}

TEST_F(BattleScene, AutomaticBattleLeadsBackToPreviousScene) {
    OpenHome();
    EnterBattle(PVPRescue);
    constexpr double maxBattleSeconds = 600;
    ASSERT_TRUE(
        RunUntil([] { return MainGameMgr::Instance().GetBattle().IsGameEnd(); }, maxBattleSeconds));
    EndBattle();
    ConfirmResultPages();
    EXPECT_EQ(GetSceneName(), homeScene);
}

TEST_F(BattleScene, BattleWithoutWinnerIsShownAsDraw) {
    EnterBattle(PVPRescue);
    EndBattle();
    EXPECT_EQ(GetTextAt("BattleResultPopup/Content/Lost/Advice"),
              LanguageMgr::getText("battle/result/drawn"));
}

TEST_F(BattleScene, OnlyVictoryCompletesTheLevel) {
    constexpr int32_t level = 101;
    GameBattleServices services(PVE, level);
    BattleResultData result;
    services.OnGameEnd(result);
    EXPECT_FALSE(me.CompleteDungeon().Contain(Def::DungeonType::kDungeonStory, level));

    result.isWin = true;
    services.OnGameEnd(result);
    EXPECT_TRUE(me.CompleteDungeon().Contain(Def::DungeonType::kDungeonStory, level));
}

TEST_F(BattleScene, CaptureCutsceneStartsAfterResultIsClosed) {
    constexpr int32_t capturedSpecies = 5;
    constexpr bool isOwn = true;
    OpenHome();
    EnterBattle(PVPRescue);
    Def::PushPrisonCutScene(capturedSpecies, isOwn);
    EndBattle();

    constexpr double cutsceneLoadingSeconds = 3;
    app.RunFor(cutsceneLoadingSeconds);
    EXPECT_FALSE(SceneManager::Instance().IsCutSceneOpen());

    host::Finger().Tap(resultConfirmButton);
    EXPECT_TRUE(RunUntil([] { return SceneManager::Instance().IsCutSceneOpen(); }));
    EXPECT_EQ(GetSceneName(), homeScene);
}

#ifdef RUVO_DEVELOPER
TEST_F(BattleScene, DebugSwitchStartsTheAI) {
    MainApplication::Instance().EnableDebugMode = true;
    EnterBattle(PVPRescue);
    const MainGameMgr& battle = MainGameMgr::Instance();
    ASSERT_TRUE(battle.GetServices().IsAIStopped());

    host::Finger().Tap(*battle.GetNode().Find("BattleHUD/DebugBattleMgr/Switches/StopAI"));
    EXPECT_FALSE(battle.GetServices().IsAIStopped());
}
#endif

TEST_F(BattleScene, ServerErrorEndsBattleOnlyAfterResultIsSent) {
    const Log::Capture expectedErrors;
    SimulateConnection();
    EnterBattle(PVPRescue);
    ConfirmServerError();
    EXPECT_EQ(GetSceneName(), battleScene);
    EXPECT_THAT(sentRequests, testing::IsEmpty());

    // Forfeits the battle, which sends its result.
    MainGameMgr::Instance().QuitGame();
    EXPECT_THAT(sentRequests, testing::ElementsAre("C2SFinishResqueRequest"));
    ConfirmServerError();
    EXPECT_EQ(GetSceneName(), homeScene);
}

TEST_F(BattleScene, ServerErrorEndsWaitForRival) {
    const Log::Capture expectedErrors;
    SimulateConnection();
    EnterBattle(PVPRealTime);
    ASSERT_TRUE(RunUntil([] { return MainGameMgr::Instance().IsWaitingForServer(); }));
    ConfirmServerError();
    EXPECT_EQ(GetSceneName(), homeScene);
}

TEST_F(BattleScene, QuitQuestionPausesBattleUntilAnswered) {
    StartApplication();
    EnterBattle(PVPRescue);
    PressBack();
    EXPECT_EQ(GetTextAt(messageText), "Close the game?");
    EXPECT_FALSE(IsTimeRunning());

    AnswerNo();
    EXPECT_TRUE(IsTimeRunning());
}

TEST_F(BattleScene, QuitQuestionWarnsOfLosingRunningDuel) {
    SimulateConnection();
    StartApplication();
    EnterBattle(PVPRealTime);
    PressBack();
    EXPECT_EQ(GetTextAt(messageText), "Close the game?\nThe battle will count as a loss.");
    EXPECT_TRUE(IsTimeRunning());
}

TEST_F(BattleScene, DisconnectFromRescueIsNotReported) {
    EnterBattle(PVPRescue);
    LoseConnection();
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(BattleScene, DisconnectFromDuelIsReported) {
    EnterBattle(PVPRealTime);
    LoseConnection();
    EXPECT_EQ(GetTextAt(messageTitle), LanguageMgr::getText("common/networkError/title"));
}

TEST_F(BattleScene, LeavingDuelIsReportedAsLoss) {
    EnterBattle(PVPRealTime);
    MainGameMgr::Instance().GetServices().Disconnect();
    LoseConnection();
    EXPECT_EQ(GetTextAt(messageTitle), LanguageMgr::getText("battle/result/lostClearly"));
}

TEST_F(BattleScene, UnknownModeEndsBattle) {
    const Log::Capture expectedErrors;
    EnterBattle(Unknown);
    EXPECT_EQ(GetSceneName(), battleScene);
    ConfirmMessage();
    EXPECT_EQ(GetSceneName(), homeScene);
}

TEST_F(BattleScene, MissingTeamMemberEndsBattle) {
    const Log::Capture expectedErrors;
    constexpr int32_t team = 0, middle = 0;
    me.Teams().UpdateTeamMember(team, middle, "nobody's");
    EnterBattle(PVE);
    EXPECT_EQ(GetSceneName(), battleScene);
    ConfirmMessage();
    EXPECT_EQ(GetSceneName(), homeScene);
}

}  // namespace
}  // namespace ruvo
