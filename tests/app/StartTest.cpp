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
        packed = practice::PackAssets("assets/bundles", files.Address());
        files.SetFiles(packed);
        Service<Settings>().versionPath = files.Address() + practice::versionFile;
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
    bool PlayToTitle() {
        return RunUntil(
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

    /// Changes an entry of the version file.
    void Announce(const char* key, const char* value) {
        Json version = Json::parse(packed[practice::versionFile]);
        version[key] = value;
        packed[practice::versionFile] = version.dump();
        files.SetFiles(packed);
    }
    /// True if the title is ready and nothing is pending.
    static bool IsIdleAtTitle() {
        return Title() && Title()->CurrentStatus() == GameStartScene::Status::Finish &&
               !NetworkHelper::Instance().isConnected() &&
               !NetworkHelper::Instance().IsConnecting() && !HUDController::Instance().AnyAlert();
    }
    /// Logs in with an account stored on this device, and plays until home is shown.
    bool PlayAtHome() {
        if (!RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); })) return false;
        NetProfile known;
        {
            practice::Accounts accounts(folder / "accounts");
            const std::string device = Service<ProfileManager>().DeviceId();
            practice::Account& account = accounts.Create(device, "Mochi");
            if (isTaught) account.profile.tutorialStep = 1000;
            accounts.Save(account);
            known.uuid = account.Id();
        }
        Service<ProfileManager>().createMe(known);
        Service<ProfileManager>().clear();
        StartServer();
        MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
        return PlayToTitle() && PlayFromTitle();
    }
    bool PlayFromTitle() {
        host::Finger().Tap(startButton);
        return RunUntil([] { return Scene() == "Home"; });
    }
    /// Confirms a popup, then plays from the title until home is shown.
    bool ConfirmAndPlay() {
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        return RunUntil(IsIdleAtTitle) && PlayFromTitle();
    }

    template <class Popup>
    bool PlayToPopup() {
        return RunUntil([] { return HUDController::Instance().findHUD<Popup>() != nullptr; });
    }

    /// Returns the text of the message popup.
    static std::string Message() {
        const host::Node& popup = HUDController::Instance().findHUD<CommonHUD>()->GetNode();
        return popup.Find("Bg/ContentContainer/Container/Text")->Get<UIText>()->GetText();
    }

    practice::FileServer files;
    practice::WebFiles packed;
    uint16_t port = 0;
    bool isTaught = false;
    std::unique_ptr<practice::PracticeServer> server;
    Subscription slowdown = SlowDownWhileWaiting(app);
};

TEST_F(Start, GameTimeStopsWhileMinimised) {
    ASSERT_TRUE(PlayToTitle());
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
    files.SetFiles({});
    MainApplication::Instance().useLocalData = true;
    ASSERT_TRUE(PlayToTitle());
    StartServer();
    host::Finger().Tap(startButton);
    ASSERT_TRUE(PlayToPopup<CreateProfileHUD>());
    EXPECT_TRUE(Service<CCSpriteController>().getSpriteByName("UI_Tutorial_Ruvo_01_1"));
}

