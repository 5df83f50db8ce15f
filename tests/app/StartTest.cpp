#include <gmock/gmock.h>

#include <thread>

#include "app/AppUpdateHUD.h"
#include "app/GameStartScene.h"
#include "app/model/Settings.h"
#include "connection/NetworkHelper.h"
#include "connection/answers/MainGameControl.h"
#include "definitions/StaticDataContainer.h"
#include "host/ui/InputField.h"
#include "player/model/ProfileManager.h"
#include "practice-server/FileServer.h"
#include "practice-server/PracticeServer.h"
#include "tests/ui/Game.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/CreateProfileHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

/// The whole way from the start of the program into the game, with the real servers.
struct Start : Game {
    Start() {
        packed = practice::PackAssets("assets/bundles", files.Address());
        files.Offer(packed);
        Service<Settings>().versionPath = files.Address() + practice::versionFile;
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        MainApplication::Instance().StartGame();
    }

    template <class Condition>
    bool PlayUntil(Condition condition) {
        for (int i = 0; i < 5000 && !condition(); ++i) {
            app.Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }
    static const GameStartScene* Title() {
        return dynamic_cast<GameStartScene*>(SceneManager::Instance().getScene());
    }
    bool PlayToTitle() {
        return PlayUntil(
            [] { return Title() && Title()->CurrentStatus() == GameStartScene::Status::Finish; });
    }
    static std::string Scene() {
        return SceneManager::Instance().IsLoading()
                   ? ""
                   : SceneManager::Instance().getCurrentSceneName();
    }
    void StartServer() {
        server = std::make_unique<practice::PracticeServer>(
            practice::PracticeServer::Options{.folder = folder / "accounts", .port = port});
        port = server->Port();
        Service<Settings>().serverPort = port;
    }

    /// Changes what the version file says.
    void Announce(const char* key, const char* value) {
        Json version = Json::parse(packed[practice::versionFile]);
        version[key] = value;
        packed[practice::versionFile] = version.dump();
        files.Offer(packed);
    }
    template <class Popup>
    bool PlayToPopup() {
        return PlayUntil([] { return HUDController::Instance().findHUD<Popup>() != nullptr; });
    }

    practice::FileServer files;
    practice::WebFiles packed;
    uint16_t port = 0;
    std::unique_ptr<practice::PracticeServer> server;
};

TEST_F(Start, LeadsANewPlayerHomeAndBackAfterALostConnection) {
    // The server reads the tables that the first download brings.
    ASSERT_TRUE(PlayUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    StartServer();
    MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
    ASSERT_TRUE(PlayToTitle());

    host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnStartGame");
    const auto popup = [] { return HUDController::Instance().findHUD<CreateProfileHUD>(); };
    ASSERT_TRUE(PlayUntil([&] { return popup() != nullptr; }));
    popup()->GetNode().GetBelow<host::InputField>()->SetText("Mochi");
    app.PlayFor(0.5);
    host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Home"; }));
    EXPECT_EQ(Service<ProfileManager>().Me().Alias(), "Mochi");

    server.reset();
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Loading"; }));
    StartServer();
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Home"; }));
    EXPECT_EQ(Service<ProfileManager>().Me().Alias(), "Mochi");

    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(PlayToTitle());
    EXPECT_FALSE(Service<ProfileManager>().IsSignedIn());

    // Now the server goes for good.
    host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnStartGame");
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Home"; }));
    server.reset();
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.PlayFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ASSERT_TRUE(PlayToTitle());
    EXPECT_FALSE(Service<ProfileManager>().IsSignedIn());
}

TEST_F(Start, AnOutdatedProgramIsSentToItsStore) {
    Announce("appversion_android", "99.0");
    ASSERT_TRUE(PlayToPopup<AppUpdateHUD>());
    app.PlayFor(1);
    EXPECT_EQ(files.SentCount(), 1);
    EXPECT_EQ(Title()->CurrentStatus(), GameStartScene::Status::Version);
}

TEST_F(Start, AClosedServerLetsNobodyIn) {
    Announce("serverStatus", "closed");
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_EQ(Title()->CurrentStatus(), GameStartScene::Status::Assets);
    app.PlayFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(app.IsQuitting());
}

TEST_F(Start, PlayersCanQuitAndBeginWithAFreshDownload) {
    ASSERT_TRUE(PlayToTitle());
    for (int i = 0; i < 2; ++i) {
        MainApplication::Instance().OnBackPressed();
        MainApplication::Instance().OnBackPressed();
        app.PlayFor(0.5);
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
        app.PlayFor(0.5);
        EXPECT_FALSE(HUDController::Instance().AnyAlert() || app.IsQuitting());
    }

    const int sent = files.SentCount();
    host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnDelCache");
    app.PlayFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    app.PlayFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ASSERT_TRUE(PlayUntil([] { return !Title(); }));
    ASSERT_TRUE(PlayToTitle());
    EXPECT_EQ(files.SentCount(), 2 * sent);
}

}  // namespace
}  // namespace ruvo
