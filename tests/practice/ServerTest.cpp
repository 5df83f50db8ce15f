#include <random>
#include <thread>

#include "base/Text.h"
#include "core/DateTimeHelper.h"
#include "host/time/Clock.h"
#include "tests/practice/Practice.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;

TEST_F(Practice, NewAccountIsPlayableAndSurvivesRestart) {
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
            EXPECT_FALSE(profile.ruvos->at(i)->skillIDs->empty());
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
            EXPECT_EQ(ErrorOf([&] { peer->Await(kAccountTeamEdit); }), "refused: 105");
        }
        for (const char* name :
             {" \u3000  ", "\u200B\u3164\u00AD\u2800", "Free gems!\nTap Yes.", "\u202EadA"}) {
            EXPECT_EQ(ErrorOf([&] { Create(*Connect(), "E", name); }), "refused: 104") << name;
        }
        const std::string device(201, 'E');
        EXPECT_EQ(ErrorOf([&] { Create(*Connect(), device, "Eve"); }), "refused: 102");
    }
    RestartServer();
    const auto peer = Connect();
    const MPProfile profile = LogIn(*peer, "D", id);
    EXPECT_EQ(profile.alias, "Grace");
    EXPECT_EQ(profile.tutorialStep, 7);
    EXPECT_EQ(profile.teams->front().teamname, "Best");
    EXPECT_EQ(profile.teams->front().uids->at(1), "");
}