TEST_F(Start, NewPlayerReachesHomeAndCanReconnect) {
    // The practice server needs the static data, which has to be downloaded first.
    ASSERT_TRUE(RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    StartServer();
    MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
    ASSERT_TRUE(PlayToTitle());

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
    ASSERT_TRUE(RunUntil([] { return Scene() == "Home"; }));
    EXPECT_EQ(Me().Alias(), "Mochi");

    server.reset();
    ASSERT_TRUE(RunUntil([] { return Scene() == "Loading"; }));
    StartServer();
    ASSERT_TRUE(RunUntil([] { return Scene() == "Home"; }));
    EXPECT_EQ(Me().Alias(), "Mochi");
    EXPECT_EQ(Service<ProfileManager>().requestedAccount, Me().UniqueIdentitifer())
        << "only the same account may be used to reconnect";

    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(PlayToTitle());
    EXPECT_FALSE(Service<ProfileManager>().IsSignedIn());

    ASSERT_TRUE(PlayFromTitle());
    server.reset();
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    StartServer();
    ASSERT_TRUE(RunUntil([] { return Scene() == "Home"; })) << "the game reconnects without a tap";

    // This time, the player gives up reconnecting.
    server.reset();
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ASSERT_TRUE(PlayToTitle());
    StartServer();
    app.RunFor(5);
    EXPECT_TRUE(IsIdleAtTitle());
    EXPECT_FALSE(Service<ProfileManager>().IsSignedIn());
}

/// A game server that accepts connections, but sends errors, invalid data or nothing.
struct FaultyServer {
    enum class Kind { Silence, HangUp, Refusal, Refusals, Nonsense, Noise };

    FaultyServer(Kind kind, uint16_t port)
        : kind(kind),
          listener(network, {"127.0.0.1", port},
                   [this](std::shared_ptr<host::TcpSocket> socket) { Read(std::move(socket)); }) {}

    void Read(std::shared_ptr<host::TcpSocket> socket) {
        host::TcpSocket& reader = *socket;
        reader.Read(room, [this, socket = std::move(socket)](std::size_t count) mutable {
            if (count == 0) return;
            const auto send = [&](MessageBody body) {
                socket->Send(Packet{PacketType::kStreamPacket, std::move(body)}.ToByteArray());
            };
            if (kind == Kind::HangUp) socket->Close();
            if (kind == Kind::Refusal) {
                send(EncodeServerMessage(InnerGamePacketType::kReceivedError, MPError{}));
            }
            if (kind == Kind::Nonsense) {
                send(EncodeServerMessage(InnerGamePacketType::kAccountReceived, MPProfile{}));
            }
            if (kind == Kind::Noise) send({0});
            if (kind == Kind::Refusals) {
                const auto number = static_cast<std::size_t>(requests);
                send(number < refusals.size()
                         ? EncodeServerMessage(InnerGamePacketType::kReceivedError,
                                               MPError{.errorMsg = refusals[number]})
                         : EncodeServerMessage(InnerGamePacketType::kAccountReceived, next));
                if (hangsUp && number < refusals.size()) socket->Close();
            }
            ++requests;
            Read(std::move(socket));
        });
    }

    Kind kind;
    /// For `Refusals`: the error codes to send first. Later requests log in the player `next`.
    std::vector<std::string> refusals;
    bool hangsUp = false;
    MPProfile next;
    std::atomic<int> requests = 0;
    std::vector<uint8_t> room = std::vector<uint8_t>(4096);
    host::Network network;
    host::TcpListener listener;
};

TEST_F(Start, RecoversFromAnyServerError) {
    ASSERT_TRUE(PlayAtHome());

    for (const bool isAtTitle : {false, true}) {
        for (const auto kind :
             {FaultyServer::Kind::Silence, FaultyServer::Kind::HangUp, FaultyServer::Kind::Refusal,
              FaultyServer::Kind::Nonsense, FaultyServer::Kind::Noise}) {
            SCOPED_TRACE(std::string(isAtTitle ? "title " : "reconnecting ") +
                         std::to_string(static_cast<int>(kind)));
            if (isAtTitle) {
                NetworkHelper::Instance().Disconnect(true);
                ASSERT_TRUE(PlayToTitle());
            }
            server.reset();
            {
                const FaultyServer faultyServer(kind, port);
                if (isAtTitle) host::Finger().Tap(startButton);
                ASSERT_TRUE(RunUntil([&] { return faultyServer.requests > 0; }));
                // No response will arrive, so the game may time out faster than in real time.
                if (kind == FaultyServer::Kind::Silence) slowdown = {};
                app.RunFor(2);
                slowdown = SlowDownWhileWaiting(app);
            }
            StartServer();
            int taps = 0;
            while (Scene() != "Home" && taps < 5) {
                ASSERT_TRUE(RunUntil([] {
                    return Scene() == "Home" || HUDController::Instance().findHUD<CommonHUD>() ||
                           (Scene() == "MainGameStart" && IsIdleAtTitle());
                }));
                app.RunFor(0.5);
                if (HUDController::Instance().findHUD<CommonHUD>()) {
                    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
                    ++taps;
                } else if (Scene() == "MainGameStart") {
                    host::Finger().Tap(startButton);
                    ++taps;
                }
                app.RunFor(0.5);
            }
            ASSERT_EQ(Scene(), "Home");
        }
    }
}

TEST_F(Start, ErrorPopupStaysWhileServerHangsUp) {
    ASSERT_TRUE(PlayAtHome());
    server.reset();
    const FaultyServer faultyServer(FaultyServer::Kind::HangUp, port);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    const int requests = faultyServer.requests;
    // Meanwhile, the game checks in real time whether the server is reachable.
    const double end = Service<host::Clock>().RealTime() + 5;
    RunUntil([&] { return Service<host::Clock>().RealTime() > end; });
    EXPECT_TRUE(HUDController::Instance().findHUD<CommonHUD>());
    EXPECT_EQ(faultyServer.requests, requests);
}

TEST_F(Start, ReconnectOpensTitleOnlyAfterConfigChange) {
    ASSERT_TRUE(PlayAtHome());
    struct Change {
        const char *key, *value;
        /// True if the game doesn't use this entry.
        bool isIdle;
    };
    for (const bool hasGivenUp : {false, true}) {
        for (const auto& [key, value, isIdle] :
             {Change{"time", hasGivenUp ? "12:05" : "12:00", true},
              Change{"shareUrl", hasGivenUp ? "https://b/" : "https://a/", false}}) {
            SCOPED_TRACE(value);
            server.reset();
            ASSERT_TRUE(hasGivenUp ? PlayToPopup<CommonHUD>()
                                   : RunUntil([] { return Scene() == "Loading"; }));
            Announce(key, value);
            StartServer();
            // At the title, the player has to tap the start button.
            if (!isIdle) ASSERT_TRUE(RunUntil(IsIdleAtTitle) && PlayFromTitle());
            ASSERT_TRUE(RunUntil([] { return Scene() == "Home"; }));
        }
    }
    // A captive portal may respond to every request with its own page.
    server.reset();
    ASSERT_TRUE(RunUntil([] { return Scene() == "Loading"; }));
    for (auto& [path, file] : packed) file = "{}";
    files.SetFiles(packed);
    StartServer();
    ASSERT_TRUE(RunUntil([] { return Scene() == "Home"; }));
}

TEST_F(Start, BackKeyDoesNothingDuringTutorial) {
    ASSERT_TRUE(PlayAtHome());
    MainApplication::Instance().OnBackPressed();
    EXPECT_FALSE(HUDController::Instance().findHUD<CommonHUD>());
}

TEST_F(Start, LoginOnSecondDeviceDisconnectsTheFirst) {
    ASSERT_TRUE(PlayAtHome());

    Peer newer(port);
    newer.Send(C2SLoginAccount::Build(Def::Platform, host::DeviceId(),
                                      Service<ProfileManager>().UniqueIdentifier(), ""));
    ASSERT_TRUE(RunUntil([] { return Scene() == "MainGameStart"; }));
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.RunFor(5);
    EXPECT_EQ(Scene(), "MainGameStart");
    newer.Send(C2SRequestOTP::Build());
    newer.Await(InnerGamePacketType::kAccountGenerateOTPReceived);
}

TEST_F(Start, ReconnectDoesNotReplaceNewerDevice) {
    ASSERT_TRUE(PlayAtHome());
    app.RunFor(2);
    const std::string id = Service<ProfileManager>().UniqueIdentifier();
    NetworkHelper::Instance().Disconnect(false);
    // No frames run in the meantime, so the other device logs in first.
    Peer newer(port);
    newer.Send(C2SLoginAccount::Build(Def::Platform, host::DeviceId(), id, ""));
    newer.Await<MPProfile>(InnerGamePacketType::kAccountReceived);

    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_EQ(Scene(), "MainGameStart");
    EXPECT_EQ(Message(), LanguageMgr::getText("error/code/115"));
    app.RunFor(2);
    newer.Send(C2SRequestOTP::Build());
    newer.Await(InnerGamePacketType::kAccountGenerateOTPReceived);
    EXPECT_TRUE(ConfirmAndPlay());
}

TEST_F(Start, TransferredCreatureArrivesOnceAfterLogin) {
    const std::string link =
        "id=PAAAABBDAAEAAAAQTAACAAAAEFMAAwAAABBLAAQAAAAQRQAFAAAAEHBpZAAGAAAAAnVpZAACAAAAeAAA";
    const auto hand = [&] { MainApplication::Instance().GetNode().Send("receivedContent", link); };
    const Log::Capture log;
    hand();
    isTaught = true;
    ASSERT_TRUE(PlayAtHome());
    const auto& mine = Me().Ruvos();
    const int before = mine.GetCount();
    ASSERT_TRUE(RunUntil([&] {
        if (HUD* const shown = Service<host::Scenes>().FindComponent<HUD>()) shown->Dismiss();
        return mine.GetCount() == before + 1;
    }));
    hand();
    EXPECT_EQ(log.Count("Request: kAccountTransferPet"), 1)
        << "the creature is requested only once";
}

/// A fixture with persistent storage that can be made to fail.
struct StartOnDevice : Start {
    explicit StartOnDevice(std::string_view secrets = "{}")
        : Start({.dataFolder = Prepare(secrets)}) {}
    ~StartOnDevice() override { std::filesystem::remove_all(data); }

    static std::filesystem::path Prepare(std::string_view secrets) {
        host::WriteFile(data / "secrets.json", secrets);
        return data;
    }
    /// Simulates a full disk by blocking the temporary file for the secrets.
    void FillDisk() const { std::filesystem::create_directories(data / "secrets.json.new/full"); }
    void MakeRoom() const { std::filesystem::remove_all(data / "secrets.json.new"); }

    bool PlayToNewPlayer() {
        if (!RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); })) return false;
        StartServer();
        MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
        if (!PlayToTitle()) return false;
        host::Finger().Tap(startButton);
        return true;
    }
    bool PlayToName() {
        if (!PlayToPopup<CreateProfileHUD>()) return false;
        HUDController::Instance()
            .findHUD<CreateProfileHUD>()
            ->GetNode()
            .GetInChildren<host::InputField>()
            ->SetText("Mochi");
        app.RunFor(0.5);
        return true;
    }

    void LeaveServer() {
        NetworkHelper::Instance().Disconnect(true);
        ASSERT_TRUE(PlayToTitle());
        server.reset();
    }
    /// Enters an account ID and a password at the title, and waits for the resulting message.
    void LoadProfile(const std::string& id) {
        host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnLoadProfile");
        ASSERT_TRUE(PlayToPopup<InputHUD>());
        const host::Node& popup = HUDController::Instance().findHUD<InputHUD>()->GetNode();
        for (const auto& [field, text] :
             {std::pair{"txtPlayerUUID", id}, {"txtPlayerName", std::string("password")}}) {
            popup.Find(Format("Bg/Content/{0}/InputField", field))
                ->Get<host::InputField>()
                ->SetText(text);
        }
        app.RunFor(0.5);
        host::Finger().Tap("InputHUD/Bg/Buttons/BtnConfirm");
        ASSERT_TRUE(PlayToPopup<CommonHUD>());
    }

    static inline const std::filesystem::path data =
        std::filesystem::temp_directory_path() / ("ruvo-start-" + std::to_string(getpid()));
};

