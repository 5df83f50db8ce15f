#include <gmock/gmock.h>

#include <cstring>
#include <random>
#include <thread>

#include "base/Text.h"
#include "core/DateTimeHelper.h"
#include "tests/practice/PracticeServerTest.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {
namespace {

using namespace std::chrono_literals;
using enum InnerGamePacketType;
using enum practice::RequestError;

// Time

TEST_F(PracticeServerTest, DailyRewardIsSentAgainAfterLogin) {
    const auto peer = Connect();
    const MPProfile me = SignUp(*peer, "device", "Ada");
    EXPECT_EQ(peer->Await<MPMail>(kMailListResponse).uid, me.mails->at(0).uid)
        << "the client greets the player only if it receives a separate mail";
}

TEST_F(OnePlayerTest, NewDayRefillsInvasions) {
    const int32_t maxInvasions = ada.GetProfile().aggressionCount;
    ChangeAccount(ada, [](practice::Account& account) { account.profile.aggressionCount = 0; });
    StartNewDay();
    EXPECT_EQ(ada.Await<MPItemUsedStruct>(kShopUseItemResponse).item->itemquantity, maxInvasions);
}

TEST_F(OnePlayerTest, NewDayBringsNextReward) {
    StartNewDay();
    const std::string secondReward = "2";
    EXPECT_EQ(ada.Await<MPMail>(kMailListResponse).parameters->at(0), secondReward);
    EXPECT_EQ(ada.GetProfile().mails->size(), 2u);
}

TEST_F(OnePlayerTest, ServerTimeIgnoresSystemDateChanges) {
    const int32_t initialTime = ada.GetProfile().serverTimeStamp;
    const int64_t yesterday = initialTime - practice::secondsPerDay;
    Service<host::Clock>().SetUtcNow(DateTimeHelper::FromUnixTime(yesterday));
    AdvanceClock(90s);
    EXPECT_EQ(ada.GetProfile().serverTimeStamp, initialTime + 90);
}

// Connections

TEST_F(PracticeServerTest, SilentClientsAreDisconnected) {
    RestartServer(/*pingInterval=*/30ms);
    const auto firstClient = Connect(), secondClient = Connect();
    for (Peer* client : {firstClient.get(), secondClient.get()}) {
        EXPECT_EQ(client->Next().packetType, PacketType::kHandShakePing);
        EXPECT_EQ(AwaitError(*client), "disconnected");
    }
}

TEST_F(OnePlayerTest, InvalidMessageAffectsOnlyItsSender) {
    // The server hasn't stored this change yet.
    RunOnServer([&] { server->accounts.Change(ada.id).profile.money = 7; });
    const auto invalidClient = Connect();
    invalidClient->Send({PacketType::kStreamPacket, {1, 2, 3}});
    EXPECT_EQ(AwaitError(*invalidClient), "disconnected");
    EXPECT_EQ(ada.GetProfile().money, 7) << "the invalid message shouldn't undo the change";
}

TEST_F(PracticeServerTest, AnnouncingLongMessageDisconnectsClient) {
    host::Network network;
    const auto socket = ConnectTo(server->Port(), network);
    auto frame = Packet{PacketType::kStreamPacket, MessageBody(64 << 10)}.ToByteArray();
    // The header contains the length of the message, which isn't sent.
    frame.resize(SocketConnection::headerLength);
    socket->Send(std::move(frame));
    EXPECT_EQ(ReadToEnd(*socket), "");
}

TEST_F(PracticeServerTest, LongCompressedMessageDisconnectsClient) {
    // Only a few bytes are sent, since spaces can be compressed well.
    const std::string password(40 << 10, ' ');
    EXPECT_EQ(CatchError([&] { LogIn(*Connect(), "device", "id", password); }), "disconnected");
}

TEST_F(PracticeServerTest, RequestsBeforeLoginAreRejected) {
    EXPECT_EQ(CatchError([&] { Connect()->Request(C2SRequestOTP::Build()); }),
              Refused(NotLoggedIn));
}

TEST_F(PracticeServerTest, UnsupportedRequestsAreRejected) {
    const auto retryRequest = C2SRetryDungeonRequest::Build(NetFinishStatus::Lose);
    EXPECT_EQ(CatchError([&] { Connect()->Request(retryRequest); }), Refused(UnsupportedRequest));
}

/// Returns the number of messages that were received. Throws if the last one is incomplete.
std::size_t CountMessages(std::string_view bytes) {
    std::size_t count = 0;
    for (; !bytes.empty(); ++count) {
        uint32_t length = 0;
        std::memcpy(&length, bytes.substr(1).data(), sizeof length);
        bytes = bytes.substr(SocketConnection::headerLength + length);
    }
    return count;
}

/// A fixture with a client that requests many pages of the chat, but doesn't read the responses.
/// They are too long for the buffers of the connection.
struct SlowClients : OnePlayerTest {
    SlowClients() {
        // Slow clients don't respond to pings.
        RestartServer(/*pingInterval=*/5min);
        ada.Reconnect();
        RunOnServer([&] {
            // Random characters can't be compressed much.
            std::mt19937 random;
            for (int message = 0; message < 200; ++message) {
                std::string text;
                for (int i = 0; i < 500; ++i) AppendCodePoint(text, 0x4E00 + random() % 0x5000);
                server->chat.AppendMessage({ada.id, text, publicChat, "ada", 1}, "");
            }
        });
        slowClient = ConnectTo(server->Port(), network);
        Send(EncodeRequest(
            C2SCreateAccount::Build("slow", "Bob", 1, Def::PlatformType::Android, "")));
        constexpr int32_t latestPage = INT32_MAX;
        for (std::size_t i = 0; i < pageCount; ++i)
            Send(EncodeRequest(SimpleChatHistoryRequest::Build(latestPage)));
    }
    void Send(const MessageBody& message) const {
        slowClient->Send(Packet{PacketType::kStreamPacket, message}.ToByteArray());
    }

