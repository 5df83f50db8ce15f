#include <gmock/gmock.h>

#include <random>
#include <thread>

#include "base/Text.h"
#include "core/DateTimeHelper.h"
#include "host/time/Clock.h"
#include "tests/practice/PracticeServerTest.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;
using enum practice::RequestError;

// Accounts

TEST_F(PracticeServerTest, NewPlayerCanFight) {
    const MPProfile profile = Create(*Connect(), "D", "Ada");
    EXPECT_GT(profile.money, 0);
    EXPECT_GT(profile.gems, 0);

    // The fourth creature is an egg.
    const auto& ruvos = *profile.ruvos;
    ASSERT_EQ(ruvos.size(), 4u);
    ASSERT_EQ(profile.teams->size(), 1u);
    EXPECT_THAT(*profile.teams->front().uids,
                testing::ElementsAre(ruvos[0]->uid, ruvos[1]->uid, ruvos[2]->uid));
    for (const std::size_t fighter : {0, 1, 2}) {
        EXPECT_FALSE(ruvos[fighter]->skillIds->empty()) << fighter;
    }
}

TEST_F(OnePlayerTest, ChangesSurviveRestart) {
    const MPProfile me = GetProfile();
    const C2STeamEditTeam team{"Best", {{me.ruvos->at(2)->uid, "", me.ruvos->at(0)->uid}}};
    ada->Request(C2STeamEdit::Build({team}));
    ada->Send(C2STutorialUpdateRequest::Build(7));
    ada->Request(C2SChangeName::Build("Grace"));

    RestartServer();
    const MPProfile updatedProfile = Reconnect();

    EXPECT_EQ(updatedProfile.alias, "Grace");
    EXPECT_EQ(updatedProfile.tutorialStep, 7);
    EXPECT_EQ(updatedProfile.teams->front().teamname, team.teamname);
    EXPECT_EQ(updatedProfile.teams->front().uids, team.creatureUids);
}

TEST_F(OnePlayerTest, TutorialCannotBeRepeated) {
    for (const int32_t step : {7, 3}) ada->Send(C2STutorialUpdateRequest::Build(step));
    EXPECT_EQ(GetProfile().tutorialStep, 7);
}

TEST_F(OnePlayerTest, InvalidTeamsAreRejected) {
    const MPProfile me = GetProfile();
    const NullableText fighter = me.ruvos->at(0)->uid;
    const std::pair<std::string_view, C2STeamEditTeam> teams[] = {
        {"unknown creature", {"Team", {{"nobody"}}}},
        {"the same creature twice", {"Team", {{fighter, "", fighter}}}},
        {"name with two lines", {"Two\nlines", {{fighter}}}},
        {"name with more than 200 letters", {std::string(201, 'x'), {{fighter}}}},
    };
    for (const auto& [description, team] : teams) {
        EXPECT_EQ(CatchError([&] { ada->Request(C2STeamEdit::Build({team})); }),
                  Refused(InvalidTeam))
            << description;
    }
    EXPECT_EQ(GetProfile().teams->front().teamname, me.teams->front().teamname);
}

TEST_F(PracticeServerTest, InvalidNamesAreRejected) {
    const std::pair<std::string_view, std::string> names[] = {
        {"only spaces", " \u3000  "},
        {"only invisible characters", "\u200B\u3164\u00AD\u2800"},
        {"two lines", "Free gems!\nTap Yes."},
        {"reversed", "\u202EadA"},
    };
    for (const auto& [description, name] : names) {
        EXPECT_EQ(CatchError([&] { Create(*Connect(), "D", name); }), Refused(InvalidText))
            << description;
    }
}

TEST_F(PracticeServerTest, LongDeviceIdIsRejected) {
    const std::string deviceId(201, 'D');
    EXPECT_EQ(CatchError([&] { Create(*Connect(), deviceId, "Ada"); }), Refused(UnknownAccount));
}