TEST_F(StartOnDevice, ReportsFullDiskUntilLoginIsStored) {
    FillDisk();
    ASSERT_TRUE(PlayToNewPlayer());
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_EQ(Message(), LanguageMgr::getText("login/notStorable"));
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.RunFor(0.5);
    MakeRoom();
    host::Finger().Tap(startButton);
    ASSERT_TRUE(PlayToName());
    host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
    FillDisk();
    ASSERT_TRUE(RunUntil([] { return Scene() == "Home"; }));
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_FALSE(Service<ProfileManager>().IsStored());
    app.RunFor(0.5);
    MakeRoom();
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_TRUE(Service<ProfileManager>().IsStored());
}

TEST_F(StartOnDevice, RecoversTransferredAccountAfterLostResponse) {
    ASSERT_TRUE(RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    std::string id;
    {
        practice::Accounts accounts(folder / "accounts");
        id = accounts.Create("another", "Mochi").Id();
    }
    StartServer();
    server.reset();
    MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
    ASSERT_TRUE(PlayToTitle());
    // Only the server knows whether account IDs are case-sensitive.
    std::string typed = id;
    std::ranges::transform(typed, typed.begin(), [](char c) { return std::toupper(c); });
    {
        const FaultyServer faultyServer(FaultyServer::Kind::HangUp, port);
        LoadProfile(typed + " ");
    }
    EXPECT_NE(host::ReadFile(data / "secrets.json")->find(typed), std::string::npos)
        << "the login would be lost if the game were killed now";

    {
        practice::Accounts accounts(folder / "accounts");
        accounts.Change(id).device = host::DeviceId();
        accounts.Save(*accounts.Find(id));
    }
    StartServer();
    app.RunFor(0.5);
    ASSERT_TRUE(ConfirmAndPlay());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), id);

    // An unconfirmed login that never reached the server doesn't replace the account.
    Service<ProfileManager>().AddUnconfirmedLogin("somebody");
    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(PlayToTitle());
    ASSERT_TRUE(PlayFromTitle());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), id);

    // Neither does a login that the server rejects, for whatever reason.
    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(PlayToTitle());
    server.reset();
    {
        FaultyServer faultyServer(FaultyServer::Kind::Refusal, port);
        // Before the current account is replaced, the player is warned and can cancel.
        for (const char* const answer : {"BtnNo", "BtnYes"}) {
            LoadProfile("somebody");
            EXPECT_THAT(Message(), testing::HasSubstr(id));
            EXPECT_EQ(ProfileManager().UniqueIdentifier(), id);
            app.RunFor(0.5);
            host::Finger().Tap(Format("TroviHUD/Bg/Buttons/{0}", answer));
            app.RunFor(0.5);
        }
        ASSERT_TRUE(PlayToPopup<CommonHUD>());
        EXPECT_EQ(Message(), LanguageMgr::getText("error/code/"));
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
    ASSERT_TRUE(ConfirmAndPlay());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), next);

    // When that account is transferred to another device, the player is notified and returns to the
    // previous one.
    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(PlayToTitle());
    server.reset();
    {
        practice::Accounts accounts(folder / "accounts");
        accounts.Change(next).device = "another";
        accounts.Save(*accounts.Find(next));
    }
    StartServer();
    ASSERT_TRUE(PlayFromTitle());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), id);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_EQ(Message(), Format(LanguageMgr::getText("login/earlier"), next));
}

