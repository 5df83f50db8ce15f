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

using testing::ElementsAre;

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
    bool RunUntilDataIsLoaded() {
        return RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); });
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
    /// Returns the text of the message popup.
    static std::string GetPopupText() {
        const host::Node& popup = HUDController::Instance().findHUD<CommonHUD>()->GetNode();
        return popup.Find("Bg/ContentContainer/Container/Text")->Get<UIText>()->GetText();
    }

    // The player's steps

    static void TapStart() { host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnStartGame"); }
    bool EnterHomeFromTitle() {
        TapStart();
        return RunToScene("Home");
    }
    /// Waits for a message, and taps one of its buttons.
    bool AnswerMessage(const char* button) {
        if (!RunToPopup<CommonHUD>()) return false;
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
    /// Returns home after an error: confirms all messages, and taps the start button on the title
    /// screen. Gives up after five taps.
    bool RecoverToHome() {
        const auto isHome = [] { return CurrentSceneName() == "Home"; };
        const auto isAtTitle = [] { return CurrentSceneName() == "MainGameStart"; };
        const auto canAct = [&] { return IsMessageOpen() || (isAtTitle() && IsIdleAtTitle()); };
        int taps = 0;
        while (!isHome() && taps < 5) {
            if (!RunUntil([&] { return isHome() || canAct(); })) return false;
            app.RunFor(0.5);
            if (IsMessageOpen()) {
                TapMessageButton(confirm);
                ++taps;
            } else if (isAtTitle()) {
                TapStart();
                ++taps;
            }
            app.RunFor(0.5);
        }
        return isHome();
    }
    bool LogOut() {
        constexpr bool isByPlayer = true;
        NetworkHelper::Instance().Disconnect(isByPlayer);
        return RunToTitle();
    }
    /// Logs in with an account stored on this device, and runs the game until the home scene is
    /// shown.
    bool LogInFromStoredAccount() {
        if (!RunUntilDataIsLoaded()) return false;
        NetProfile storedProfile;
        {
            practice::Accounts accounts(accountsFolder);
            const std::string device = Service<ProfileManager>().GetDeviceId();
            practice::Account& account = accounts.Create(device, "Mochi");
            if (hasFinishedTutorial) account.profile.tutorialStep = 1000;
            accounts.Save(account);
            storedProfile.uuid = account.Id();
        }
        Service<ProfileManager>().createMe(storedProfile);
        Service<ProfileManager>().clear();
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

TEST_F(Start, GameTimeStopsWhileMinimised) {
    ASSERT_TRUE(RunToTitle());
    const auto measureFiveSeconds = [&] {
        const auto& clock = Service<host::Clock>();
        const double start = clock.Time();
        app.RunFor(5);
        return clock.Time() - start;
    };
    app.SetPaused(true);
    app.AdvanceFrame();
    EXPECT_EQ(measureFiveSeconds(), 0);

    app.SetPaused(false);
    EXPECT_NEAR(measureFiveSeconds(), 5, 1);
}

TEST_F(Start, SkipsDownloadsWithLocalData) {
    fileServer.SetFiles({});
    MainApplication::Instance().useLocalData = true;
    ASSERT_TRUE(RunToTitle());
    StartServer();
    TapStart();
    ASSERT_TRUE(RunToPopup<CreateProfileHUD>());
    EXPECT_TRUE(Service<CCSpriteController>().getSpriteByName("UI_Tutorial_Ruvo_01_1"))
        << "the built-in images are loaded";
}

TEST_F(Start, NewPlayerReachesHomeDespiteDisconnects) {
    ASSERT_TRUE(TapStartAsNewPlayer());
    ASSERT_TRUE(EnterPlayerName());
    // The connection is lost before the player confirms the name.
    StopServer();
    StartServer();
    ASSERT_TRUE(RunUntil([] { return !NetworkHelper::Instance().isConnected(); }));
    app.RunFor(0.5);
    ASSERT_TRUE(ConfirmPlayerName());
    EXPECT_EQ(Me().Alias(), "Mochi");

    // The game reconnects automatically.
    StopServer();
    ASSERT_TRUE(RunToScene("Loading"));
    StartServer();
    ASSERT_TRUE(RunToScene("Home"));
    EXPECT_EQ(Me().Alias(), "Mochi");
    EXPECT_EQ(Service<ProfileManager>().requestedAccountId, Me().UniqueIdentitifer())
        << "only the same account may be used to reconnect";

    // The player logs out, and returns.
    ASSERT_TRUE(LogOut());
    EXPECT_FALSE(Service<ProfileManager>().IsSignedIn());
    EXPECT_TRUE(EnterHomeFromTitle());
}

TEST_F(Start, ReconnectsUntilPlayerGivesUp) {
    ASSERT_TRUE(LogInFromStoredAccount());
    // The game reconnects even after it has reported the error.
    StopServer();
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    StartServer();
    ASSERT_TRUE(RunToScene("Home"));

    // This time, the player confirms the error.
    StopServer();
    ASSERT_TRUE(AnswerMessage(confirm));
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
    /// Error codes that a server may send in response to a login.
    static constexpr const char *unknownAccount = "102", *storageFailure = "116", *otherError = "7";

    FaultyServer(Kind kind, uint16_t port)
        : kind(kind),
          listener(network, {"127.0.0.1", port},
                   [this](std::shared_ptr<host::TcpSocket> socket) { Read(std::move(socket)); }) {}

    void Read(std::shared_ptr<host::TcpSocket> socket) {
        host::TcpSocket& reader = *socket;
        reader.Read(buffer, [this, socket = std::move(socket)](std::size_t count) mutable {
            if (count == 0) return;
            Respond(*socket);
            ++requests;
            Read(std::move(socket));
        });
    }
    void Respond(host::TcpSocket& socket) {
        const auto send = [&](MessageBody body) {
            socket.Send(Packet{PacketType::kStreamPacket, std::move(body)}.ToByteArray());
        };
        const auto sendError = [&](const MPError& error) {
            send(EncodeServerMessage(InnerGamePacketType::kReceivedError, error));
        };
        const auto sendProfile = [&](const MPProfile& profile) {
            send(EncodeServerMessage(InnerGamePacketType::kAccountReceived, profile));
        };
        switch (kind) {
            case Kind::NoResponse:
                return;
            case Kind::CloseConnection:
                return socket.Close();
            case Kind::Error:
                return sendError({});
            case Kind::InvalidProfile:
                return sendProfile({});
            case Kind::InvalidMessage:
                return send({0});
            case Kind::ErrorSequence:
                const auto number = static_cast<std::size_t>(requests);
                if (number >= errorCodes.size()) return sendProfile(profileAfterErrors);
                sendError({.errorMsg = errorCodes[number]});
                if (disconnectsAfterError) socket.Close();
        }
    }

    const Kind kind;
    /// For `ErrorSequence`: the error codes sent in response to the first requests. Later requests
    /// are answered with a successful login.
    std::vector<std::string> errorCodes;
    bool disconnectsAfterError = false;
    MPProfile profileAfterErrors;
    std::atomic<int> requests = 0;
    std::vector<uint8_t> buffer = std::vector<uint8_t>(4096);
    host::Network network;
    host::TcpListener listener;
};

/// A fixture in which the server fails when the player logs in.
struct FailedLogin : Start {
    /// Replaces the server with a faulty one, which receives the next login.
    void FailNextLogin(FaultyServer::Kind fault, void (*logIn)()) {
        StopServer();
        {
            const FaultyServer faultyServer(fault, port);
            logIn();
            EXPECT_TRUE(RunUntil([&] { return faultyServer.requests > 0; }));
            // No response will arrive, so the frames needn't be slowed to real time.
            if (fault == FaultyServer::Kind::NoResponse) slowdown = {};
            app.RunFor(2);
            slowdown = SlowDownWhileWaiting(app);
        }
        StartServer();
    }
};

TEST_F(FailedLogin, IsRecoverable) {
    using enum FaultyServer::Kind;
    const std::pair<const char*, FaultyServer::Kind> faults[] = {
        {"no response", NoResponse},
        {"closed connection", CloseConnection},
        {"error", Error},
        {"invalid profile", InvalidProfile},
        {"invalid message", InvalidMessage}};
    const auto reconnectAutomatically = [] {};
    ASSERT_TRUE(LogInFromStoredAccount());
    for (const auto& [name, fault] : faults) {
        SCOPED_TRACE(name);
        FailNextLogin(fault, reconnectAutomatically);
        ASSERT_TRUE(RecoverToHome()) << "while reconnecting";

        ASSERT_TRUE(LogOut());
        FailNextLogin(fault, TapStart);
        ASSERT_TRUE(RecoverToHome()) << "at the title";
    }
}

TEST_F(Start, ErrorPopupStaysOpenWhileServerClosesConnections) {
    ASSERT_TRUE(LogInFromStoredAccount());
    StopServer();
    const FaultyServer faultyServer(FaultyServer::Kind::CloseConnection, port);
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    const int requests = faultyServer.requests;
    // Unlike `RunFor`, this leaves enough real time for an unwanted attempt to reconnect.
    const double end = Service<host::Clock>().RealTime() + 5;
    RunUntil([&] { return Service<host::Clock>().RealTime() > end; });
    EXPECT_TRUE(IsMessageOpen());
    EXPECT_EQ(faultyServer.requests, requests);
}

TEST_F(Start, ReconnectOpensTitleOnlyIfServerFilesHaveChanged) {
    ASSERT_TRUE(LogInFromStoredAccount());
    const auto isReconnecting = [] { return CurrentSceneName() == "Loading"; };
    /// Changes an entry of the version file once `condition` holds without a server.
    const auto changeEntryOffline = [&](const char* key, const char* value, const auto& condition) {
        StopServer();
        EXPECT_TRUE(RunUntil(condition));
        SetVersionEntry(key, value);
        StartServer();
    };
    // The game doesn't use the time.
    changeEntryOffline("time", "12:00", isReconnecting);
    ASSERT_TRUE(RunToScene("Home"));
    // At the title, the player has to tap the start button.
    changeEntryOffline("shareUrl", "https://a/", isReconnecting);
    ASSERT_TRUE(RunUntil(IsIdleAtTitle));
    ASSERT_TRUE(EnterHomeFromTitle());

    // The title has downloaded the changed file, so only later changes matter from now on. They are
    // also noticed after the game has reported the error.
    changeEntryOffline("time", "12:05", IsMessageOpen);
    ASSERT_TRUE(RunToScene("Home"));
    changeEntryOffline("shareUrl", "https://b/", IsMessageOpen);
    ASSERT_TRUE(RunUntil(IsIdleAtTitle));
    ASSERT_TRUE(EnterHomeFromTitle());

    // A captive portal responds to every request with its own page.
    StopServer();
    ASSERT_TRUE(RunUntil(isReconnecting));
    for (auto& [path, file] : packedFiles) file = "{}";
    fileServer.SetFiles(packedFiles);
    StartServer();
    EXPECT_TRUE(RunToScene("Home"));
}

TEST_F(Start, BackButtonIsIgnoredDuringTutorial) {
    ASSERT_TRUE(LogInFromStoredAccount());
    MainApplication::Instance().OnBackPressed();
    EXPECT_FALSE(IsMessageOpen());
}

/// Another device, which signs in to the player's account.
struct NewerDevice : Peer {
    explicit NewerDevice(uint16_t port) : Peer(port) {
        Send(C2SLoginAccount::Build(Def::Platform, host::DeviceId(),
                                    Service<ProfileManager>().UniqueIdentifier(), ""));
        Await<MPProfile>(InnerGamePacketType::kAccountReceived);
    }
    /// Throws if the server doesn't respond to this device any more.
    void CheckConnection() {
        Send(C2SRequestOTP::Build());
        Await(InnerGamePacketType::kAccountGenerateOTPReceived);
    }
};

TEST_F(Start, LoginOnSecondDeviceDisconnectsTheFirst) {
    ASSERT_TRUE(LogInFromStoredAccount());
    NewerDevice newerDevice(port);
    ASSERT_TRUE(RunToScene("MainGameStart"));
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    app.RunFor(5);
    EXPECT_EQ(CurrentSceneName(), "MainGameStart") << "the first device doesn't reconnect";
    newerDevice.CheckConnection();
}

TEST_F(Start, ReconnectDoesNotDisconnectNewerDevice) {
    ASSERT_TRUE(LogInFromStoredAccount());
    app.RunFor(2);
    constexpr bool isByPlayer = false;
    NetworkHelper::Instance().Disconnect(isByPlayer);
    // No frames run in the meantime, so the other device logs in first.
    NewerDevice newerDevice(port);

    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_EQ(CurrentSceneName(), "MainGameStart");
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("error/code/115"));
    app.RunFor(2);
    newerDevice.CheckConnection();
    EXPECT_TRUE(ConfirmAndEnterHome());
}

TEST_F(Start, CreatureFromPreviousGameArrivesOnceAfterLogin) {
    const Log::Capture log;
    const auto openLinkFromPreviousGame = [] {
        const std::string link =
            "id=PAAAABBDAAEAAAAQTAACAAAAEFMAAwAAABBLAAQAAAAQRQAFAAAAEHBpZAAGAAAAAnVpZAACAAAAeAAA";
        MainApplication::Instance().GetNode().Send("receivedContent", link);
    };
    openLinkFromPreviousGame();
    hasFinishedTutorial = true;
    ASSERT_TRUE(LogInFromStoredAccount());
    const int initialCount = Me().Ruvos().GetCount();
    ASSERT_TRUE(RunUntil([&] {
        // The creature is requested once the daily reward has been closed.
        if (HUD* const popup = Service<host::Scenes>().FindComponent<HUD>()) popup->Dismiss();
        return Me().Ruvos().GetCount() == initialCount + 1;
    }));

    openLinkFromPreviousGame();
    EXPECT_EQ(log.Count("Request: kAccountTransferPet"), 1);
}

/// Signs in to an account, as after the server's response to a login.
void SignInTo(const std::string& accountId, ProfileManager& profiles) {
    NetProfile profile;
    profile.uuid = accountId;
    profiles.createMe(profile);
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
    /// Returns the ID of the account that the game would use after a restart.
    static std::string ReadStoredAccountId() { return ProfileManager().UniqueIdentifier(); }

    void LogOutAndStopServer() {
        ASSERT_TRUE(LogOut());
        StopServer();
    }
    /// Assigns an account to another device, as the server does after a transfer.
    void TransferAccount(const std::string& id, const std::string& deviceId) const {
        practice::Accounts accounts(accountsFolder);
        accounts.Change(id).deviceId = deviceId;
        accounts.Save(*accounts.Find(id));
    }
    MPProfile ReadServerProfile(const std::string& id) const {
        return practice::Accounts(accountsFolder).Find(id)->profile;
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

TEST_F(StartupWithStorage, FullDiskIsReportedUntilLoginIsStored) {
    // Without storage, the player can't create an account.
    SimulateFullDisk();
    ASSERT_TRUE(TapStartAsNewPlayer());
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("login/notStorable"));
    ASSERT_TRUE(AnswerMessage(confirm));

    // The disk fills up again before the server responds.
    FreeDiskSpace();
    TapStart();
    ASSERT_TRUE(EnterPlayerName());
    host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
    SimulateFullDisk();
    ASSERT_TRUE(RunToScene("Home"));
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_FALSE(Service<ProfileManager>().IsLoginStored());

    FreeDiskSpace();
    ASSERT_TRUE(AnswerMessage(yes));
    EXPECT_TRUE(Service<ProfileManager>().IsLoginStored());
}

TEST_F(StartupWithStorage, AccountIsTransferredEvenIfResponseIsLost) {
    ASSERT_TRUE(RunUntilDataIsLoaded());
    const std::string account = CreateAccount("another device", "Mochi");
    // Reserves a port.
    StartServer();
    StopServer();
    ASSERT_TRUE(RunToTitle());

    // Only the server knows whether account IDs are case-sensitive.
    std::string typedId = account;
    std::ranges::transform(typedId, typedId.begin(), [](char c) { return std::toupper(c); });
    {
        const FaultyServer faultyServer(FaultyServer::Kind::CloseConnection, port);
        SubmitAccountLogin(typedId + " ");
    }
    EXPECT_THAT(*host::ReadFile(data / "secrets.json"), testing::HasSubstr(typedId))
        << "the login would be lost if the game were killed now";

    TransferAccount(account, host::DeviceId());
    StartServer();
    ASSERT_TRUE(ConfirmAndEnterHome());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), account);
}

TEST_F(StartupWithStorage, RejectedAccountDoesNotReplaceCurrentOne) {
    ASSERT_TRUE(LogInFromStoredAccount());
    auto& profiles = Service<ProfileManager>();
    const std::string currentAccount = profiles.UniqueIdentifier();
    // The game tries the typed account first, but the server doesn't know it.
    profiles.AddUnconfirmedLogin("somebody");
    ASSERT_TRUE(LogOut());
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(profiles.UniqueIdentifier(), currentAccount);

    // Before the current account is replaced, the player is warned and can cancel.
    LogOutAndStopServer();
    FaultyServer faultyServer(FaultyServer::Kind::Error, port);
    for (const char* const answer : {no, yes}) {
        SubmitAccountLogin("somebody");
        EXPECT_THAT(GetPopupText(), testing::HasSubstr(currentAccount));
        EXPECT_EQ(ReadStoredAccountId(), currentAccount);
        ASSERT_TRUE(AnswerMessage(answer));
    }
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("error/code/"));
    EXPECT_EQ(ReadStoredAccountId(), currentAccount);

    // If the server rejects the typed account without a reason, the current one is tried, too.
    profiles.AddUnconfirmedLogin("somebody");
    faultyServer.requests = 0;
    ASSERT_TRUE(AnswerMessage(confirm));
    TapStart();
    EXPECT_TRUE(RunUntil([&] { return faultyServer.requests == 2; }));
}

