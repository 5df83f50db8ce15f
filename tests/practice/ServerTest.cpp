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

TEST_F(PracticeServerTest, NewAccountIsPlayableAndSurvivesRestart) {
    std::string id;
    {
        const auto peer = Connect();
        const MPProfile profile = Create(*peer, "D", "Ada");
        id = *profile.uuid;
        ASSERT_EQ(profile.ruvos->size(), 4u);
        ASSERT_EQ(profile.teams->size(), 1u);
        const auto team = *profile.teams->front().uids;
        ASSERT_EQ(team.size(), 3u);
        for (std::size_t i = 0; i < 3; ++i) {
            EXPECT_EQ(team[i], profile.ruvos->at(i)->uid);
            EXPECT_FALSE(profile.ruvos->at(i)->skillIds->empty());
        }
        EXPECT_GT(profile.money, 0);
        EXPECT_GT(profile.gems, 0);

        peer->Send(C2STeamEdit::Build({{"Best", {{*team[2], "", *team[0]}}}}));
        peer->Await(kAccountTeamEdit);
        for (const int32_t step : {7, 3}) peer->Send(C2STutorialUpdateRequest::Build(step));
        peer->Send(C2SChangeName::Build("Grace"));
        peer->Await(kAccountChangeNameReceived);
        for (const C2STeamEditTeam& wrong : {C2STeamEditTeam{"Stolen", {{"nobody"}}},
                                             {"Twins", {{*team[0], "", *team[0]}}},
                                             {"Two\nlines", {{*team[0]}}},
                                             {std::string(201, 'x'), {{*team[0]}}}}) {
            peer->Send(C2STeamEdit::Build({wrong}));
            EXPECT_EQ(CatchError([&] { peer->Await(kAccountTeamEdit); }), "refused: 105");
        }
        for (const char* name :
             {" \u3000  ", "\u200B\u3164\u00AD\u2800", "Free gems!\nTap Yes.", "\u202EadA"}) {
            EXPECT_EQ(CatchError([&] { Create(*Connect(), "E", name); }), "refused: 104") << name;
        }
        const std::string device(201, 'E');
        EXPECT_EQ(CatchError([&] { Create(*Connect(), device, "Eve"); }), "refused: 102");
    }
    RestartServer();
    const auto peer = Connect();
    const MPProfile profile = LogIn(*peer, "D", id);
    EXPECT_EQ(profile.alias, "Grace");
    EXPECT_EQ(profile.tutorialStep, 7);
    EXPECT_EQ(profile.teams->front().teamname, "Best");
    EXPECT_EQ(profile.teams->front().uids->at(1), "");
}

TEST_F(PracticeServerTest, SeedMakesServerDeterministic) {
    const auto play = [&] {
        server.reset();
        std::filesystem::remove_all(folder);
        practice::SeedRandom(7);
        RestartServer();
        const auto peer = Connect();
        Create(*peer, "D", "Ada");
        peer->Send(C2SEnterDungeonRequest::Build(101, {}, 0));
        return std::pair(peer->Await<MPEnterDungeonStruct>(kGameEnterDungeonResponse).seed,
                         ServerState());
    };
    EXPECT_EQ(play(), play());
}

TEST_F(PracticeServerTest, RepeatedSignUpCreatesOnlyOneAccount) {
    const auto signUp = [&](const char* device, const char* name) {
        return *Create(*Connect(), device, name).uuid;
    };
    const std::string id = signUp("D", "Ada");
    RestartServer();
    EXPECT_NE(signUp("another", "Ada"), id);
    const auto peer = Connect();
    const MPProfile profile = Create(*peer, "D", "Grace");
    EXPECT_EQ(profile.uuid, id);
    EXPECT_EQ(profile.alias, "Grace");
    EXPECT_EQ(profile.ruvos->front()->firstOwnerAlias, "Grace");
    EXPECT_EQ(Create(*peer, "D", "Ada").uuid, id) << "over the same connection";

    // Once the account has been used, signing up again creates another one.
    peer->Send(C2SChangeName::Build("Ada"));
    peer->Await(kAccountChangeNameReceived);
    EXPECT_NE(signUp("D", "Ada"), id);
}