TEST_F(StartOnDevice, RetriesTemporarilyRejectedAccountAtNextStart) {
    ASSERT_TRUE(PlayAtHome());
    auto& profiles = Service<ProfileManager>();
    const std::string ada = profiles.UniqueIdentifier();
    LeaveServer();
    std::string bea;
    {
        practice::Accounts accounts(folder / "accounts");
        bea = accounts.Create(profiles.DeviceId(), "Bea").Id();
        // The connection was lost before the server responded to her password.
        profiles.AddUnconfirmedLogin(bea);
        FaultyServer busy(FaultyServer::Kind::Refusals, port);
        busy.refusals = {"116"};
        busy.next = accounts.Find(ada)->profile;
        ASSERT_TRUE(PlayFromTitle());
        EXPECT_EQ(Me().UniqueIdentitifer(), ada);
        ASSERT_TRUE(PlayToPopup<CommonHUD>());
        EXPECT_EQ(Message(), Format(LanguageMgr::getText("login/notYet"), bea));
        LeaveServer();
    }
    StartServer();
    ASSERT_TRUE(PlayFromTitle());
    EXPECT_EQ(Me().UniqueIdentitifer(), bea);

    // An unconfirmed login is dropped when the player enters another account or starts a new game.
    LeaveServer();
    profiles.AddUnconfirmedLogin(ada);
    profiles.AddUnconfirmedLogin(bea);
    for (int start = 0; start < 2; ++start) {
        StartServer();
        ASSERT_TRUE(PlayFromTitle());
        EXPECT_EQ(Me().UniqueIdentitifer(), bea) << start;
        LeaveServer();
    }
    profiles.AddUnconfirmedLogin(ada);
    profiles.requestedAccount.clear();
    NetProfile cleo;
    cleo.uuid = "cleo";
    profiles.createMe(cleo);
    EXPECT_EQ(profiles.Logins()[0].account, "cleo");
}

