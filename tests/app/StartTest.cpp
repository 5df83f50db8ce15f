#include <gmock/gmock.h>
#include <unistd.h>

#include "app/AppUpdateHUD.h"
#include "app/GameStartScene.h"
#include "app/model/Settings.h"
#include "connection/NetworkHelper.h"
#include "connection/answers/MainGameControl.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Formulas.h"
#include "definitions/StaticDataContainer.h"
#include "host/device/Preferences.h"
#include "host/device/SecretStore.h"
#include "host/ui/InputField.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "practice-server/FileServer.h"
#include "practice-server/PracticeServer.h"
#include "tests/practice/Peer.h"
#include "tests/screens/Patience.h"
#include "tests/ui/Game.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/CreateProfileHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/InputHUD.h"
#include "ui/resources/AAssetBundleDownloadManager.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/AccountRequests.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {
namespace {

constexpr const char* startButton = "UIHolder/GameStartUILayer/Content/BtnStartGame";

/// A fixture for the startup sequence up to the home scene, with a real file server and game
/// server.
struct Start : Game {
    explicit Start(host::Application::Options options = {}) : Game(std::move(options)) {
        packedFiles = practice::PackAssets("assets/bundles", fileServer.GetBaseUrl());
        fileServer.SetFiles(packedFiles);
        Service<Settings>().versionUrl = fileServer.GetBaseUrl() + practice::versionFilePath;
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        MainApplication::Instance().StartGame();
    }

    template <class Condition>
    bool RunUntil(Condition condition, double frame = 1.0 / 60) {
        return ruvo::RunUntil(app, condition, frame);
    }
    static const GameStartScene* Title() {
        return dynamic_cast<GameStartScene*>(SceneManager::Instance().getScene());
    }
    bool RunToTitle() {
        return RunUntil(
            [] { return Title() && Title()->CurrentStatus() == GameStartScene::Status::Finish; });
    }
    static std::string CurrentSceneName() {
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

    /// Changes an entry of the version file.
    void SetVersionEntry(const char* key, const char* value) {
        Json version = Json::parse(packedFiles[practice::versionFilePath]);
        version[key] = value;
        packedFiles[practice::versionFilePath] = version.dump();
        fileServer.SetFiles(packedFiles);
    }
    /// True if the title screen is ready, without a connection or an open popup.
    static bool IsIdleAtTitle() {
        return Title() && Title()->CurrentStatus() == GameStartScene::Status::Finish &&
               !NetworkHelper::Instance().isConnected() &&
               !NetworkHelper::Instance().IsConnecting() && !HUDController::Instance().AnyAlert();
    }
    /// Logs in with an account stored on this device, and runs the game until the home scene is
    /// shown.
    bool LogInFromStoredAccount() {
        if (!RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); })) return false;
        NetProfile storedProfile;
        {
            practice::Accounts accounts(folder / "accounts");
            const std::string device = Service<ProfileManager>().GetDeviceId();
            practice::Account& account = accounts.Create(device, "Mochi");
            if (hasFinishedTutorial) account.profile.tutorialStep = 1000;
            accounts.Save(account);
            storedProfile.uuid = account.Id();
        }
        Service<ProfileManager>().createMe(storedProfile);
        Service<ProfileManager>().clear();
        StartServer();
        MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
        return RunToTitle() && EnterHomeFromTitle();
    }
    bool EnterHomeFromTitle() {
        host::Finger().Tap(startButton);
        return RunUntil([] { return CurrentSceneName() == "Home"; });
    }
    /// Confirms a popup, then starts the game from the title screen and runs it until the home
    /// scene is shown.
    bool ConfirmAndEnterHome() {
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        return RunUntil(IsIdleAtTitle) && EnterHomeFromTitle();
    }

    template <class Popup>
    bool RunToPopup() {
        return RunUntil([] { return HUDController::Instance().findHUD<Popup>() != nullptr; });
    }

    /// Returns the text of the message popup.
    static std::string GetPopupText() {
        const host::Node& popup = HUDController::Instance().findHUD<CommonHUD>()->GetNode();
        return popup.Find("Bg/ContentContainer/Container/Text")->Get<UIText>()->GetText();
    }

    practice::FileServer fileServer;
    practice::WebFiles packedFiles;
    uint16_t port = 0;
    bool hasFinishedTutorial = false;
    std::unique_ptr<practice::PracticeServer> server;
    Subscription slowdown = SlowDownWhileWaiting(app);
};

TEST_F(Start, GameTimeStopsWhileMinimised) {
    ASSERT_TRUE(RunToTitle());
    const auto& clock = Service<host::Clock>();
    app.SetPaused(true);
    app.AdvanceFrame();
    const double left = clock.Time();
    app.RunFor(5);
    EXPECT_EQ(clock.Time(), left);
    app.SetPaused(false);
    app.RunFor(5);
    EXPECT_GT(clock.Time(), left + 4);
}

TEST_F(Start, SkipsDownloadsWithLocalData) {
    fileServer.SetFiles({});
    MainApplication::Instance().useLocalData = true;
    ASSERT_TRUE(RunToTitle());
    StartServer();
    host::Finger().Tap(startButton);
    ASSERT_TRUE(RunToPopup<CreateProfileHUD>());
    EXPECT_TRUE(Service<CCSpriteController>().getSpriteByName("UI_Tutorial_Ruvo_01_1"));
}

