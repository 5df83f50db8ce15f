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

struct Connection : Game {
    Connection() {
        LoadStaticData();
        RecordEvent(NotificationDef::kEventSocketStartConnect, "start");
        RecordEvent(NotificationDef::kEventSocketConnected, "connected");
        RecordEvent(NotificationDef::kEventSocketDisconnected, "disconnected");
        RecordEvent(NotificationDef::kEventOnCoupleViewAttribute, "view");
    }

    void RecordEvent(std::string_view event, const std::string& note) {
        subscriptions.push_back(
            NotificationHelper::Instance().getNotificationEventList(event).Subscribe(
                [this, note](const AnyRef&) { events.push_back(note); }));
    }

    /// Runs frames until the condition holds. Uses tiny time steps, so that only the network makes
    /// progress.
    template <class Condition>
    bool RunUntil(Condition condition) {
        return ruvo::RunUntil(app, condition, 0.0001);
    }

    template <class T>
    static int Count() {
        return static_cast<int>(Service<host::Scenes>().FindComponents<T>().size());
    }

    std::vector<Subscription> subscriptions;
    std::vector<std::string> events;
    NetworkHelper& network = NetworkHelper::Instance();
};

/// A server that sends only what the test specifies.
struct ScriptedServer {
    void Send(const std::string& hex) {
        while (!client) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        client.load()->Send(FromHex(hex));
    }
    /// Returns all bytes received so far.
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

TEST_F(Connection, RespondsToPingsAndReassemblesMessages) {
    ScriptedServer server;
    network.ConnectSocket("127.0.0.1", server.listener.Port());
    network.ConnectSocket("127.0.0.1", server.listener.Port());
    const std::string message = "010900000081a474797065cd0168";
    server.Send("ee" + message);
    ASSERT_TRUE(RunUntil([&] { return events.size() == 3 && server.Received() == "ef"; }));
    for (const uint8_t byte : FromHex("ee" + message)) server.Send(ToHex(std::span(&byte, 1)));
    ASSERT_TRUE(RunUntil([&] { return events.size() == 4 && server.Received() == "efef"; }));

    network.send(C2SLoginAccount::Build(Def::PlatformType::Android, "D", "U", ""));
    EXPECT_EQ(Count<LoadingHUD>(), 1);
    ASSERT_TRUE(RunUntil([&] { return server.Received().size() > 4; }));
    EXPECT_EQ(server.Received().substr(4),
              "012800000085a8706c6174666f726d01a86465766963656964a144a475756964a155a36f7470a0a47479"
              "706566");

    Log::Capture log;
    Service<MessageDump>().isOn = true;
    network.send(C2SLoginAccount::Build(Def::PlatformType::Android, "D", "U", "secret"));
    network.send(C2SChangeName::Build("Ada"));
    EXPECT_EQ(log.Count("Request "), 1);
    EXPECT_EQ(log.Count("Ada"), 1);

    server.Send("01ffffffff");
    ASSERT_TRUE(RunUntil([&] { return events.size() == 5; }));
    EXPECT_THAT(events, testing::ElementsAre("start", "connected", "view", "view", "disconnected"));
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
    app.RunFor(3.1);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    server.Accept();
    // The operating system retries the connection after a second.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(2);
    const auto hasConnected = [&] { return events.back() == "connected"; };
    RunUntil([&] { return hasConnected() || std::chrono::steady_clock::now() > end; });
    EXPECT_FALSE(hasConnected());
}

TEST_F(Connection, LateConnectionClosesErrorPopup) {
    BusyServer server;
    network.ConnectSocket("127.0.0.1", server.port);
    app.RunFor(2.9);
    EXPECT_THAT(events, testing::ElementsAre("start"));
    app.RunFor(0.2);
    EXPECT_THAT(events, testing::ElementsAre("start", "disconnected"));
    EXPECT_EQ(Count<CommonHUD>(), 1);
    app.RunFor(0.9);

    server.Accept();
    EXPECT_TRUE(RunUntil([&] { return events.size() == 3; }));
    app.RunFor(4);
    EXPECT_THAT(events, testing::ElementsAre("start", "disconnected", "connected"));
    EXPECT_EQ(Count<CommonHUD>(), 0);
    // Simulates a device that was asleep overnight.
    app.AdvanceFrame(8 * 3600);
    network.send(C2SRequestOTP::Build());
    app.RunFor(9);
    EXPECT_TRUE(network.isConnected()) << "the time asleep doesn't count as a slow response";
    app.RunFor(11);
    EXPECT_FALSE(network.isConnected()) << "an unresponsive server is still detected";
}

TEST_F(Connection, RequestsWhileDisconnectedShowOneError) {
    network.Reconnect();
    network.send(C2SRequestOTP::Build());
    network.send(C2SRequestOTP::Build());
    network.send(SimpleChatSend::Build({}, "", -1));
    EXPECT_EQ(Count<CommonHUD>(), 1);
    EXPECT_EQ(Count<LoadingHUD>(), 0);
    network.ConnectSocket("nowhere.invalid", 1);
    EXPECT_THAT(events, testing::ElementsAre("start", "disconnected"));
    EXPECT_EQ(Count<CommonHUD>(), 1);
}

TEST_F(Connection, WaitsLongerForRivalThanForServer) {
    ScriptedServer server;
    network.ConnectSocket("127.0.0.1", server.listener.Port());
    ASSERT_TRUE(RunUntil([&] { return network.isConnected(); }));
    network.send(C2SLobbyInvitationReject::Build("friend"));
    EXPECT_EQ(Count<LoadingHUD>(), 0) << "the server doesn't respond to this request";
    network.send(C2SBattleReady::Build(0));
    app.RunFor(30);
    EXPECT_TRUE(network.isConnected()) << "the rival may still be choosing a team";
    network.send(C2SRequestOTP::Build());
    app.RunFor(20);
    EXPECT_FALSE(network.isConnected());
}

TEST_F(Connection, PendingPurchaseIsNotSentTwice) {
    ScriptedServer server;
    network.ConnectSocket("127.0.0.1", server.listener.Port());
    ASSERT_TRUE(RunUntil([&] { return network.isConnected(); }));
    auto& link = Service<ServerLink>();
    const auto deliverMessage = [&](const MessageBody& body) {
        server.Send(ToHex(Packet{PacketType::kStreamPacket, body}.ToByteArray()));
        return RunUntil([] { return Count<LoadingHUD>() == 0; });
    };
    const auto chat = EncodeServerMessage(kChatReceived);
    const auto purchase = C2SBuyItem::Build(3, 1);

    EXPECT_TRUE(link.send(purchase));
    ASSERT_TRUE(deliverMessage(chat));
    EXPECT_FALSE(link.send(purchase));
    EXPECT_EQ(Count<LoadingHUD>(), 1) << "the player sees that the request is pending";
    ASSERT_TRUE(deliverMessage(EncodeServerMessage(kReceivedError, MPError{"109"})));
    EXPECT_TRUE(link.send(purchase)) << "the first request was rejected";
    ASSERT_TRUE(deliverMessage(chat));
    app.RunFor(10);
    EXPECT_FALSE(link.send(purchase));
    ASSERT_TRUE(deliverMessage(chat));
    EXPECT_TRUE(network.isConnected());
    app.RunFor(10);
    EXPECT_FALSE(network.isConnected()) << "a chat message isn't a response";
    // The connection check may report the disconnect before the socket is closed.
    ASSERT_TRUE(RunUntil([&] { return !network.currentConnection(); }));
    EXPECT_EQ(events.back(), "disconnected");
    EXPECT_FALSE(link.pendingRequests.Contains(purchase.type));
}

TEST_F(Connection, MalformedResponseFailsOnlyItsOwnRequest) {
    ScriptedServer server;
    network.ConnectSocket("127.0.0.1", server.listener.Port());
    ASSERT_TRUE(RunUntil([&] { return network.isConnected(); }));
    const Log::Capture log;
    int failureCount = 0;
    const auto deliverMessage = [&](const MessageBody& body) {
        server.Send(ToHex(Packet{PacketType::kStreamPacket, body}.ToByteArray()));
        ++failureCount;
        return RunUntil([&] { return log.Count("Can't process a message") == failureCount; });
    };
    auto& link = Service<ServerLink>();
    bool hasFailed = false;
    const MessageBody undecodable = {0xc1}, gift = EncodeServerMessage(kMailListResponse),
                      rankingHistory = EncodeServerMessage(kSPRankingHistoryResponse);
    for (const MessageBody& body : {undecodable, gift, rankingHistory}) {
        link.pendingRequests.FailAll();
        link.SendInBackground(C2SSPRankingHistoryRequest::Build(1));
        link.send(C2SBuyItem::Build(3, 1), [&](const RequestFailure&) { hasFailed = true; });
        hasFailed = false;
        ASSERT_TRUE(deliverMessage(body));
        EXPECT_EQ(Count<LoadingHUD>() + Count<CommonHUD>(), 0);
        EXPECT_FALSE(hasFailed);
    }
    ASSERT_TRUE(deliverMessage(EncodeServerMessage(kShopBuyItemResponse)));
    EXPECT_TRUE(hasFailed) << "the sender is notified of the failure";
    EXPECT_EQ(Count<CommonHUD>(), 1) << "the error popup leads back to the title screen";
}

TEST_F(Connection, EnablesTcpKeepAlive) {
    ScriptedServer server;
    network.ConnectSocket("127.0.0.1", server.listener.Port());
    ASSERT_TRUE(RunUntil([&] { return network.isConnected(); }));
    int socketCount = 0;
    for (int socket = 0; socket < 1024; ++socket) {
        sockaddr_in peer{};
        socklen_t size = sizeof peer;
        if (::getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) != 0) continue;
        if (ntohs(peer.sin_port) != server.listener.Port()) continue;
        const auto getOption = [&](int level, int name) {
            int value = 0;
            socklen_t length = sizeof value;
            ::getsockopt(socket, level, name, &value, &length);
            return value;
        };
        ++socketCount;
        EXPECT_TRUE(getOption(SOL_SOCKET, SO_KEEPALIVE));
        EXPECT_LE(getOption(IPPROTO_TCP, TCP_KEEPIDLE) + getOption(IPPROTO_TCP, TCP_KEEPINTVL), 20);
        EXPECT_EQ(getOption(IPPROTO_TCP, TCP_USER_TIMEOUT), 20000);
    }
    EXPECT_EQ(socketCount, 1);
}

