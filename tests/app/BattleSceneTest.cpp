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
    using enum Def::GameBattleMode;

    BattleScene() {
        LocalDataMgr::Instance().BattleAuto = true;
        // The team's middle slot stays empty.
        constexpr int32_t team = 0, left = 1, right = 2;
        me.Teams().SetTeam({});
        me.Teams().UpdateTeamMember(team, left, "r1");
        me.Teams().UpdateTeamMember(team, right, "r2");
    }
    void EnterBattle(Def::GameBattleMode mode) {
        BattleSceneData battle;
        battle.gameMode = mode;
        battle.enemyData = {{.position = Def::MainGameTeamLocator::Mid,
                             .cost = 1,
                             .enermy = Def::RuvoToCharacter(*me.Ruvos().getRuvo("r3"))}};
        SceneManager::Instance().replaceScene("Home");
        app.RunFor(sceneChangeSeconds);
        SceneManager::Instance().replaceScene("MainGame2", ToDictionary(battle));
        app.RunFor(sceneChangeSeconds);
    }
    /// Ends the battle without a reward, and waits until its result can be closed.
    void EndBattle() {
        MainGameMgr::Instance().OnGameEnd({});
        EXPECT_TRUE(RunUntil([] {
            return Service<host::Scenes>().FindNodeByPath("BattleResultPopup/Content/Next");
        }));
    }

    /// Starts the title screen. From then on, the application handles the back key.
    void StartApplication() {
        MainApplication::Instance().useLocalData = true;
        MainApplication::Instance().StartGame();
        constexpr double startSeconds = 5;
        app.RunFor(startSeconds);
    }
    /// Simulates a connection to a server that never responds.
    void SimulateConnection() {
        Service<ServerLink>().isConnected = [] { return true; };
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody&) {
            ++requestCount;
        };
    }
    /// Simulates an error response, confirms its popup, and returns the name of the next scene.
    std::string ConfirmServerError() {
        constexpr const char* outOfSync = "117";
        MainGameControl::onSocketError({outOfSync});
        app.RunFor(2);
        EXPECT_EQ(GetSceneName(), "MainGame2") << "the message is still open";
        return GetSceneAfterMessage();
    }
    /// Simulates a lost connection, after which the game returns home.
    void LoseConnection() {
        NotificationHelper::Instance().notice(NotificationDef::kEventSocketDisconnected, false);
        SceneManager::Instance().replaceScene("Home");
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
    static void ConfirmMessage() { host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm"); }
    /// Confirms the open message, and returns the name of the scene two seconds later.
    std::string GetSceneAfterMessage() {
        app.RunFor(0.5);
        ConfirmMessage();
        app.RunFor(2);
        return GetSceneName();
    }
    static std::string GetSceneName() { return SceneManager::Instance().getCurrentSceneName(); }
    static std::string GetTextAt(std::string_view path) {
        const host::Node* const node = Service<host::Scenes>().FindNodeByPath(path);
        return node ? node->Get<UIText>()->GetText() : "not found";
    }
    bool IsTimeRunning() {
        const auto& clock = Service<host::Clock>();
        const double before = clock.Time();
        app.RunFor(1);
        return clock.Time() > before;
    }

    static constexpr double sceneChangeSeconds = 1.2;
    static constexpr const char* messageTitle = "TroviHUD/Bg/Title";
    static constexpr const char* resultConfirmButton = "BattleResultPopup/Content/btnConfirm";
    Player& me = SignIn();
    int requestCount = 0;
};

TEST_F(BattleScene, PlayersTeamFightsAndReturnsHome) {
    EnterBattle(PVPRescue);
    const auto& team = MainGameMgr::Instance().GetBattle().selfTeam;
    EXPECT_EQ(team.AllCharacters().size(), 2u);
    EXPECT_EQ(team.GetCharacterByPos(Def::MainGameTeamLocator::Mid), nullptr)
        << "the team's middle slot is empty";

    constexpr double maxBattleSeconds = 600;
    ASSERT_TRUE(
        RunUntil([] { return MainGameMgr::Instance().GetBattle().IsGameEnd(); }, maxBattleSeconds));
    EndBattle();

    // The result can have several pages.
    EXPECT_TRUE(RunUntil([] {
        if (HUDController::Instance().findHUD<BattleResultPopup>()) {
            host::Finger().Tap(resultConfirmButton);
        }
        return GetSceneName() == "Home";
    }));
}

TEST_F(BattleScene, OnlyVictoryCompletesTheLevel) {
    constexpr int32_t storyLevel = 101;
    GameBattleServices services(PVE, storyLevel);
    const auto isCompleted = [&] {
        return me.CompleteDungeon().Contain(Def::DungeonType::kDungeonStory, storyLevel);
    };

    BattleResultData result;
    services.OnGameEnd(result);
    EXPECT_FALSE(isCompleted());

    result.isWin = true;
    services.OnGameEnd(result);
    EXPECT_TRUE(isCompleted());
}

TEST_F(BattleScene, CaptureCutsceneStartsAfterResultIsClosed) {
    constexpr int32_t capturedSpecies = 5;
    constexpr bool isOwn = true;
    EnterBattle(PVPRescue);
    Def::PushPrisonCutScene(capturedSpecies, isOwn);
    EndBattle();
    EXPECT_EQ(GetTextAt("BattleResultPopup/Content/Lost/Advice"),
              LanguageMgr::getText("battle/result/drawn"))
        << "the battle ended undecided";

    constexpr double cutsceneLoadingSeconds = 3;
    app.RunFor(cutsceneLoadingSeconds);
    EXPECT_FALSE(SceneManager::Instance().IsCutSceneOpen()) << "the result is still open";

    host::Finger().Tap(resultConfirmButton);
    EXPECT_TRUE(RunUntil([] { return SceneManager::Instance().IsCutSceneOpen(); }));
    EXPECT_EQ(GetSceneName(), "Home");
}

#ifdef RUVO_DEVELOPER
TEST_F(BattleScene, DebugSwitchTogglesTheAI) {
    MainApplication::Instance().EnableDebugMode = true;
    EnterBattle(PVPRescue);
    const MainGameMgr& battle = MainGameMgr::Instance();
    EXPECT_TRUE(battle.GetServices().IsAIStopped());

    host::Finger().Tap(*battle.GetNode().Find("BattleHUD/DebugBattleMgr/Switches/StopAI"));
    EXPECT_FALSE(battle.GetServices().IsAIStopped());
}
#endif

TEST_F(BattleScene, PlayerReturnsHomeIfBattleResultIsRejected) {
    const Log::Capture log;
    SimulateConnection();
    EnterBattle(PVPRescue);
    EXPECT_EQ(ConfirmServerError(), "MainGame2") << "an unrelated error doesn't end the battle";
    EXPECT_EQ(requestCount, 0);

    MainGameMgr::Instance().QuitGame();
    EXPECT_EQ(requestCount, 1) << "the result is sent to the server";
    EXPECT_EQ(ConfirmServerError(), "Home");
}

TEST_F(BattleScene, PlayerReturnsHomeAfterErrorWhileWaitingForRival) {
    const Log::Capture log;
    SimulateConnection();
    EnterBattle(PVPRealTime);
    ASSERT_TRUE(RunUntil([] { return MainGameMgr::Instance().IsWaitingForServer(); }));
    EXPECT_EQ(ConfirmServerError(), "Home");
}

TEST_F(BattleScene, QuitPromptPausesAllBattlesExceptDuels) {
    SimulateConnection();
    StartApplication();
    const struct {
        Def::GameBattleMode mode;
        const char* question;
        bool continues;
    } cases[] = {
        {PVPRescue, "Close the game?", false},
        {PVPRealTime, "Close the game?\nThe battle will count as a loss.", true},
    };
    for (const auto& [mode, question, continues] : cases) {
        SCOPED_TRACE(question);
        EnterBattle(mode);
        Service<host::Input>().Type(host::Key::Back);
        app.RunFor(0.5);
        EXPECT_EQ(GetTextAt("TroviHUD/Bg/ContentContainer/Container/Text"), question);
        EXPECT_EQ(IsTimeRunning(), continues);

        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
        app.AdvanceFrame();
        EXPECT_TRUE(IsTimeRunning());
    }
}

TEST_F(BattleScene, DisconnectIsReportedOnlyInDuels) {
    EnterBattle(PVPRescue);
    LoseConnection();
    EXPECT_FALSE(HUDController::Instance().AnyAlert()) << "a rescue can be resumed";

    EnterBattle(PVPRealTime);
    LoseConnection();
    EXPECT_EQ(GetTextAt(messageTitle), LanguageMgr::getText("common/networkError/title"));
    ConfirmMessage();

    // A player who leaves a duel has lost it.
    EnterBattle(PVPRealTime);
    MainGameMgr::Instance().GetServices().Disconnect();
    LoseConnection();
    EXPECT_EQ(GetTextAt(messageTitle), LanguageMgr::getText("battle/result/lostClearly"));
}

TEST_F(BattleScene, PlayerReturnsHomeIfBattleDataIsInvalid) {
    const Log::Capture log;
    EnterBattle(Unknown);
    EXPECT_EQ(GetSceneAfterMessage(), "Home") << "the mode is invalid";

    constexpr int32_t team = 0, middle = 0;
    me.Teams().UpdateTeamMember(team, middle, "nobody's");
    EnterBattle(PVE);
    EXPECT_EQ(GetSceneAfterMessage(), "Home") << "the player doesn't own the whole team";
}

}  // namespace
}  // namespace ruvo
