#include <gmock/gmock.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <unistd.h>

#include <thread>

#include "base/Log.h"
#include "connection/MessageDump.h"
#include "connection/NetworkHelper.h"
#include "connection/UNetworkReachability.h"
#include "connection/answers/MainGameControl.h"
#include "connection/answers/MessageHandlers.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/Team.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "practice-server/PracticeServer.h"
#include "tests/StaticData.h"
#include "tests/screens/Patience.h"
#include "tests/ui/Game.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/CreateProfileHUD.h"
#include "ui/popups/HUDController.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/Catalogue.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/messages/MarketRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

using Bytes = std::vector<uint8_t>;

Bytes PackMessage(const MessageBody& body) {
    return Packet{PacketType::kStreamPacket, body}.ToByteArray();
}

/// A server that sends only what the test specifies.
struct ScriptedServer {
    uint16_t Port() const { return listener.Port(); }

    void SendMessage(const MessageBody& body) { Send(PackMessage(body)); }
    void Send(const Bytes& bytes) {
        while (!client) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        client.load()->Send(bytes);
    }
    /// Returns all bytes received so far.
    Bytes Received() {
        std::lock_guard guard(mutex);
        return received;
    }
    void Read(const std::shared_ptr<host::TcpSocket>& socket) {
        socket->Read(buffer, [this, socket](std::size_t count) {
            if (count == 0) return;
            {
                std::lock_guard guard(mutex);
                received.insert(received.end(), buffer.data(), buffer.data() + count);
            }
            Read(socket);
        });
    }

    std::mutex mutex;
    Bytes received, buffer = Bytes(4096);
    std::shared_ptr<host::TcpSocket> ownedSocket;
    std::atomic<host::TcpSocket*> client = nullptr;
    host::Network serverNetwork;
    host::TcpListener listener{
        serverNetwork, {"127.0.0.1", 0}, [this](std::shared_ptr<host::TcpSocket> c) {
            ownedSocket = std::move(c);
            Read(ownedSocket);
            client = ownedSocket.get();
        }};
};

/// A fixture that records the events of the game's connection.
struct Connection : Game {
    Connection() {
        RecordEvent(NotificationDef::kEventSocketStartConnect, "start");
        RecordEvent(NotificationDef::kEventSocketConnected, "connected");
        RecordEvent(NotificationDef::kEventSocketDisconnected, "disconnected");
    }

    void RecordEvent(std::string_view event, const std::string& name) {
        subscriptions.push_back(
            NotificationHelper::Instance().getNotificationEventList(event).Subscribe(
                [this, name](const AnyRef&) { events.push_back(name); }));
    }
    bool WaitForEvent(std::string_view name) {
        return RunUntil([&] { return !events.empty() && events.back() == name; });
    }

    /// Runs frames until the condition holds. Uses tiny time steps, so that only the network makes
    /// progress.
    template <class Condition>
    bool RunUntil(Condition condition) {
        return ruvo::RunUntil(app, condition, 0.0001);
    }
    /// Connects to a server on this computer, and waits until the loading popup closes.
    bool Connect(uint16_t port) {
        network.ConnectSocket("127.0.0.1", port);
        return WaitForEvent("connected") && RunUntil([] { return Count<LoadingHUD>() == 0; });
    }

    template <class T>
    static int Count() {
        return static_cast<int>(Service<host::Scenes>().FindComponents<T>().size());
    }

    /// The game shows an error if it hasn't connected after this many seconds.
    static constexpr double connectTimeout = 3;
    /// The game disconnects if a request remains unanswered for this many seconds, but not after
    /// half the time.
    static constexpr double responseTimeout = 20;

    std::vector<Subscription> subscriptions;
    std::vector<std::string> events;
    NetworkHelper& network = NetworkHelper::Instance();
};

TEST_F(Connection, SecondAttemptIsIgnoredWhileConnecting) {
    ScriptedServer server;
    network.ConnectSocket("127.0.0.1", server.Port());
    ASSERT_TRUE(Connect(server.Port()));
    EXPECT_THAT(events, ElementsAre("start", "connected"));
}

