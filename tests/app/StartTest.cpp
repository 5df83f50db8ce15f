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

/// The whole way from the start of the program into the game, with the real servers.
struct Start : Game {
    explicit Start(host::Application::Options options = {}) : Game(std::move(options)) {
        packed = practice::PackAssets("assets/bundles", files.Address());
        files.Offer(packed);
        Service<Settings>().versionPath = files.Address() + practice::versionFile;
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        MainApplication::Instance().StartGame();
    }

    template <class Condition>
    bool PlayUntil(Condition condition, double frame = 1.0 / 60) {
        return ruvo::PlayUntil(app, condition, frame);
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
    /// Nothing is awaited at the title.
    static bool PlaysNothing() {
        return Title() && Title()->CurrentStatus() == GameStartScene::Status::Finish &&
               !NetworkHelper::Instance().isConnected() &&
               !NetworkHelper::Instance().IsConnecting() && !HUDController::Instance().AnyAlert();
    }
    /// An account that this device remembers plays at home.
    bool PlayAtHome() {
        if (!PlayUntil([] { return Service<StaticDataContainer>().IsLoaded(); })) return false;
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
        return PlayUntil([] { return Scene() == "Home"; });
    }
    /// Closes a popup that leads to the title or stands there.
    bool ConfirmAndPlay() {
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        return PlayUntil(PlaysNothing) && PlayFromTitle();
    }

    template <class Popup>
    bool PlayToPopup() {
        return PlayUntil([] { return HUDController::Instance().findHUD<Popup>() != nullptr; });
    }

    /// What the popup says.
    static std::string Message() {
        const host::Node& popup = HUDController::Instance().findHUD<CommonHUD>()->GetNode();
        return popup.Find("Bg/ContentContainer/Container/Text")->Get<UIText>()->GetText();
    }

    practice::FileServer files;
    practice::WebFiles packed;
    uint16_t port = 0;
    bool isTaught = false;
    std::unique_ptr<practice::PracticeServer> server;
    Subscription patience = KeepPatience(app);
};

TEST_F(Start, TimeWaitsWhileTheGameIsMinimised) {
    ASSERT_TRUE(PlayToTitle());
    const auto& clock = Service<host::Clock>();
    app.SetPaused(true);
    app.Frame();
    const double left = clock.Time();
    app.PlayFor(5);
    EXPECT_EQ(clock.Time(), left);
    app.SetPaused(false);
    app.PlayFor(5);
    EXPECT_GT(clock.Time(), left + 4);
}

TEST_F(Start, NeedsNoDownloadsWhenDevelopersWantNone) {
    files.Offer({});
    MainApplication::Instance().useLocalData = true;
    ASSERT_TRUE(PlayToTitle());
    StartServer();
    host::Finger().Tap(startButton);
    ASSERT_TRUE(PlayToPopup<CreateProfileHUD>());
    EXPECT_TRUE(Service<CCSpriteController>().getSpriteByName("UI_Tutorial_Ruvo_01_1"));
}

TEST_F(Start, LeadsANewPlayerHomeAndBackAfterALostConnection) {
    // The server reads the tables that the first download brings.
    ASSERT_TRUE(PlayUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    StartServer();
    MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
    ASSERT_TRUE(PlayToTitle());

    host::Finger().Tap(startButton);
    const auto popup = [] { return HUDController::Instance().findHUD<CreateProfileHUD>(); };
    ASSERT_TRUE(PlayUntil([&] { return popup() != nullptr; }));
    popup()->GetNode().GetBelow<host::InputField>()->SetText("Mochi");
    // The line breaks while the player thinks about the name.
    server.reset();
    StartServer();
    ASSERT_TRUE(PlayUntil([] { return !NetworkHelper::Instance().isConnected(); }));
    app.PlayFor(0.5);
    host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Home"; }));
    EXPECT_EQ(Me().Alias(), "Mochi");

    server.reset();
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Loading"; }));
    StartServer();
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Home"; }));
    EXPECT_EQ(Me().Alias(), "Mochi");
    EXPECT_EQ(Service<ProfileManager>().requestedAccount, Me().UniqueIdentitifer())
        << "no other account may answer the way back";

    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(PlayToTitle());
    EXPECT_FALSE(Service<ProfileManager>().IsSignedIn());

    ASSERT_TRUE(PlayFromTitle());
    server.reset();
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    StartServer();
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Home"; })) << "the way back needs no tap";

    // Now the player gives up.
    server.reset();
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.PlayFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ASSERT_TRUE(PlayToTitle());
    StartServer();
    app.PlayFor(5);
    EXPECT_TRUE(PlaysNothing());
    EXPECT_FALSE(Service<ProfileManager>().IsSignedIn());
}

/// A game server that takes the first request and then misbehaves.
struct Trouble {
    enum class Kind { Silence, HangUp, Refusal, Refusals, Nonsense, Noise };

    Trouble(Kind kind, uint16_t port)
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
                send(EncodeAnswer(InnerGamePacketType::kReceivedError, MPError{}));
            }
            if (kind == Kind::Nonsense) {
                send(EncodeAnswer(InnerGamePacketType::kAccountReceived, MPProfile{}));
            }
            if (kind == Kind::Noise) send({0});
            if (kind == Kind::Refusals) {
                const auto number = static_cast<std::size_t>(requests);
                send(number < refusals.size()
                         ? EncodeAnswer(InnerGamePacketType::kReceivedError,
                                        MPError{.errorMsg = refusals[number]})
                         : EncodeAnswer(InnerGamePacketType::kAccountReceived, next));
                if (hangsUp && number < refusals.size()) socket->Close();
            }
            ++requests;
            Read(std::move(socket));
        });
    }

    Kind kind;
    /// One for each request, and who is let in after them.
    std::vector<std::string> refusals;
    bool hangsUp = false;
    MPProfile next;
    std::atomic<int> requests = 0;
    std::vector<uint8_t> room = std::vector<uint8_t>(4096);
    host::Network network;
    host::TcpListener listener;
};