TEST_F(Start, NewPlayerReachesHomeAndCanReconnect) {
    // The practice server needs the static data, which has to be downloaded first.
    ASSERT_TRUE(RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    StartServer();
    MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
    ASSERT_TRUE(RunToTitle());

    host::Finger().Tap(startButton);
    const auto popup = [] { return HUDController::Instance().findHUD<CreateProfileHUD>(); };
    ASSERT_TRUE(RunUntil([&] { return popup() != nullptr; }));
    popup()->GetNode().GetInChildren<host::InputField>()->SetText("Mochi");
    // The connection is lost while the player enters a name.
    server.reset();
    StartServer();
    ASSERT_TRUE(RunUntil([] { return !NetworkHelper::Instance().isConnected(); }));
    app.RunFor(0.5);
    host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
    ASSERT_TRUE(RunUntil([] { return CurrentSceneName() == "Home"; }));
    EXPECT_EQ(Me().Alias(), "Mochi");

    server.reset();
    ASSERT_TRUE(RunUntil([] { return CurrentSceneName() == "Loading"; }));
    StartServer();
    ASSERT_TRUE(RunUntil([] { return CurrentSceneName() == "Home"; }));
    EXPECT_EQ(Me().Alias(), "Mochi");
    EXPECT_EQ(Service<ProfileManager>().requestedAccountId, Me().UniqueIdentitifer())
        << "only the same account may be used to reconnect";

    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(RunToTitle());
    EXPECT_FALSE(Service<ProfileManager>().IsSignedIn());

    ASSERT_TRUE(EnterHomeFromTitle());
    server.reset();
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    StartServer();
    ASSERT_TRUE(RunUntil([] { return CurrentSceneName() == "Home"; }))
        << "the game reconnects without a tap";

    // This time, the player gives up reconnecting.
    server.reset();
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ASSERT_TRUE(RunToTitle());
    StartServer();
    app.RunFor(5);
    EXPECT_TRUE(IsIdleAtTitle());
    EXPECT_FALSE(Service<ProfileManager>().IsSignedIn());
}

/// A game server that accepts connections, but sends errors, invalid data or nothing.
struct FaultyServer {
    enum class Kind {
        NoResponse,
        CloseConnection,
        Error,
        ErrorSequence,
        InvalidProfile,
        InvalidMessage
    };

    FaultyServer(Kind kind, uint16_t port)
        : kind(kind),
          listener(network, {"127.0.0.1", port},
                   [this](std::shared_ptr<host::TcpSocket> socket) { Read(std::move(socket)); }) {}

    void Read(std::shared_ptr<host::TcpSocket> socket) {
        host::TcpSocket& reader = *socket;
        reader.Read(buffer, [this, socket = std::move(socket)](std::size_t count) mutable {
            if (count == 0) return;
            const auto send = [&](MessageBody body) {
                socket->Send(Packet{PacketType::kStreamPacket, std::move(body)}.ToByteArray());
            };
            if (kind == Kind::CloseConnection) socket->Close();
            if (kind == Kind::Error) {
                send(EncodeServerMessage(InnerGamePacketType::kReceivedError, MPError{}));
            }
            if (kind == Kind::InvalidProfile) {
                send(EncodeServerMessage(InnerGamePacketType::kAccountReceived, MPProfile{}));
            }
            if (kind == Kind::InvalidMessage) send({0});
            if (kind == Kind::ErrorSequence) {
                const auto number = static_cast<std::size_t>(requests);
                send(number < errorCodes.size()
                         ? EncodeServerMessage(InnerGamePacketType::kReceivedError,
                                               MPError{.errorMsg = errorCodes[number]})
                         : EncodeServerMessage(InnerGamePacketType::kAccountReceived, next));
                if (disconnectsAfterError && number < errorCodes.size()) socket->Close();
            }
            ++requests;
            Read(std::move(socket));
        });
    }

    Kind kind;
    /// For `ErrorSequence`: the error codes sent in response to the first requests. Later requests
    /// are answered with a successful login.
    std::vector<std::string> errorCodes;
    bool disconnectsAfterError = false;
    MPProfile next;
    std::atomic<int> requests = 0;
    std::vector<uint8_t> buffer = std::vector<uint8_t>(4096);
    host::Network network;
    host::TcpListener listener;
};

TEST_F(Start, RecoversFromAnyServerError) {
    ASSERT_TRUE(LogInFromStoredAccount());

    for (const bool isAtTitle : {false, true}) {
        for (const auto kind : {FaultyServer::Kind::NoResponse, FaultyServer::Kind::CloseConnection,
                                FaultyServer::Kind::Error, FaultyServer::Kind::InvalidProfile,
                                FaultyServer::Kind::InvalidMessage}) {
            SCOPED_TRACE(std::string(isAtTitle ? "title " : "reconnecting ") +
                         std::to_string(static_cast<int>(kind)));
            if (isAtTitle) {
                NetworkHelper::Instance().Disconnect(true);
                ASSERT_TRUE(RunToTitle());
            }
            server.reset();
            {
                const FaultyServer faultyServer(kind, port);
                if (isAtTitle) host::Finger().Tap(startButton);
                ASSERT_TRUE(RunUntil([&] { return faultyServer.requests > 0; }));
                // No response will arrive, so the game may time out faster than in real time.
                if (kind == FaultyServer::Kind::NoResponse) slowdown = {};
                app.RunFor(2);
                slowdown = SlowDownWhileWaiting(app);
            }
            StartServer();
            int taps = 0;
            while (CurrentSceneName() != "Home" && taps < 5) {
                ASSERT_TRUE(RunUntil([] {
                    return CurrentSceneName() == "Home" ||
                           HUDController::Instance().findHUD<CommonHUD>() ||
                           (CurrentSceneName() == "MainGameStart" && IsIdleAtTitle());
                }));
                app.RunFor(0.5);
                if (HUDController::Instance().findHUD<CommonHUD>()) {
                    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
                    ++taps;
                } else if (CurrentSceneName() == "MainGameStart") {
                    host::Finger().Tap(startButton);
                    ++taps;
                }
                app.RunFor(0.5);
            }
            ASSERT_EQ(CurrentSceneName(), "Home");
        }
    }
}

TEST_F(Start, ErrorPopupStaysOpenWhileServerClosesConnections) {
    ASSERT_TRUE(LogInFromStoredAccount());
    server.reset();
    const FaultyServer faultyServer(FaultyServer::Kind::CloseConnection, port);
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    const int requests = faultyServer.requests;
    // Meanwhile, the game checks in real time whether the server is reachable.
    const double end = Service<host::Clock>().RealTime() + 5;
    RunUntil([&] { return Service<host::Clock>().RealTime() > end; });
    EXPECT_TRUE(HUDController::Instance().findHUD<CommonHUD>());
    EXPECT_EQ(faultyServer.requests, requests);
}

TEST_F(Start, ReconnectOpensTitleOnlyAfterConfigChange) {
    ASSERT_TRUE(LogInFromStoredAccount());
    struct Change {
        const char *key, *value;
        /// True if the game doesn't use this entry.
        bool isUnused;
    };
    for (const bool hasGivenUp : {false, true}) {
        for (const auto& [key, value, isIdle] :
             {Change{"time", hasGivenUp ? "12:05" : "12:00", true},
              Change{"shareUrl", hasGivenUp ? "https://b/" : "https://a/", false}}) {
            SCOPED_TRACE(value);
            server.reset();
            ASSERT_TRUE(hasGivenUp ? RunToPopup<CommonHUD>()
                                   : RunUntil([] { return CurrentSceneName() == "Loading"; }));
            SetVersionEntry(key, value);
            StartServer();
            // At the title, the player has to tap the start button.
            if (!isIdle) ASSERT_TRUE(RunUntil(IsIdleAtTitle) && EnterHomeFromTitle());
            ASSERT_TRUE(RunUntil([] { return CurrentSceneName() == "Home"; }));
        }
    }
    // A captive portal may respond to every request with its own page.
    server.reset();
    ASSERT_TRUE(RunUntil([] { return CurrentSceneName() == "Loading"; }));
    for (auto& [path, file] : packedFiles) file = "{}";
    fileServer.SetFiles(packedFiles);
    StartServer();
    ASSERT_TRUE(RunUntil([] { return CurrentSceneName() == "Home"; }));
}

TEST_F(Start, BackButtonIsIgnoredDuringTutorial) {
    ASSERT_TRUE(LogInFromStoredAccount());
    MainApplication::Instance().OnBackPressed();
    EXPECT_FALSE(HUDController::Instance().findHUD<CommonHUD>());
}

TEST_F(Start, LoginOnSecondDeviceDisconnectsTheFirst) {
    ASSERT_TRUE(LogInFromStoredAccount());

    Peer newerDevice(port);
    newerDevice.Send(C2SLoginAccount::Build(Def::Platform, host::DeviceId(),
                                            Service<ProfileManager>().UniqueIdentifier(), ""));
    ASSERT_TRUE(RunUntil([] { return CurrentSceneName() == "MainGameStart"; }));
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    app.RunFor(5);
    EXPECT_EQ(CurrentSceneName(), "MainGameStart");
    newerDevice.Send(C2SRequestOTP::Build());
    newerDevice.Await(InnerGamePacketType::kAccountGenerateOTPReceived);
}

TEST_F(Start, ReconnectDoesNotDisconnectNewerDevice) {
    ASSERT_TRUE(LogInFromStoredAccount());
    app.RunFor(2);
    const std::string id = Service<ProfileManager>().UniqueIdentifier();
    NetworkHelper::Instance().Disconnect(false);
    // No frames run in the meantime, so the other device logs in first.
    Peer newerDevice(port);
    newerDevice.Send(C2SLoginAccount::Build(Def::Platform, host::DeviceId(), id, ""));
    newerDevice.Await<MPProfile>(InnerGamePacketType::kAccountReceived);

    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_EQ(CurrentSceneName(), "MainGameStart");
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("error/code/115"));
    app.RunFor(2);
    newerDevice.Send(C2SRequestOTP::Build());
    newerDevice.Await(InnerGamePacketType::kAccountGenerateOTPReceived);
    EXPECT_TRUE(ConfirmAndEnterHome());
}

