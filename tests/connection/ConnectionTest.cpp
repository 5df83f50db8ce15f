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
#include "definitions/StaticDataContainer.h"
#include "host/device/SecretStore.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "practice-server/PracticeServer.h"
#include "tests/StaticData.h"
#include "tests/screens/Patience.h"
#include "tests/ui/Game.h"
#include "tests/wire/Hex.h"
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
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

std::string PackMessage(const MessageBody& body) {
    return ToHex(Packet{PacketType::kStreamPacket, body}.ToByteArray());
}

/// A server that sends only what the test specifies.
struct ScriptedServer {
    uint16_t Port() const { return listener.Port(); }

    void Send(const MessageBody& body) { SendHex(PackMessage(body)); }
    void SendHex(const std::string& hex) {
        while (!client) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        client.load()->Send(FromHex(hex));
    }
    /// Returns all bytes received so far, in hexadecimal.
    std::string Received() {
        std::lock_guard guard(mutex);
        return received;
    }
    void Read(const std::shared_ptr<host::TcpSocket>& socket) {
        socket->Read(buffer, [this, socket](std::size_t count) {
            if (count == 0) return;
            {
                std::lock_guard guard(mutex);
                received += ToHex(std::span(buffer).first(count));
            }
            Read(socket);
        });
    }

    std::mutex mutex;
    std::string received;
    std::vector<uint8_t> buffer = std::vector<uint8_t>(4096);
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

struct Connection : Game {
    Connection() {
        LoadStaticData();
        RecordEvent(NotificationDef::kEventSocketStartConnect, "start");
        RecordEvent(NotificationDef::kEventSocketConnected, "connected");
        RecordEvent(NotificationDef::kEventSocketDisconnected, "disconnected");
    }

    void RecordEvent(std::string_view event, const std::string& name) {
        subscriptions.push_back(
            NotificationHelper::Instance().getNotificationEventList(event).Subscribe(
                [this, name](const AnyRef&) { events.push_back(name); }));
    }