TEST_F(PracticeServerTest, SeedMakesServerDeterministic) {
    const auto play = [&] {
        server.reset();
        std::filesystem::remove_all(folder);
        practice::SeedRandom(7);
        RestartServer();
        const auto peer = Connect();
        Create(*peer, "D", "Ada");
        constexpr int32_t firstLevel = 101, firstTeam = 0;
        const auto battle = peer->Request<MPEnterDungeonStruct>(
            C2SEnterDungeonRequest::Build(firstLevel, {}, firstTeam));
        return std::pair(battle.seed, ServerState());
    };
    EXPECT_EQ(play(), play());
}

TEST_F(PracticeServerTest, RepeatedSignUpRenamesUnusedAccount) {
    const NullableText id = Create(*Connect(), "D", "Ada").uuid;
    RestartServer();
    const auto peer = Connect();
    const MPProfile profile = Create(*peer, "D", "Grace");
    EXPECT_EQ(profile.uuid, id);
    EXPECT_EQ(profile.alias, "Grace");
    EXPECT_EQ(profile.ruvos->front()->firstOwnerAlias, "Grace");
    EXPECT_EQ(Create(*peer, "D", "Ada").uuid, id) << "over the same connection";
}

TEST_F(PracticeServerTest, SignUpNeverReusesOtherAccounts) {
    const auto peer = Connect();
    const NullableText id = Create(*peer, "D", "Ada").uuid;
    EXPECT_NE(Create(*Connect(), "another", "Ada").uuid, id) << "it belongs to another device";

    peer->Request(C2SChangeName::Build("Ada"));
    EXPECT_NE(Create(*Connect(), "D", "Ada").uuid, id) << "the player has used it";
}

// Login

/// A fixture with an account that belongs to the device "home".
struct AccountTransfer : PracticeServerTest {
    AccountTransfer() : id(*Create(*homeDevice, "home", "Ada").uuid) {}

    static std::string RequestPassword(Peer& peer) {
        return *peer.Request<MP_OTP>(C2SRequestOTP::Build()).otppw;
    }
    /// Returns the error of a login, or an empty string if it succeeds.
    std::string TryLogIn(Peer& peer, const std::string& device, const std::string& password) const {
        return CatchError([&] { LogIn(peer, device, id, password); });
    }
    /// Like `TryLogIn`, but for an automatic reconnect of the device "home".
    std::string TryReconnect(int64_t lastLoginTime) const {
        return CatchError([&] { Return(*Connect(), "home", id, lastLoginTime); });
    }

    const std::unique_ptr<Peer> homeDevice = Connect(), otherDevice = Connect();
    const std::string id;
};

TEST_F(AccountTransfer, OtherDevicesNeedPassword) {
    EXPECT_EQ(TryLogIn(*otherDevice, "away", ""), Refused(UnknownAccount));
    RequestPassword(*homeDevice);
    EXPECT_EQ(TryLogIn(*otherDevice, "away", "guess"), Refused(WrongPassword));
}

TEST_F(AccountTransfer, TypedSpaceIsWrongPassword) {
    EXPECT_EQ(TryLogIn(*homeDevice, "home", " "), Refused(WrongPassword));
}

TEST_F(AccountTransfer, UnknownIdIsRejected) {
    const auto logIn = [&](const std::string& password) {
        return CatchError([&] { LogIn(*otherDevice, "away", "nobody", password); });
    };
    EXPECT_EQ(logIn(""), Refused(UnknownAccount));
    EXPECT_EQ(logIn("guess"), Refused(UnknownPlayer));
}

TEST_F(AccountTransfer, PasswordMovesAccountToOtherDevice) {
    const std::string password = RequestPassword(*homeDevice);
    EXPECT_EQ(LogIn(*otherDevice, "away", id, password).uuid, id);

    EXPECT_EQ(CatchError([&] { homeDevice->Await(kAccountReceived); }), Refused(SignedInElsewhere));
    EXPECT_EQ(CatchError([&] { homeDevice->Next(); }), "disconnected");

    // From now on, the password works only on the new device.
    const auto newConnection = Connect();
    EXPECT_EQ(TryLogIn(*newConnection, "home", ""), Refused(UnknownAccount));
    EXPECT_EQ(TryLogIn(*newConnection, "home", password), Refused(WrongPassword));
    EXPECT_EQ(TryLogIn(*newConnection, "third", password), Refused(WrongPassword));
    EXPECT_EQ(TryLogIn(*newConnection, "away", password), "")
        << "the device may have missed the response to its first login";
    EXPECT_EQ(TryLogIn(*newConnection, "away", ""), "") << "the account belongs to this device now";
}