TEST_F(StartupWithStorage, TransferredAccountIsUsedUntilItIsTransferredAway) {
    ASSERT_TRUE(LogInFromStoredAccount());
    auto& profiles = Service<ProfileManager>();
    const std::string firstAccount = profiles.UniqueIdentifier();
    // The server has transferred an account to this device, but its response was lost.
    LogOutAndStopServer();
    const std::string transferredAccount = CreateAccount(host::DeviceId(), "Pudding");
    profiles.AddUnconfirmedLogin(transferredAccount);
    StartServer();
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(profiles.UniqueIdentifier(), transferredAccount);

    LogOutAndStopServer();
    TransferAccount(transferredAccount, "another device");
    StartServer();
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(profiles.UniqueIdentifier(), firstAccount);
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_EQ(GetPopupText(), Format(LanguageMgr::getText("login/earlier"), transferredAccount));
}

TEST_F(StartupWithStorage, LoginIsStoredOnlyIfItCanBeSent) {
    ASSERT_TRUE(LogInFromStoredAccount());
    const std::string currentAccount = Service<ProfileManager>().UniqueIdentifier();
    ASSERT_TRUE(LogOut());

    SubmitAccountLogin("somebody");
    // The connection is lost while the game asks whether to replace the current account.
    StopServer();
    ASSERT_TRUE(RunUntil([] { return !NetworkHelper::Instance().isConnected(); }));
    app.RunFor(0.5);
    TapMessageButton(yes);

    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), currentAccount);
}