TEST_F(Connection, ReconnectNeedsPreviousServer) {
    network.Reconnect();
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(Connection, UnknownServerCausesError) {
    network.ConnectSocket("nowhere.invalid", 1);
    EXPECT_THAT(events, ElementsAre("start", "disconnected"));
    EXPECT_EQ(Count<CommonHUD>(), 1);
}

TEST_F(Connection, RequestsWhileDisconnectedShowOneError) {
    network.send(C2SRequestOTP::Build());
    network.send(C2SRequestOTP::Build());
    EXPECT_EQ(Count<CommonHUD>(), 1);
    EXPECT_EQ(Count<LoadingHUD>(), 0);
}

TEST_F(Connection, RequestWithoutResponseShowsNoErrorWhileDisconnected) {
    network.send(C2SLobbyInvitationReject::Build("friend"));
    EXPECT_EQ(Count<CommonHUD>(), 0);
}

// Incoming data

/// A fixture for a server that sends a ping and a message.
struct IncomingData : Connection {
    IncomingData() {
        RecordEvent(NotificationDef::kEventOnCoupleViewAttribute, "message");
        const Bytes message = PackMessage(EncodeServerMessage(kPetCoupleViewAttributeResponse));
        pingAndMessage.insert(pingAndMessage.end(), message.begin(), message.end());
    }
    /// Waits until the game has processed the message and responded to the ping.
    bool WaitForResponse() {
        const Bytes pong = Packet{PacketType::kHandShakePong, {}}.ToByteArray();
        return WaitForEvent("message") && RunUntil([&] { return server.Received() == pong; });
    }

    Bytes pingAndMessage = Packet{PacketType::kHandShakePing, {}}.ToByteArray();
    ScriptedServer server;
};

TEST_F(IncomingData, IsReadIfItArrivesWhileConnecting) {
    network.ConnectSocket("127.0.0.1", server.Port());
    // The game hasn't noticed yet that it is connected.
    server.Send(pingAndMessage);
    EXPECT_TRUE(WaitForResponse());
    EXPECT_THAT(events, ElementsAre("start", "connected", "message"));
}

TEST_F(IncomingData, IsReassembledFromSingleBytes) {
    ASSERT_TRUE(Connect(server.Port()));
    for (const uint8_t byte : pingAndMessage) server.Send({byte});
    EXPECT_TRUE(WaitForResponse());
    EXPECT_THAT(events, ElementsAre("start", "connected", "message"));
}

// An open connection

/// A fixture in which the game is connected to a scripted server.
struct OpenConnection : Connection {
    void SetUp() override { ASSERT_TRUE(Connect(server.Port())); }

    /// Sends a message to the game, and waits until it arrives. This closes the loading popup, even
    /// if the message isn't a response.
    bool Deliver(const MessageBody& message) {
        server.SendMessage(message);
        return RunUntil([] { return Count<LoadingHUD>() == 0; });
    }
    /// Sends a message that the game can't process, and waits until the error is logged.
    bool DeliverMalformed(const MessageBody& message) {
        const Log::Capture log;
        server.SendMessage(message);
        return RunUntil([&] { return log.Count("Can't process a message") == 1; });
    }

    /// A request that the game must not send again while it is pending.
    const C2SBuyItem purchase = C2SBuyItem::Build(3, 1);
    /// A message that isn't a response.
    const MessageBody chatMessage = EncodeServerMessage(kChatReceived);
    ServerLink& link = Service<ServerLink>();
    ScriptedServer server;
};

TEST_F(OpenConnection, SendsRequestsAsPackets) {
    const C2SRequestOTP request = C2SRequestOTP::Build();
    network.send(request);
    ASSERT_TRUE(RunUntil([&] { return !server.Received().empty(); }));
    EXPECT_EQ(server.Received(), PackMessage(EncodeRequest(request)));
}

TEST_F(OpenConnection, ShowsLoadingPopupUntilServerResponds) {
    network.send(C2SRequestOTP::Build());
    EXPECT_EQ(Count<LoadingHUD>(), 1);
    EXPECT_TRUE(Deliver(EncodeServerMessage(kReceivedError)));
}

TEST_F(OpenConnection, ShowsNoLoadingPopupForRequestWithoutResponse) {
    network.send(C2SLobbyInvitationReject::Build("friend"));
    EXPECT_EQ(Count<LoadingHUD>(), 0);
}

TEST_F(OpenConnection, LogsRequestsExceptLogins) {
    const Log::Capture log;
    Service<MessageDump>().isOn = true;
    network.send(C2SLoginAccount::Build(Def::PlatformType::Android, "D", "U", "secret"));
    network.send(C2SChangeName::Build("Ada"));
    EXPECT_EQ(log.Count("Request "), 1) << "the login contains credentials";
    EXPECT_EQ(log.Count("Ada"), 1);
}

TEST_F(OpenConnection, ClosesAfterInvalidPacket) {
    constexpr uint8_t reservedType = 0;
    server.Send({reservedType});
    EXPECT_TRUE(WaitForEvent("disconnected"));
    EXPECT_FALSE(network.isConnected());
}

TEST_F(OpenConnection, ClosesIfServerDoesNotRespond) {
    network.send(C2SRequestOTP::Build());
    app.RunFor(responseTimeout / 2);
    EXPECT_TRUE(network.isConnected());
    app.RunFor(responseTimeout / 2);
    EXPECT_FALSE(network.isConnected());
}

TEST_F(OpenConnection, DoesNotCountTimeAsleepAsWaiting) {
    network.send(C2SRequestOTP::Build());
    constexpr double night = 8 * 3600;
    app.AdvanceFrame(night);
    app.RunFor(responseTimeout / 2);
    EXPECT_TRUE(network.isConnected());
    app.RunFor(responseTimeout / 2);
    EXPECT_FALSE(network.isConnected());
}

TEST_F(OpenConnection, WaitsLongerForRivalThanForServer) {
    network.send(C2SBattleReady::Build(0));
    app.RunFor(2 * responseTimeout);
    EXPECT_TRUE(network.isConnected()) << "the rival may still be choosing a team";
}

TEST_F(OpenConnection, WaitingForRivalDoesNotHideUnresponsiveServer) {
    network.send(C2SBattleReady::Build(0));
    network.send(C2SRequestOTP::Build());
    app.RunFor(responseTimeout);
    EXPECT_FALSE(network.isConnected());
}

TEST_F(OpenConnection, DoesNotSendPendingPurchaseAgain) {
    EXPECT_TRUE(link.send(purchase));
    ASSERT_TRUE(Deliver(chatMessage));
    EXPECT_FALSE(link.send(purchase));
    EXPECT_EQ(Count<LoadingHUD>(), 1) << "the player should see that the purchase is pending";
}

TEST_F(OpenConnection, SendsRejectedPurchaseAgain) {
    EXPECT_TRUE(link.send(purchase));
    ASSERT_TRUE(Deliver(EncodeServerMessage(kReceivedError, MPError{"109"})));
    EXPECT_TRUE(link.send(purchase));
}

TEST_F(OpenConnection, ClosesIfPurchaseRemainsUnanswered) {
    link.send(purchase);
    app.RunFor(responseTimeout / 2);
    ASSERT_TRUE(Deliver(chatMessage));
    EXPECT_TRUE(network.isConnected());
    app.RunFor(responseTimeout / 2);
    EXPECT_FALSE(network.isConnected()) << "the chat message isn't a response";
}

TEST_F(OpenConnection, ClosingFailsPendingPurchase) {
    link.send(purchase);
    network.Disconnect(/*isuser=*/false);
    ASSERT_TRUE(WaitForEvent("disconnected"));
    EXPECT_FALSE(link.pendingRequests.Contains(purchase.type));
}

TEST_F(OpenConnection, MalformedMessageDoesNotAffectPurchase) {
    link.send(purchase);
    const std::pair<const char*, MessageBody> messages[] = {
        {"undecodable message", {0xc1}},
        {"mail without content", EncodeServerMessage(kMailListResponse)}};
    for (const auto& [name, message] : messages) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(DeliverMalformed(message));
        EXPECT_TRUE(link.pendingRequests.Contains(purchase.type));
        EXPECT_EQ(Count<CommonHUD>(), 0) << "the player shouldn't see an error";
    }
}

