#include <thread>

#include "host/time/Clock.h"
#include "tests/practice/PracticeServerTest.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/messages/SocialRequests.h"
#include "wire/records/BattleRecords.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;

/// A fixture with two logged-in players.
struct PracticeLobby : PracticeServerTest {
    PracticeLobby() : ada(CreatePlayer("ada", ids[0])), bob(CreatePlayer("bob", ids[1])) {}

    void MatchPlayers() {
        ada->Send(C2SLobbyEnter::Build(0, {}, false));
        EXPECT_EQ(ada->Await<MPWaitingQueueStruct>(kWaitingQueuePush).waitingCount, 1);
        bob->Send(C2SLobbyEnter::Build(0, {}, false));
        // Bob's device repeats this, since it doesn't know the rival yet.
        bob->Send(C2SLobbyEnter::Build(0, {}, false));
        EXPECT_EQ(ada->Await<MPLobbyRoomOpenStruct>(kOpenedRoomResponse).rival.alias, "bob");
        EXPECT_EQ(bob->Await<MPLobbyRoomOpenStruct>(kOpenedRoomResponse).rival.uuid, ids[0]);
    }
    /// Sends the same requests from both devices.
    template <class... Steps>
    void SendFromBoth(const Steps&... steps) {
        for (Peer* peer : {ada.get(), bob.get()}) (peer->Send(steps), ...);
    }
    void BeginBattle() {
        MatchPlayers();
        for (Peer* peer : {ada.get(), bob.get()}) peer->Send(C2SBattleReady::Build(0));
        const auto adasBattle = ada->Await<MPBattleInitStruct>(kGameBattleResourcesInit);
        const auto bobsBattle = bob->Await<MPBattleInitStruct>(kGameBattleResourcesInit);
        EXPECT_EQ(adasBattle.seed, bobsBattle.seed);
        EXPECT_NE(adasBattle.seed, std::exchange(lastSeed, adasBattle.seed))
            << "each battle has its own random seed";
        ASSERT_EQ(adasBattle.rivalteam->size(), 3u);
        EXPECT_EQ((*adasBattle.rivalteam)[2].position, 2);
        EXPECT_GT((*adasBattle.rivalteam)[2].enermy.hp, 1);
    }

    std::array<std::string, 2> ids;
    std::unique_ptr<Peer> ada, bob;
    int32_t lastSeed = 0;
};

TEST_F(PracticeLobby, ForwardsRivalsActionsAndEndsBattle) {
    server->Post([&] { server->accounts.Change(ids[0]).profile.money = 7; });
    BeginBattle();
    SendFromBoth(C2SBattleInitFinish::Build());
    const auto qte = ada->Await<MPBattleStart>(kGameBattleStart).qteData;
    const auto bobsQte = bob->Await<MPBattleStart>(kGameBattleStart).qteData;
    EXPECT_EQ(qte ? qte->qteID : 0, bobsQte ? bobsQte->qteID : 0);

    ada->Send(C2SPvpQTEInputEnd::Build(7));
    EXPECT_EQ(bob->Await<MPPvpQTEInputEnd>(kGamePvpQTEInputEndResponse).enemyScore, 7);
    ada->Send(C2SPvpQTEResultEnd::Build());
    bob->Await(kGamePvpQTEResultEndResponse);
    ada->Send(C2SPvpInputSkill::Build({4, 5}, 2.5f));
    const auto skills = bob->Await<MPPvpInputSkill>(kPvpInputSkillReceivePush);
    EXPECT_EQ(*skills.list, (std::vector{4, 5}));
    EXPECT_EQ(skills.time, 2.5f);
    ada->Send(C2SPvpInputEnd::Build(30, 2));
    EXPECT_EQ(bob->Await<MPPvpInputEnd>(kPvpInputEndReceive).target, 2);
    bob->Send(C2SPvpQTEInputEnd::Build(8));
    bob->Send(C2SPvpQTEResultEnd::Build());
    bob->Send(C2SPvpInputEnd::Build(0, 0));

    ada->Send(C2SBattleRoundNext::Build({0, 5, 0}));
    bob->Send(C2SBattleRoundNext::Build({0, 0, 0}));
    // The rewards are the player's new coin balance and the partner for the first victory of the
    // day.
    const auto rewards = *ada->Await<MPBattleFinishStruct>(kGameBattleFinishResponse).rewards;
    ASSERT_EQ(rewards.size(), 2u);
    EXPECT_EQ(rewards[0]->itemquantity, 107);
    EXPECT_TRUE(rewards[1]->eggData);
    const auto captive = *bob->Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data;
    EXPECT_EQ(captive[0]->lastStatus, RuvoStatus::kKidnapped);
    EXPECT_TRUE(bob->Await<MPBattleFinishStruct>(kGameBattleFinishResponse).rewards->empty());
    MatchPlayers();
}