TEST_F(AccountTransfer, TypedIdAndPasswordMayContainSpacesAndCapitals) {
    std::string password = RequestPassword(*homeDevice);
    std::ranges::transform(password, password.begin(),
                           [](unsigned char letter) { return std::toupper(letter); });
    EXPECT_EQ(LogIn(*otherDevice, "away", " " + id + "\n", password + " ").uuid, id);
}

TEST_F(AccountTransfer, HundredWrongPasswordsLockAccountUntilNextRequest) {
    const std::string password = RequestPassword(*homeDevice);
    for (int i = 0; i < 100; ++i) {
        EXPECT_EQ(TryLogIn(*otherDevice, "away", "guess"), Refused(WrongPassword));
    }
    EXPECT_EQ(TryLogIn(*otherDevice, "away", password), Refused(WrongPassword));
    EXPECT_EQ(TryLogIn(*homeDevice, "home", password), "") << "the lock affects only other devices";
    RequestPassword(*homeDevice);
    EXPECT_EQ(TryLogIn(*otherDevice, "away", password), "");
}

TEST_F(AccountTransfer, ValidPasswordIsNotReplaced) {
    const std::string password = RequestPassword(*homeDevice);
    EXPECT_EQ(RequestPassword(*homeDevice), password) << "the player may have written it down";
}

TEST_F(AccountTransfer, ExpiredPasswordWorksOnlyOnItsDevice) {
    const std::string password = RequestPassword(*homeDevice);
    Service<host::Clock>().Advance(3 * practice::secondsPerDay);
    EXPECT_EQ(TryLogIn(*homeDevice, "home", password), "");

    const std::string nextPassword = RequestPassword(*homeDevice);
    EXPECT_NE(nextPassword, password);
    EXPECT_EQ(TryLogIn(*homeDevice, "home", password), "") << "after the next request";
    EXPECT_EQ(TryLogIn(*otherDevice, "away", password), Refused(WrongPassword));
    EXPECT_EQ(TryLogIn(*otherDevice, "away", nextPassword), "");
}

TEST_F(AccountTransfer, PasswordExpiresOnceDateEndsInAllTimeZones) {
    constexpr int64_t minute = 60, hour = practice::secondsPerHour, day = practice::secondsPerDay;
    std::string bobId;
    const auto bob = CreatePlayer("bob", bobId);
    // At noon, the displayed expiry date is tomorrow.
    const int64_t nextMidnight = (practice::GetCurrentDay() + 1) * day;
    AdvanceTo(nextMidnight + 12 * hour);
    const std::string password = RequestPassword(*homeDevice);
    const std::string bobsPassword = RequestPassword(*bob);

    // In the westernmost time zone, each date ends 12 hours later than in UTC.
    const int64_t expiry = nextMidnight + 2 * day + 12 * hour;
    AdvanceTo(expiry - minute);
    EXPECT_EQ(TryLogIn(*otherDevice, "away", password), "");
    AdvanceTo(expiry + minute);
    EXPECT_EQ(CatchError([&] { LogIn(*Connect(), "away", bobId, bobsPassword); }),
              Refused(WrongPassword));
}

TEST_F(AccountTransfer, ReconnectDoesNotReplaceNewerLogin) {
    const int32_t firstLogin = LogIn(*homeDevice, "home", id).serverTimeStamp;
    EXPECT_EQ(TryReconnect(firstLogin), "");

    // A copy of the game, which has the same device ID, logs in.
    Service<host::Clock>().Advance(5);
    LogIn(*otherDevice, "home", id);
    EXPECT_EQ(TryReconnect(firstLogin), Refused(SignedInElsewhere));
}

TEST_F(AccountTransfer, DeviceCannotReconnectOnceAccountHasMoved) {
    LogIn(*otherDevice, "away", id, RequestPassword(*homeDevice));
    const int64_t laterThanMove = practice::Now() + 100;
    EXPECT_EQ(TryReconnect(laterThanMove), Refused(SignedInElsewhere));
}

// Friends and chat