TEST_F(Start, FromAnyTroubleWithTheServerAFewTapsLeadHome) {
    ASSERT_TRUE(PlayAtHome());

    for (const bool isAtTitle : {false, true}) {
        for (const auto kind :
             {Trouble::Kind::Silence, Trouble::Kind::HangUp, Trouble::Kind::Refusal,
              Trouble::Kind::Nonsense, Trouble::Kind::Noise}) {
            SCOPED_TRACE(std::string(isAtTitle ? "title " : "reconnecting ") +
                         std::to_string(static_cast<int>(kind)));
            if (isAtTitle) {
                NetworkHelper::Instance().Disconnect(true);
                ASSERT_TRUE(PlayToTitle());
            }
            server.reset();
            {
                const Trouble trouble(kind, port);
                if (isAtTitle) host::Finger().Tap(startButton);
                ASSERT_TRUE(PlayUntil([&] { return trouble.requests > 0; }));
                // Whoever waits for a silent server misses nothing.
                if (kind == Trouble::Kind::Silence) patience = {};
                app.PlayFor(2);
                patience = KeepPatience(app);
            }
            StartServer();
            int taps = 0;
            while (Scene() != "Home" && taps < 5) {
                ASSERT_TRUE(PlayUntil([] {
                    return Scene() == "Home" || HUDController::Instance().findHUD<CommonHUD>() ||
                           (Scene() == "MainGameStart" && PlaysNothing());
                }));
                app.PlayFor(0.5);
                if (HUDController::Instance().findHUD<CommonHUD>()) {
                    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
                    ++taps;
                } else if (Scene() == "MainGameStart") {
                    host::Finger().Tap(startButton);
                    ++taps;
                }
                app.PlayFor(0.5);
            }
            ASSERT_EQ(Scene(), "Home");
        }
    }
}

TEST_F(Start, AServerThatLetsNobodyInLeavesTimeToGiveUp) {
    ASSERT_TRUE(PlayAtHome());
    server.reset();
    const Trouble trouble(Trouble::Kind::HangUp, port);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    const int requests = trouble.requests;
    // The game looks for the server meanwhile, which takes real time.
    const double end = Service<host::Clock>().RealTime() + 5;
    PlayUntil([&] { return Service<host::Clock>().RealTime() > end; });
    EXPECT_TRUE(HUDController::Instance().findHUD<CommonHUD>());
    EXPECT_EQ(trouble.requests, requests);
}

