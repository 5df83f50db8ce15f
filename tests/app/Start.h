#pragma once

#include <unistd.h>

#include "app/GameStartScene.h"
#include "app/model/Settings.h"
#include "connection/NetworkHelper.h"
#include "connection/answers/MainGameControl.h"
#include "host/ui/InputField.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "practice-server/FileServer.h"
#include "practice-server/PracticeServer.h"
#include "tests/screens/Patience.h"
#include "tests/ui/Game.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/CreateProfileHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

/// Returns the files for a file server with the given URL. Packs the bundles only once, because
/// that takes a while.
inline practice::WebFiles PackFilesFor(const std::string& baseUrl) {
    const std::string placeholder = "http://file-server/";
    static const practice::WebFiles packedFiles =
        practice::PackAssets("assets/bundles", placeholder);
    practice::WebFiles files = packedFiles;
    std::string& versionFile = files[practice::versionFilePath];
    versionFile = ReplaceAll(versionFile, placeholder, baseUrl);
    return files;
}

/// A fixture for the startup sequence up to the home scene, with a real file server and game
/// server.
struct Start : Game {
    explicit Start(host::Application::Options options = {}) : Game(std::move(options)) {
        packedFiles = PackFilesFor(fileServer.GetBaseUrl());
        fileServer.SetFiles(packedFiles);
        Service<Settings>().versionUrl = fileServer.GetBaseUrl() + practice::versionFilePath;
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        MainApplication::Instance().StartGame();
    }

    // The servers

    void StartServer() {
        server = std::make_unique<practice::PracticeServer>(
            practice::PracticeServer::Options{.folder = accountsFolder, .port = port});
        port = server->Port();
        Service<Settings>().serverPort = port;
        auto& config = MainApplication::Instance().appConfig;
        if (config) config->SetServerDomain("127.0.0.1", port);
    }
    void StopServer() { server.reset(); }
    /// Creates an account for a device while the server is stopped, and returns its ID.
    std::string CreateAccount(const std::string& deviceId, const std::string& alias) const {
        return practice::Accounts(accountsFolder).Create(deviceId, alias).Id();
    }
    /// Creates an account that has been used on this device while the server is stopped, and
    /// returns its ID.
    std::string CreateStoredAccount() const {
        auto& profiles = Service<ProfileManager>();
        practice::Accounts accounts(accountsFolder);
        practice::Account& account = accounts.Create(profiles.GetDeviceId(), "Mochi");
        if (hasFinishedTutorial) account.profile.tutorialStep = 1000;
        accounts.Save(account);
        NetProfile storedProfile;
        storedProfile.uuid = account.Id();
        profiles.createMe(storedProfile);
        profiles.clear();
        return storedProfile.uuid;
    }
    /// Changes an entry of the version file.
    void SetVersionEntry(const char* key, const char* value) {
        Json version = Json::parse(packedFiles[practice::versionFilePath]);
        version[key] = value;
        packedFiles[practice::versionFilePath] = version.dump();
        fileServer.SetFiles(packedFiles);
    }

    // Waiting