TEST_F(Connection, ClosesWhenDeviceLosesNetworkAccess) {
    ScriptedServer server;
    network.ConnectSocket("127.0.0.1", server.listener.Port());
    ASSERT_TRUE(RunUntil([&] { return network.isConnected() && events.size() == 2; }));
    auto& reachability = UNetworkReachability::Instance();
    reachability.NativeOnNetworkStatusChanged("true");
    EXPECT_TRUE(network.isConnected() && reachability.IsConnectable());
    EXPECT_THROW(reachability.NativeOnNetworkStatusChanged("maybe"), MalformedDataError);
    reachability.NativeOnNetworkStatusChanged("FALSE");
    EXPECT_TRUE(RunUntil([&] { return events.size() == 3; }));
    EXPECT_FALSE(network.WasDisconnectedByPlayer());
}

struct LoginFlow : Connection {
    LoginFlow() {
        std::filesystem::remove_all(folder);
        host::CreateNode<MainGameControl>("Control").PersistAcrossScenes();
    }
    ~LoginFlow() override { std::filesystem::remove_all(folder); }

    bool Connect(practice::PracticeServer& server) {
        network.ConnectSocket("127.0.0.1", server.Port());
        return RunUntil([&] { return network.isConnected() && Count<LoadingHUD>() == 0; });
    }