TEST_F(Start, OnlyAChangedServerLeadsOverTheTitle) {
    ASSERT_TRUE(PlayAtHome());
    struct Change {
        const char *key, *value;
        /// Changes nothing that the game reads.
        bool isIdle;
    };
    for (const bool hasGivenUp : {false, true}) {
        for (const auto& [key, value, isIdle] :
             {Change{"time", hasGivenUp ? "12:05" : "12:00", true},
              Change{"shareUrl", hasGivenUp ? "https://b/" : "https://a/", false}}) {
            SCOPED_TRACE(value);
            server.reset();
            ASSERT_TRUE(hasGivenUp ? PlayToPopup<CommonHUD>()
                                   : PlayUntil([] { return Scene() == "Loading"; }));
            Announce(key, value);
            StartServer();
            // From the title, nobody gets home without a tap.
            if (!isIdle) ASSERT_TRUE(PlayUntil(PlaysNothing) && PlayFromTitle());
            ASSERT_TRUE(PlayUntil([] { return Scene() == "Home"; }));
        }
    }
    // In some places a page for visitors answers for all others.
    server.reset();
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Loading"; }));
    for (auto& [path, file] : packed) file = "{}";
    files.Offer(packed);
    StartServer();
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Home"; }));
}

TEST_F(Start, NobodyLeavesALessonWithTheBackKey) {
    ASSERT_TRUE(PlayAtHome());
    MainApplication::Instance().OnBackPressed();
    EXPECT_FALSE(HUDController::Instance().findHUD<CommonHUD>());
}

TEST_F(Start, TheNewerOfTwoDevicesStays) {
    ASSERT_TRUE(PlayAtHome());

    Peer newer(port);
    newer.Send(C2SLoginAccount::Build(Def::Platform, host::DeviceId(),
                                      Service<ProfileManager>().UniqueIdentifier(), ""));
    ASSERT_TRUE(PlayUntil([] { return Scene() == "MainGameStart"; }));
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.PlayFor(5);
    EXPECT_EQ(Scene(), "MainGameStart");
    newer.Send(C2SRequestOTP::Build());
    newer.Await(InnerGamePacketType::kAccountGenerateOTPReceived);
}

TEST_F(Start, ADeviceThatComesBackLeavesANewerOneAlone) {
    ASSERT_TRUE(PlayAtHome());
    app.PlayFor(2);
    const std::string id = Service<ProfileManager>().UniqueIdentifier();
    NetworkHelper::Instance().Disconnect(false);
    // The game's clock stands, so that the other one is faster.
    Peer newer(port);
    newer.Send(C2SLoginAccount::Build(Def::Platform, host::DeviceId(), id, ""));
    newer.Await<MPProfile>(InnerGamePacketType::kAccountReceived);

    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_EQ(Scene(), "MainGameStart");
    EXPECT_EQ(Message(), LanguageMgr::getText("error/code/115"));
    app.PlayFor(2);
    newer.Send(C2SRequestOTP::Build());
    newer.Await(InnerGamePacketType::kAccountGenerateOTPReceived);
    EXPECT_TRUE(ConfirmAndPlay());
}

TEST_F(Start, ACreatureOfTheEarlierGameComesAfterTheLoginAndOnce) {
    const std::string link =
        "id=PAAAABBDAAEAAAAQTAACAAAAEFMAAwAAABBLAAQAAAAQRQAFAAAAEHBpZAAGAAAAAnVpZAACAAAAeAAA";
    const auto hand = [&] { MainApplication::Instance().GetNode().Send("receivedContent", link); };
    const Log::Capture log;
    hand();
    isTaught = true;
    ASSERT_TRUE(PlayAtHome());
    const auto& mine = Me().Ruvos();
    const int before = mine.GetCount();
    ASSERT_TRUE(PlayUntil([&] {
        if (HUD* const shown = Service<host::Scenes>().FindComponent<HUD>()) shown->Dismiss();
        return mine.GetCount() == before + 1;
    }));
    hand();
    EXPECT_EQ(log.Count("Request: kAccountTransferPet"), 1) << "it is asked for once";
}