TEST_F(PracticeServerTest, OneTimePasswordMovesAccountBetweenDevices) {
    const auto homeDevice = Connect(), otherDevice = Connect();
    const std::string id = *Create(*homeDevice, "home", "Ada").uuid;
    EXPECT_EQ(CatchError([&] { LogIn(*otherDevice, "away", id); }), "refused: 102");
    EXPECT_EQ(CatchError([&] { LogIn(*otherDevice, "away", "nobody"); }), "refused: 102");
    EXPECT_EQ(CatchError([&] { LogIn(*otherDevice, "away", "nobody", "guess"); }), "refused: 106");

    const std::string password = *RequestPassword(*homeDevice).otppw;
    EXPECT_EQ(CatchError([&] { LogIn(*otherDevice, "away", id, "guess"); }), "refused: 103");
    EXPECT_EQ(CatchError([&] { LogIn(*otherDevice, "home", id, " "); }), "refused: 103");
    EXPECT_EQ(LogIn(*otherDevice, "away", id, password).uuid, id);
    EXPECT_EQ(CatchError([&] { homeDevice->Await<MP_OTP>(kAccountGenerateOTPReceived); }),
              "refused: 115");
    EXPECT_EQ(CatchError([&] { homeDevice->Next(); }), "ended");

    const auto newConnection = Connect();
    EXPECT_EQ(CatchError([&] { LogIn(*newConnection, "third", id, password); }), "refused: 103");
    EXPECT_EQ(CatchError([&] { LogIn(*newConnection, "home", id, password); }), "refused: 103");
    EXPECT_EQ(CatchError([&] { LogIn(*newConnection, "home", id); }), "refused: 102");
    // The new device may have missed the response.
    EXPECT_EQ(LogIn(*newConnection, "away", id, password).uuid, id);
    EXPECT_EQ(LogIn(*newConnection, "away", " " + id + "\n").uuid, id)
        << "pasted text may contain extra whitespace";
}

TEST_F(PracticeServerTest, OldPasswordWorksOnlyOnItsDevice) {
    const auto homeDevice = Connect(), otherDevice = Connect();
    const std::string id = *Create(*homeDevice, "home", "Ada").uuid;
    const std::string password = *RequestPassword(*homeDevice).otppw;
    EXPECT_EQ(RequestPassword(*homeDevice).otppw, password)
        << "the player may have written down the first password";
    for (int i = 0; i < 100; ++i) {
        EXPECT_EQ(CatchError([&] { LogIn(*otherDevice, "away", id, "guess"); }), "refused: 103");
    }
    EXPECT_EQ(CatchError([&] { LogIn(*otherDevice, "away", id, password); }), "refused: 103");

    Service<host::Clock>().Advance(3 * practice::secondsPerDay);
    LogIn(*homeDevice, "home", id, password);
    std::string next = *RequestPassword(*homeDevice).otppw;
    EXPECT_NE(next, password);
    LogIn(*homeDevice, "home", id, password);
    EXPECT_EQ(CatchError([&] { LogIn(*otherDevice, "away", id, password); }), "refused: 103");
    std::ranges::transform(next, next.begin(), [](unsigned char c) { return std::toupper(c); });
    LogIn(*otherDevice, "away", id, next + " ");
}

TEST_F(PracticeServerTest, PasswordExpiresOnceDateEndsInAllTimeZones) {
    auto& clock = Service<host::Clock>();
    const auto advancePastExpiry = [&](const MP_OTP& password, int64_t secondsLater) {
        constexpr int64_t day = practice::secondsPerDay, westernOffset = day / 2;
        const int64_t end = (password.expireTime / day + 1) * day + westernOffset;
        clock.Advance(static_cast<double>(end + secondsLater - practice::Now()));
    };
    const auto homeDevice = Connect(), otherDevice = Connect(), thirdDevice = Connect();
    const std::string id = *Create(*homeDevice, "home", "Ada").uuid;
    const MP_OTP firstPassword = RequestPassword(*homeDevice);
    advancePastExpiry(firstPassword, -60);
    LogIn(*otherDevice, "away", id, *firstPassword.otppw);
    const MP_OTP second = RequestPassword(*otherDevice);
    advancePastExpiry(second, 60);
    EXPECT_EQ(CatchError([&] { LogIn(*thirdDevice, "third", id, *second.otppw); }), "refused: 103");
}