TEST_F(StartOnDevice, MistypedAccountIdNeverLocksPlayerOut) {
    ASSERT_TRUE(PlayAtHome());
    auto& profiles = Service<ProfileManager>();
    LeaveServer();
    FaultyServer faultyServer(FaultyServer::Kind::Refusals, port);
    faultyServer.next =
        practice::Accounts(folder / "accounts").Find(profiles.UniqueIdentifier())->profile;
    profiles.AddUnconfirmedLogin("somebody");
    // This server knows neither account at first. Later, it rejects only the mistyped one, with a
    // different error code.
    faultyServer.refusals = {"102", "102", "7"};
    host::Finger().Tap(startButton);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(0.5);
    EXPECT_TRUE(PlayFromTitle());

    // Another server closes the connection after each error response.
    LeaveServer();
    profiles.AddUnconfirmedLogin("nobody");
    faultyServer.requests = 0;
    faultyServer.refusals = {"7"};
    faultyServer.hangsUp = true;
    host::Finger().Tap(startButton);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.RunFor(0.5);
    EXPECT_TRUE(ConfirmAndPlay());
}

TEST_F(StartOnDevice, RestoresUnknownAccountWhenItReappears) {
    ASSERT_TRUE(PlayAtHome());
    const std::string former = Service<ProfileManager>().UniqueIdentifier();
    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(PlayToTitle());
    server.reset();
    std::filesystem::rename(folder / "accounts", folder / "newer accounts");
    StartServer();
    for (const char* const answer : {"BtnNo", "BtnYes"}) {
        host::Finger().Tap(startButton);
        ASSERT_TRUE(PlayToPopup<CommonHUD>());
        app.RunFor(0.5);
        host::Finger().Tap(Format("TroviHUD/Bg/Buttons/{0}", answer));
        app.RunFor(0.5);
    }
    ASSERT_TRUE(PlayToName());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), former)
        << "the old login is kept until there is a new one";
    host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
    ASSERT_TRUE(RunUntil([] { return Scene() == "Home"; }));
    EXPECT_NE(Service<ProfileManager>().UniqueIdentifier(), former);

    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(PlayToTitle());
    server.reset();
    std::filesystem::rename(folder / "accounts", folder / "older accounts");
    std::filesystem::rename(folder / "newer accounts", folder / "accounts");
    StartServer();
    ASSERT_TRUE(PlayFromTitle());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), former);
}