TEST_F(StartupWithStorage, TypedAccountIsTriedFirstUntilItIsUsed) {
    ASSERT_TRUE(LogInFromStoredAccount());
    auto& profiles = Service<ProfileManager>();
    const std::string ada = profiles.UniqueIdentifier();
    LogOutAndStopServer();
    const std::string bea = CreateAccount(profiles.GetDeviceId(), "Bea");
    profiles.AddUnconfirmedLogin(bea);
    // The server rejects her account temporarily, so it is tried again at the next start.
    {
        FaultyServer busyServer(FaultyServer::Kind::ErrorSequence, port);
        busyServer.errorCodes = {FaultyServer::storageFailure};
        busyServer.profileAfterErrors = ReadServerProfile(ada);
        ASSERT_TRUE(EnterHomeFromTitle());
        EXPECT_EQ(Me().UniqueIdentitifer(), ada);
        ASSERT_TRUE(RunToPopup<CommonHUD>());
        EXPECT_EQ(GetPopupText(), Format(LanguageMgr::getText("login/notYet"), bea));
        LogOutAndStopServer();
    }
    StartServer();
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(Me().UniqueIdentitifer(), bea);

    // Once an account has been used, those that were typed earlier aren't tried first any more.
    LogOutAndStopServer();
    profiles.AddUnconfirmedLogin(ada);
    profiles.AddUnconfirmedLogin(bea);
    for (const char* const start : {"first start", "second start"}) {
        StartServer();
        ASSERT_TRUE(EnterHomeFromTitle());
        EXPECT_EQ(Me().UniqueIdentitifer(), bea) << start;
        LogOutAndStopServer();
    }

    // The same applies to a new game.
    profiles.AddUnconfirmedLogin(ada);
    profiles.requestedAccountId.clear();
    SignInTo("new game", profiles);
    EXPECT_EQ(profiles.GetLogins().at(0).accountId, "new game");
}