TEST_F(PracticeServerTest, OnlyManualLoginSignsOutOtherDevice) {
    auto olderDevice = Connect();
    const std::string id = *Create(*olderDevice, "D", "Ada").uuid;
    app.AdvanceFrame(5);
    const int32_t loginTime = LogIn(*olderDevice, "D", id).serverTimeStamp;
    olderDevice = Connect();
    EXPECT_EQ(Return(*olderDevice, "D", id, loginTime).uuid, id);

    app.AdvanceFrame(5);
    const auto newerDevice = Connect();
    const int32_t laterLoginTime = LogIn(*newerDevice, "D", id).serverTimeStamp;
    olderDevice = Connect();
    EXPECT_EQ(CatchError([&] { Return(*olderDevice, "D", id, loginTime); }), "refused: 115");
    const std::string password = *RequestPassword(*newerDevice).otppw;
    app.AdvanceFrame(5);
    LogIn(*olderDevice, "E", id, password);
    EXPECT_EQ(CatchError([&] { Return(*Connect(), "D", id, laterLoginTime + 100); }),
              "refused: 115");
}

TEST_F(PracticeServerTest, PlayersCanBefriendAndChat) {
    auto ada = Connect();
    const auto bob = Connect();
    const std::string adaId = *Create(*ada, "A", "Ada").uuid;
    const std::string bobId = *Create(*bob, "B", "Bob").uuid;
    const auto relationship = [](Peer& peer) {
        const auto friends = *peer.Await<MPFriendStatusChangeStruct>(kCommonFriendResponse).friends;
        return friends.at(0).relationShip;
    };

    ada->Send(C2SSearchFriend::Build(bobId));
    EXPECT_EQ(relationship(*ada), 0);
    ada->Send(C2SAcceptFriend::Build(bobId));
    EXPECT_EQ(relationship(*ada), 1);
    EXPECT_EQ(relationship(*bob), 2);
    bob->Send(C2SAcceptFriend::Build(adaId));
    EXPECT_EQ(relationship(*bob), 3);
    EXPECT_EQ(relationship(*ada), 3);

    ada->Send(SimpleChatSend::Build({}, "Hello!", -1));
    EXPECT_EQ(bob->Await<MPChatStruct>(kChatReceived).message, "Hello!");
    EXPECT_EQ(ada->Await<MPChatStruct>(kChatReceived).alias, "Ada");
    bob->Send(SimpleChatHistoryRequest::Build(INT32_MAX));
    EXPECT_EQ(bob->Await<MPChatHistoryStruct>(kChatHistoryResponse).history->at(0).from, adaId);

    ada->Send(SimpleChatSend::Build({}, std::string(11, '\n') + "Far below", -1));
    // All messages can be read, however many were sent in the same second.
    constexpr int messageCount = 70;
    for (int i = 0; i < messageCount; ++i)
        ada->Send(SimpleChatSend::Build({}, std::to_string(i), -1));
    for (int i = 0; i < messageCount; ++i) ada->Await(kChatReceived);
    std::vector<std::string> receivedMessages;
    for (int64_t oldestTime = INT32_MAX; oldestTime > 0;) {
        bob->Send(SimpleChatHistoryRequest::Build(oldestTime));
        oldestTime = 0;
        const auto page = bob->Await<MPChatHistoryStruct>(kChatHistoryResponse);
        for (const auto& line : *page.history) {
            receivedMessages.push_back(*line.message);
            oldestTime = line.timestamp;
        }
    }
    ASSERT_EQ(receivedMessages.size(), messageCount + 1u);
    EXPECT_EQ(receivedMessages.front(), std::to_string(messageCount - 1));
    EXPECT_EQ(receivedMessages.back(), "Hello!");

    ada.reset();
    EXPECT_FALSE(bob->Await<MPFriendOnlineChangeStruct>(kfriendOnlineStatusChanged).online);
    ada = Connect();
    EXPECT_TRUE(LogIn(*ada, "A", adaId).friends->at(0)->isonline);

    bob->Send(C2SblackListFriend::Build(adaId));
    EXPECT_EQ(relationship(*ada), 0);
    // A blocked player can't undo that by ending the friendship.
    ada->Send(C2SRemoveFriend::Build(bobId));
    EXPECT_EQ(relationship(*ada), 0);
    ada->Send(C2SAcceptFriend::Build(bobId));
    EXPECT_EQ(CatchError([&] { relationship(*ada); }), "refused: 106");
}