TEST_F(Start, TransferredCreatureArrivesOnceAfterLogin) {
    const std::string link =
        "id=PAAAABBDAAEAAAAQTAACAAAAEFMAAwAAABBLAAQAAAAQRQAFAAAAEHBpZAAGAAAAAnVpZAACAAAAeAAA";
    const auto hand = [&] { MainApplication::Instance().GetNode().Send("receivedContent", link); };
    const Log::Capture log;
    hand();
    hasFinishedTutorial = true;
    ASSERT_TRUE(LogInFromStoredAccount());
    const auto& mine = Me().Ruvos();
    const int before = mine.GetCount();
    ASSERT_TRUE(RunUntil([&] {
        if (HUD* const openPopup = Service<host::Scenes>().FindComponent<HUD>())
            openPopup->Dismiss();
        return mine.GetCount() == before + 1;
    }));
    hand();
    EXPECT_EQ(log.Count("Request: kAccountTransferPet"), 1)
        << "the creature is requested only once";
}

/// A fixture with persistent storage, which can simulate a full disk.
struct StartupWithStorage : Start {
    explicit StartupWithStorage(std::string_view secrets = "{}")
        : Start({.dataFolder = Prepare(secrets)}) {}
    ~StartupWithStorage() override { std::filesystem::remove_all(data); }