TEST_F(StartupWithStorage, MistypedAccountIdNeverLocksPlayerOut) {
    ASSERT_TRUE(LogInFromStoredAccount());
    auto& profiles = Service<ProfileManager>();
    LogOutAndStopServer();
    FaultyServer faultyServer(FaultyServer::Kind::ErrorSequence, port);
    faultyServer.profileAfterErrors = ReadServerProfile(profiles.UniqueIdentifier());
    profiles.AddUnconfirmedLogin("somebody");
    // At first, this server knows neither account. Later, it rejects only the mistyped one, with a
    // different error code.
    faultyServer.errorCodes = {FaultyServer::unknownAccount, FaultyServer::unknownAccount,
                               FaultyServer::otherError};
    TapStart();
    ASSERT_TRUE(AnswerMessage(no)) << "the player is offered a new game";
    EXPECT_TRUE(EnterHomeFromTitle());

    // Another server closes the connection after each error response.
    LogOutAndStopServer();
    profiles.AddUnconfirmedLogin("nobody");
    faultyServer.requests = 0;
    faultyServer.errorCodes = {FaultyServer::otherError};
    faultyServer.disconnectsAfterError = true;
    TapStart();
    EXPECT_TRUE(ConfirmAndEnterHome());
}

TEST_F(StartupWithStorage, RestoresAccountWhenServerRecognisesItAgain) {
    ASSERT_TRUE(LogInFromStoredAccount());
    auto& profiles = Service<ProfileManager>();
    const std::string previousAccount = profiles.UniqueIdentifier();
    const auto lostAccounts = folder / "lost accounts";

    // The server loses its accounts, so the player starts a new game after some hesitation.
    LogOutAndStopServer();
    std::filesystem::rename(accountsFolder, lostAccounts);
    StartServer();
    TapStart();
    ASSERT_TRUE(AnswerMessage(no));
    TapStart();
    ASSERT_TRUE(AnswerMessage(yes));
    ASSERT_TRUE(EnterPlayerName());
    EXPECT_EQ(profiles.UniqueIdentifier(), previousAccount)
        << "the old login is kept until there is a new one";
    ASSERT_TRUE(ConfirmPlayerName());
    EXPECT_NE(profiles.UniqueIdentifier(), previousAccount);

    // Later, its accounts are restored.
    LogOutAndStopServer();
    std::filesystem::remove_all(accountsFolder);
    std::filesystem::rename(lostAccounts, accountsFolder);
    StartServer();
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(profiles.UniqueIdentifier(), previousAccount);
}