TEST_F(PracticeServerTest, GiftsAreClaimedOnce) {
    // Uses its own reward, since the real ones may change.
    Json tables = ReadStaticData();
    tables["dailyRewardData"] = {{{"id", 1}, {"itemid", Def::CoinItemId}, {"quantity", 300}}};
    server->Post([tables] { Service<StaticDataContainer>().Replace(tables); });
    const auto peer = Connect();
    const MPProfile initialProfile = Create(*peer, "D", "Ada");
    ASSERT_EQ(initialProfile.mails->size(), 1u);
    const auto claimRequest = C2SMailClaimRequest::Build({*initialProfile.mails->at(0).uid});
    peer->Send(claimRequest);
    const auto claimResult = peer->Await<MPMailClaimStruct>(kMailClaimResponse);
    peer->Send(claimRequest);
    EXPECT_TRUE(peer->Await<MPMailClaimStruct>(kMailClaimResponse).claimeditems->empty());

    const MPProfile updatedProfile = LogIn(*peer, "D", *initialProfile.uuid);
    EXPECT_EQ(updatedProfile.money,
              initialProfile.money + claimResult.claimeditems->at(0)->itemquantity);
    EXPECT_TRUE(updatedProfile.mails->empty());
}

TEST_F(PracticeServerTest, LoginOrFirstRequestStartsNewDay) {
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    // A separate mail makes the client greet the player.
    EXPECT_EQ(peer->Await<MPMail>(kMailListResponse).uid, me.mails->at(0).uid);
    server->Post([&] { server->accounts.Change(*me.uuid).profile.aggressionCount = 0; });
    Service<host::Clock>().Advance(24 * 3600);
    peer->Send(C2SChangeName::Build("Bea"));
    const auto quests = *peer->Await<MPQuestStatusUpdateData>(kQuestStatusUpdate).open;
    EXPECT_GT(quests.at(0).detail->at(0).endTime, me.questEvent->at(0).detail->at(0).endTime);
    EXPECT_EQ(peer->Await<MPItemUsedStruct>(kShopUseItemResponse).item->itemquantity,
              me.aggressionCount);
    EXPECT_EQ(peer->Await<MPMail>(kMailListResponse).parameters->at(0), "2");
    EXPECT_EQ(LogIn(*peer, "D", *me.uuid).mails->size(), 2u);
}

TEST_F(PracticeServerTest, ServerTimeIgnoresSystemDateChanges) {
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    auto& clock = Service<host::Clock>();
    clock.SetUtcNow(DateTimeHelper::FromUnixTime(me.serverTimeStamp - practice::secondsPerDay));
    clock.Advance(90);
    EXPECT_EQ(LogIn(*peer, "D", *me.uuid).serverTimeStamp, me.serverTimeStamp + 90);
}