    static std::filesystem::path Prepare(std::string_view secrets) {
        host::WriteFile(data / "secrets.json", secrets);
        return data;
    }
    /// Simulates a full disk by blocking the temporary file for the secrets.
    void SimulateFullDisk() const {
        std::filesystem::create_directories(data / "secrets.json.new/full");
    }
    void FreeDiskSpace() const { std::filesystem::remove_all(data / "secrets.json.new"); }

    bool TapStartAsNewPlayer() {
        if (!RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); })) return false;
        StartServer();
        MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
        if (!RunToTitle()) return false;
        host::Finger().Tap(startButton);
        return true;
    }
    bool EnterPlayerName() {
        if (!RunToPopup<CreateProfileHUD>()) return false;
        HUDController::Instance()
            .findHUD<CreateProfileHUD>()
            ->GetNode()
            .GetInChildren<host::InputField>()
            ->SetText("Mochi");
        app.RunFor(0.5);
        return true;
    }

    void DisconnectAndStopServer() {
        NetworkHelper::Instance().Disconnect(true);
        ASSERT_TRUE(RunToTitle());
        server.reset();
    }
    /// Submits an account ID and a password on the title screen, and waits for the resulting
    /// message.
    void SubmitAccountLogin(const std::string& id) {
        host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnLoadProfile");
        ASSERT_TRUE(RunToPopup<InputHUD>());
        const host::Node& popup = HUDController::Instance().findHUD<InputHUD>()->GetNode();
        for (const auto& [field, text] :
             {std::pair{"txtPlayerUUID", id}, {"txtPlayerName", std::string("password")}}) {
            popup.Find(Format("Bg/Content/{0}/InputField", field))
                ->Get<host::InputField>()
                ->SetText(text);
        }
        app.RunFor(0.5);
        host::Finger().Tap("InputHUD/Bg/Buttons/BtnConfirm");
        ASSERT_TRUE(RunToPopup<CommonHUD>());
    }

    static inline const std::filesystem::path data =
        std::filesystem::temp_directory_path() / ("ruvo-start-" + std::to_string(getpid()));
};

TEST_F(StartupWithStorage, ReportsFullDiskUntilLoginIsStored) {
    SimulateFullDisk();
    ASSERT_TRUE(TapStartAsNewPlayer());
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("login/notStorable"));
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.RunFor(0.5);
    FreeDiskSpace();
    host::Finger().Tap(startButton);
    ASSERT_TRUE(EnterPlayerName());
    host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
    SimulateFullDisk();
    ASSERT_TRUE(RunUntil([] { return CurrentSceneName() == "Home"; }));
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_FALSE(Service<ProfileManager>().IsLoginStored());
    app.RunFor(0.5);
    FreeDiskSpace();
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_TRUE(Service<ProfileManager>().IsLoginStored());
}