TEST_F(OpenConnection, MalformedBackgroundResponseDoesNotAffectPurchase) {
    link.SendInBackground(C2SSPRankingHistoryRequest::Build(1));
    link.send(purchase);
    ASSERT_TRUE(DeliverMalformed(EncodeServerMessage(kSPRankingHistoryResponse)));
    EXPECT_TRUE(link.pendingRequests.Contains(purchase.type));
    EXPECT_EQ(Count<CommonHUD>(), 0) << "the player shouldn't see an error";
}

TEST_F(OpenConnection, MalformedMessageClosesLoadingPopup) {
    network.send(C2SRequestOTP::Build());
    ASSERT_TRUE(DeliverMalformed(EncodeServerMessage(kMailListResponse)));
    EXPECT_EQ(Count<LoadingHUD>(), 0);
}

TEST_F(OpenConnection, MalformedResponseFailsItsRequest) {
    bool hasFailed = false;
    link.send(purchase, [&](const RequestFailure&) { hasFailed = true; });
    ASSERT_TRUE(DeliverMalformed(EncodeServerMessage(kShopBuyItemResponse)));
    EXPECT_TRUE(hasFailed);
    EXPECT_EQ(Count<CommonHUD>(), 1) << "the error popup leads back to the title screen";
}

TEST_F(OpenConnection, ClosesWhenDeviceLosesNetworkAccess) {
    UNetworkReachability::Instance().SetReachable(true);
    EXPECT_TRUE(network.isConnected());
    UNetworkReachability::Instance().SetReachable(false);
    EXPECT_TRUE(WaitForEvent("disconnected"));
    EXPECT_FALSE(network.WasDisconnectedByPlayer());
}