/// A fixture in which the player visits friends, who run their own servers.
struct FriendsServers : StartupWithStorage {
    void SetUp() override {
        Service<Settings>().selectedServer = "192.168.1.20";
        // The first friend's server is still an old one, which has no ID.
        ASSERT_TRUE(LogInFromStoredAccount());
    }
    /// Opens the title with a friend's server, and taps the start button.
    void Visit(const char* nextFriend) {
        StopServer();
        // Only the running server's accounts are in `accountsFolder`.
        std::filesystem::rename(accountsFolder, folder / currentFriend);
        std::filesystem::create_directories(folder / nextFriend);
        std::filesystem::rename(folder / nextFriend, accountsFolder);
        currentFriend = nextFriend;
        StartServer();
        SetVersionEntry("accountsId", nextFriend);
        SetVersionEntry("serverId", nextFriend);
        ASSERT_TRUE(LogOut());
        profiles.requestedAccountId.clear();
        TapStart();
    }
    /// Enters a name, and returns the ID of the new account.
    std::string EnterHomeAsNewPlayer() {
        EXPECT_TRUE(EnterPlayerName());
        EXPECT_TRUE(ConfirmPlayerName());
        return profiles.UniqueIdentifier();
    }

    ProfileManager& profiles = Service<ProfileManager>();
    std::string currentFriend = "Ada";
};