    static constexpr std::size_t pageCount = 300;
    host::Network network;
    std::shared_ptr<host::TcpSocket> slowClient;
};

TEST_F(SlowClients, DoNotDelayOthers) {
    // Once the slow client's buffers are full, the server has to wait for it.
    for (int i = 0; i < 100; ++i) ASSERT_NO_THROW(GetChatHistory(ada, /*time=*/0));
}

TEST_F(SlowClients, ReceiveAllResponses) {
    const MessageBody invalidMessage = {1, 2, 3};
    Send(invalidMessage);
    // The invalid message ends the connection after the last response.
    EXPECT_EQ(CountMessages(ReadToEnd(*slowClient)), 2 + pageCount)
        << "the account, the first mail and each page";
}

/// Tests whose suites start with "Threads" also run with ThreadSanitizer.
struct ThreadsOfManyPlayers : PracticeServerTest {
    /// Lets 50 players with different names act at the same time.
    void PlayTogether(const std::function<void(Player&)>& play) {
        const auto signUpAndPlay = [&](const std::string& name) {
            Player player(server, name);
            // Reaches all players, including those who are disconnecting.
            SendChat(player, "Hello", publicChat);
            play(player);
        };
        std::vector<std::jthread> threads;
        for (int i = 0; i < 50; ++i) {
            threads.emplace_back(
                [&, name = std::to_string(i)] { EXPECT_NO_THROW(signUpAndPlay(name)); });
        }
    }
};

TEST_F(ThreadsOfManyPlayers, KeepConfirmedChangesAfterDisconnect) {
    PlayTogether([](Player& player) {
        const std::string newName = "New " + player.name;
        player.Request(C2SChangeName::Build(newName));
        EXPECT_EQ(player.Reconnect().alias, newName);
    });
}

TEST_F(ThreadsOfManyPlayers, UnconfirmedChangeDoesNotReplaceLaterOne) {
    PlayTogether([](Player& player) {
        const std::string unconfirmedName = "New " + player.name, lastName = "Last " + player.name;
        player.Send(C2SChangeName::Build(unconfirmedName));
        EXPECT_THAT(player.Reconnect().alias, testing::AnyOf(player.name, unconfirmedName));

        player.Request(C2SChangeName::Build(lastName));
        EXPECT_EQ(player.Reconnect().alias, lastName);
    });
}

}  // namespace
}  // namespace ruvo