/// Returns this program's socket that is connected to the given port, or -1 if there is none.
int FindSocket(uint16_t port) {
    for (int socket = 0; socket < 1024; ++socket) {
        sockaddr_in peer{};
        socklen_t size = sizeof peer;
        const int result = ::getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size);
        if (result == 0 && ntohs(peer.sin_port) == port) return socket;
    }
    return -1;
}

/// A fixture for the options with which the operating system watches the game's connection.
struct SocketOptions : OpenConnection {
    int GetOption(int level, int name) const {
        int value = -1;
        socklen_t size = sizeof value;
        EXPECT_EQ(::getsockopt(FindSocket(server.Port()), level, name, &value, &size), 0);
        return value;
    }
    int GetTcpOption(int name) const { return GetOption(IPPROTO_TCP, name); }
};

TEST_F(SocketOptions, CloseConnectionToLostServerAfter20Seconds) {
    constexpr int seconds = 20, milliseconds = 1000 * seconds;
    EXPECT_EQ(GetOption(SOL_SOCKET, SO_KEEPALIVE), 1);
    EXPECT_EQ(GetTcpOption(TCP_USER_TIMEOUT), milliseconds);
    EXPECT_EQ(GetTcpOption(TCP_KEEPIDLE) + 2 * GetTcpOption(TCP_KEEPINTVL), seconds)
        << "Linux checks the timeout only when a probe is due";
}

// The device's network

struct NetworkStatus : testing::Test {
    host::Application app;
    UNetworkReachability& reachability = UNetworkReachability::Instance();
};

TEST_F(NetworkStatus, IsReadFromText) {
    reachability.NativeOnNetworkStatusChanged("true");
    EXPECT_TRUE(reachability.IsConnectable());
    reachability.NativeOnNetworkStatusChanged("FALSE");
    EXPECT_FALSE(reachability.IsConnectable());
}

TEST_F(NetworkStatus, OtherTextIsRejected) {
    EXPECT_THROW(reachability.NativeOnNetworkStatusChanged("maybe"), MalformedDataError);
}

// A busy server

/// A server with a full backlog: the next client can't connect until `Accept` is called. The
/// client's operating system then retries within about a second.
struct BusyServer {
    BusyServer() {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        auto* const genericAddress = reinterpret_cast<sockaddr*>(&address);
        EXPECT_EQ(::bind(listener, genericAddress, size), 0);
        EXPECT_EQ(::listen(listener, 0), 0);
        ::getsockname(listener, genericAddress, &size);
        EXPECT_EQ(::connect(queuedSocket, genericAddress, size), 0);
        port = ntohs(address.sin_port);
    }
    ~BusyServer() {
        for (const int socket : {acceptedSocket, queuedSocket, listener}) ::close(socket);
    }
    void Accept() { acceptedSocket = ::accept(listener, nullptr, nullptr); }

    const int listener = ::socket(AF_INET, SOCK_STREAM, 0);
    const int queuedSocket = ::socket(AF_INET, SOCK_STREAM, 0);
    int acceptedSocket = -1;
    uint16_t port = 0;
};

/// Returns the number of this program's sockets that wait for a server to accept them.
int CountConnectingSockets() {
    int count = 0;
    for (int socket = 0; socket < 1024; ++socket) {
        tcp_info info{};
        socklen_t size = sizeof info;
        const int result = ::getsockopt(socket, IPPROTO_TCP, TCP_INFO, &info, &size);
        if (result == 0 && info.tcpi_state == TCP_SYN_SENT) ++count;
    }
    return count;
}