TEST_F(PracticeLobby, OnlyFightersCanBeCaptured) {
    const MPProfile loserProfile = LogIn(*bob, "bob", ids[1]);
    const auto fighters = *loserProfile.teams->front().uids;
    const auto edit = [&](const std::vector<C2STeamEditTeam>& teams) {
        bob->Send(C2STeamEdit::Build(teams));
        bob->Await(kAccountTeamEdit);
    };
    edit({{"", {{}}}, {"", fighters}});
    MatchPlayers();
    ada->Send(C2SBattleReady::Build(0));
    bob->Send(C2SBattleReady::Build(1));
    bob->Await(kGameBattleResourcesInit);
    // Changing the team now doesn't protect a fighter from capture.
    edit({});
    ada->Send(C2SBattleRoundNext::Build({0, 5, 0}));
    bob->Send(C2SBattleRoundNext::Build({0, 0, 0}));
    const auto captive = *bob->Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data;
    EXPECT_EQ(std::ranges::count(fighters, captive[0]->uid), 1);
}

TEST_F(PracticeLobby, CaptureRequiresRoomAndRemainingFighters) {
    const std::function<void()> obstacles[] = {
        [&] { server->accounts.Change(ids[0]).profile.coupleRuvoCapacity = 0; },
        [&] {
            server->accounts.Change(ids[0]).profile.coupleRuvoCapacity = 10;
            auto& fighters = *server->accounts.Change(ids[1]).profile.ruvos;
            for (std::size_t i = 0; i < 2; ++i) {
                fighters[i]->lastStatus = RuvoStatus::kKidnapped;
            }
        },
    };
    for (const auto& obstacle : obstacles) {
        BeginBattle();
        server->Post(obstacle);
        SendFromBoth(C2SBattleInitFinish::Build());
        ada->Send(C2SBattleRoundNext::Build({0, 5, 0}));
        bob->Send(C2SBattleRoundNext::Build({0, 0, 0}));
        const auto result = ada->Await<MPBattleFinishStruct>(kGameBattleFinishResponse);
        EXPECT_EQ(result.rewards->size(), 1u);
        bob->Await(kGameBattleFinishResponse);
    }
}

TEST_F(PracticeLobby, RivalReceivesTeamAndAllianceSkills) {
    server->Post([&] {
        practice::Alliance alliance;
        alliance.id = "one";
        alliance.memberships[ids[0]].role = static_cast<int32_t>(AllianceRole::kAMember);
        alliance.skills = {{static_cast<int32_t>(Def::AllianceSkillType::HP), 1600}};
        server->alliances.Add(alliance);
    });
    MatchPlayers();
    ada->Send(C2SBattleReady::Build(0));
    // Once this response arrives, the server has also handled the previous request.
    ada->Send(C2SSearchResqueRequest::Build(-1));
    ada->Await(kSearchResqueResponse);
    server->Post([&] {
        auto& captive = server->accounts.Change(ids[0]).profile.ruvos->front();
        captive->lastStatus = RuvoStatus::kKidnapped;
    });
    bob->Send(C2SBattleReady::Build(0));
    const auto battle = bob->Await<MPBattleInitStruct>(kGameBattleResourcesInit);
    EXPECT_EQ(battle.rivalteam->size(), 3u);
    ASSERT_EQ(battle.allianceSkills->size(), 1u);
    EXPECT_EQ(battle.allianceSkills->front().exp, 1600);
    EXPECT_TRUE(ada->Await<MPBattleInitStruct>(kGameBattleResourcesInit).allianceSkills->empty());
}

TEST_F(PracticeLobby, ConflictingReportsEndDuelAsDraw) {
    const auto startRequest = C2SBattleInitFinish::Build();
    const auto roundResult = C2SBattleRoundNext::Build({9, 0, 0});
    const std::function<void()> conflicts[] = {
        // Ada's device reports the end of the battle, and Bob's another round.
        [&] {
            SendFromBoth(startRequest, roundResult);
            bob->Send(startRequest);
        },
        // Both devices report a victory.
        [&] { SendFromBoth(startRequest, roundResult); },
        // Only on Ada's device, a creature has fallen and a QTE follows.
        [&] {
            SendFromBoth(startRequest);
            ada->Send(C2SPvpQTEInputEnd::Build(1));
            bob->Send(C2SPvpInputEnd::Build(0, 0));
        },
    };
    for (const auto& sendConflict : conflicts) {
        BeginBattle();
        sendConflict();
        for (Peer* peer : {ada.get(), bob.get()}) {
            const auto end = [&] { peer->Await(kGameBattleFinishResponse); };
            EXPECT_EQ(CatchError(end), "refused: 117");
        }
    }
}