TEST_F(StartOnDevice, EachServerHasItsOwnAccount) {
    // Ada's friend runs an old server that has no ID.
    Service<Settings>().chosenServer = "192.168.1.20";
    ASSERT_TRUE(PlayAtHome());
    auto& profiles = Service<ProfileManager>();
    const std::string ada = profiles.UniqueIdentifier();
    std::string host = "Ada's friend";
    const auto visit = [&](const char* next) {
        server.reset();
        std::filesystem::rename(folder / "accounts", folder / host);
        host = next;
        std::filesystem::create_directories(folder / host);
        std::filesystem::rename(folder / host, folder / "accounts");
        StartServer();
        Announce("accountsId", next);
        Announce("serverId", next);
        NetworkHelper::Instance().Disconnect(true);
        ASSERT_TRUE(PlayToTitle());
        profiles.requestedAccount.clear();
        host::Finger().Tap(startButton);
    };
    const auto beginAnew = [&] {
        EXPECT_TRUE(PlayToName());
        host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
        EXPECT_TRUE(RunUntil([] { return Scene() == "Home"; }));
        return profiles.UniqueIdentifier();
    };
    visit("Bea's friend");
    const std::string bea = beginAnew();
    visit("Ada's friend");
    ASSERT_TRUE(RunUntil([] { return Scene() == "Home"; }));
    EXPECT_EQ(profiles.UniqueIdentifier(), ada);
    const std::string device = profiles.DeviceId();
    visit("Cleo's friend");
    ASSERT_TRUE(PlayToName());
    EXPECT_EQ(profiles.requestedAccount, "")
        << "a server must not receive the IDs of accounts on other servers";
    EXPECT_NE(profiles.DeviceId(), device);
    const std::string cleo = beginAnew();
    for (const auto& [friendsServer, player] :
         {std::pair("Bea's friend", bea), {"Ada's friend", ada}, {"Cleo's friend", cleo}}) {
        visit(friendsServer);
        ASSERT_TRUE(RunUntil([] { return Scene() == "Home"; }));
        EXPECT_EQ(profiles.UniqueIdentifier(), player);
    }
}

TEST_F(StartOnDevice, TriesOldLoginsUntilServerIsKnown) {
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
    const auto tried = [&] {
        std::string all;
        for (const Login& login : profiles.Logins()) {
            all += login.account + "/" + login.device + " ";
        }
        return all;
    };
    EXPECT_EQ(tried(), "ada/old bea/old dora/older cleo/x ")
        << "on the default server, logins without a server come first";
    profiles.SelectServer("", "x");
    EXPECT_EQ(tried(), "cleo/x ada/old bea/old dora/older ");
    EXPECT_EQ(profiles.UniqueIdentifier(), "cleo");
    // This server has a copy of the accounts, but a different server ID.
    profiles.SelectServer("new", "new");
    EXPECT_EQ(profiles.UniqueIdentifier(), "");
    NetProfile cleo;
    cleo.uuid = "cleo";
    profiles.createMe(cleo);
    EXPECT_EQ(tried(), "cleo/x ada/old bea/old dora/older ");
    profiles.SelectServer("another", "another");
    EXPECT_EQ(tried(), "ada/old bea/old dora/older ");
}