struct PracticeFriends : TwoPlayersTest {
    /// Waits until the server reports the player's relationship to the other one, and returns it.
    static int32_t AwaitRelationship(Peer& player) {
        const auto update = player.Await<MPFriendStatusChangeStruct>(kCommonFriendResponse);
        return update.friends->at(0).relationShip;
    }
};

TEST_F(PracticeFriends, FriendshipMustBeAccepted) {
    using practice::Account;
    ada->Send(C2SSearchFriend::Build(bobId));
    EXPECT_EQ(AwaitRelationship(*ada), Account::none);

    ada->Send(C2SAcceptFriend::Build(bobId));
    EXPECT_EQ(AwaitRelationship(*ada), Account::requestSent);
    EXPECT_EQ(AwaitRelationship(*bob), Account::requestReceived);

    bob->Send(C2SAcceptFriend::Build(adaId));
    EXPECT_EQ(AwaitRelationship(*ada), Account::friends);
    EXPECT_EQ(AwaitRelationship(*bob), Account::friends);
}

TEST_F(PracticeFriends, SeeWhoIsOnline) {
    BecomeFriends();
    ada.reset();
    EXPECT_FALSE(bob->Await<MPFriendOnlineChangeStruct>(kfriendOnlineStatusChanged).online);
    EXPECT_TRUE(Reconnect().friends->at(0)->isonline);
}

TEST_F(PracticeFriends, BlockOutlastsFriendship) {
    BecomeFriends();
    bob->Send(C2SblackListFriend::Build(adaId));
    EXPECT_EQ(AwaitRelationship(*ada), practice::Account::none);
    // Ada tries to undo that by ending the friendship herself.
    ada->Send(C2SRemoveFriend::Build(bobId));
    EXPECT_EQ(AwaitRelationship(*ada), practice::Account::none);
    ada->Send(C2SAcceptFriend::Build(bobId));
    EXPECT_EQ(CatchError([&] { AwaitRelationship(*ada); }), Refused(UnknownPlayer));
}

using PracticeChat = TwoPlayersTest;

TEST_F(PracticeChat, MessagesReachEveryoneAndAreKept) {
    Say(*ada, "Hello!");
    EXPECT_EQ(bob->Await<MPChatStruct>(kChatReceived).message, "Hello!");
    EXPECT_EQ(ada->Await<MPChatStruct>(kChatReceived).alias, "ada");
    EXPECT_EQ(GetChatHistory(*bob).at(0).from, adaId);
}

TEST_F(PracticeChat, TallMessagesAreIgnored) {
    Say(*ada, std::string(11, '\n') + "Far below");
    Say(*ada, "Hello!");
    EXPECT_EQ(bob->Await<MPChatStruct>(kChatReceived).message, "Hello!");
}

TEST_F(PracticeChat, AllMessagesOfSameSecondCanBeRead) {
    // Clients request all messages before a time, so a page can't end within a second.
    constexpr std::size_t messageCount = 70;
    for (std::size_t i = 1; i <= messageCount; ++i) Say(*ada, std::to_string(i));
    for (std::size_t i = 1; i <= messageCount; ++i) ada->Await(kChatReceived);

    const auto page = GetChatHistory(*bob);
    ASSERT_EQ(page.size(), messageCount);
    EXPECT_EQ(page.front().message, std::to_string(messageCount));
    EXPECT_EQ(page.back().message, "1");
    EXPECT_TRUE(GetChatHistory(*bob, page.back().timestamp).empty());
}

TEST_F(PracticeChat, OldMessagesAreNotDatedInFuture) {
    // The server's clock was a day ahead.
    RunOnServer([&] {
        const int64_t tomorrow = practice::Now() + practice::secondsPerDay;
        server->chat.AppendMessage({adaId, "Hi", publicChat, "ada", tomorrow}, "");
    });
    RestartServer();
    Reconnect();
    const auto history = GetChatHistory(*ada);
    ASSERT_EQ(history.size(), 1u);
    EXPECT_LE(history[0].timestamp, practice::Now()) << "new messages would appear before it";
}

// Time

