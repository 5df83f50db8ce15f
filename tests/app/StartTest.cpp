#include <gmock/gmock.h>

#include <thread>

#include "app/GameStartScene.h"
#include "app/SceneManager.h"
#include "app/model/Settings.h"
#include "connection/MainGameControl.h"
#include "connection/NetworkHelper.h"
#include "connection/model/ProfileManager.h"
#include "definitions/StaticDataContainer.h"
#include "host/ui/InputField.h"
#include "practice-server/FileServer.h"
#include "practice-server/PracticeServer.h"
#include "tests/ui/Game.h"
#include "ui/popups/CreateProfileHUD.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

/// The whole way from the start of the program into the game, with the real servers.
struct Start : Game {
    Start() {
        files.Offer(practice::PackAssets("assets/bundles", files.Address()));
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

    practice::FileServer files;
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
}

}  // namespace
}  // namespace ruvo