/// A device that keeps what it stores, as long as it has room.
struct StartOnDevice : Start {
    explicit StartOnDevice(std::string_view secrets = "{}")
        : Start({.dataFolder = Prepare(secrets)}) {}
    ~StartOnDevice() override { std::filesystem::remove_all(data); }

    static std::filesystem::path Prepare(std::string_view secrets) {
        host::WriteFile(data / "secrets.json", secrets);
        return data;
    }
    /// Files are written under this name first.
    void FillDisk() const { std::filesystem::create_directories(data / "secrets.json.new/full"); }
    void MakeRoom() const { std::filesystem::remove_all(data / "secrets.json.new"); }

    bool PlayToNewPlayer() {
        if (!PlayUntil([] { return Service<StaticDataContainer>().IsLoaded(); })) return false;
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
            .GetBelow<host::InputField>()
            ->SetText("Mochi");
        app.PlayFor(0.5);
        return true;
    }

    void LeaveServer() {
        NetworkHelper::Instance().Disconnect(true);
        ASSERT_TRUE(PlayToTitle());
        server.reset();
    }
    /// Types an account with a password, and waits for what becomes of it.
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
        app.PlayFor(0.5);
        host::Finger().Tap("InputHUD/Bg/Buttons/BtnConfirm");
        ASSERT_TRUE(PlayToPopup<CommonHUD>());
    }

    static inline const std::filesystem::path data =
        std::filesystem::temp_directory_path() / ("ruvo-start-" + std::to_string(getpid()));
};

TEST_F(StartOnDevice, WithoutRoomForALoginSaysSoUntilThereIsSome) {
    FillDisk();
    ASSERT_TRUE(PlayToNewPlayer());
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_EQ(Message(), LanguageMgr::getText("login/notStorable"));
    app.PlayFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.PlayFor(0.5);
    MakeRoom();
    host::Finger().Tap(startButton);
    ASSERT_TRUE(PlayToName());
    host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
    FillDisk();
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Home"; }));
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_FALSE(Service<ProfileManager>().IsStored());
    app.PlayFor(0.5);
    MakeRoom();
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_TRUE(Service<ProfileManager>().IsStored());
}

TEST_F(StartOnDevice, ComesBackToAnAccountThatMovedToItUnheard) {
    ASSERT_TRUE(PlayUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    std::string id;
    {
        practice::Accounts accounts(folder / "accounts");
        id = accounts.Create("another", "Mochi").Id();
    }
    StartServer();
    server.reset();
    MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
    ASSERT_TRUE(PlayToTitle());
    // Only the server knows whether these letters are as good as small ones.
    std::string typed = id;
    std::ranges::transform(typed, typed.begin(), [](char c) { return std::toupper(c); });
    {
        const Trouble trouble(Trouble::Kind::HangUp, port);
        LoadProfile(typed + " ");
    }
    EXPECT_NE(host::ReadFile(data / "secrets.json")->find(typed), std::string::npos)
        << "a player who is killed now can't come back";

    {
        practice::Accounts accounts(folder / "accounts");
        accounts.Change(id).device = host::DeviceId();
        accounts.Save(*accounts.Find(id));
    }
    StartServer();
    app.PlayFor(0.5);
    ASSERT_TRUE(ConfirmAndPlay());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), id);

    // A password that never arrived changes nothing.
    Service<ProfileManager>().AwaitAccount("somebody");
    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(PlayToTitle());
    ASSERT_TRUE(PlayFromTitle());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), id);

    // Nor does one that a server refuses, whatever it says.
    NetworkHelper::Instance().Disconnect(true);
    ASSERT_TRUE(PlayToTitle());
    server.reset();
    {
        Trouble trouble(Trouble::Kind::Refusal, port);
        // Whoever would be replaced is told first, and can stay.
        for (const char* const answer : {"BtnNo", "BtnYes"}) {
            LoadProfile("somebody");
            EXPECT_THAT(Message(), testing::HasSubstr(id));
            EXPECT_EQ(ProfileManager().UniqueIdentifier(), id);
            app.PlayFor(0.5);
            host::Finger().Tap(Format("TroviHUD/Bg/Buttons/{0}", answer));
            app.PlayFor(0.5);
        }
        ASSERT_TRUE(PlayToPopup<CommonHUD>());
        EXPECT_EQ(Message(), LanguageMgr::getText("error/code/"));
        EXPECT_EQ(ProfileManager().UniqueIdentifier(), id);

        // Nor when the game ends before the server has refused it.
        Service<ProfileManager>().AwaitAccount("somebody");
        trouble.requests = 0;
        app.PlayFor(0.5);
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        app.PlayFor(0.5);
        host::Finger().Tap(startButton);
        EXPECT_TRUE(PlayUntil([&] { return trouble.requests == 2; }))
            << "the device's own is tried";
    }

    // One that came unheard takes the place of the device's own.
    std::string next;
    {
        practice::Accounts accounts(folder / "accounts");
        next = accounts.Create(host::DeviceId(), "Pudding").Id();
    }
    Service<ProfileManager>().AwaitAccount(next);
    StartServer();
    app.PlayFor(0.5);
    ASSERT_TRUE(ConfirmAndPlay());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), next);

    // Once it has moved on, the earlier one doesn't come back without a word.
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