    /// Waits for the popup in which new players choose a name, and enters `name`.
    bool EnterName(const std::string& name = "Ada") {
        if (!RunUntil([&] { return Count<CreateProfileHUD>() == 1; })) return false;
        auto& hud = *Service<host::Scenes>().FindComponent<CreateProfileHUD>();
        hud.GetNode()
            .Find("Bg/Content/txtPlayerName/InputField")
            ->Get<host::InputField>()
            ->SetText(name);
        hud.GetNode().Find("Bg/BtnConfirm")->Get<UIButton>()->Clicked();
        return true;
    }
    /// Creates an account that is remembered on the device, then disconnects. Returns the account
    /// ID.
    std::string CreateStoredAccount() {
        {
            practice::PracticeServer server({.folder = folder});
            if (!Connect(server) || !EnterName()) return "";
            if (!RunUntil([&] { return Profiles().IsSignedIn(); })) return "";
            HUDController::Instance().DismissHUD<CreateProfileHUD>();
        }
        RunUntil([&] { return events.back() == "disconnected"; });
        Profiles().clear();
        return Profiles().UniqueIdentifier();
    }

    static ProfileManager& Profiles() { return Service<ProfileManager>(); }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("login-" + practice::GenerateSecureId(8));
};

TEST_F(LoginFlow, AsksForNameOnlyAtFirstLogin) {
    std::string id;
    {
        practice::PracticeServer server({.folder = folder});
        ASSERT_TRUE(Connect(server));
        ASSERT_TRUE(EnterName("     "));
        EXPECT_EQ(Count<CommonHUD>(), 1) << "a name can't consist of spaces";
        HUDController::Instance().DismissHUD<CommonHUD>();
        ASSERT_TRUE(EnterName());
        ASSERT_TRUE(RunUntil([&] { return Profiles().IsSignedIn(); }));
        id = Profiles().Me().UniqueIdentitifer();
        EXPECT_EQ(Profiles().Me().Alias(), "Ada");
        EXPECT_EQ(Profiles().Me().Teams().GetTeam(0)->GetMembersCount(), 3);
        HUDController::Instance().DismissHUD<CreateProfileHUD>();

        network.send(C2SRequestOTP::Build());
        ASSERT_TRUE(RunUntil([&] { return Count<CommonHUD>() == 1; }));
        EXPECT_EQ(Profiles().OTP().otppw->size(), 8u);
        HUDController::Instance().DismissHUD<CommonHUD>();
    }
    ASSERT_TRUE(RunUntil([&] { return events.back() == "disconnected"; }));
    Profiles().clear();
    practice::PracticeServer server({.folder = folder});
    ASSERT_TRUE(Connect(server));
    ASSERT_TRUE(RunUntil([&] { return Profiles().IsSignedIn(); }));
    EXPECT_EQ(Profiles().Me().UniqueIdentitifer(), id);
    EXPECT_EQ(HUDController::Instance().AnyAlert(), false);
}

