#include <gmock/gmock.h>

#include <thread>

#include "host/time/Clock.h"
#include "tests/practice/PracticeServerTest.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/records/BattleRecords.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;
using enum practice::RequestError;

struct PracticeLobby : TwoPlayersTest {
    // Matchmaking

    static constexpr int32_t anyRival = 0, onlyFriend = 1;
    static void SearchRival(Peer& player) {
        player.Send(C2SLobbyEnter::Build(anyRival, {}, false));
    }
    void MatchPlayers() {
        SearchRival(*ada);
        EXPECT_EQ(ada->Await<MPWaitingQueueStruct>(kWaitingQueuePush).waitingCount, 1);
        SearchRival(*bob);
        // Bob's device repeats this, since it doesn't know the rival yet.
        SearchRival(*bob);
        EXPECT_EQ(ada->Await<MPLobbyRoomOpenStruct>(kOpenedRoomResponse).rival.alias, "bob");
        EXPECT_EQ(bob->Await<MPLobbyRoomOpenStruct>(kOpenedRoomResponse).rival.uuid, adaId);
    }
    void SendInvitationToBob() { ada->Send(C2SLobbyEnter::Build(onlyFriend, {bobId}, false)); }
    /// Lets Ada invite Bob, and waits until he has received the invitation.
    void InviteBob() {
        SendInvitationToBob();
        EXPECT_EQ(bob->Await<MPLobbyInvitationStruct>(kInvitationLobbyPush).rivalfriend, adaId);
    }
    void AcceptAdasInvitation() { bob->Send(C2SLobbyEnter::Build(onlyFriend, {adaId}, true)); }
    static void WaitForNextMinute() { Service<host::Clock>().Advance(61); }
    /// Expects that the player's last request has sent nothing to Bob.
    void ExpectNoMessageToBob(Peer& player) {
        Say(player, "Hello!");
        EXPECT_EQ(Decode<MPSimpleIncomePacket>(bob->Next().bytes).type, kChatReceived);
    }

    // Battles

    static void ChooseTeam(Peer& player, int32_t team = 0) {
        player.Send(C2SBattleReady::Build(team));
    }
    struct BattleData {
        MPBattleInitStruct adas, bobs;
    };
    /// Matches the players and starts their battle. Returns the data that their devices receive.
    BattleData BeginBattle() {
        MatchPlayers();
        ChooseTeam(*ada);
        ChooseTeam(*bob);
        return {ada->Await<MPBattleInitStruct>(kGameBattleResourcesInit),
                bob->Await<MPBattleInitStruct>(kGameBattleResourcesInit)};
    }
    /// Sends the same requests from both devices.
    template <class... Steps>
    void SendFromBoth(const Steps&... steps) {
        for (Peer* peer : {ada.get(), bob.get()}) (peer->Send(steps), ...);
    }
    /// Ends the battle, in which only a creature of Ada's has survived.
    void LetAdaWin() {
        ada->Send(C2SBattleRoundNext::Build({0, 5, 0}));
        bob->Send(C2SBattleRoundNext::Build({0, 0, 0}));
    }
    /// Waits for the end of the battle, and returns Ada's rewards: her new coin balance and, if she
    /// has made one, a captive.
    auto AwaitAdasRewards() {
        return *ada->Await<MPBattleFinishStruct>(kGameBattleFinishResponse).rewards;
    }
    /// Waits until one of Bob's creatures is captured, and returns it.
    MPRuvoStruct AwaitCaptive() {
        return *bob->Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data->at(0);
    }
};

TEST_F(PracticeLobby, DevicesStartRoundWithSameData) {
    BeginBattle();
    SendFromBoth(C2SBattleInitFinish::Build());
    // Both receive the same quick-time event, or none.
    EXPECT_EQ(DebugText(ada->Await<MPBattleStart>(kGameBattleStart)),
              DebugText(bob->Await<MPBattleStart>(kGameBattleStart)));
}

TEST_F(PracticeLobby, RivalReceivesAllInput) {
    constexpr int32_t score = 7, fever = 30, target = 2;
    constexpr float secondsLeft = 2.5f;
    const std::vector<int32_t> skills = {4, 5};
    BeginBattle();

    ada->Send(C2SPvpQTEInputEnd::Build(score));
    EXPECT_EQ(bob->Await<MPPvpQTEInputEnd>(kGamePvpQTEInputEndResponse).enemyScore, score);
    ada->Send(C2SPvpQTEResultEnd::Build());
    bob->Await(kGamePvpQTEResultEndResponse);
    ada->Send(C2SPvpInputSkill::Build(skills, secondsLeft));
    const auto skillInput = bob->Await<MPPvpInputSkill>(kPvpInputSkillReceivePush);
    EXPECT_EQ(skillInput.list, skills);
    EXPECT_EQ(skillInput.time, secondsLeft);
    ada->Send(C2SPvpInputEnd::Build(fever, target));
    EXPECT_EQ(bob->Await<MPPvpInputEnd>(kPvpInputEndReceive).target, target);
}