/// A fixture in which the game tries to connect to a busy server.
struct BusyConnection : Connection {
    BusyConnection() { network.ConnectSocket("127.0.0.1", server.port); }
    bool WaitUntilAccepted() {
        server.Accept();
        return WaitForEvent("connected");
    }

    BusyServer server;
};

TEST_F(BusyConnection, CausesErrorAfterTimeout) {
    app.RunFor(connectTimeout - 0.1);
    EXPECT_THAT(events, ElementsAre("start"));
    app.RunFor(0.2);
    EXPECT_THAT(events, ElementsAre("start", "disconnected"));
    EXPECT_EQ(Count<CommonHUD>(), 1);
}

TEST_F(BusyConnection, CanBeCancelled) {
    ASSERT_TRUE(RunUntil([] { return CountConnectingSockets() == 1; }));
    app.RunFor(connectTimeout);
    constexpr std::string_view cancelButton = "TroviHUD/Bg/Buttons/BtnConfirm";
    host::Finger().Tap(cancelButton);
    EXPECT_TRUE(RunUntil([] { return CountConnectingSockets() == 0; }));
}

TEST_F(BusyConnection, MaySucceedAfterError) {
    app.RunFor(connectTimeout + 0.1);
    EXPECT_EQ(Count<CommonHUD>(), 1);
    ASSERT_TRUE(WaitUntilAccepted());
    EXPECT_EQ(Count<CommonHUD>(), 0);

    app.RunFor(connectTimeout + 1);
    EXPECT_THAT(events, ElementsAre("start", "disconnected", "connected"))
        << "the time limit for connecting should no longer apply";
}

TEST_F(BusyConnection, NoticesUnresponsiveServerEvenAfterError) {
    app.RunFor(connectTimeout + 0.1);
    ASSERT_TRUE(WaitUntilAccepted());
    network.send(C2SRequestOTP::Build());
    app.RunFor(responseTimeout);
    EXPECT_FALSE(network.isConnected());
}

// Login

struct LoginFlow : Connection {
    LoginFlow() {
        std::filesystem::remove_all(folder);
        LoadStaticData();
        host::CreateNode<MainGameControl>("Control").PersistAcrossScenes();
    }
    ~LoginFlow() override { std::filesystem::remove_all(folder); }

    /// Waits for the popup in which new players choose a name, and enters `name`.
    bool EnterName(const std::string& name) {
        if (!RunUntil([&] { return Count<CreateProfileHUD>() == 1; })) return false;
        auto& hud = *Service<host::Scenes>().FindComponent<CreateProfileHUD>();
        hud.GetNode()
            .Find("Bg/Content/txtPlayerName/InputField")
            ->Get<host::InputField>()
            ->SetText(name);
        hud.GetNode().Find("Bg/BtnConfirm")->Get<UIButton>()->Clicked();
        return true;
    }
    bool WaitForSignIn() {
        return RunUntil([] { return Profiles().IsSignedIn(); });
    }
    static ProfileManager& Profiles() { return Service<ProfileManager>(); }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("login-" + practice::GenerateSecureId(8));
};

TEST_F(LoginFlow, NewPlayerChoosesName) {
    practice::PracticeServer server({.folder = folder});
    ASSERT_TRUE(Connect(server.Port()));
    ASSERT_TRUE(EnterName("Ada"));
    ASSERT_TRUE(WaitForSignIn());
    EXPECT_EQ(Me().Alias(), "Ada");
}

TEST_F(LoginFlow, NameCannotConsistOfSpaces) {
    practice::PracticeServer server({.folder = folder});
    ASSERT_TRUE(Connect(server.Port()));
    ASSERT_TRUE(EnterName("     "));
    EXPECT_EQ(Count<CommonHUD>(), 1);
}

TEST_F(LoginFlow, InvalidProfileCausesErrorInsteadOfLogin) {
    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    ASSERT_TRUE(EnterName("Ada"));
    ASSERT_TRUE(RunUntil([&] { return Count<LoadingHUD>() == 1 && !server.Received().empty(); }));
    MPProfile profileWithoutLists;
    profileWithoutLists.uuid = "me";
    server.SendMessage(EncodeServerMessage(kAccountReceived, profileWithoutLists));
    EXPECT_TRUE(RunUntil([&] { return Count<CommonHUD>() == 1; }));
    EXPECT_FALSE(Profiles().IsSignedIn());
    EXPECT_EQ(Count<LoadingHUD>(), 0);
}