TEST_F(FriendsServers, HaveSeparateAccountsAndDeviceIds) {
    const std::string accountAtAdas = profiles.UniqueIdentifier();
    Visit("Bea");
    const std::string accountAtBeas = EnterHomeAsNewPlayer();
    // In the meantime, Ada's server has an ID.
    Visit("Ada");
    ASSERT_TRUE(RunToScene("Home"));
    EXPECT_EQ(profiles.UniqueIdentifier(), accountAtAdas);
    const std::string deviceAtAdas = profiles.GetDeviceId();

    Visit("Cleo");
    ASSERT_TRUE(RunToPopup<CreateProfileHUD>());
    EXPECT_EQ(profiles.requestedAccountId, "")
        << "a server must not receive the IDs of accounts on other servers";
    EXPECT_NE(profiles.GetDeviceId(), deviceAtAdas);
    const std::string accountAtCleos = EnterHomeAsNewPlayer();

    for (const auto& [friendName, account] :
         {std::pair("Bea", accountAtBeas), {"Ada", accountAtAdas}, {"Cleo", accountAtCleos}}) {
        Visit(friendName);
        ASSERT_TRUE(RunToScene("Home"));
        EXPECT_EQ(profiles.UniqueIdentifier(), account) << friendName;
    }
}

/// A fixture with the logins of earlier versions, which stored two secrets per server: the device
/// and the account.
struct OldLogins : StartupWithStorage {
    void SetUp() override {
        ASSERT_TRUE(RunUntilDataIsLoaded());
        for (const auto& [key, secret] : {std::pair("device-id", "old"),
                                          {"token-key", "ada"},
                                          {"awaited-account", "bea"},
                                          {"device-id at x", "x"},
                                          {"token-key at x", "cleo"}}) {
            Service<host::SecretStore>().Set(key, secret);
        }
        // Earlier versions also kept copies.
        host::WriteFile(data / "secrets.json.former",
                        R"({"device-id": "older", "token-key": "dora"})");
        profiles.emplace();
    }
    /// Returns the logins in the order in which the game tries them.
    std::vector<std::string> List() const {
        std::vector<std::string> logins;
        for (const Login& login : profiles->GetLogins()) {
            logins.push_back(login.accountId + " on device " + login.deviceId);
        }
        return logins;
    }

    const std::string ada = "ada on device old";
    const std::string bea = "bea on device old";
    const std::string cleo = "cleo on device x";
    const std::string dora = "dora on device older";
    std::optional<ProfileManager> profiles;
};

TEST_F(OldLogins, AreTriedEverywhereUntilTheirServerIsKnown) {
    EXPECT_THAT(List(), ElementsAre(ada, bea, dora, cleo))
        << "on the default server, logins without a server come first";
    profiles->SelectServer("", "x");
    EXPECT_THAT(List(), ElementsAre(cleo, ada, bea, dora));
    EXPECT_EQ(profiles->UniqueIdentifier(), "cleo");

    // This server has a copy of the accounts, but a different server ID.
    profiles->SelectServer("new", "new");
    EXPECT_EQ(profiles->UniqueIdentifier(), "");
    SignInTo("cleo", *profiles);
    EXPECT_THAT(List(), ElementsAre(cleo, ada, bea, dora));

    profiles->SelectServer("another", "another");
    EXPECT_THAT(List(), ElementsAre(ada, bea, dora)) << "Cleo's server is known";
}

TEST_F(StartupWithStorage, TypedAccountIdKeepsItsCase) {
    ASSERT_TRUE(RunUntilDataIsLoaded());
    Service<host::SecretStore>().Set("device-id at before", "x");
    Service<host::SecretStore>().Set("token-key at before", "cleo");
    ProfileManager profiles;
    // Since Cleo's login, the server's ID has changed and another player has logged in.
    profiles.SelectServer("now", "now");
    SignInTo("dora", profiles);
    // Some servers have case-sensitive account IDs, and the connection may be lost after a typo.
    for (const char* const typedId : {"CLEO", "Cleo"}) {
        EXPECT_TRUE(profiles.AddUnconfirmedLogin(typedId));
        EXPECT_EQ(profiles.GetLogins().at(0).accountId, typedId);
    }

    SignInTo("Cleo", profiles);
    EXPECT_THAT(profiles.GetLogins(), ElementsAre(testing::Field(&Login::accountId, "Cleo"),
                                                  testing::Field(&Login::accountId, "dora")));
}