TEST_F(StartupWithStorage, RecoversTransferredAccountAfterLostResponse) {
    ASSERT_TRUE(RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    std::string id;
    {
        practice::Accounts accounts(folder / "accounts");
        id = accounts.Create("another", "Mochi").Id();
    }
    StartServer();
    server.reset();
    MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
    ASSERT_TRUE(RunToTitle());
    // Only the server knows whether account IDs are case-sensitive.
    std::string typedId = id;
    std::ranges::transform(typedId, typedId.begin(), [](char c) { return std::toupper(c); });
    {
        const FaultyServer faultyServer(FaultyServer::Kind::CloseConnection, port);
        SubmitAccountLogin(typedId + " ");
    }
    EXPECT_NE(host::ReadFile(data / "secrets.json")->find(typedId), std::string::npos)
        << "the login would be lost if the game were killed now";

    {
        practice::Accounts accounts(folder / "accounts");
        accounts.Change(id).deviceId = host::DeviceId();
        accounts.Save(*accounts.Find(id));
    }
    StartServer();
    app.RunFor(0.5);
    ASSERT_TRUE(ConfirmAndEnterHome());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), id);

    // An unconfirmed login that never reached the server doesn't replace the account.
    Service<ProfileManager>().AddUnconfirmedLogin("somebody");
    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(RunToTitle());
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), id);

    // Neither does a login that the server rejects, for whatever reason.
    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(RunToTitle());
    server.reset();
    {
        FaultyServer faultyServer(FaultyServer::Kind::Error, port);
        // Before the current account is replaced, the player is warned and can cancel.
        for (const char* const answer : {"BtnNo", "BtnYes"}) {
            SubmitAccountLogin("somebody");
            EXPECT_THAT(GetPopupText(), testing::HasSubstr(id));
            EXPECT_EQ(ProfileManager().UniqueIdentifier(), id);
            app.RunFor(0.5);
            host::Finger().Tap(Format("TroviHUD/Bg/Buttons/{0}", answer));
            app.RunFor(0.5);
        }
        ASSERT_TRUE(RunToPopup<CommonHUD>());
        EXPECT_EQ(GetPopupText(), LanguageMgr::getText("error/code/"));
        EXPECT_EQ(ProfileManager().UniqueIdentifier(), id);

        // A login that is still pending when the game closes doesn't replace the account, either.
        Service<ProfileManager>().AddUnconfirmedLogin("somebody");
        faultyServer.requests = 0;
        app.RunFor(0.5);
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        app.RunFor(0.5);
        host::Finger().Tap(startButton);
        EXPECT_TRUE(RunUntil([&] { return faultyServer.requests == 2; }))
            << "the device's own login is tried, too";
    }

    // An account that was transferred to this device replaces the current one, even if the response
    // was lost.
    std::string next;
    {
        practice::Accounts accounts(folder / "accounts");
        next = accounts.Create(host::DeviceId(), "Pudding").Id();
    }
    Service<ProfileManager>().AddUnconfirmedLogin(next);
    StartServer();
    app.RunFor(0.5);
    ASSERT_TRUE(ConfirmAndEnterHome());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), next);

    // When that account is transferred to another device, the player is notified and returns to the
    // previous one.
    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(RunToTitle());
    server.reset();
    {
        practice::Accounts accounts(folder / "accounts");
        accounts.Change(next).deviceId = "another";
        accounts.Save(*accounts.Find(next));
    }
    StartServer();
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), id);
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_EQ(GetPopupText(), Format(LanguageMgr::getText("login/earlier"), next));
}

TEST_F(StartupWithStorage, RetriesTemporarilyRejectedAccountAtNextStart) {
    ASSERT_TRUE(LogInFromStoredAccount());
    auto& profiles = Service<ProfileManager>();
    const std::string ada = profiles.UniqueIdentifier();
    DisconnectAndStopServer();
    std::string bea;
    {
        practice::Accounts accounts(folder / "accounts");
        bea = accounts.Create(profiles.GetDeviceId(), "Bea").Id();
        // The connection was lost before the server responded to her password.
        profiles.AddUnconfirmedLogin(bea);
        FaultyServer busy(FaultyServer::Kind::ErrorSequence, port);
        busy.errorCodes = {"116"};
        busy.next = accounts.Find(ada)->profile;
        ASSERT_TRUE(EnterHomeFromTitle());
        EXPECT_EQ(Me().UniqueIdentitifer(), ada);
        ASSERT_TRUE(RunToPopup<CommonHUD>());
        EXPECT_EQ(GetPopupText(), Format(LanguageMgr::getText("login/notYet"), bea));
        DisconnectAndStopServer();
    }
    StartServer();
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(Me().UniqueIdentitifer(), bea);

    // An unconfirmed login is dropped when the player enters another account or starts a new game.
    DisconnectAndStopServer();
    profiles.AddUnconfirmedLogin(ada);
    profiles.AddUnconfirmedLogin(bea);
    for (int start = 0; start < 2; ++start) {
        StartServer();
        ASSERT_TRUE(EnterHomeFromTitle());
        EXPECT_EQ(Me().UniqueIdentitifer(), bea) << start;
        DisconnectAndStopServer();
    }
    profiles.AddUnconfirmedLogin(ada);
    profiles.requestedAccountId.clear();
    NetProfile cleo;
    cleo.uuid = "cleo";
    profiles.createMe(cleo);
    EXPECT_EQ(profiles.GetLogins()[0].accountId, "cleo");
}

TEST_F(StartupWithStorage, MistypedAccountIdNeverLocksPlayerOut) {
    ASSERT_TRUE(LogInFromStoredAccount());
    auto& profiles = Service<ProfileManager>();
    DisconnectAndStopServer();
    FaultyServer faultyServer(FaultyServer::Kind::ErrorSequence, port);
    faultyServer.next =
        practice::Accounts(folder / "accounts").Find(profiles.UniqueIdentifier())->profile;
    profiles.AddUnconfirmedLogin("somebody");
    // This server knows neither account at first. Later, it rejects only the mistyped one, with a
    // different error code.
    faultyServer.errorCodes = {"102", "102", "7"};
    host::Finger().Tap(startButton);
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(0.5);
    EXPECT_TRUE(EnterHomeFromTitle());

    // Another server closes the connection after each error response.
    DisconnectAndStopServer();
    profiles.AddUnconfirmedLogin("nobody");
    faultyServer.requests = 0;
    faultyServer.errorCodes = {"7"};
    faultyServer.disconnectsAfterError = true;
    host::Finger().Tap(startButton);
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    app.RunFor(0.5);
    EXPECT_TRUE(ConfirmAndEnterHome());
}

