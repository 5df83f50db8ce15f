#include <gtest/gtest.h>

#include <thread>

#include "base/Json.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "host/Application.h"
#include "practice-server/PracticeServer.h"
#include "tests/StaticData.h"
#include "tests/practice/Peer.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/messages/SocialRequests.h"
#include "wire/records/BattleRecords.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;

/// Two players who are logged in.
struct PracticeLobby : testing::Test {
    PracticeLobby() {
        LoadStaticData();
        server.emplace(practice::PracticeServer::Options{.folder = folder});
        ada = LogIn("ada");
        bob = LogIn("bob");
    }
    ~PracticeLobby() override {
        ada.reset();
        bob.reset();
        server.reset();
        std::filesystem::remove_all(folder);
    }

    std::unique_ptr<Peer> LogIn(const std::string& name) {
        auto peer = std::make_unique<Peer>(server->Port());
        peer->Send(C2SCreateAccount::Build(name, name, 1, Def::PlatformType::Android, ""));
        ids.push_back(*peer->Await<MPProfile>(kAccountReceived).uuid);
        return peer;
    }
    void Meet() {
        ada->Send(C2SLobbyEnter::Build(0, {}, false));
        EXPECT_EQ(ada->Await<MPWaitingQueueStruct>(kWaitingQueuePush).waitingCount, 1);
        bob->Send(C2SLobbyEnter::Build(0, {}, false));
        EXPECT_EQ(ada->Await<MPLobbyRoomOpenStruct>(kOpenedRoomResponse).rival.alias, "bob");
        EXPECT_EQ(bob->Await<MPLobbyRoomOpenStruct>(kOpenedRoomResponse).rival.uuid, ids[0]);
    }
    void BeginBattle() {
        Meet();
        for (Peer* peer : {ada.get(), bob.get()}) peer->Send(C2SBattleReady::Build(0));
        const auto first = ada->Await<MPBattleInitStruct>(kGameBattleResourcesInit);
        const auto second = bob->Await<MPBattleInitStruct>(kGameBattleResourcesInit);
        EXPECT_EQ(first.seed, second.seed);
        ASSERT_EQ(first.rivalteam->size(), 3u);
        EXPECT_EQ((*first.rivalteam)[2].position, 2);
        EXPECT_GT((*first.rivalteam)[2].enermy.hp, 1);
    }

    host::Application app;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("lobby-" + practice::RandomId(8));
    std::optional<practice::PracticeServer> server;
    std::vector<std::string> ids;
    std::unique_ptr<Peer> ada, bob;
};

TEST_F(PracticeLobby, PassesOnWhatTheRivalDoesAndEndsTheBattle) {
    BeginBattle();
    for (Peer* peer : {ada.get(), bob.get()}) peer->Send(C2SBattleInitFinish::Build());
    const auto qte = ada->Await<MPBattleStart>(kGameBattleStart).qteData;
    const auto others = bob->Await<MPBattleStart>(kGameBattleStart).qteData;
    EXPECT_EQ(qte ? qte->qteID : 0, others ? others->qteID : 0);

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

    ada->Send(C2SBattleRoundNext::Build({0, 5, 0}));
    bob->Send(C2SBattleRoundNext::Build({0, 0, 0}));
    // The coins that the player has now, and the partner whom the day's first victory brings.
    const auto rewards = *ada->Await<MPBattleFinishStruct>(kGameBattleFinishResponse).rewards;
    ASSERT_EQ(rewards.size(), 2u);
    EXPECT_EQ(rewards[0]->itemquantity, 5100);
    EXPECT_TRUE(rewards[1]->eggData);
    const auto captive = *bob->Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data;
    EXPECT_EQ(captive[0]->lastStatus, static_cast<int32_t>(RuvoStatus::kKidnapped));
    EXPECT_TRUE(bob->Await<MPBattleFinishStruct>(kGameBattleFinishResponse).rewards->empty());
    Meet();
}

TEST_F(PracticeLobby, WhoIsLeftAloneFightsOn) {
    BeginBattle();
    bob.reset();
    ada->Await(kGameBattlePlayerDisconnect);
    ada->Send(C2SBattleRoundNext::Build({9, 9, 9}));
    EXPECT_EQ(ada->Await<MPBattleFinishStruct>(kGameBattleFinishResponse).rewards->size(), 1u);
}

TEST_F(PracticeLobby, WhoWaitsForTheLastRoundOfARivalWhoLeavesHearsTheResult) {
    BeginBattle();
    ada->Send(C2SBattleRoundNext::Build({9, 9, 9}));
    std::this_thread::sleep_for(std::chrono::milliseconds(1200));
    bob.reset();
    ada->Await(kGameBattlePlayerDisconnect);
    EXPECT_EQ(ada->Await<MPBattleFinishStruct>(kGameBattleFinishResponse).rewards->size(), 1u);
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
    bob->Send(C2SLobbyEnter::Build(1, {ids[0]}, true));
    bob->Await(kRejectInvitation);

    ada->Send(C2SLobbyEnter::Build(1, {ids[1]}, false));
    bob->Await(kInvitationLobbyPush);
    bob->Send(C2SLobbyEnter::Build(1, {ids[0]}, true));
    ada->Await(kOpenedRoomResponse);
    bob->Await(kOpenedRoomResponse);
    ada->Send(C2SLobbyQuit::Build());
    ada->Await(kGameBattlePlayerDisconnect);
    bob->Await(kGameBattlePlayerDisconnect);
}

}  // namespace
}  // namespace ruvo