TEST_F(Practice, SeedMakesServerDeterministic) {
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

TEST_F(Practice, RepeatedSignUpCreatesOnlyOneAccount) {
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

TEST_F(Practice, OneTimePasswordMovesAccountBetweenDevices) {
    const auto home = Connect(), away = Connect();
    const std::string id = *Create(*home, "home", "Ada").uuid;
    EXPECT_EQ(ErrorOf([&] { LogIn(*away, "away", id); }), "refused: 102");
    EXPECT_EQ(ErrorOf([&] { LogIn(*away, "away", "nobody"); }), "refused: 102");
    EXPECT_EQ(ErrorOf([&] { LogIn(*away, "away", "nobody", "guess"); }), "refused: 106");

    const std::string password = *RequestPassword(*home).otppw;
    EXPECT_EQ(ErrorOf([&] { LogIn(*away, "away", id, "guess"); }), "refused: 103");
    EXPECT_EQ(ErrorOf([&] { LogIn(*away, "home", id, " "); }), "refused: 103");
    EXPECT_EQ(LogIn(*away, "away", id, password).uuid, id);
    EXPECT_EQ(ErrorOf([&] { home->Await<MP_OTP>(kAccountGenerateOTPReceived); }), "refused: 115");
    EXPECT_EQ(ErrorOf([&] { home->Next(); }), "ended");

    const auto later = Connect();
    EXPECT_EQ(ErrorOf([&] { LogIn(*later, "third", id, password); }), "refused: 103");
    EXPECT_EQ(ErrorOf([&] { LogIn(*later, "home", id, password); }), "refused: 103");
    EXPECT_EQ(ErrorOf([&] { LogIn(*later, "home", id); }), "refused: 102");
    // The new device may have missed the response.
    EXPECT_EQ(LogIn(*later, "away", id, password).uuid, id);
    EXPECT_EQ(LogIn(*later, "away", " " + id + "\n").uuid, id)
        << "pasted text may contain extra whitespace";
}

TEST_F(Practice, OldPasswordWorksOnlyOnItsDevice) {
    const auto home = Connect(), away = Connect();
    const std::string id = *Create(*home, "home", "Ada").uuid;
    const std::string password = *RequestPassword(*home).otppw;
    EXPECT_EQ(RequestPassword(*home).otppw, password)
        << "the player may have written down the first password";
    for (int i = 0; i < 100; ++i) {
        EXPECT_EQ(ErrorOf([&] { LogIn(*away, "away", id, "guess"); }), "refused: 103");
    }
    EXPECT_EQ(ErrorOf([&] { LogIn(*away, "away", id, password); }), "refused: 103");

    Service<host::Clock>().Advance(3 * practice::secondsPerDay);
    LogIn(*home, "home", id, password);
    std::string next = *RequestPassword(*home).otppw;
    EXPECT_NE(next, password);
    LogIn(*home, "home", id, password);
    EXPECT_EQ(ErrorOf([&] { LogIn(*away, "away", id, password); }), "refused: 103");
    std::ranges::transform(next, next.begin(), [](unsigned char c) { return std::toupper(c); });
    LogIn(*away, "away", id, next + " ");
}

TEST_F(Practice, PasswordExpiresAfterDateEndsWorldwide) {
    auto& clock = Service<host::Clock>();
    const auto passDateOf = [&](const MP_OTP& password, int64_t secondsLater) {
        constexpr int64_t day = practice::secondsPerDay, farWest = day / 2;
        const int64_t end = (password.expireTime / day + 1) * day + farWest;
        clock.Advance(static_cast<double>(end + secondsLater - practice::Now()));
    };
    const auto home = Connect(), away = Connect(), third = Connect();
    const std::string id = *Create(*home, "home", "Ada").uuid;
    const MP_OTP first = RequestPassword(*home);
    passDateOf(first, -60);
    LogIn(*away, "away", id, *first.otppw);
    const MP_OTP second = RequestPassword(*away);
    passDateOf(second, 60);
    EXPECT_EQ(ErrorOf([&] { LogIn(*third, "third", id, *second.otppw); }), "refused: 103");
}

TEST_F(Practice, OnlyManualLoginReplacesAnotherDevice) {
    auto older = Connect();
    const std::string id = *Create(*older, "D", "Ada").uuid;
    app.AdvanceFrame(5);
    const int32_t since = LogIn(*older, "D", id).serverTimeStamp;
    older = Connect();
    EXPECT_EQ(Return(*older, "D", id, since).uuid, id);

    app.AdvanceFrame(5);
    const auto newer = Connect();
    const int32_t later = LogIn(*newer, "D", id).serverTimeStamp;
    older = Connect();
    EXPECT_EQ(ErrorOf([&] { Return(*older, "D", id, since); }), "refused: 115");
    const std::string password = *RequestPassword(*newer).otppw;
    app.AdvanceFrame(5);
    LogIn(*older, "E", id, password);
    EXPECT_EQ(ErrorOf([&] { Return(*Connect(), "D", id, later + 100); }), "refused: 115");
}

TEST_F(Practice, PlayersCanBefriendAndChat) {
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
    constexpr int burst = 70;
    for (int i = 0; i < burst; ++i) ada->Send(SimpleChatSend::Build({}, std::to_string(i), -1));
    for (int i = 0; i < burst; ++i) ada->Await(kChatReceived);
    std::vector<std::string> read;
    for (int64_t before = INT32_MAX; before > 0;) {
        bob->Send(SimpleChatHistoryRequest::Build(before));
        before = 0;
        const auto page = bob->Await<MPChatHistoryStruct>(kChatHistoryResponse);
        for (const auto& line : *page.history) {
            read.push_back(*line.message);
            before = line.timestamp;
        }
    }
    ASSERT_EQ(read.size(), burst + 1u);
    EXPECT_EQ(read.front(), std::to_string(burst - 1));
    EXPECT_EQ(read.back(), "Hello!");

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
    EXPECT_EQ(ErrorOf([&] { relationship(*ada); }), "refused: 106");
}

TEST_F(Practice, GiftsAreClaimedOnce) {
    // Uses its own reward, since the real ones may change.
    Json tables = ReadStaticData();
    tables["dailyRewardData"] = {{{"id", 1}, {"itemid", Def::CoinItemId}, {"quantity", 300}}};
    server->Post([tables] { Service<StaticDataContainer>().Replace(tables); });
    const auto peer = Connect();
    const MPProfile before = Create(*peer, "D", "Ada");
    ASSERT_EQ(before.mails->size(), 1u);
    const auto claim = C2SMailClaimRequest::Build({*before.mails->at(0).uid});
    peer->Send(claim);
    const auto claimed = peer->Await<MPMailClaimStruct>(kMailClaimResponse);
    peer->Send(claim);
    EXPECT_TRUE(peer->Await<MPMailClaimStruct>(kMailClaimResponse).claimeditems->empty());

    const MPProfile after = LogIn(*peer, "D", *before.uuid);
    EXPECT_EQ(after.money, before.money + claimed.claimeditems->at(0)->itemquantity);
    EXPECT_TRUE(after.mails->empty());
}

TEST_F(Practice, LoginOrFirstRequestStartsNewDay) {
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

TEST_F(Practice, ServerTimeIgnoresSystemDateChanges) {
    const auto peer = Connect();
    const MPProfile me = Create(*peer, "D", "Ada");
    auto& clock = Service<host::Clock>();
    clock.SetUtcNow(DateTimeHelper::FromUnixTime(me.serverTimeStamp - practice::secondsPerDay));
    clock.Advance(90);
    EXPECT_EQ(LogIn(*peer, "D", *me.uuid).serverTimeStamp, me.serverTimeStamp + 90);
}

TEST_F(Practice, SilentAndInvalidClientsAreDisconnected) {
    RestartServer(std::chrono::milliseconds(30));
    const auto silent = Connect(), nonsense = Connect();
    EXPECT_EQ(silent->Next().packetType, PacketType::kHandShakePing);
    EXPECT_EQ(ErrorOf([&] {
                  while (true) silent->Next();
              }),
              "ended");
    RestartServer();
    const auto stranger = Connect(), other = Connect();
    std::string id;
    const auto ada = CreatePlayer("ada", id);
    server->Post([&] { server->accounts.Change(id).profile.money = 7; });
    stranger->Send({PacketType::kStreamPacket, {1, 2, 3}});
    EXPECT_EQ(ErrorOf([&] { stranger->Next(); }), "ended");
    EXPECT_EQ(LogIn(*ada, "ada", id).money, 7) << "other players aren't affected";
    other->Send(C2SRequestOTP::Build());
    EXPECT_EQ(ErrorOf([&] { other->Await(kAccountGenerateOTPReceived); }), "refused: 101");
    other->Send(C2SRetryDungeonRequest::Build(NetFinishStatus::Lose));
    EXPECT_EQ(ErrorOf([&] { other->Await(kGameBattleStart); }), "refused: 108");
    // A client that isn't logged in announces a very long message.
    host::Network network;
    const auto speaker = ConnectTo(server->Port(), network);
    speaker->Send({1, 0, 0, 1, 0});
    EXPECT_EQ(ReadToEnd(*speaker), 0u);
    // Another client compresses a long message into a few bytes.
    const auto packer = Connect();
    packer->Send(
        C2SLoginAccount::Build(Def::PlatformType::Android, "D", id, std::string(40 << 10, ' ')));
    EXPECT_EQ(ErrorOf([&] { packer->Next(); }), "ended");
}

TEST_F(Practice, ResponsesAreBufferedForSlowClients) {
    constexpr std::size_t lines = 200, signs = 500, pages = 300;
    RestartServer(std::chrono::minutes(5));
    std::string id;
    const auto ada = CreatePlayer("ada", id);
    server->Post([&] {
        std::mt19937 random;
        for (std::size_t i = 0; i < lines; ++i) {
            std::string text;
            while (text.size() < 3 * signs) AppendCodePoint(text, 0x4E00 + random() % 0x5000);
            server->chat.AppendMessage({id, text, -1, "ada", 1}, "");
        }
    });

    host::Network network;
    const auto idler = ConnectTo(server->Port(), network);
    const auto send = [&](const auto& request) {
        idler->Send(Packet{PacketType::kStreamPacket, EncodeRequest(request)}.ToByteArray());
    };
    send(C2SCreateAccount::Build("idler", "Bob", 1, Def::PlatformType::Android, ""));
    for (std::size_t i = 0; i < pages; ++i) send(SimpleChatHistoryRequest::Build(INT32_MAX));
    // This makes the server close the connection.
    idler->Send(Packet{PacketType::kStreamPacket, {1, 2, 3}}.ToByteArray());
    // A client that reads nothing for 20 seconds is disconnected. This limit avoids that on a busy
    // machine.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    for (std::size_t i = 0; i < pages && std::chrono::steady_clock::now() < end; ++i) {
        ada->Send(SimpleChatHistoryRequest::Build(0));
        ada->Await(kChatHistoryResponse);
    }

    EXPECT_GT(ReadToEnd(*idler), pages * lines * signs * 2);
}

struct ThreadsOfManyPlayers : Practice {};

TEST_F(ThreadsOfManyPlayers, LoseNoConfirmedChangesOnDisconnect) {
    constexpr int players = 50, rounds = 3;
    const auto play = [&](int player) {
        const std::string device = std::to_string(player);
        std::mt19937 random(static_cast<uint32_t>(player));
        std::string id, confirmed = "new", asked;
        for (int round = 0; round < rounds; ++round) {
            const auto peer = Connect();
            const MPProfile profile =
                id.empty() ? Create(*peer, device, "new") : LogIn(*peer, device, id);
            id = *profile.uuid;
            EXPECT_TRUE(profile.alias == confirmed || profile.alias == asked);
            confirmed = *profile.alias;
            asked = device + "/" + std::to_string(round);
            peer->Send(SimpleChatSend::Build({}, asked, -1));
            peer->Send(C2SChangeName::Build(asked));
            if (random() % 2 == 0) continue;
            peer->Await(kAccountChangeNameReceived);
            confirmed = asked;
        }
    };
    std::vector<std::thread> threads;
    for (int player = 0; player < players; ++player) {
        threads.emplace_back([&, player] {
            const std::string problem = ErrorOf([&] { play(player); });
            EXPECT_EQ(problem, "");
        });
    }
    for (std::thread& thread : threads) thread.join();
}

}  // namespace
}  // namespace ruvo