TEST_F(PracticeServerTest, SilentAndInvalidClientsAreDisconnected) {
    RestartServer(std::chrono::milliseconds(30));
    const auto silentClient = Connect(), secondSilentClient = Connect();
    EXPECT_EQ(silentClient->Next().packetType, PacketType::kHandShakePing);
    EXPECT_EQ(CatchError([&] {
                  while (true) silentClient->Next();
              }),
              "ended");
    RestartServer();
    const auto invalidClient = Connect(), other = Connect();
    std::string id;
    const auto ada = CreatePlayer("ada", id);
    server->Post([&] { server->accounts.Change(id).profile.money = 7; });
    invalidClient->Send({PacketType::kStreamPacket, {1, 2, 3}});
    EXPECT_EQ(CatchError([&] { invalidClient->Next(); }), "ended");
    EXPECT_EQ(LogIn(*ada, "ada", id).money, 7) << "other players aren't affected";
    other->Send(C2SRequestOTP::Build());
    EXPECT_EQ(CatchError([&] { other->Await(kAccountGenerateOTPReceived); }), "refused: 101");
    other->Send(C2SRetryDungeonRequest::Build(NetFinishStatus::Lose));
    EXPECT_EQ(CatchError([&] { other->Await(kGameBattleStart); }), "refused: 108");
    // A client that isn't logged in announces a very long message.
    host::Network network;
    const auto speaker = ConnectTo(server->Port(), network);
    speaker->Send({1, 0, 0, 1, 0});
    EXPECT_EQ(ReadToEnd(*speaker), 0u);
    // Another client compresses a long message into a few bytes.
    const auto compressingClient = Connect();
    compressingClient->Send(
        C2SLoginAccount::Build(Def::PlatformType::Android, "D", id, std::string(40 << 10, ' ')));
    EXPECT_EQ(CatchError([&] { compressingClient->Next(); }), "ended");
}

TEST_F(PracticeServerTest, ResponsesAreBufferedForSlowClients) {
    constexpr std::size_t lineCount = 200, charactersPerLine = 500, pages = 300;
    RestartServer(std::chrono::minutes(5));
    std::string id;
    const auto ada = CreatePlayer("ada", id);
    server->Post([&] {
        std::mt19937 random;
        for (std::size_t i = 0; i < lineCount; ++i) {
            std::string text;
            while (text.size() < 3 * charactersPerLine)
                AppendCodePoint(text, 0x4E00 + random() % 0x5000);
            server->chat.AppendMessage({id, text, -1, "ada", 1}, "");
        }
    });

    host::Network network;
    const auto slowClient = ConnectTo(server->Port(), network);
    const auto send = [&](const auto& request) {
        slowClient->Send(Packet{PacketType::kStreamPacket, EncodeRequest(request)}.ToByteArray());
    };
    send(C2SCreateAccount::Build("idler", "Bob", 1, Def::PlatformType::Android, ""));
    for (std::size_t i = 0; i < pages; ++i) send(SimpleChatHistoryRequest::Build(INT32_MAX));
    // This makes the server close the connection.
    slowClient->Send(Packet{PacketType::kStreamPacket, {1, 2, 3}}.ToByteArray());
    // A client that reads nothing for 20 seconds is disconnected. This limit avoids that on a busy
    // machine.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    for (std::size_t i = 0; i < pages && std::chrono::steady_clock::now() < end; ++i) {
        ada->Send(SimpleChatHistoryRequest::Build(0));
        ada->Await(kChatHistoryResponse);
    }

    EXPECT_GT(ReadToEnd(*slowClient), pages * lineCount * charactersPerLine * 2);
}

struct ThreadsOfManyPlayers : PracticeServerTest {};

TEST_F(ThreadsOfManyPlayers, LoseNoConfirmedChangesOnDisconnect) {
    constexpr int players = 50, loginCount = 3;
    const auto play = [&](int player) {
        const std::string device = std::to_string(player);
        std::mt19937 random(static_cast<uint32_t>(player));
        std::string id, confirmedName = "new", requestedName;
        for (int login = 0; login < loginCount; ++login) {
            const auto peer = Connect();
            const MPProfile profile =
                id.empty() ? Create(*peer, device, "new") : LogIn(*peer, device, id);
            id = *profile.uuid;
            EXPECT_TRUE(profile.alias == confirmedName || profile.alias == requestedName);
            confirmedName = *profile.alias;
            requestedName = device + "/" + std::to_string(login);
            peer->Send(SimpleChatSend::Build({}, requestedName, -1));
            peer->Send(C2SChangeName::Build(requestedName));
            if (random() % 2 == 0) continue;
            peer->Await(kAccountChangeNameReceived);
            confirmedName = requestedName;
        }
    };
    std::vector<std::thread> threads;
    for (int player = 0; player < players; ++player) {
        threads.emplace_back([&, player] {
            const std::string error = CatchError([&] { play(player); });
            EXPECT_EQ(error, "");
        });
    }
    for (std::thread& thread : threads) thread.join();
}

}  // namespace
}  // namespace ruvo