TEST_F(StartOnDevice, AccountIdIsSentAsTyped) {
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
        EXPECT_EQ(profiles.Logins().at(0).account, typed);
    }
    NetProfile cleo;
    cleo.uuid = "Cleo";
    profiles.createMe(cleo);
    EXPECT_THAT(profiles.Logins(), testing::ElementsAre(testing::Field(&Login::account, "Cleo"),
                                                        testing::Field(&Login::account, "dora")));
}

TEST_F(StartOnDevice, PreferencesSurviveUnsavedLogin) {
    ASSERT_TRUE(RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    auto& device = Service<host::Preferences>();
    NetProfile ada, bea;
    ada.uuid = "ada";
    bea.uuid = "bea";
    ProfileManager().createMe(ada);
    device.SetString("mail:keys", "1:");
    device.SetString("HatchingEggPos0", "egg");
    FillDisk();
    ProfileManager().createMe(bea);
    EXPECT_FALSE(device.Has("mail:keys"));
    // Simulates a restart after the program was killed.
    ProfileManager().createMe(ada);
    EXPECT_EQ(device.GetString("mail:keys"), "1:");
    EXPECT_EQ(device.GetString("HatchingEggPos0"), "egg");
}

TEST_F(StartOnDevice, UnwritableDownloadFolderShowsStorageError) {
    host::WriteFile(data / "downloads", "no folder can be here");
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_EQ(Message(), LanguageMgr::getText("error/storage"));
    std::filesystem::remove(data / "downloads");
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(PlayToTitle());
}

struct StartOnDamagedDevice : StartOnDevice {
    StartOnDamagedDevice() : StartOnDevice("{") {}
};

TEST_F(StartOnDamagedDevice, WarnsBeforeCreatingNewAccount) {
    ASSERT_TRUE(PlayToNewPlayer());
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(0.5);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    host::Finger().Tap(startButton);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_TRUE(PlayToName());
}

TEST_F(Start, ADamagedDownloadIsFetchedAgain) {
    ASSERT_TRUE(PlayToTitle());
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
    EXPECT_TRUE(PlayToTitle());

    // Individual images aren't loaded until the player taps the start button.
    damage([](std::string& bytes) {
        const std::size_t picture = bytes.find("PNG");
        if (picture != std::string::npos) bytes[picture] = '?';
    });
    ASSERT_TRUE(RunUntil([] { return !Title(); }));
    ASSERT_TRUE(PlayToTitle());
    host::Finger().Tap(startButton);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ASSERT_TRUE(RunUntil([] { return !Title(); }));
    ASSERT_TRUE(PlayToTitle());
    StartServer();
    MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
    host::Finger().Tap(startButton);
    EXPECT_TRUE(PlayToPopup<CreateProfileHUD>());
}

TEST_F(Start, BuiltInTextsReplaceMissingServerTexts) {
    const auto older = folder / "bundles";
    std::filesystem::copy("assets/bundles", older, std::filesystem::copy_options::recursive);
    const auto file = older / "staticdata/lang.json~";
    Json texts = ParseJson(*host::ReadFile(file), "texts");
    for (Json& language : texts["langData"]) {
        for (Json& text : language["languageKeyValuePairs"]) {
            if (text["key"] == "trade/all") text["key"] = "trade/more";
            if (text["key"] == "trade/title") text["value"] = "Bazaar";
        }
    }
    host::WriteFile(file, texts.dump());
    packed = practice::PackAssets(older, files.Address());
    files.SetFiles(packed);
    ASSERT_TRUE(RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    EXPECT_NE(LanguageMgr::getText("trade/all"), "trade/all");
    EXPECT_EQ(LanguageMgr::getText("trade/title"), "Bazaar");
}

TEST_F(Start, DamagedTablesAreReportedAndRolledBack) {
    const auto good = packed;
    const auto bundles = folder / "bundles", data = bundles / "staticdata/data.json~";
    std::filesystem::copy("assets/bundles", bundles, std::filesystem::copy_options::recursive);
    Json tables = ParseJson(*host::ReadFile(data), "tables");
    const auto offer = [&] {
        packed = practice::PackAssets(bundles, files.Address());
        files.SetFiles(packed);
    };
    const auto repair = [&] {
        files.SetFiles(good);
        app.RunFor(0.5);
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        return PlayToTitle();
    };
    std::filesystem::remove(data);
    offer();
    ASSERT_TRUE(PlayToPopup<CommonHUD>()) << "the tables are missing";
    ASSERT_TRUE(repair());
    const int32_t count = Service<StaticDataContainer>().GetItemData().Count();

    tables["itemData"].push_back(tables["itemData"].back());
    host::WriteFile(data, tables.dump());
    host::WriteFile(bundles / "staticdata/lang.json~", "{");
    offer();
    SceneManager::Instance().replaceScene("BeforeStart");
    ASSERT_TRUE(PlayToPopup<CommonHUD>()) << "the texts are damaged";
    ASSERT_TRUE(repair());
    EXPECT_EQ(Service<StaticDataContainer>().GetItemData().Count(), count);
}

TEST_F(Start, ProgressBarShowsDownloadedPercentage) {
    ASSERT_TRUE(RunUntil(
        [] { return Title() && Title()->CurrentStatus() == GameStartScene::Status::Assets; }));
    const auto shown = [](std::string_view count) {
        AAssetBundleDownloadManager::Instance().OnAssetBundleDownloadProgessEvent(count, 0.5f);
        const host::Node& page =
            SceneManager::Instance().getScene()->GetUIHolder().Current()->GetNode();
        return page.Find("LoadingBar/Status/Percentage/TxtValue")->Get<UIText>()->GetText();
    };
    EXPECT_EQ(shown("(3/12)"), "25%");
    EXPECT_EQ(shown("(0/1)"), "50%");
}

TEST_F(Start, UnreadableVersionFileIsRequestedAgain) {
    const std::string good = packed[practice::versionFile];
    packed[practice::versionFile] = "{";
    files.SetFiles(packed);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    packed[practice::versionFile] = good;
    files.SetFiles(packed);
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(PlayToTitle());
}

TEST_F(Start, ConfirmingNetworkErrorRetriesAtOnce) {
    const Log::Capture log;
    files.SetFiles({});
    ASSERT_TRUE(RunUntil([&] { return log.Count("OnDownloadTaskFail") == 4; }));
    // The next automatic attempt would start after 8 seconds, but hardly any game time passes here.
    const auto confirm = [&](auto condition) {
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        return RunUntil(condition, 0.0001);
    };
    const auto isTold = [] { return HUDController::Instance().AnyAlert(); };
    ASSERT_TRUE(confirm(isTold)) << "the download still fails";
    EXPECT_EQ(log.Count("OnDownloadTaskFail"), 5);
    app.RunFor(0.5);
    files.SetFiles(packed);
    EXPECT_TRUE(
        confirm([] { return Title()->CurrentStatus() != GameStartScene::Status::Version; }));
}

TEST_F(Start, ErrorNamesUnreachableServer) {
    files.SetFiles({});
    Service<Settings>().chosenServer = "192.168.1.20";
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_THAT(Message(), testing::HasSubstr("192.168.1.20"));
}

TEST_F(Start, OutdatedProgramOpensUpdatePopup) {
    Announce("appversion_android", "99.0");
    ASSERT_TRUE(PlayToPopup<AppUpdateHUD>());
    app.RunFor(1);
    EXPECT_EQ(files.SentCount(), 1);
    EXPECT_EQ(Title()->CurrentStatus(), GameStartScene::Status::Version);
}

TEST_F(Start, ClosedServerShowsMaintenanceMessage) {
    Announce("serverStatus", "closed");
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_EQ(Title()->CurrentStatus(), GameStartScene::Status::Assets);
    EXPECT_EQ(Message(), LanguageMgr::getText("common/maintenance"));
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(app.IsQuitting());
}

TEST_F(Start, QuitCanBeCancelledAndCacheDeleted) {
    ASSERT_TRUE(PlayToTitle());
    for (int i = 0; i < 2; ++i) {
        MainApplication::Instance().OnBackPressed();
        MainApplication::Instance().OnBackPressed();
        app.RunFor(0.5);
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
        app.RunFor(0.5);
        EXPECT_FALSE(HUDController::Instance().AnyAlert() || app.IsQuitting());
    }

    const int sent = files.SentCount();
    host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnDelCache");
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ASSERT_TRUE(RunUntil([] { return !Title(); }));
    ASSERT_TRUE(PlayToTitle());
    EXPECT_EQ(files.SentCount(), 2 * sent);
}

}  // namespace
}  // namespace ruvo