TEST_F(StartOnDevice, AnAccountThatIsRefusedForAMomentComesInAtTheNextStart) {
    ASSERT_TRUE(PlayAtHome());
    auto& profiles = Service<ProfileManager>();
    const std::string ada = profiles.UniqueIdentifier();
    LeaveServer();
    std::string bea;
    {
        practice::Accounts accounts(folder / "accounts");
        bea = accounts.Create(profiles.DeviceId(), "Bea").Id();
        // The line broke before the answer to her password.
        profiles.AwaitAccount(bea);
        Trouble busy(Trouble::Kind::Refusals, port);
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

    // Nobody waits any more for one that was typed before another one, or before a new game.
    LeaveServer();
    profiles.AwaitAccount(ada);
    profiles.AwaitAccount(bea);
    for (int start = 0; start < 2; ++start) {
        StartServer();
        ASSERT_TRUE(PlayFromTitle());
        EXPECT_EQ(Me().UniqueIdentitifer(), bea) << start;
        LeaveServer();
    }
    profiles.AwaitAccount(ada);
    profiles.requestedAccount.clear();
    NetProfile cleo;
    cleo.uuid = "cleo";
    profiles.createMe(cleo);
    EXPECT_EQ(profiles.Logins()[0].account, "cleo");
}

TEST_F(StartOnDevice, AMistypedIdKeepsNobodyOutWhateverTheNumbersOfRefusalsMean) {
    ASSERT_TRUE(PlayAtHome());
    auto& profiles = Service<ProfileManager>();
    LeaveServer();
    Trouble trouble(Trouble::Kind::Refusals, port);
    trouble.next =
        practice::Accounts(folder / "accounts").Find(profiles.UniqueIdentifier())->profile;
    profiles.AwaitAccount("somebody");
    // This one is busy at first, and then knows nobody of that name.
    trouble.refusals = {"102", "102", "7"};
    host::Finger().Tap(startButton);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.PlayFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.PlayFor(0.5);
    EXPECT_TRUE(PlayFromTitle());

    // Another one hangs up on whom it refuses.
    LeaveServer();
    profiles.AwaitAccount("nobody");
    trouble.requests = 0;
    trouble.refusals = {"7"};
    trouble.hangsUp = true;
    host::Finger().Tap(startButton);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.PlayFor(0.5);
    EXPECT_TRUE(ConfirmAndPlay());
}

TEST_F(StartOnDevice, BeginsAnewWhenItsAccountIsUnknownAndComesBackWhenItIsKnownAgain) {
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
        app.PlayFor(0.5);
        host::Finger().Tap(Format("TroviHUD/Bg/Buttons/{0}", answer));
        app.PlayFor(0.5);
    }
    ASSERT_TRUE(PlayToName());
    EXPECT_EQ(Service<ProfileManager>().UniqueIdentifier(), former) << "until there is a new one";
    host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Home"; }));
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

TEST_F(StartOnDevice, AVisitorHasAPlayerWithEachFriend) {
    // Her friend's server is so old that it doesn't say who it is.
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
        EXPECT_TRUE(PlayUntil([] { return Scene() == "Home"; }));
        return profiles.UniqueIdentifier();
    };
    visit("Bea's friend");
    const std::string bea = beginAnew();
    visit("Ada's friend");
    ASSERT_TRUE(PlayUntil([] { return Scene() == "Home"; }));
    EXPECT_EQ(profiles.UniqueIdentifier(), ada);
    const std::string device = profiles.DeviceId();
    visit("Cleo's friend");
    ASSERT_TRUE(PlayToName());
    EXPECT_EQ(profiles.requestedAccount, "") << "it hears of no other account";
    EXPECT_NE(profiles.DeviceId(), device);
    const std::string cleo = beginAnew();
    for (const auto& [friendsServer, player] :
         {std::pair("Bea's friend", bea), {"Ada's friend", ada}, {"Cleo's friend", cleo}}) {
        visit(friendsServer);
        ASSERT_TRUE(PlayUntil([] { return Scene() == "Home"; }));
        EXPECT_EQ(profiles.UniqueIdentifier(), player);
    }
}