TEST_F(PracticeLobby, WinnerGetsCoinsAndCaptive) {
    constexpr int32_t initialCoins = 7, prize = 100;
    ChangeAccount(adaId, [](practice::Account& account) { account.profile.money = initialCoins; });
    BeginBattle();
    SendFromBoth(C2SBattleInitFinish::Build(), C2SPvpQTEInputEnd::Build(0),
                 C2SPvpQTEResultEnd::Build());
    // The devices stay in sync, although only Ada uses a skill.
    ada->Send(C2SPvpInputSkill::Build({4}, 1));
    SendFromBoth(C2SPvpInputEnd::Build(0, 0));
    LetAdaWin();

    // A captive is guaranteed once a day.
    const auto rewards = AwaitAdasRewards();
    ASSERT_EQ(rewards.size(), 2u);
    EXPECT_EQ(rewards[0]->itemquantity, initialCoins + prize);
    EXPECT_TRUE(rewards[1]->eggData);
    EXPECT_EQ(AwaitCaptive().lastStatus, RuvoStatus::kKidnapped);
    EXPECT_TRUE(bob->Await<MPBattleFinishStruct>(kGameBattleFinishResponse).rewards->empty());

    // Both can look for a rival again.
    MatchPlayers();
}

TEST_F(PracticeLobby, DevicesShareSeedOfEachBattle) {
    const BattleData first = BeginBattle();
    EXPECT_EQ(first.adas.seed, first.bobs.seed) << "the devices would calculate different battles";

    // Nobody wins, so all creatures can fight again.
    SendFromBoth(C2SBattleRoundNext::Build({0, 0, 0}));
    EXPECT_TRUE(AwaitAdasRewards().empty());
    EXPECT_NE(BeginBattle().adas.seed, first.adas.seed);
}

TEST_F(PracticeLobby, OnlyFightersCanBeCaptured) {
    const auto fighters = *GetBobsProfile().teams->front().uids;
    const C2STeamEditTeam emptyTeam{"", {{}}}, fightingTeam{"", fighters};
    constexpr int32_t fightingTeamIndex = 1;
    bob->Request(C2STeamEdit::Build({emptyTeam, fightingTeam}));
    MatchPlayers();
    ChooseTeam(*ada);
    ChooseTeam(*bob, fightingTeamIndex);
    bob->Await(kGameBattleResourcesInit);

    // Changing the team now doesn't protect a fighter from capture.
    bob->Request(C2STeamEdit::Build({}));
    LetAdaWin();

    EXPECT_THAT(fighters, testing::Contains(AwaitCaptive().uid));
}

TEST_F(PracticeLobby, CaptureRequiresRoom) {
    BeginBattle();
    ChangeAccount(adaId,
                  [](practice::Account& account) { account.profile.coupleRuvoCapacity = 0; });
    LetAdaWin();
    EXPECT_EQ(AwaitAdasRewards().size(), 1u) << "only coins";
}

TEST_F(PracticeLobby, LastRemainingFighterIsNotCaptured) {
    BeginBattle();
    ChangeAccount(bobId, [](practice::Account& account) {
        for (const std::size_t fighter : {0, 1})
            account.profile.ruvos->at(fighter)->lastStatus = RuvoStatus::kKidnapped;
    });
    LetAdaWin();
    EXPECT_EQ(AwaitAdasRewards().size(), 1u) << "only coins";
}

TEST_F(PracticeLobby, RivalReceivesTeam) {
    const auto team = *BeginBattle().adas.rivalteam;
    ASSERT_EQ(team.size(), 3u);
    EXPECT_EQ(team[2].position, 2);
    EXPECT_GT(team[2].enermy.hp, 1) << "only exhausted creatures have 1 HP";
}

TEST_F(PracticeLobby, RivalReceivesAllianceSkills) {
    constexpr int32_t exp = 1600;
    AddAlliance({{adaId, AllianceRole::kAMember}},
                {{static_cast<int32_t>(Def::AllianceSkillType::HP), exp}});

    const auto [adasData, bobsData] = BeginBattle();

    ASSERT_EQ(bobsData.allianceSkills->size(), 1u);
    EXPECT_EQ(bobsData.allianceSkills->front().exp, exp);
    EXPECT_TRUE(adasData.allianceSkills->empty()) << "Bob isn't in an alliance";
}

TEST_F(PracticeLobby, CreatureCapturedAfterTeamChoiceStillFights) {
    MatchPlayers();
    ChooseTeam(*ada);
    // Once this response arrives, the server has also handled Ada's choice.
    ada->Request(C2SSearchResqueRequest::Build(0));
    ChangeAccount(adaId, [](practice::Account& account) {
        account.profile.ruvos->front()->lastStatus = RuvoStatus::kKidnapped;
    });
    ChooseTeam(*bob);
    EXPECT_EQ(bob->Await<MPBattleInitStruct>(kGameBattleResourcesInit).rivalteam->size(), 3u);
}