TEST_F(PracticeServerTest, GiftsAreClaimedOnce) {
    // Uses its own reward, since the real ones may change.
    constexpr int32_t coins = 300;
    Json tables = ReadStaticData();
    tables["dailyRewardData"] = {{{"id", 1}, {"itemid", Def::CoinItemId}, {"quantity", coins}}};
    ReplaceStaticData(tables);
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    ASSERT_EQ(me.mails->size(), 1u);
    const auto claim = [&] {
        const auto request = C2SMailClaimRequest::Build({me.mails->at(0).uid});
        return *peer->Request<MPMailClaimStruct>(request).claimeditems;
    };

    EXPECT_EQ(claim().at(0)->itemquantity, coins);
    EXPECT_TRUE(claim().empty());

    const MPProfile updatedProfile = LogIn(*peer, "D", *me.uuid);
    EXPECT_EQ(updatedProfile.money, me.money + coins);
    EXPECT_TRUE(updatedProfile.mails->empty());
}

TEST_F(PracticeServerTest, DailyRewardIsSentAgainAfterLogin) {
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    EXPECT_EQ(peer->Await<MPMail>(kMailListResponse).uid, me.mails->at(0).uid)
        << "the client greets the player only if it receives a separate mail";
}

TEST_F(OnePlayerTest, FirstRequestStartsNewDay) {
    const MPProfile me = GetProfile();
    ChangeAccount(adaId, [](practice::Account& account) { account.profile.aggressionCount = 0; });
    Service<host::Clock>().Advance(practice::secondsPerDay);

    ada->Send(C2SChangeName::Build("Bea"));

    const auto quests = *ada->Await<MPQuestStatusUpdateData>(kQuestStatusUpdate).open;
    EXPECT_GT(quests.at(0).detail->at(0).endTime, me.questEvent->at(0).detail->at(0).endTime);
    EXPECT_EQ(ada->Await<MPItemUsedStruct>(kShopUseItemResponse).item->itemquantity,
              me.aggressionCount)
        << "the invasions are refilled";
    EXPECT_EQ(ada->Await<MPMail>(kMailListResponse).parameters->at(0), "2")
        << "the second daily reward";
    EXPECT_EQ(GetProfile().mails->size(), 2u);
}

TEST_F(OnePlayerTest, ServerTimeIgnoresSystemDateChanges) {
    const int32_t initialTime = GetProfile().serverTimeStamp;
    auto& clock = Service<host::Clock>();
    clock.SetUtcNow(DateTimeHelper::FromUnixTime(initialTime - practice::secondsPerDay));
    clock.Advance(90);
    EXPECT_EQ(GetProfile().serverTimeStamp, initialTime + 90);
}

// Connections

TEST_F(PracticeServerTest, SilentClientsAreDisconnected) {
    RestartServer(std::chrono::milliseconds(30));
    const auto firstClient = Connect(), secondClient = Connect();
    for (Peer* client : {firstClient.get(), secondClient.get()}) {
        EXPECT_EQ(client->Next().packetType, PacketType::kHandShakePing);
        EXPECT_EQ(CatchError([&] { client->Await(kAccountReceived); }), "disconnected");
    }
}

TEST_F(OnePlayerTest, InvalidMessageAffectsOnlyItsSender) {
    // The server hasn't stored this change yet.
    RunOnServer([&] { server->accounts.Change(adaId).profile.money = 7; });
    const auto invalidClient = Connect();
    invalidClient->Send({PacketType::kStreamPacket, {1, 2, 3}});
    EXPECT_EQ(CatchError([&] { invalidClient->Next(); }), "disconnected");
    EXPECT_EQ(GetProfile().money, 7) << "the invalid message has undone the change";
}

TEST_F(PracticeServerTest, AnnouncingLongMessageDisconnectsClient) {
    host::Network network;
    const auto socket = ConnectTo(server->Port(), network);
    auto frame = Packet{PacketType::kStreamPacket, MessageBody(64 << 10)}.ToByteArray();
    // The header contains the length of the message, which isn't sent.
    frame.resize(SocketConnection::headerLength);
    socket->Send(std::move(frame));
    EXPECT_EQ(ReadToEnd(*socket), 0u);
}