TEST_F(PracticeLobby, PlayerCanFinishAfterRivalDisconnects) {
    BeginBattle();
    bob.reset();
    ada->Await(kGameBattlePlayerDisconnect);
    ada->Send(C2SBattleRoundNext::Build({9, 9, 9}));
    EXPECT_EQ(ada->Await<MPBattleFinishStruct>(kGameBattleFinishResponse).rewards->size(), 2u)
        << "leaving the battle doesn't save the loser's creature";
}

TEST_F(PracticeLobby, RivalLeavingLastRoundStillYieldsResult) {
    BeginBattle();
    ada->Send(C2SBattleRoundNext::Build({9, 9, 9}));
    std::this_thread::sleep_for(std::chrono::milliseconds(1200));
    bob.reset();
    ada->Await(kGameBattlePlayerDisconnect);
    EXPECT_EQ(ada->Await<MPBattleFinishStruct>(kGameBattleFinishResponse).rewards->size(), 2u);
}

TEST_F(PracticeLobby, BroadcastReachesPlayersOncePerMinute) {
    const auto broadcastInvitation = [&] { ada->Send(C2SBoardcastInvitationPushRequest::Build()); };
    for (int minute = 0; minute < 2; ++minute) {
        broadcastInvitation();
        bob->Await(kBoardcastInvitationPush);
        broadcastInvitation();
        ada->Send(SimpleChatSend::Build({}, "Anybody?", -1));
        EXPECT_EQ(Decode<MPSimpleIncomePacket>(bob->Next().bytes).type, kChatReceived);
        Service<host::Clock>().Advance(61);
    }
}

TEST_F(PracticeLobby, RejectedInvitationKeepsPlaceInQueue) {
    ada->Send(C2SLobbyEnter::Build(0, {}, false));
    ada->Send(C2SLobbyEnter::Build(1, {ids[1]}, false));
    const auto awaitMatch = [&] { ada->Await(kOpenedRoomResponse); };
    EXPECT_EQ(CatchError(awaitMatch), "refused: 121") << "Bob isn't a friend";
    bob->Send(C2SLobbyEnter::Build(0, {}, false));
    awaitMatch();
}

TEST_F(PracticeLobby, FriendsInviteEachOther) {
    ada->Send(C2SAcceptFriend::Build(ids[1]));
    ada->Await(kCommonFriendResponse);
    bob->Send(C2SAcceptFriend::Build(ids[0]));
    ada->Await(kCommonFriendResponse);

    ada->Send(C2SLobbyEnter::Build(1, {ids[1]}, false));
    EXPECT_EQ(bob->Await<MPLobbyInvitationStruct>(kInvitationLobbyPush).rivalfriend, ids[0]);
    bob->Send(C2SLobbyInvitationReject::Build(ids[0]));
    EXPECT_EQ(ada->Await<MPLobbyInvitationRejectStruct>(kRejectInvitation).rivalfriend, ids[1]);
    // Accepting after the rejection has no effect.
    bob->Send(C2SLobbyEnter::Build(1, {ids[0]}, true));
    bob->Send(SimpleChatSend::Build({}, "Wait!", -1));
    EXPECT_EQ(Decode<MPSimpleIncomePacket>(bob->Next().bytes).type, kChatReceived);

    ada->Send(C2SLobbyEnter::Build(1, {ids[1]}, false));
    bob->Await(kInvitationLobbyPush);
    bob->Send(C2SLobbyEnter::Build(1, {ids[0]}, true));
    ada->Await(kOpenedRoomResponse);
    bob->Await(kOpenedRoomResponse);
    ada->Send(C2SLobbyQuit::Build());
    ada->Await(kGameBattlePlayerDisconnect);
    bob->Await(kGameBattlePlayerDisconnect);

    // An invitation ends when its sender starts another search or disconnects.
    ada->Send(C2SLobbyEnter::Build(1, {ids[1]}, false));
    bob->Await(kInvitationLobbyPush);
    ada->Send(C2SLobbyEnter::Build(0, {}, false));
    EXPECT_EQ(bob->Await<MPLobbyInvitationRejectStruct>(kRejectInvitation).rivalfriend, ids[0]);
    ada->Send(C2SLobbyEnter::Build(1, {ids[1]}, false));
    EXPECT_EQ(CatchError([&] { ada->Await(kOpenedRoomResponse); }), "refused: 126")
        << "the number of invitations is limited";
    Service<host::Clock>().Advance(61);
    ada->Send(C2SLobbyEnter::Build(1, {ids[1]}, false));
    bob->Await(kInvitationLobbyPush);
    bob->Send(C2SLobbyEnter::Build(0, {}, false));
    EXPECT_EQ(bob->Await<MPWaitingQueueStruct>(kWaitingQueuePush).waitingCount, 1)
        << "Ada is waiting only for Bob";
    bob.reset();
    EXPECT_EQ(ada->Await<MPLobbyInvitationRejectStruct>(kRejectInvitation).rivalfriend, ids[1]);
}

}  // namespace
}  // namespace ruvo