TEST_F(StartupWithStorage, PreferencesSurviveUnsavedLogin) {
    ASSERT_TRUE(RunUntilDataIsLoaded());
    auto& preferences = Service<host::Preferences>();
    // Each `ProfileManager` simulates another start of the program.
    const auto restartAndSignInTo = [](const char* accountId) {
        ProfileManager profiles;
        SignInTo(accountId, profiles);
    };
    restartAndSignInTo("ada");
    preferences.SetString("mail:keys", "1:");
    preferences.SetString("HatchingEggPos0", "egg");
    SimulateFullDisk();
    restartAndSignInTo("bea");
    EXPECT_FALSE(preferences.Contains("mail:keys"));

    restartAndSignInTo("ada");
    EXPECT_EQ(preferences.GetString("mail:keys"), "1:");
    EXPECT_EQ(preferences.GetString("HatchingEggPos0"), "egg");
}

TEST_F(StartupWithStorage, UnwritableDownloadFolderShowsStorageError) {
    host::WriteFile(data / "downloads", "no folder can be here");
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("error/storage"));
    std::filesystem::remove(data / "downloads");
    ASSERT_TRUE(AnswerMessage(confirm));
    EXPECT_TRUE(RunToTitle());
}

struct StartupWithCorruptStorage : StartupWithStorage {
    StartupWithCorruptStorage() : StartupWithStorage("{") {}
};

TEST_F(StartupWithCorruptStorage, WarnsBeforeCreatingNewAccount) {
    ASSERT_TRUE(TapStartAsNewPlayer());
    ASSERT_TRUE(AnswerMessage(no));
    EXPECT_FALSE(IsAnyPopupOpen());
    TapStart();
    ASSERT_TRUE(AnswerMessage(yes));
    EXPECT_TRUE(EnterPlayerName());
}

struct CorruptDownloads : Start {
    /// Changes all files that have been downloaded, then opens the title again.
    static void Damage(const std::function<void(std::string&)>& damageFile) {
        const auto downloadFolder =
            std::filesystem::temp_directory_path() / ("ruvo-downloads-" + std::to_string(getpid()));
        for (const auto& entry : std::filesystem::recursive_directory_iterator(downloadFolder)) {
            if (!entry.is_regular_file()) continue;
            std::string bytes = host::ReadFile(entry.path()).value();
            damageFile(bytes);
            host::WriteFile(entry.path(), bytes);
        }
        SceneManager::Instance().replaceScene("BeforeStart");
    }
};

TEST_F(CorruptDownloads, AreReplaced) {
    ASSERT_TRUE(RunToTitle());
    Damage([](std::string& bytes) { bytes = "damaged"; });
    ASSERT_TRUE(RunToNextTitle());

    // Individual images aren't loaded until the player taps the start button.
    Damage([](std::string& bytes) {
        const std::size_t image = bytes.find("PNG");
        if (image != std::string::npos) bytes[image] = '?';
    });
    ASSERT_TRUE(RunToNextTitle());
    TapStart();
    ASSERT_TRUE(AnswerMessage(confirm));
    ASSERT_TRUE(RunToNextTitle());
    StartServer();
    TapStart();
    EXPECT_TRUE(RunToPopup<CreateProfileHUD>());
}

/// A fixture with a copy of the bundles, which tests can change and publish.
struct ChangedBundles : Start {
    ChangedBundles() {
        std::filesystem::copy("assets/bundles", bundles, std::filesystem::copy_options::recursive);
    }
    void Publish() { fileServer.SetFiles(practice::PackAssets(bundles, fileServer.GetBaseUrl())); }
    /// Publishes the original bundles, and confirms the error message.
    bool RestoreAndRetry() {
        fileServer.SetFiles(packedFiles);
        return AnswerMessage(confirm) && RunToTitle();
    }

    const std::filesystem::path bundles = folder / "bundles";
    const std::filesystem::path tablesFile = bundles / "staticdata/data.json~";
    const std::filesystem::path textsFile = bundles / "staticdata/lang.json~";
};

TEST_F(ChangedBundles, MissingTextsAreReplacedWithBuiltInOnes) {
    Json texts = ParseJson(*host::ReadFile(textsFile), "texts");
    for (Json& language : texts["langData"]) {
        for (Json& text : language["languageKeyValuePairs"]) {
            if (text["key"] == "trade/all") text["key"] = "trade/renamed";
            if (text["key"] == "trade/title") text["value"] = "Bazaar";
        }
    }
    host::WriteFile(textsFile, texts.dump());
    Publish();
    ASSERT_TRUE(RunUntilDataIsLoaded());
    EXPECT_NE(LanguageMgr::getText("trade/all"), "trade/all") << "the text is missing";
    EXPECT_EQ(LanguageMgr::getText("trade/title"), "Bazaar");
}