TEST_F(PracticeServerTest, LongCompressedMessageDisconnectsClient) {
    // Only a few bytes are sent, since spaces can be compressed well.
    const std::string password(40 << 10, ' ');
    EXPECT_EQ(CatchError([&] { LogIn(*Connect(), "D", "id", password); }), "disconnected");
}

TEST_F(PracticeServerTest, RequestsBeforeLoginAreRejected) {
    EXPECT_EQ(CatchError([&] { Connect()->Request(C2SRequestOTP::Build()); }),
              Refused(NotLoggedIn));
}

TEST_F(PracticeServerTest, UnsupportedRequestsAreRejected) {
    const auto retryRequest = C2SRetryDungeonRequest::Build(NetFinishStatus::Lose);
    EXPECT_EQ(CatchError([&] { Connect()->Request(retryRequest); }), Refused(UnsupportedRequest));
}

/// Returns random characters of three bytes each, which can't be compressed much.
std::string GenerateText(std::size_t length, std::mt19937& random) {
    std::string text;
    while (text.size() < 3 * length) AppendCodePoint(text, 0x4E00 + random() % 0x5000);
    return text;
}

TEST_F(OnePlayerTest, ResponsesAreBufferedForSlowClients) {
    constexpr std::size_t messages = 200, charactersPerMessage = 500, pages = 300;
    // The slow client doesn't respond to pings.
    RestartServer(std::chrono::minutes(5));
    Reconnect();
    RunOnServer([&] {
        std::mt19937 random;
        for (std::size_t i = 0; i < messages; ++i) {
            const std::string text = GenerateText(charactersPerMessage, random);
            server->chat.AppendMessage({adaId, text, publicChat, "ada", 1}, "");
        }
    });

    // A client requests the chat's history many times, but doesn't read the responses.
    host::Network network;
    const auto slowClient = ConnectTo(server->Port(), network);
    const auto send = [&](const MessageBody& body) {
        slowClient->Send(Packet{PacketType::kStreamPacket, body}.ToByteArray());
    };
    send(EncodeRequest(C2SCreateAccount::Build("idler", "Bob", 1, Def::PlatformType::Android, "")));
    for (std::size_t i = 0; i < pages; ++i) {
        send(EncodeRequest(SimpleChatHistoryRequest::Build(INT32_MAX)));
    }
    const MessageBody invalidMessage = {1, 2, 3};
    send(invalidMessage);

    // Meanwhile, the server responds to others. A client that reads nothing for 20 seconds is
    // disconnected. This limit avoids that on a busy machine.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    for (std::size_t i = 0; i < pages && std::chrono::steady_clock::now() < end; ++i) {
        EXPECT_TRUE(GetChatHistory(*ada, 0).empty());
    }

    // The invalid message ends the connection after the last response.
    EXPECT_GT(ReadToEnd(*slowClient), pages * messages * charactersPerMessage * 2)
        << "some responses are missing";
}

struct ThreadsOfManyPlayers : PracticeServerTest {};

TEST_F(ThreadsOfManyPlayers, LoseNoConfirmedChangesOnDisconnect) {
    const auto play = [&](const std::string& device) {
        // Each player uses other names, so that mixed-up accounts are noticed.
        const std::string first = "Ada " + device, second = "Bea " + device,
                          last = "Cleo " + device;
        std::string id;
        auto peer = CreatePlayer(device, id);
        const auto reconnect = [&] {
            peer.reset();
            peer = Connect();
            return LogIn(*peer, device, id).alias;
        };
        Say(*peer, "Hello");
        peer->Request(C2SChangeName::Build(first));
        EXPECT_EQ(reconnect(), first);

        // Disconnects before the server has confirmed the second name.
        Say(*peer, "Hello again");
        peer->Send(C2SChangeName::Build(second));
        EXPECT_THAT(reconnect(), testing::AnyOf(first, second));

        // The second name must not arrive late and replace the last one.
        peer->Request(C2SChangeName::Build(last));
        EXPECT_EQ(reconnect(), last);
    };
    std::vector<std::jthread> threads;
    for (int player = 0; player < 50; ++player) {
        threads.emplace_back([&, device = std::to_string(player)] {
            EXPECT_EQ(CatchError([&] { play(device); }), "");
        });
    }
}

}  // namespace
}  // namespace ruvo