    /// Runs frames until the condition holds. Uses tiny time steps, so that only the network makes
    /// progress.
    template <class Condition>
    bool RunUntil(Condition condition) {
        return ruvo::RunUntil(app, condition, 0.0001);
    }
    /// Runs frames for the given duration in real time, during which almost no game time passes.
    void RunInRealTime(std::chrono::seconds duration) {
        const auto end = std::chrono::steady_clock::now() + duration;
        RunUntil([&] { return std::chrono::steady_clock::now() > end; });
    }
    /// Connects to a server on this computer, and waits until the loading popup closes.
    bool Connect(uint16_t port) {
        network.ConnectSocket("127.0.0.1", port);
        return RunUntil([&] { return events.back() == "connected" && Count<LoadingHUD>() == 0; });
    }
    /// Sends a message to the game, and waits until it arrives. This closes the loading popup, even
    /// if the message isn't a response.
    bool Deliver(ScriptedServer& server, const MessageBody& message) {
        server.Send(message);
        return RunUntil([] { return Count<LoadingHUD>() == 0; });
    }
    /// Sends a message that the game can't process, and waits until the error is logged.
    bool DeliverMalformed(ScriptedServer& server, const MessageBody& message) {
        const Log::Capture log;
        server.Send(message);
        return RunUntil([&] { return log.Count("Can't process a message") == 1; });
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

    /// A request that the game must not send again while it is pending.
    const C2SBuyItem purchase = C2SBuyItem::Build(3, 1);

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

/// A fixture for a server that sends a ping and a message.
struct IncomingData : Connection {
    IncomingData() { RecordEvent(NotificationDef::kEventOnCoupleViewAttribute, "message"); }

    /// Waits until the game has processed the message and responded to the ping.
    bool WaitForResponse() {
        const std::string pong = "ef";
        return RunUntil([&] { return events.back() == "message" && server.Received() == pong; });
    }

    const std::string ping = "ee";
    const std::string message = PackMessage(EncodeServerMessage(kPetCoupleViewAttributeResponse));
    ScriptedServer server;
};

TEST_F(IncomingData, IsReadIfItArrivesWhileConnecting) {
    network.ConnectSocket("127.0.0.1", server.Port());
    // The game hasn't noticed yet that it is connected.
    server.SendHex(ping + message);
    EXPECT_TRUE(WaitForResponse());
    EXPECT_THAT(events, ElementsAre("start", "connected", "message"));
}

TEST_F(IncomingData, IsReassembledFromSingleBytes) {
    ASSERT_TRUE(Connect(server.Port()));
    for (const uint8_t byte : FromHex(ping + message)) server.SendHex(ToHex(std::span(&byte, 1)));
    EXPECT_TRUE(WaitForResponse());
    EXPECT_THAT(events, ElementsAre("start", "connected", "message"));
}

TEST_F(Connection, SendsRequestsAsPackets) {
    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    network.send(C2SLoginAccount::Build(Def::PlatformType::Android, "D", "U", ""));
    EXPECT_EQ(Count<LoadingHUD>(), 1) << "the player waits for the response";
    ASSERT_TRUE(RunUntil([&] { return !server.Received().empty(); }));
    EXPECT_EQ(server.Received(),
              "0128000000"              // a message of 40 bytes
              "85"                      // with five members
              "a8706c6174666f726d01"    // "platform": 1
              "a86465766963656964a144"  // "deviceid": "D"
              "a475756964a155"          // "uuid": "U"
              "a36f7470a0"              // "otp": ""
              "a47479706566");          // "type": 102
}

TEST_F(Connection, LogsRequestsExceptLogins) {
    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    const Log::Capture log;
    Service<MessageDump>().isOn = true;
    network.send(C2SLoginAccount::Build(Def::PlatformType::Android, "D", "U", "secret"));
    network.send(C2SChangeName::Build("Ada"));
    EXPECT_EQ(log.Count("Request "), 1) << "the login contains credentials";
    EXPECT_EQ(log.Count("Ada"), 1);
}

TEST_F(Connection, InvalidPacketClosesConnection) {
    const std::string negativeLength = "01ffffffff";
    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    server.SendHex(negativeLength);
    EXPECT_TRUE(RunUntil([&] { return events.back() == "disconnected"; }));
    EXPECT_FALSE(network.isConnected());
}

/// A server with a full backlog: the next client can't connect until `Accept` is called.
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

TEST_F(Connection, CancelledAttemptNeverConnects) {
    BusyServer server;
    network.ConnectSocket("127.0.0.1", server.port);
    app.RunFor(connectTimeout + 0.1);
    constexpr std::string_view errorPopupButton = "TroviHUD/Bg/Buttons/BtnConfirm";
    host::Finger().Tap(errorPopupButton);

    server.Accept();
    // The operating system retries the connection after a second.
    RunInRealTime(std::chrono::seconds(2));
    EXPECT_THAT(events, Not(Contains("connected")));
}

TEST_F(Connection, BusyServerCausesErrorAfterTimeout) {
    const BusyServer server;
    network.ConnectSocket("127.0.0.1", server.port);
    app.RunFor(connectTimeout - 0.1);
    EXPECT_THAT(events, ElementsAre("start"));
    app.RunFor(0.2);
    EXPECT_THAT(events, ElementsAre("start", "disconnected"));
    EXPECT_EQ(Count<CommonHUD>(), 1);
}

TEST_F(Connection, LateConnectionReplacesError) {
    BusyServer server;
    network.ConnectSocket("127.0.0.1", server.port);
    app.RunFor(connectTimeout + 1);
    server.Accept();
    EXPECT_TRUE(RunUntil([&] { return events.back() == "connected"; }));
    app.RunFor(connectTimeout + 1);
    EXPECT_THAT(events, ElementsAre("start", "disconnected", "connected"));
    EXPECT_EQ(Count<CommonHUD>(), 0);

    // An unresponsive server is still detected.
    network.send(C2SRequestOTP::Build());
    app.RunFor(responseTimeout);
    EXPECT_FALSE(network.isConnected());
}

TEST_F(Connection, TimeAsleepDoesNotCloseConnection) {
    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    constexpr double night = 8 * 3600;
    app.AdvanceFrame(night);
    network.send(C2SRequestOTP::Build());
    app.RunFor(responseTimeout / 2);
    EXPECT_TRUE(network.isConnected());
    app.RunFor(responseTimeout / 2);
    EXPECT_FALSE(network.isConnected()) << "an unresponsive server is still detected";
}

TEST_F(Connection, RequestsWhileDisconnectedShowOneError) {
    network.send(C2SRequestOTP::Build());
    network.send(C2SRequestOTP::Build());
    EXPECT_EQ(Count<CommonHUD>(), 1);
    EXPECT_EQ(Count<LoadingHUD>(), 0);

    network.ConnectSocket("nowhere.invalid", 1);
    EXPECT_THAT(events, ElementsAre("start", "disconnected"));
    EXPECT_EQ(Count<CommonHUD>(), 1) << "the error popup is already open";
}

TEST_F(Connection, ReconnectNeedsPreviousServer) {
    network.Reconnect();
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(Connection, RequestWithoutResponseShowsNoPopup) {
    const auto rejection = C2SLobbyInvitationReject::Build("friend");
    network.send(rejection);
    EXPECT_EQ(Count<CommonHUD>(), 0) << "the player needn't know that the request wasn't sent";

    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    network.send(rejection);
    EXPECT_EQ(Count<LoadingHUD>(), 0);
}

TEST_F(Connection, WaitsLongerForRivalThanForServer) {
    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    network.send(C2SBattleReady::Build(0));
    app.RunFor(responseTimeout + 10);
    EXPECT_TRUE(network.isConnected()) << "the rival may still be choosing a team";

    network.send(C2SRequestOTP::Build());
    app.RunFor(responseTimeout);
    EXPECT_FALSE(network.isConnected());
}

TEST_F(Connection, PendingPurchaseIsNotSentTwice) {
    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    auto& link = Service<ServerLink>();
    EXPECT_TRUE(link.send(purchase));
    // A chat message isn't a response.
    ASSERT_TRUE(Deliver(server, EncodeServerMessage(kChatReceived)));

    EXPECT_FALSE(link.send(purchase));
    EXPECT_EQ(Count<LoadingHUD>(), 1) << "the player sees that the request is pending";

    ASSERT_TRUE(Deliver(server, EncodeServerMessage(kReceivedError, MPError{"109"})));
    EXPECT_TRUE(link.send(purchase)) << "the first request was rejected";
}

TEST_F(Connection, UnansweredPurchaseClosesConnection) {
    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    auto& link = Service<ServerLink>();
    EXPECT_TRUE(link.send(purchase));
    app.RunFor(responseTimeout / 2);
    ASSERT_TRUE(Deliver(server, EncodeServerMessage(kChatReceived)));
    EXPECT_TRUE(network.isConnected());
    EXPECT_FALSE(link.send(purchase)) << "the first request is still pending";
    app.RunFor(responseTimeout / 2);
    EXPECT_FALSE(network.isConnected()) << "a chat message isn't a response";

    // The connection check may report the disconnect before the socket is closed.
    ASSERT_TRUE(RunUntil([&] { return !network.currentConnection(); }));
    EXPECT_EQ(events.back(), "disconnected");
    EXPECT_FALSE(link.pendingRequests.Contains(purchase.type));
}

TEST_F(Connection, MalformedResponseFailsOnlyItsOwnRequest) {
    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    auto& link = Service<ServerLink>();
    bool hasPurchaseFailed = false;
    link.SendInBackground(C2SSPRankingHistoryRequest::Build(1));
    link.send(purchase, [&](const RequestFailure&) { hasPurchaseFailed = true; });

    const std::pair<const char*, MessageBody> unrelatedMessages[] = {
        {"undecodable message", {0xc1}},
        {"mail without content", EncodeServerMessage(kMailListResponse)},
        {"response to the background request", EncodeServerMessage(kSPRankingHistoryResponse)}};
    for (const auto& [name, message] : unrelatedMessages) {
        SCOPED_TRACE(name);
        HUDController::createLoadingHUD();
        ASSERT_TRUE(DeliverMalformed(server, message));
        EXPECT_FALSE(hasPurchaseFailed);
        EXPECT_EQ(Count<LoadingHUD>(), 0);
        EXPECT_EQ(Count<CommonHUD>(), 0);
    }

    ASSERT_TRUE(DeliverMalformed(server, EncodeServerMessage(kShopBuyItemResponse)));
    EXPECT_TRUE(hasPurchaseFailed);
    EXPECT_EQ(Count<CommonHUD>(), 1) << "the error popup leads back to the title screen";
}

/// Returns this program's sockets that are connected to the given port.
std::vector<int> FindSockets(uint16_t port) {
    std::vector<int> sockets;
    for (int socket = 0; socket < 1024; ++socket) {
        sockaddr_in peer{};
        socklen_t size = sizeof peer;
        const int result = ::getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size);
        if (result == 0 && ntohs(peer.sin_port) == port) sockets.push_back(socket);
    }
    return sockets;
}

TEST_F(Connection, EnablesTcpKeepAlive) {
    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    const std::vector<int> sockets = FindSockets(server.Port());
    ASSERT_EQ(sockets.size(), 1u);
    const auto getOption = [&](int level, int name) {
        int value = 0;
        socklen_t size = sizeof value;
        ::getsockopt(sockets[0], level, name, &value, &size);
        return value;
    };
    EXPECT_TRUE(getOption(SOL_SOCKET, SO_KEEPALIVE));
    EXPECT_LE(getOption(IPPROTO_TCP, TCP_KEEPIDLE) + getOption(IPPROTO_TCP, TCP_KEEPINTVL), 20)
        << "seconds before the second probe";
    EXPECT_EQ(getOption(IPPROTO_TCP, TCP_USER_TIMEOUT), 20'000) << "milliseconds";
}

TEST_F(Connection, ClosesWhenDeviceLosesNetworkAccess) {
    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    auto& reachability = UNetworkReachability::Instance();
    reachability.NativeOnNetworkStatusChanged("true");
    EXPECT_TRUE(reachability.IsConnectable());
    EXPECT_TRUE(network.isConnected());

    reachability.NativeOnNetworkStatusChanged("FALSE");
    EXPECT_TRUE(RunUntil([&] { return events.back() == "disconnected"; }));
    EXPECT_FALSE(network.WasDisconnectedByPlayer());
}

TEST_F(Connection, UnknownNetworkStatusIsRejected) {
    EXPECT_THROW(UNetworkReachability::Instance().NativeOnNetworkStatusChanged("maybe"),
                 MalformedDataError);
}

struct LoginFlow : Connection {
    LoginFlow() {
        std::filesystem::remove_all(folder);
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
    /// Connects to the server for the first time, and creates an account.
    bool SignUp(const practice::PracticeServer& server) {
        if (!Connect(server.Port()) || !EnterName("Ada") || !WaitForSignIn()) return false;
        HUDController::Instance().DismissHUD<CreateProfileHUD>();
        return true;
    }
    /// Creates an account that is remembered on the device, then disconnects. Returns the account
    /// ID.
    std::string CreateStoredAccount() {
        {
            practice::PracticeServer server({.folder = folder});
            if (!SignUp(server)) return "";
        }
        RunUntil([&] { return events.back() == "disconnected"; });
        Profiles().clear();
        return Profiles().UniqueIdentifier();
    }

    static ProfileManager& Profiles() { return Service<ProfileManager>(); }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("login-" + practice::GenerateSecureId(8));
};

TEST_F(LoginFlow, NewPlayerChoosesName) {
    practice::PracticeServer server({.folder = folder});
    ASSERT_TRUE(Connect(server.Port()));
    ASSERT_TRUE(EnterName("     "));
    EXPECT_EQ(Count<CommonHUD>(), 1) << "a name can't consist of spaces";
    HUDController::Instance().DismissHUD<CommonHUD>();

    ASSERT_TRUE(EnterName("Ada"));
    ASSERT_TRUE(WaitForSignIn());
    EXPECT_EQ(Me().Alias(), "Ada");
    EXPECT_EQ(Me().Teams().GetTeam(0)->GetMembersCount(), 3);
}

TEST_F(LoginFlow, AsksForNameOnlyAtFirstLogin) {
    const std::string id = CreateStoredAccount();
    practice::PracticeServer server({.folder = folder});
    ASSERT_TRUE(Connect(server.Port()));
    ASSERT_TRUE(WaitForSignIn());
    EXPECT_EQ(Me().UniqueIdentitifer(), id);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(LoginFlow, ShowsOneTimePassword) {
    practice::PracticeServer server({.folder = folder});
    ASSERT_TRUE(SignUp(server));
    network.send(C2SRequestOTP::Build());
    ASSERT_TRUE(RunUntil([&] { return Count<CommonHUD>() == 1; }));
    EXPECT_EQ(Profiles().OTP().otppw->size(), 8u);
}

/// Adds a team with a single member.
void AddTeam(MPProfile& profile) {
    const std::string emptySlot = "0000000000000000";
    profile.teams->push_back({"Second", {{*profile.ruvos->at(1)->uid, emptySlot}}});
}

void AddUnknownCreature(MPProfile& profile) {
    MPRuvoStruct creature = *profile.ruvos->at(0);
    creature.uid = "stranger";
    creature.id = 9999;
    profile.ruvos->push_back(creature);
}

/// Adds a quest with a progress of 2.
void AddQuest(MPProfile& profile) {
    const MPQuestData quest{.id = 1,
                            .current = 2,
                            .state = static_cast<int32_t>(QuestState::kPending),
                            .endTime = 2'000'000'000};
    profile.questEvent = {{{.detail = {{quest}}}}};
}

/// Makes the player the leader of an alliance without other members.
void AddAlliance(MPProfile& profile) {
    MPAllianceInfo alliance;
    alliance.uid = "A";
    alliance.badge = {{1, -2, 3}};
    alliance.members = {{{profile.uuid, "Ada"}}};
    profile.allianceInfo = alliance;
    profile.allianceRole = static_cast<int32_t>(AllianceRole::kALeader);
}

TEST_F(LoginFlow, LoadsCompleteProfile) {
    const std::string id = CreateStoredAccount();
    practice::Accounts accounts(folder);
    ASSERT_TRUE(accounts.Find(id));
    practice::Account& me = accounts.Change(id);
    me.relationships[accounts.Create("other", "Bob").Id()] = practice::Account::friends;
    me.profile.resumedungeonid = 101;
    AddTeam(me.profile);
    AddUnknownCreature(me.profile);
    AddQuest(me.profile);
    AddAlliance(me.profile);
    accounts.Save(me);

    std::optional<NetProfile> received;
    const Subscription subscription =
        Profiles().OnSignedIn.Subscribe([&](Player&, const NetProfile& data) { received = data; });
    practice::PracticeServer server({.folder = folder});
    ASSERT_TRUE(Connect(server.Port()));
    ASSERT_TRUE(RunUntil([&] { return received.has_value(); }));

    EXPECT_EQ(received->resumeDungeonid, 101);
    EXPECT_EQ(received->friends.at(0)->Alias(), "Bob");
    ASSERT_EQ(received->ruvos.size(), 4u) << "the unknown creature is skipped";
    EXPECT_EQ(received->ruvos[3]->Status(), RuvoStatus::kLocateEgg);
    EXPECT_EQ(received->teams.at(1).TeamName(), "Second");
    EXPECT_EQ(received->teams[1].GetMembersCount(), 1);
    EXPECT_EQ(received->quests.at(0).current, 2);
    const auto alliance = std::dynamic_pointer_cast<AllianceInfo>(received->allianceInfo);
    ASSERT_TRUE(alliance);
    EXPECT_EQ(alliance->MemberCount(), 1);
    EXPECT_THAT(alliance->icon, ElementsAre(1, 0, 3, 0, 0, 0));
}

TEST_F(LoginFlow, InvalidProfileShowsErrorAndPreventsLogin) {
    ScriptedServer server;
    ASSERT_TRUE(Connect(server.Port()));
    ASSERT_TRUE(EnterName("Ada"));
    ASSERT_TRUE(RunUntil([&] { return Count<LoadingHUD>() == 1 && !server.Received().empty(); }));
    MPProfile profileWithoutLists;
    profileWithoutLists.uuid = "me";
    server.Send(EncodeServerMessage(kAccountReceived, profileWithoutLists));
    EXPECT_TRUE(RunUntil([&] { return Count<CommonHUD>() == 1; }));
    EXPECT_FALSE(Profiles().IsSignedIn());
    EXPECT_EQ(Count<LoadingHUD>(), 0);
}

TEST(MessageHandlers, TableIsSortedAndComplete) {
    InnerGamePacketType last{};
    for (const MessageHandler& row : GetMessageHandlers()) {
        EXPECT_LT(last, row.type);
        last = row.type;
    }
    for (const CatalogueEntry& entry : GetMessageCatalogue()) {
        EXPECT_EQ(entry.incomingKind != IncomingMessage::Kind::Ignored,
                  FindMessageHandler(entry.type) != nullptr)
            << "MessageHandlers.cpp and Catalogue.cpp disagree about " << entry.name;
    }
}

}  // namespace
}  // namespace ruvo