/// A fixture in which this device has an account on a practice server that isn't running.
struct ReturningPlayer : LoginFlow {
    ReturningPlayer() {
        account = &accounts.Create(Profiles().GetDeviceId(), "Ada");
        NetProfile login;
        login.uuid = *account->profile.uuid;
        Profiles().createMe(login);
        Profiles().clear();
    }
    /// Starts the server, signs in, and returns the received profile.
    NetProfile SignIn() {
        accounts.Save(*account);
        std::optional<NetProfile> received;
        const Subscription subscription = Profiles().OnSignedIn.Subscribe(
            [&](Player&, const NetProfile& profile) { received = profile; });
        server.emplace(practice::PracticeServer::Options{.folder = folder});
        EXPECT_TRUE(Connect(server->Port()));
        EXPECT_TRUE(RunUntil([&] { return received.has_value(); }));
        return received.value();
    }

    static MPAllianceInfo MakeAlliance(const MPAllianceProfileMemberStruct& member) {
        MPAllianceInfo alliance;
        alliance.badge.emplace();
        alliance.members = {member};
        return alliance;
    }

    practice::Accounts accounts{folder};
    practice::Account* account;
    std::optional<practice::PracticeServer> server;
};

TEST_F(ReturningPlayer, IsNotAskedForName) {
    EXPECT_EQ(SignIn().uuid, account->Id());
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(ReturningPlayer, ReceivesOneTimePassword) {
    SignIn();
    network.send(C2SRequestOTP::Build());
    ASSERT_TRUE(RunUntil([&] { return Count<CommonHUD>() == 1; }));
    EXPECT_EQ(Profiles().OTP().otppw->size(), 8u);
}

TEST_F(ReturningPlayer, HasFriends) {
    account->relationships[accounts.Create("other", "Bob").Id()] = practice::Account::friends;
    const FriendList friends = SignIn().friends;
    ASSERT_THAT(friends, SizeIs(1));
    EXPECT_EQ(friends[0]->Alias(), "Bob");
}

TEST_F(ReturningPlayer, HasUnfinishedDungeon) {
    account->profile.resumedungeonid = 101;
    EXPECT_EQ(SignIn().resumeDungeonid, 101);
}

TEST_F(ReturningPlayer, HasTeams) {
    account->profile.teams->push_back({"Second", {{account->profile.ruvos->at(1)->uid}}});
    const std::vector<Team> teams = SignIn().teams;
    ASSERT_THAT(teams, SizeIs(2));
    EXPECT_EQ(teams[0].GetMembersCount(), 3) << "new players have a team of three creatures";
    EXPECT_EQ(teams[1].TeamName(), "Second");
    EXPECT_EQ(teams[1].GetMembersCount(), 1);
}

TEST_F(ReturningPlayer, HasProgressOfQuests) {
    const MPQuestData quest{.id = 1,
                            .current = 2,
                            .state = static_cast<int32_t>(QuestState::kPending),
                            .endTime = 2'000'000'000};
    account->profile.questEvent = {{{.detail = {{quest}}}}};
    EXPECT_EQ(SignIn().quests.at(0).current, 2);
}

TEST_F(ReturningPlayer, HasAlliance) {
    account->profile.allianceInfo = MakeAlliance({account->profile.uuid, "Ada"});
    account->profile.allianceRole = static_cast<int32_t>(AllianceRole::kALeader);
    const auto alliance = SignIn().allianceInfo;
    ASSERT_TRUE(alliance);
    EXPECT_EQ(alliance->MemberCount(), 1);
}

// The table of message handlers

TEST(MessageHandlers, AreSortedByType) {
    const auto handlers = GetMessageHandlers();
    const auto misplaced =
        std::ranges::adjacent_find(handlers, std::greater_equal(), &MessageHandler::type);
    EXPECT_EQ(misplaced, handlers.end()) << "`FindMessageHandler` uses a binary search";
}

TEST(MessageHandlers, ExistForIncomingMessages) {
    for (const CatalogueEntry& entry : GetMessageCatalogue()) {
        const bool isIgnored = entry.incomingKind == IncomingMessage::Kind::Ignored;
        EXPECT_EQ(FindMessageHandler(entry.type) == nullptr, isIgnored)
            << "MessageHandlers.cpp and Catalogue.cpp disagree about " << entry.name;
    }
}

}  // namespace
}  // namespace ruvo