    template <class Condition>
    bool RunUntil(Condition condition, double frame = 1.0 / 60) {
        return ruvo::RunUntil(app, condition, frame);
    }
    bool RunToScene(std::string_view name) {
        return RunUntil([&] { return CurrentSceneName() == name; });
    }
    bool RunToTitle() {
        return RunUntil(
            [] { return Title() && Title()->CurrentStatus() == GameStartScene::Status::Finish; });
    }
    bool RunToNextTitle() {
        return RunUntil([] { return !Title(); }) && RunToTitle();
    }
    template <class Popup>
    bool RunToPopup() {
        return RunUntil([] { return HUDController::Instance().findHUD<Popup>() != nullptr; });
    }
    bool RunToMessage() { return RunToPopup<CommonHUD>(); }
    bool RunUntilDataIsLoaded() {
        return RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); });
    }
    bool RunUntilDisconnected() {
        return RunUntil([] { return !NetworkHelper::Instance().isConnected(); });
    }

    static const GameStartScene* Title() {
        return dynamic_cast<GameStartScene*>(SceneManager::Instance().getScene());
    }
    /// True if the title screen is ready, without a connection or an open popup.
    static bool IsIdleAtTitle() {
        return Title() && Title()->CurrentStatus() == GameStartScene::Status::Finish &&
               !NetworkHelper::Instance().isConnected() &&
               !NetworkHelper::Instance().IsConnecting() && !IsAnyPopupOpen();
    }
    static bool IsAnyPopupOpen() { return HUDController::Instance().AnyAlert(); }
    static bool IsMessageOpen() { return HUDController::Instance().findHUD<CommonHUD>(); }
    static std::string CurrentSceneName() {
        return SceneManager::Instance().IsLoading()
                   ? ""
                   : SceneManager::Instance().getCurrentSceneName();
    }
    static std::string GetMessageText() {
        const CommonHUD* const message = HUDController::Instance().findHUD<CommonHUD>();
        if (!message) return "no message is open";
        return message->GetNode()
            .Find("Bg/ContentContainer/Container/Text")
            ->Get<UIText>()
            ->GetText();
    }

    // The player's steps

    static void TapStart() { host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnStartGame"); }
    bool EnterHomeFromTitle() {
        TapStart();
        return RunToScene("Home");
    }
    /// Waits for a message, and taps one of its buttons.
    bool AnswerMessage(const char* button) {
        if (!RunToMessage()) return false;
        app.RunFor(0.5);
        TapMessageButton(button);
        app.RunFor(0.5);
        return true;
    }
    static void TapMessageButton(const char* button) {
        host::Finger().Tap(Format("TroviHUD/Bg/Buttons/{0}", button));
    }
    /// Confirms a message, then starts the game from the title screen and runs it until the home
    /// scene is shown.
    bool ConfirmAndEnterHome() {
        return AnswerMessage(confirm) && RunUntil(IsIdleAtTitle) && EnterHomeFromTitle();
    }
    bool LogOut() {
        constexpr bool isByPlayer = true;
        NetworkHelper::Instance().Disconnect(isByPlayer);
        return RunToTitle();
    }
    bool CloseDailyReward() {
        const auto findPopup = [] {
            return Service<host::Scenes>().FindNodeByPath("DailyLoginBonus");
        };
        if (!RunUntil(findPopup)) return false;
        findPopup()->Get<HUD>()->Dismiss();
        return true;
    }
    void LogOutAndStopServer() {
        ASSERT_TRUE(LogOut());
        StopServer();
    }
    /// Logs in with an account stored on this device, and runs the game until the home scene is
    /// shown.
    bool LogInFromStoredAccount() {
        if (!RunUntilDataIsLoaded()) return false;
        CreateStoredAccount();
        StartServer();
        return RunToTitle() && EnterHomeFromTitle();
    }
    bool TapStartAsNewPlayer() {
        // The practice server needs the static data, which has to be downloaded first.
        if (!RunUntilDataIsLoaded()) return false;
        StartServer();
        if (!RunToTitle()) return false;
        TapStart();
        return true;
    }
    bool EnterPlayerName(const char* name) {
        if (!RunToPopup<CreateProfileHUD>()) return false;
        HUDController::Instance()
            .findHUD<CreateProfileHUD>()
            ->GetNode()
            .GetInChildren<host::InputField>()
            ->SetText(name);
        app.RunFor(0.5);
        return true;
    }
    bool ConfirmPlayerName() {
        host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
        return RunToScene("Home");
    }

    /// The buttons of messages.
    static constexpr const char *confirm = "BtnConfirm", *yes = "BtnYes", *no = "BtnNo";
    const std::filesystem::path accountsFolder = folder / "accounts";
    practice::FileServer fileServer;
    practice::WebFiles packedFiles;
    uint16_t port = 0;
    bool hasFinishedTutorial = false;
    std::unique_ptr<practice::PracticeServer> server;
    Subscription slowdown = SlowDownWhileWaiting(app);
};

/// A `Start` fixture with persistent storage, which can simulate a full disk.
struct StartWithStorage : Start {
    explicit StartWithStorage(std::string_view secrets = "{}")
        : Start({.dataFolder = Prepare(secrets)}) {}
    ~StartWithStorage() override { std::filesystem::remove_all(data); }

    static std::filesystem::path Prepare(std::string_view secrets) {
        host::WriteFile(data / "secrets.json", secrets);
        return data;
    }
    /// Simulates a full disk by blocking the temporary file for the secrets.
    void SimulateFullDisk() const {
        std::filesystem::create_directories(data / "secrets.json.new/full");
    }
    void FreeDiskSpace() const { std::filesystem::remove_all(data / "secrets.json.new"); }

    static inline const std::filesystem::path data =
        std::filesystem::temp_directory_path() / ("ruvo-start-" + std::to_string(getpid()));
};

}  // namespace ruvo