TEST_F(StartupWithStorage, RestoresAccountWhenServerRecognisesItAgain) {
    ASSERT_TRUE(LogInFromStoredAccount());
    const std::string previousAccount = Service<ProfileManager>().UniqueIdentifier();
    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(RunToTitle());
    server.reset();
    std::filesystem::rename(folder / "accounts", folder / "newer accounts");
    StartServer();
    for (const char* const answer : {"BtnNo", "BtnYes"}) {
        host::Finger().Tap(startButton);
        ASSERT_TRUE(RunToPopup<CommonHUD>());
        app.RunFor(0.5);
        host::Finger().Tap(Format("TroviHUD/Bg/Buttons/{0}", answer));
        app.RunFor(0.5);
    }
    ASSERT_TRUE(EnterPlayerName());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), previousAccount)
        << "the old login is kept until there is a new one";
    host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
    ASSERT_TRUE(RunUntil([] { return CurrentSceneName() == "Home"; }));
    EXPECT_NE(Service<ProfileManager>().UniqueIdentifier(), previousAccount);

    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(RunToTitle());
    server.reset();
    std::filesystem::rename(folder / "accounts", folder / "older accounts");
    std::filesystem::rename(folder / "newer accounts", folder / "accounts");
    StartServer();
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), previousAccount);
}

TEST_F(StartupWithStorage, EachServerHasItsOwnAccount) {
    // Ada's friend runs an old server that has no ID.
    Service<Settings>().selectedServer = "192.168.1.20";
    ASSERT_TRUE(LogInFromStoredAccount());
    auto& profiles = Service<ProfileManager>();
    const std::string ada = profiles.UniqueIdentifier();
    std::string host = "Ada's friend";
    const auto switchServer = [&](const char* next) {
        server.reset();
        std::filesystem::rename(folder / "accounts", folder / host);
        host = next;
        std::filesystem::create_directories(folder / host);
        std::filesystem::rename(folder / host, folder / "accounts");
        StartServer();
        SetVersionEntry("accountsId", next);
        SetVersionEntry("serverId", next);
        NetworkHelper::Instance().Disconnect(true);
        ASSERT_TRUE(RunToTitle());
        profiles.requestedAccountId.clear();
        host::Finger().Tap(startButton);
    };
    const auto createAccount = [&] {
        EXPECT_TRUE(EnterPlayerName());
        host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
        EXPECT_TRUE(RunUntil([] { return CurrentSceneName() == "Home"; }));
        return profiles.UniqueIdentifier();
    };
    switchServer("Bea's friend");
    const std::string bea = createAccount();
    switchServer("Ada's friend");
    ASSERT_TRUE(RunUntil([] { return CurrentSceneName() == "Home"; }));
    EXPECT_EQ(profiles.UniqueIdentifier(), ada);
    const std::string device = profiles.GetDeviceId();
    switchServer("Cleo's friend");
    ASSERT_TRUE(EnterPlayerName());
    EXPECT_EQ(profiles.requestedAccountId, "")
        << "a server must not receive the IDs of accounts on other servers";
    EXPECT_NE(profiles.GetDeviceId(), device);
    const std::string cleo = createAccount();
    for (const auto& [friendsServer, player] :
         {std::pair("Bea's friend", bea), {"Ada's friend", ada}, {"Cleo's friend", cleo}}) {
        switchServer(friendsServer);
        ASSERT_TRUE(RunUntil([] { return CurrentSceneName() == "Home"; }));
        EXPECT_EQ(profiles.UniqueIdentifier(), player);
    }
}