TEST_F(StartOnDevice, LoginsOfVersionsBeforeAreShownToNewServersUntilTheirOwnIsFound) {
    ASSERT_TRUE(PlayUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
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
        << "at home, those without a server first";
    profiles.Visit("", "x");
    EXPECT_EQ(tried(), "cleo/x ada/old bea/old dora/older ");
    EXPECT_EQ(profiles.UniqueIdentifier(), "cleo");
    // Its accounts are a copy that lacks the id.
    profiles.Visit("new", "new");
    EXPECT_EQ(profiles.UniqueIdentifier(), "");
    NetProfile cleo;
    cleo.uuid = "cleo";
    profiles.createMe(cleo);
    EXPECT_EQ(tried(), "cleo/x ada/old bea/old dora/older ");
    profiles.Visit("another", "another");
    EXPECT_EQ(tried(), "ada/old bea/old dora/older ");
}

TEST_F(StartOnDevice, APasswordLeavesForTheAccountThatWasTyped) {
    ASSERT_TRUE(PlayUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    Service<host::SecretStore>().Set("device-id at before", "x");
    Service<host::SecretStore>().Set("token-key at before", "cleo");
    ProfileManager profiles;
    // The friend's server has another id than it had then, and somebody else has begun there.
    profiles.Visit("now", "now");
    NetProfile dora;
    dora.uuid = "dora";
    profiles.createMe(dora);
    // Some servers tell capitals from small letters, and the line may break after wrong ones.
    for (const char* const typed : {"CLEO", "Cleo"}) {
        EXPECT_TRUE(profiles.AwaitAccount(typed));
        EXPECT_EQ(profiles.Logins().at(0).account, typed);
    }
    NetProfile cleo;
    cleo.uuid = "Cleo";
    profiles.createMe(cleo);
    EXPECT_THAT(profiles.Logins(), testing::ElementsAre(testing::Field(&Login::account, "Cleo"),
                                                        testing::Field(&Login::account, "dora")));
}

TEST_F(StartOnDevice, WhatBelongsToAPlayerStaysTheirsWhenALoginIsNotNoted) {
    ASSERT_TRUE(PlayUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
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
    // The program is killed and started again.
    ProfileManager().createMe(ada);
    EXPECT_EQ(device.GetString("mail:keys"), "1:");
    EXPECT_EQ(device.GetString("HatchingEggPos0"), "egg");
}

TEST_F(StartOnDevice, WithoutRoomForDownloadsSaysSoWithoutTechnicalWords) {
    host::WriteFile(data / "downloads", "no folder can be here");
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_EQ(Message(), LanguageMgr::getText("error/storage"));
    std::filesystem::remove(data / "downloads");
    app.PlayFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(PlayToTitle());
}

struct StartOnDamagedDevice : StartOnDevice {
    StartOnDamagedDevice() : StartOnDevice("{") {}
};

TEST_F(StartOnDamagedDevice, TellsHowToComeBackBeforeThereIsANewAccount) {
    ASSERT_TRUE(PlayToNewPlayer());
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.PlayFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.PlayFor(0.5);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    host::Finger().Tap(startButton);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.PlayFor(0.5);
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
    ASSERT_TRUE(PlayUntil([] { return !Title(); }));
    EXPECT_TRUE(PlayToTitle());

    // A single picture is opened only when the player wants to begin.
    damage([](std::string& bytes) {
        const std::size_t picture = bytes.find("PNG");
        if (picture != std::string::npos) bytes[picture] = '?';
    });
    ASSERT_TRUE(PlayUntil([] { return !Title(); }));
    ASSERT_TRUE(PlayToTitle());
    host::Finger().Tap(startButton);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    app.PlayFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ASSERT_TRUE(PlayUntil([] { return !Title(); }));
    ASSERT_TRUE(PlayToTitle());
    StartServer();
    MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
    host::Finger().Tap(startButton);
    EXPECT_TRUE(PlayToPopup<CreateProfileHUD>());
}

TEST_F(Start, WhatAnOlderServerHasNoTextForIsSaidInTheGamesOwn) {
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
    files.Offer(packed);
    ASSERT_TRUE(PlayUntil([] { return Service<StaticDataContainer>().IsLoaded(); }));
    EXPECT_NE(LanguageMgr::getText("trade/all"), "trade/all");
    EXPECT_EQ(LanguageMgr::getText("trade/title"), "Bazaar");
}

TEST_F(Start, ABadVersionOfTheTablesIsToldAndLeavesNothingBehind) {
    const auto good = packed;
    const auto bundles = folder / "bundles", data = bundles / "staticdata/data.json~";
    std::filesystem::copy("assets/bundles", bundles, std::filesystem::copy_options::recursive);
    Json tables = ParseJson(*host::ReadFile(data), "tables");
    const auto offer = [&] {
        packed = practice::PackAssets(bundles, files.Address());
        files.Offer(packed);
    };
    const auto repair = [&] {
        files.Offer(good);
        app.PlayFor(0.5);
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

TEST_F(Start, TheBarTellsHowManyBundlesAreThereOrHowMuchOfASingleOne) {
    ASSERT_TRUE(PlayUntil(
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

TEST_F(Start, AnUnreadableVersionFileIsAskedForAgain) {
    const std::string good = packed[practice::versionFile];
    packed[practice::versionFile] = "{";
    files.Offer(packed);
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    packed[practice::versionFile] = good;
    files.Offer(packed);
    app.PlayFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(PlayToTitle());
}

TEST_F(Start, WhoHasReadThatTheGameCannotBeReachedWaitsNoLonger) {
    const Log::Capture log;
    files.Offer({});
    ASSERT_TRUE(PlayUntil([&] { return log.Count("OnDownloadTaskFail") == 4; }));
    // The next pause would take 8 seconds, but the game's clock almost stands.
    const auto confirm = [&](auto condition) {
        host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        return PlayUntil(condition, 0.0001);
    };
    const auto isTold = [] { return HUDController::Instance().AnyAlert(); };
    ASSERT_TRUE(confirm(isTold)) << "it still fails";
    EXPECT_EQ(log.Count("OnDownloadTaskFail"), 5);
    app.PlayFor(0.5);
    files.Offer(packed);
    EXPECT_TRUE(
        confirm([] { return Title()->CurrentStatus() != GameStartScene::Status::Version; }));
}

TEST_F(Start, WhoNamesAServerReadsThatNoneIsThere) {
    files.Offer({});
    Service<Settings>().chosenServer = "192.168.1.20";
    ASSERT_TRUE(PlayToPopup<CommonHUD>());
    EXPECT_THAT(Message(), testing::HasSubstr("192.168.1.20"));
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
    EXPECT_EQ(Message(), LanguageMgr::getText("common/maintenance"));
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