TEST_F(PracticeLobby, ConflictingReportsEndDuelAsDraw) {
    const auto roundStart = C2SBattleInitFinish::Build();
    const auto endWithSurvivor = C2SBattleRoundNext::Build({9, 0, 0});
    const std::pair<std::string_view, std::function<void()>> conflicts[] = {
        {"only Bob's device starts another round",
         [&] {
             SendFromBoth(roundStart, endWithSurvivor);
             bob->Send(roundStart);
         }},
        {"both devices report a victory", [&] { SendFromBoth(roundStart, endWithSurvivor); }},
        {"only Ada's device plays a quick-time event",
         [&] {
             SendFromBoth(roundStart);
             ada->Send(C2SPvpQTEInputEnd::Build(1));
             bob->Send(C2SPvpInputEnd::Build(0, 0));
         }},
    };
    for (const auto& [description, sendConflict] : conflicts) {
        SCOPED_TRACE(description);
        BeginBattle();
        sendConflict();
        for (Peer* player : {ada.get(), bob.get()}) {
            EXPECT_EQ(CatchError([&] { player->Await(kGameBattleFinishResponse); }),
                      Refused(OutOfSync));
        }
    }
}

TEST_F(PracticeLobby, PlayerCanFinishAfterRivalDisconnects) {
    BeginBattle();
    bob.reset();
    ada->Await(kGameBattlePlayerDisconnect);
    ada->Send(C2SBattleRoundNext::Build({9, 9, 9}));
    EXPECT_EQ(AwaitAdasRewards().size(), 2u) << "leaving the battle doesn't save Bob's creature";
}

TEST_F(PracticeLobby, RivalLeavingLastRoundStillYieldsResult) {
    BeginBattle();
    ada->Send(C2SBattleRoundNext::Build({9, 9, 9}));
    // After a second, the server checks whether the battle is over. Bob is still fighting.
    constexpr std::chrono::milliseconds timeUntilCheck(1200);
    std::this_thread::sleep_for(timeUntilCheck);
    bob.reset();
    ada->Await(kGameBattlePlayerDisconnect);
    EXPECT_EQ(AwaitAdasRewards().size(), 2u);
}

TEST_F(PracticeLobby, BroadcastReachesPlayersOncePerMinute) {
    const auto broadcastInvitation = [&] { ada->Send(C2SBoardcastInvitationPushRequest::Build()); };
    for (int minute = 0; minute < 2; ++minute) {
        broadcastInvitation();
        bob->Await(kBoardcastInvitationPush);
        broadcastInvitation();
        ExpectNoMessageToBob(*ada);
        WaitForNextMinute();
    }
}

TEST_F(PracticeLobby, FailedInvitationKeepsPlaceInQueue) {
    SearchRival(*ada);
    SendInvitationToBob();
    const auto awaitMatch = [&] { ada->Await(kOpenedRoomResponse); };
    EXPECT_EQ(CatchError(awaitMatch), Refused(NotAFriend));
    SearchRival(*bob);
    awaitMatch();
}

TEST_F(PracticeLobby, RejectedInvitationCannotBeAccepted) {
    BecomeFriends();
    InviteBob();
    bob->Send(C2SLobbyInvitationReject::Build(adaId));
    EXPECT_EQ(ada->Await<MPLobbyInvitationRejectStruct>(kRejectInvitation).rivalfriend, bobId);
    AcceptAdasInvitation();
    ExpectNoMessageToBob(*bob);
}

TEST_F(PracticeLobby, LeavingRoomNotifiesBothFriends) {
    BecomeFriends();
    InviteBob();
    AcceptAdasInvitation();
    ada->Await(kOpenedRoomResponse);
    bob->Await(kOpenedRoomResponse);
    ada->Send(C2SLobbyQuit::Build());
    ada->Await(kGameBattlePlayerDisconnect);
    bob->Await(kGameBattlePlayerDisconnect);
}

TEST_F(PracticeLobby, SearchForOthersCancelsInvitation) {
    BecomeFriends();
    InviteBob();
    SearchRival(*ada);
    EXPECT_EQ(bob->Await<MPLobbyInvitationRejectStruct>(kRejectInvitation).rivalfriend, adaId);
}

TEST_F(PracticeLobby, FriendCanBeInvitedThreeTimesPerMinute) {
    BecomeFriends();
    for (int i = 0; i < 3; ++i) InviteBob();
    SendInvitationToBob();
    EXPECT_EQ(CatchError([&] { ada->Await(kOpenedRoomResponse); }), Refused(TooManyInvitations));

    WaitForNextMinute();
    InviteBob();
}

TEST_F(PracticeLobby, InvitationLastsUntilFriendDisconnects) {
    BecomeFriends();
    SearchRival(*ada);
    InviteBob();
    SearchRival(*bob);
    EXPECT_EQ(bob->Await<MPWaitingQueueStruct>(kWaitingQueuePush).waitingCount, 1)
        << "since the invitation, Ada is waiting only for Bob";
    bob.reset();
    EXPECT_EQ(ada->Await<MPLobbyInvitationRejectStruct>(kRejectInvitation).rivalfriend, bobId);
}

}  // namespace
}  // namespace ruvo