TEST_F(StartupWithStorage, TriesOldLoginsUntilServerIsKnown) {
    ASSERT_TRUE(RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    for (const auto& [key, secret] : {std::pair("device-id", "old"),
                                      {"token-key", "ada"},
                                      {"awaited-account", "bea"},
                                      {"device-id at x", "x"},
                                      {"token-key at x", "cleo"}}) {
        Service<host::SecretStore>().Set(key, secret);
    }
    host::WriteFile(data / "secrets.json.former", R"({"device-id": "older", "token-key": "dora"})");
    ProfileManager profiles;
    const auto listLogins = [&] {
        std::string all;
        for (const Login& login : profiles.GetLogins()) {
            all += login.accountId + "/" + login.deviceId + " ";
        }
        return all;
    };
    EXPECT_EQ(listLogins(), "ada/old bea/old dora/older cleo/x ")
        << "on the default server, logins without a server come first";
    profiles.SelectServer("", "x");
    EXPECT_EQ(listLogins(), "cleo/x ada/old bea/old dora/older ");
    EXPECT_EQ(profiles.UniqueIdentifier(), "cleo");
    // This server has a copy of the accounts, but a different server ID.
    profiles.SelectServer("new", "new");
    EXPECT_EQ(profiles.UniqueIdentifier(), "");
    NetProfile cleo;
    cleo.uuid = "cleo";
    profiles.createMe(cleo);
    EXPECT_EQ(listLogins(), "cleo/x ada/old bea/old dora/older ");
    profiles.SelectServer("another", "another");
    EXPECT_EQ(listLogins(), "ada/old bea/old dora/older ");
}

TEST_F(StartupWithStorage, AccountIdIsSentAsTyped) {
    ASSERT_TRUE(RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    Service<host::SecretStore>().Set("device-id at before", "x");
    Service<host::SecretStore>().Set("token-key at before", "cleo");
    ProfileManager profiles;
    // Since Cleo's login, the server's ID has changed and another player has logged in.
    profiles.SelectServer("now", "now");
    NetProfile dora;
    dora.uuid = "dora";
    profiles.createMe(dora);
    // Some servers have case-sensitive account IDs, and the connection may be lost after a typo.
    for (const char* const typed : {"CLEO", "Cleo"}) {
        EXPECT_TRUE(profiles.AddUnconfirmedLogin(typed));
        EXPECT_EQ(profiles.GetLogins().at(0).accountId, typed);
    }
    NetProfile cleo;
    cleo.uuid = "Cleo";
    profiles.createMe(cleo);
    EXPECT_THAT(profiles.GetLogins(),
                testing::ElementsAre(testing::Field(&Login::accountId, "Cleo"),
                                     testing::Field(&Login::accountId, "dora")));
}

TEST_F(StartupWithStorage, PreferencesSurviveUnsavedLogin) {
    ASSERT_TRUE(RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    auto& device = Service<host::Preferences>();
    NetProfile ada, bea;
    ada.uuid = "ada";
    bea.uuid = "bea";
    ProfileManager().createMe(ada);
    device.SetString("mail:keys", "1:");
    device.SetString("HatchingEggPos0", "egg");
    SimulateFullDisk();
    ProfileManager().createMe(bea);
    EXPECT_FALSE(device.Contains("mail:keys"));
    // Simulates a restart after the program was killed.
    ProfileManager().createMe(ada);
    EXPECT_EQ(device.GetString("mail:keys"), "1:");
    EXPECT_EQ(device.GetString("HatchingEggPos0"), "egg");
}

TEST_F(StartupWithStorage, UnwritableDownloadFolderShowsStorageError) {
    host::WriteFile(data / "downloads", "no folder can be here");
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("error/storage"));
    std::filesystem::remove(data / "downloads");
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(RunToTitle());
}

struct StartupWithCorruptStorage : StartupWithStorage {
    StartupWithCorruptStorage() : StartupWithStorage("{") {}
};

TEST_F(StartupWithCorruptStorage, WarnsBeforeCreatingNewAccount) {
    ASSERT_TRUE(TapStartAsNewPlayer());
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(0.5);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    host::Finger().Tap(startButton);
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_TRUE(EnterPlayerName());
}

TEST_F(Start, CorruptDownloadIsFetchedAgain) {
    ASSERT_TRUE(RunToTitle());
    const auto damage = [](const std::function<void(std::string&)>& change) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(
                 std::filesystem::temp_directory_path() /
                 ("ruvo-downloads-" + std::to_string(getpid())))) {
            if (!entry.is_regular_file()) continue;
            std::string bytes = host::ReadFile(entry.path()).value();
            change(bytes);
            host::WriteFile(entry.path(), bytes);
        }
        SceneManager::Instance().replaceScene("BeforeStart");
    };
    damage([](std::string& bytes) { bytes = "damaged"; });
    ASSERT_TRUE(RunUntil([] { return !Title(); }));
    EXPECT_TRUE(RunToTitle());

    // Individual images aren't loaded until the player taps the start button.
    damage([](std::string& bytes) {
        const std::size_t picture = bytes.find("PNG");
        if (picture != std::string::npos) bytes[picture] = '?';
    });
    ASSERT_TRUE(RunUntil([] { return !Title(); }));
    ASSERT_TRUE(RunToTitle());
    host::Finger().Tap(startButton);
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ASSERT_TRUE(RunUntil([] { return !Title(); }));
    ASSERT_TRUE(RunToTitle());
    StartServer();
    MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
    host::Finger().Tap(startButton);
    EXPECT_TRUE(RunToPopup<CreateProfileHUD>());
}