TEST_F(ChangedBundles, InvalidDataIsReportedAndRolledBack) {
    Json tables = ParseJson(*host::ReadFile(tablesFile), "tables");
    std::filesystem::remove(tablesFile);
    Publish();
    ASSERT_TRUE(RunToPopup<CommonHUD>()) << "the tables are missing";
    ASSERT_TRUE(RestoreAndRetry());

    // The tables have an additional row, but the texts are damaged.
    const int32_t itemCount = Service<StaticDataContainer>().GetItemData().Count();
    tables["itemData"].push_back(tables["itemData"].back());
    host::WriteFile(tablesFile, tables.dump());
    host::WriteFile(textsFile, "{");
    Publish();
    SceneManager::Instance().replaceScene("BeforeStart");
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    ASSERT_TRUE(RestoreAndRetry());
    EXPECT_EQ(Service<StaticDataContainer>().GetItemData().Count(), itemCount);
}

TEST_F(Start, ProgressBarShowsDownloadedPercentage) {
    ASSERT_TRUE(RunUntil(
        [] { return Title() && Title()->CurrentStatus() == GameStartScene::Status::Assets; }));
    const auto getPercentage = [](std::string_view finishedBundles) {
        constexpr float progressOfCurrentBundle = 0.5f;
        AAssetBundleDownloadManager::Instance().OnAssetBundleDownloadProgessEvent(
            finishedBundles, progressOfCurrentBundle);
        const host::Node& page =
            SceneManager::Instance().getScene()->GetUIHolder().Current()->GetNode();
        return page.Find("LoadingBar/Status/Percentage/TxtValue")->Get<UIText>()->GetText();
    };
    EXPECT_EQ(getPercentage("(3/12)"), "25%");
    EXPECT_EQ(getPercentage("(0/1)"), "50%");
}

TEST_F(Start, InvalidVersionFileIsDownloadedAgain) {
    practice::WebFiles invalidFiles = packedFiles;
    invalidFiles[practice::versionFilePath] = "{";
    fileServer.SetFiles(invalidFiles);
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    fileServer.SetFiles(packedFiles);
    ASSERT_TRUE(AnswerMessage(confirm));
    EXPECT_TRUE(RunToTitle());
}

TEST_F(Start, ConfirmingNetworkErrorRetriesImmediately) {
    const Log::Capture log;
    const auto countFailures = [&] { return log.Count("OnDownloadTaskFail"); };
    fileServer.SetFiles({});
    ASSERT_TRUE(RunUntil([&] { return countFailures() == 4; }));
    // The next automatic attempt would start after 8 seconds. With these frames, hardly any time
    // passes.
    constexpr double tinyFrame = 0.0001;

    TapMessageButton(confirm);
    ASSERT_TRUE(RunUntil([&] { return countFailures() == 5; }, tinyFrame));
    EXPECT_TRUE(IsAnyPopupOpen()) << "the error is reported again";

    app.RunFor(0.5);
    fileServer.SetFiles(packedFiles);
    TapMessageButton(confirm);
    EXPECT_TRUE(RunUntil([] { return Title()->CurrentStatus() != GameStartScene::Status::Version; },
                         tinyFrame));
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
    EXPECT_EQ(fileServer.GetSentFileCount(), 1) << "only the version file is downloaded";
    EXPECT_EQ(Title()->CurrentStatus(), GameStartScene::Status::Version);
}

TEST_F(Start, ClosedServerShowsMaintenanceMessage) {
    SetVersionEntry("serverStatus", "closed");
    ASSERT_TRUE(RunToPopup<CommonHUD>());
    EXPECT_EQ(Title()->CurrentStatus(), GameStartScene::Status::Assets);
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("common/maintenance"));
    ASSERT_TRUE(AnswerMessage(confirm));
    EXPECT_TRUE(app.IsQuitting());
}

TEST_F(Start, QuitCanBeCancelledRepeatedly) {
    ASSERT_TRUE(RunToTitle());
    for (const char* const attempt : {"first attempt", "second attempt"}) {
        SCOPED_TRACE(attempt);
        // The second press has no effect, because the question is already open.
        MainApplication::Instance().OnBackPressed();
        MainApplication::Instance().OnBackPressed();
        ASSERT_TRUE(AnswerMessage(no));
        EXPECT_FALSE(IsAnyPopupOpen());
        EXPECT_FALSE(app.IsQuitting());
    }
}

TEST_F(Start, DeletedCacheIsDownloadedAgain) {
    ASSERT_TRUE(RunToTitle());
    const int fileCount = fileServer.GetSentFileCount();
    host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnDelCache");
    ASSERT_TRUE(AnswerMessage(yes));
    ASSERT_TRUE(AnswerMessage(confirm));
    ASSERT_TRUE(RunToNextTitle());
    EXPECT_EQ(fileServer.GetSentFileCount(), 2 * fileCount);
}

}  // namespace
}  // namespace ruvo