TEST_F(LoginFlow, LoadsCompleteProfile) {
    const std::string id = CreateStoredAccount();
    practice::Accounts accounts(folder);
    ASSERT_TRUE(accounts.Find(id));
    practice::Account &me = accounts.Change(id), &other = accounts.Create("other", "Bob");
    me.relationships[other.Id()] = practice::Account::friends;
    MPProfile& profile = me.profile;
    profile.teams->push_back({"Second", {{*profile.ruvos->at(1)->uid, "0000000000000000"}}});
    profile.questEvent = {{{0, {{{1, 2, 0, 1, 2'000'000'000}}}}}};
    profile.resumedungeonid = 101;
    profile.ruvos->push_back(profile.ruvos->at(0));
    profile.ruvos->back()->uid = "stranger";
    profile.ruvos->back()->id = 9999;
    MPAllianceInfo alliance;
    alliance.uid = "A";
    alliance.badge = {{1, -2, 3}};
    alliance.members = {{{me.Id(), "Ada"}}};
    alliance.requests.emplace();
    alliance.comments.emplace();
    alliance.skillids.emplace();
    alliance.eggs.emplace();
    profile.allianceInfo = alliance;
    profile.allianceRole = 4;
    accounts.Save(me);
    accounts.Save(other);

    std::optional<NetProfile> sent;
    const Subscription subscription = Profiles().OnSignedIn.Subscribe(
        [&](Player&, const NetProfile& received) { sent = received; });
    practice::PracticeServer server({.folder = folder});
    ASSERT_TRUE(Connect(server));
    ASSERT_TRUE(RunUntil([&] { return sent.has_value(); }));
    EXPECT_EQ(sent->ruvos.size(), 4u);
    EXPECT_EQ(sent->ruvos[3]->Status(), RuvoStatus::kLocateEgg);
    EXPECT_EQ(sent->teams.at(1).TeamName(), "Second");
    EXPECT_EQ(sent->teams[1].GetMembersCount(), 1);
    EXPECT_EQ(sent->quests.at(0).current, 2);
    EXPECT_EQ(sent->friends.at(0)->Alias(), "Bob");
    EXPECT_EQ(sent->resumeDungeonid, 101);
    const auto info = std::dynamic_pointer_cast<AllianceInfo>(sent->allianceInfo);
    ASSERT_TRUE(info);
    EXPECT_EQ(info->MemberCount(), 1);
    EXPECT_THAT(info->icon, testing::ElementsAre(1, 0, 3, 0, 0, 0));
}

TEST_F(LoginFlow, InvalidProfileShowsErrorAndPreventsLogin) {
    ScriptedServer server;
    network.ConnectSocket("127.0.0.1", server.listener.Port());
    ASSERT_TRUE(EnterName());
    ASSERT_TRUE(RunUntil([&] { return Count<LoadingHUD>() == 1 && !server.Received().empty(); }));
    MPProfile profile;
    profile.uuid = "me";
    server.Send(
        ToHex(Packet{PacketType::kStreamPacket, EncodeServerMessage(kAccountReceived, profile)}
                  .ToByteArray()));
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