TEST_F(Start, BuiltInTextsReplaceMissingServerTexts) {
    const auto oldBundles = folder / "bundles";
    std::filesystem::copy("assets/bundles", oldBundles, std::filesystem::copy_options::recursive);
    const auto file = oldBundles / "staticdata/lang.json~";
    Json texts = ParseJson(*host::ReadFile(file), "texts");
    for (Json& language : texts["langData"]) {
        for (Json& text : language["languageKeyValuePairs"]) {
            if (text["key"] == "trade/all") text["key"] = "trade/more";
            if (text["key"] == "trade/title") text["value"] = "Bazaar";
        }
    }
    host::WriteFile(file, texts.dump());
    packedFiles = practice::PackAssets(oldBundles, fileServer.GetBaseUrl());
    fileServer.SetFiles(packedFiles);
    ASSERT_TRUE(RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    EXPECT_NE(LanguageMgr::getText("trade/all"), "trade/all");
    EXPECT_EQ(LanguageMgr::getText("trade/title"), "Bazaar");
}

TEST_F(Start, InvalidTablesAreReportedAndRolledBack) {
    const auto validFiles = packedFiles;
    const auto bundles = folder / "bundles", data = bundles / "staticdata/data.json~";
    std::filesystem::copy("assets/bundles", bundles, std::filesystem::copy_options::recursive);
    Json tables = ParseJson(*host::ReadFile(data), "tables");
    const auto publishBundles = [&] {
        packedFiles = practice::PackAssets(bundles, fileServer.GetBaseUrl());
        fileServer.SetFiles(packedFiles);
    };
    const auto restoreBundles = [&] {
        fileServer.SetFiles(validFiles);
        app.RunFor(0.5);
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        return RunToTitle();
    };
    std::filesystem::remove(data);
    publishBundles();
    ASSERT_TRUE(RunToPopup<CommonHUD>()) << "the tables are missing";
    ASSERT_TRUE(restoreBundles());
    const int32_t count = Service<StaticDataContainer>().GetItemData().Count();

    tables["itemData"].push_back(tables["itemData"].back());
    host::WriteFile(data, tables.dump());
    host::WriteFile(bundles / "staticdata/lang.json~", "{");
    publishBundles();
    SceneManager::Instance().replaceScene("BeforeStart");
    ASSERT_TRUE(RunToPopup<CommonHUD>()) << "the texts are damaged";
    ASSERT_TRUE(restoreBundles());
    EXPECT_EQ(Service<StaticDataContainer>().GetItemData().Count(), count);
}

TEST_F(Start, ProgressBarShowsDownloadedPercentage) {
    ASSERT_TRUE(RunUntil(
        [] { return Title() && Title()->CurrentStatus() == GameStartScene::Status::Assets; }));
    const auto getPercentage = [](std::string_view count) {
        AAssetBundleDownloadManager::Instance().OnAssetBundleDownloadProgessEvent(count, 0.5f);
        const host::Node& page =
            SceneManager::Instance().getScene()->GetUIHolder().Current()->GetNode();
        return page.Find("LoadingBar/Status/Percentage/TxtValue")->Get<UIText>()->GetText();
    };
    EXPECT_EQ(getPercentage("(3/12)"), "25%");
    EXPECT_EQ(getPercentage("(0/1)"), "50%");
}

TEST_F(Start, InvalidVersionFileIsDownloadedAgain) {
    const std::string validVersionFile = packedFiles[practice::versionFilePath];
    packedFiles[practice::versionFilePath] = "{";
    fileServer.SetFiles(packedFiles);
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    packedFiles[practice::versionFilePath] = validVersionFile;
    fileServer.SetFiles(packedFiles);
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(RunToTitle());
}

TEST_F(Start, ConfirmingNetworkErrorRetriesImmediately) {
    const Log::Capture log;
    fileServer.SetFiles({});
    ASSERT_TRUE(RunUntil([&] { return log.Count("OnDownloadTaskFail") == 4; }));
    // The next automatic attempt would start after 8 seconds, but hardly any game time passes here.
    const auto confirm = [&](auto condition) {
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        return RunUntil(condition, 0.0001);
    };
    const auto isPopupOpen = [] { return HUDController::Instance().AnyAlert(); };
    ASSERT_TRUE(confirm(isPopupOpen)) << "the download still fails";
    EXPECT_EQ(log.Count("OnDownloadTaskFail"), 5);
    app.RunFor(0.5);
    fileServer.SetFiles(packedFiles);
    EXPECT_TRUE(
        confirm([] { return Title()->CurrentStatus() != GameStartScene::Status::Version; }));
}

TEST_F(Start, NetworkErrorNamesUnreachableServer) {
    fileServer.SetFiles({});
    Service<Settings>().selectedServer = "192.168.1.20";
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_THAT(GetPopupText(), testing::HasSubstr("192.168.1.20"));
}

TEST_F(Start, OutdatedClientShowsUpdatePopup) {
    SetVersionEntry("appversion_android", "99.0");
    ASSERT_TRUE(RunToPopup<AppUpdateHUD>());
    app.RunFor(1);
    EXPECT_EQ(fileServer.GetSentFileCount(), 1);
    EXPECT_EQ(Title()->CurrentStatus(), GameStartScene::Status::Version);
}

TEST_F(Start, ClosedServerShowsMaintenanceMessage) {
    SetVersionEntry("serverStatus", "closed");
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_EQ(Title()->CurrentStatus(), GameStartScene::Status::Assets);
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("common/maintenance"));
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(app.IsQuitting());
}

TEST_F(Start, QuitCanBeCancelledAndCacheDeleted) {
    ASSERT_TRUE(RunToTitle());
    for (int i = 0; i < 2; ++i) {
        MainApplication::Instance().OnBackPressed();
        MainApplication::Instance().OnBackPressed();
        app.RunFor(0.5);
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
        app.RunFor(0.5);
        EXPECT_FALSE(HUDController::Instance().AnyAlert() || app.IsQuitting());
    }

    const int requestCount = fileServer.GetSentFileCount();
    host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnDelCache");
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ASSERT_TRUE(RunUntil([] { return !Title(); }));
    ASSERT_TRUE(RunToTitle());
    EXPECT_EQ(fileServer.GetSentFileCount(), 2 * requestCount);
}

}  // namespace
}  // namespace ruvo
