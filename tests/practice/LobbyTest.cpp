#include <gmock/gmock.h>

#include <thread>

#include "tests/practice/PracticeServerTest.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/records/BattleRecords.h"

namespace ruvo {
namespace {

using namespace std::chrono_literals;
using enum InnerGamePacketType;
using enum practice::RequestError;

// Matchmaking

struct PracticeLobby : TwoPlayersTest {
    static constexpr int32_t anyRival = 0, onlyFriend = 1;
    static void SearchRival(Player& player) {
        player.Send(C2SLobbyEnter::Build(anyRival, {}, false));
    }
    void SendInvitationToBob() { ada.Send(C2SLobbyEnter::Build(onlyFriend, {bob.id}, false)); }
    /// Lets Ada invite Bob, and waits until he has received the invitation.
    void InviteBob() {
        SendInvitationToBob();
        bob.Await(kInvitationLobbyPush);
    }
    void AcceptAdasInvitation() { bob.Send(C2SLobbyEnter::Build(onlyFriend, {ada.id}, true)); }
    static void AwaitRoom(Player& player) { player.Await(kOpenedRoomResponse); }
    /// Waits until a player is notified that an invitation is no longer valid. Returns the ID of
    /// the other player.
    static std::string AwaitEndOfInvitation(Player& player) {
        return *player.Await<MPLobbyInvitationRejectStruct>(kRejectInvitation).rivalfriend;
    }
    /// Expects that the player's last request has sent nothing to Bob.
    void ExpectNoMessageToBob(Player& player) {
        SendChat(player, "Hello!", publicChat);
        EXPECT_EQ(Decode<MPSimpleIncomePacket>(bob.Next().bytes).type, kChatReceived);
    }
};

TEST_F(PracticeLobby, WaitingPlayersAreMatched) {
    SearchRival(ada);
    EXPECT_EQ(ada.Await<MPWaitingQueueStruct>(kWaitingQueuePush).waitingCount, 1);
    SearchRival(bob);
    EXPECT_EQ(ada.Await<MPLobbyRoomOpenStruct>(kOpenedRoomResponse).rival.uuid, bob.id);
    EXPECT_EQ(bob.Await<MPLobbyRoomOpenStruct>(kOpenedRoomResponse).rival.uuid, ada.id);
}

TEST_F(PracticeLobby, InvitedFriendIsMatched) {
    BecomeFriends();
    SendInvitationToBob();
    EXPECT_EQ(bob.Await<MPLobbyInvitationStruct>(kInvitationLobbyPush).rivalfriend, ada.id);
    AcceptAdasInvitation();
    EXPECT_EQ(ada.Await<MPLobbyRoomOpenStruct>(kOpenedRoomResponse).rival.uuid, bob.id);
}

TEST_F(PracticeLobby, BroadcastReachesPlayerOncePerMinute) {
    const auto broadcastInvitation = [&] { ada.Send(C2SBoardcastInvitationPushRequest::Build()); };
    broadcastInvitation();
    bob.Await(kBoardcastInvitationPush);
    broadcastInvitation();
    ExpectNoMessageToBob(ada);
    AdvanceClock(61s);
    broadcastInvitation();
    EXPECT_NO_THROW(bob.Await(kBoardcastInvitationPush));
}

TEST_F(PracticeLobby, FailedInvitationKeepsPlaceInQueue) {
    SearchRival(ada);
    SendInvitationToBob();
    EXPECT_EQ(AwaitError(ada), Refused(NotAFriend));
    SearchRival(bob);
    EXPECT_NO_THROW(AwaitRoom(ada));
}

TEST_F(PracticeLobby, RejectedInvitationCannotBeAccepted) {
    BecomeFriends();
    InviteBob();
    bob.Send(C2SLobbyInvitationReject::Build(ada.id));
    EXPECT_EQ(AwaitEndOfInvitation(ada), bob.id);
    AcceptAdasInvitation();
    ExpectNoMessageToBob(bob);
}

TEST_F(PracticeLobby, LeavingRoomNotifiesBothFriends) {
    BecomeFriends();
    InviteBob();
    AcceptAdasInvitation();
    AwaitRoom(ada);
    ada.Send(C2SLobbyQuit::Build());
    EXPECT_NO_THROW(ada.Await(kGameBattlePlayerDisconnect));
    EXPECT_NO_THROW(bob.Await(kGameBattlePlayerDisconnect));
}

TEST_F(PracticeLobby, SearchForOthersCancelsInvitation) {
    BecomeFriends();
    InviteBob();
    SearchRival(ada);
    EXPECT_EQ(AwaitEndOfInvitation(bob), ada.id);
}

TEST_F(PracticeLobby, FriendCanBeInvitedThreeTimesPerMinute) {
    BecomeFriends();
    for (int i = 0; i < 3; ++i) InviteBob();
    SendInvitationToBob();
    EXPECT_EQ(AwaitError(ada), Refused(TooManyInvitations));
    AdvanceClock(61s);
    EXPECT_NO_THROW(InviteBob());
}

TEST_F(PracticeLobby, InvitationEndsSearchForOthers) {
    BecomeFriends();
    SearchRival(ada);
    InviteBob();
    SearchRival(bob);
    EXPECT_EQ(bob.Await<MPWaitingQueueStruct>(kWaitingQueuePush).waitingCount, 1)
        << "only Bob should be waiting for anybody";
}

TEST_F(PracticeLobby, InvitationEndsIfFriendDisconnects) {
    BecomeFriends();
    InviteBob();
    bob.Disconnect();
    EXPECT_EQ(AwaitEndOfInvitation(ada), bob.id);
}

// Duels

/// A fixture in which both players can fight a duel. It ends a second after the last report.
struct PracticeDuels : PracticeLobby {
    void MatchPlayers() {
        SearchRival(ada);
        // Waits until Ada is in the queue.
        ada.Await(kWaitingQueuePush);
        SearchRival(bob);
        // Bob's device repeats this, since it doesn't know the rival yet.
        SearchRival(bob);
        AwaitRoom(ada);
        AwaitRoom(bob);
    }
    static void ChooseTeam(Player& player, int32_t team = 0) {
        player.Send(C2SBattleReady::Build(team));
    }
    struct BattleData {
        MPBattleInitStruct adas, bobs;
    };
    /// Matches the players and starts their battle. Returns the data that their devices receive.
    BattleData BeginBattle(int32_t bobsTeam = 0) {
        MatchPlayers();
        ChooseTeam(ada);
        ChooseTeam(bob, bobsTeam);
        return {ada.Await<MPBattleInitStruct>(kGameBattleResourcesInit),
                bob.Await<MPBattleInitStruct>(kGameBattleResourcesInit)};
    }
    /// Sends the same request from both devices.
    void SendFromBoth(const auto& request) {
        ada.Send(request);
        bob.Send(request);
    }
    /// Reports the end of a round and the HP that the player's creatures have left.
    static void EndRound(Player& player, const std::vector<int32_t>& hp) {
        player.Send(C2SBattleRoundNext::Build(hp));
    }
    void LetAdaWin() {
        EndRound(ada, {0, 5, 0});
        EndRound(bob, allDefeated);
    }
    void LetNobodyWin() {
        EndRound(ada, allDefeated);
        EndRound(bob, allDefeated);
    }
    /// Waits until the server has checked whether the battle is over.
    void AwaitEndCheck() {
        // The server has handled the last report once it responds to another request. The check
        // follows a second later.
        ada.GetProfile();
        std::this_thread::sleep_for(1s);
        ada.GetProfile();
    }
    static void AwaitEndOfDuel(Player& player) { player.Await(kGameBattleFinishResponse); }
    /// Waits for the end of the duel, and returns the player's rewards.
    static std::vector<std::optional<MPItemInstance>> AwaitRewards(Player& player) {
        return *player.Await<MPBattleFinishStruct>(kGameBattleFinishResponse).rewards;
    }
    /// Marks some of a player's three fighters as captured.
    void CaptureFighters(const Player& player, std::initializer_list<std::size_t> fighters) {
        ChangeAccount(player, [&](practice::Account& account) {
            for (const std::size_t fighter : fighters)
                account.profile.ruvos->at(fighter)->lastStatus = RuvoStatus::kKidnapped;
        });
    }
    /// Waits until one of Bob's creatures is captured, and returns it.
    MPRuvoStruct AwaitCaptive() {
        return *bob.Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data->at(0);
    }

    /// The HP of a team after a round.
    static inline const std::vector<int32_t> allAlive = {9, 9, 9}, allDefeated = {0, 0, 0};
};

TEST_F(PracticeDuels, RivalReceivesTeam) {
    const auto team = *BeginBattle().adas.rivalteam;
    ASSERT_EQ(team.size(), 3u);
    EXPECT_EQ(team[2].position, 2);
    EXPECT_GT(team[2].enermy.hp, 1) << "only exhausted creatures have 1 HP";
}

TEST_F(PracticeDuels, RivalReceivesAllianceSkills) {
    constexpr int32_t exp = 1600;
    AddAlliance({{ada.id, AllianceRole::kAMember}},
                {{static_cast<int32_t>(Def::AllianceSkillType::HP), exp}});

    const auto [receivedByAda, receivedByBob] = BeginBattle();

    ASSERT_EQ(receivedByBob.allianceSkills->size(), 1u);
    EXPECT_EQ(receivedByBob.allianceSkills->at(0).exp, exp);
    EXPECT_EQ(receivedByAda.allianceSkills->size(), 0u) << "Bob isn't in an alliance";
}

TEST_F(PracticeDuels, CreatureCapturedAfterTeamChoiceStillFights) {
    MatchPlayers();
    ChooseTeam(ada);
    // Once this response arrives, the server has also handled Ada's choice.
    ada.GetProfile();
    CaptureFighters(ada, {0});
    ChooseTeam(bob);
    EXPECT_EQ(bob.Await<MPBattleInitStruct>(kGameBattleResourcesInit).rivalteam->size(), 3u);
}

TEST_F(PracticeDuels, DevicesStartRoundWithSameData) {
    BeginBattle();
    SendFromBoth(C2SBattleInitFinish::Build());
    // Both receive the same quick-time event, or none.
    EXPECT_EQ(DebugText(ada.Await<MPBattleStart>(kGameBattleStart)),
              DebugText(bob.Await<MPBattleStart>(kGameBattleStart)));
}

TEST_F(PracticeDuels, RivalSeesQuickTimeEvent) {
    constexpr int32_t score = 7;
    BeginBattle();
    ada.Send(C2SPvpQTEInputEnd::Build(score));
    EXPECT_EQ(bob.Await<MPPvpQTEInputEnd>(kGamePvpQTEInputEndResponse).enemyScore, score);
    ada.Send(C2SPvpQTEResultEnd::Build());
    EXPECT_NO_THROW(bob.Await(kGamePvpQTEResultEndResponse));
}

TEST_F(PracticeDuels, RivalReceivesSkills) {
    const std::vector<int32_t> skills = {4, 5};
    constexpr float secondsLeft = 2.5f;
    BeginBattle();
    ada.Send(C2SPvpInputSkill::Build(skills, secondsLeft));
    const auto input = bob.Await<MPPvpInputSkill>(kPvpInputSkillReceivePush);
    EXPECT_EQ(input.list, skills);
    EXPECT_EQ(input.time, secondsLeft);
}

TEST_F(PracticeDuels, RivalReceivesTarget) {
    constexpr int32_t fever = 30, target = 2;
    BeginBattle();
    ada.Send(C2SPvpInputEnd::Build(fever, target));
    const auto input = bob.Await<MPPvpInputEnd>(kPvpInputEndReceive);
    EXPECT_EQ(input.feverValue, fever);
    EXPECT_EQ(input.target, target);
}

TEST_F(PracticeDuels, DevicesShareSeed) {
    const auto [adasData, bobsData] = BeginBattle();
    EXPECT_EQ(adasData.seed, bobsData.seed) << "the devices would calculate different battles";
}

TEST_F(PracticeDuels, NextBattleHasNewSeed) {
    const int32_t firstSeed = BeginBattle().adas.seed;
    LetNobodyWin();
    AwaitEndOfDuel(ada);
    EXPECT_NE(BeginBattle().adas.seed, firstSeed);
}

TEST_F(PracticeDuels, OnlyWinnerIsRewarded) {
    BeginBattle();
    LetAdaWin();
    EXPECT_FALSE(AwaitRewards(ada).empty());
    EXPECT_TRUE(AwaitRewards(bob).empty());
}

TEST_F(PracticeDuels, VictoryEarnsHundredCoins) {
    const int32_t expectedMoney = ada.GetProfile().money + 100;
    BeginBattle();
    LetAdaWin();
    const auto rewards = AwaitRewards(ada);
    EXPECT_EQ(ada.GetProfile().money, expectedMoney);
    ASSERT_FALSE(rewards.empty());
    EXPECT_EQ(rewards[0]->itemquantity, expectedMoney)
        << "the device needs the total, not the prize";
}

// Captures

TEST_F(PracticeDuels, FirstVictoryOfDayBringsCaptive) {
    BeginBattle();
    LetAdaWin();
    EXPECT_EQ(AwaitCaptive().lastStatus, RuvoStatus::kKidnapped);
    const auto rewards = AwaitRewards(ada);
    ASSERT_EQ(rewards.size(), 2u) << "coins and a breeding partner";
    EXPECT_TRUE(rewards[1]->eggData);
}

TEST_F(PracticeDuels, OnlyMembersOfChosenTeamCanBeCaptured) {
    const auto ruvos = *bob.GetProfile().ruvos;
    const std::vector<NullableText> idle = {ruvos[0]->uid}, chosen = {ruvos[1]->uid, ruvos[2]->uid};
    constexpr int32_t chosenTeam = 1;
    bob.Request(C2STeamEdit::Build({{"", idle}, {"", chosen}}));
    BeginBattle(chosenTeam);
    LetAdaWin();
    EXPECT_THAT(chosen, testing::Contains(AwaitCaptive().uid));
}

TEST_F(PracticeDuels, ChangingTeamDoesNotProtectFromCapture) {
    BeginBattle();
    bob.Request(C2STeamEdit::Build({}));
    LetAdaWin();
    EXPECT_EQ(AwaitCaptive().lastStatus, RuvoStatus::kKidnapped);
}

TEST_F(PracticeDuels, CaptureRequiresRoom) {
    BeginBattle();
    ChangeAccount(ada, [](practice::Account& account) { account.profile.coupleRuvoCapacity = 0; });
    LetAdaWin();
    EXPECT_EQ(AwaitRewards(ada).size(), 1u) << "there should be only coins";
}

TEST_F(PracticeDuels, LastRemainingFighterIsNotCaptured) {
    BeginBattle();
    CaptureFighters(bob, {0, 1});
    LetAdaWin();
    EXPECT_EQ(AwaitRewards(ada).size(), 1u) << "there should be only coins";
}

// Interrupted duels

TEST_F(PracticeDuels, PlayerCanFinishAfterRivalDisconnects) {
    BeginBattle();
    bob.Disconnect();
    ada.Await(kGameBattlePlayerDisconnect);
    EndRound(ada, allAlive);
    EXPECT_EQ(AwaitRewards(ada).size(), 2u) << "coins and one of Bob's creatures";
}

TEST_F(PracticeDuels, WaitingPlayerWinsOnceRivalDisconnects) {
    BeginBattle();
    EndRound(ada, allAlive);
    // Bob is still fighting, so the battle isn't over yet.
    AwaitEndCheck();
    bob.Disconnect();
    EXPECT_EQ(AwaitRewards(ada).size(), 2u) << "coins and one of Bob's creatures";
}

/// A fixture for duels in which the devices report different battles.
struct DuelConflicts : PracticeDuels {
    DuelConflicts() {
        BeginBattle();
        SendFromBoth(startRound);
    }
    void ExpectDraw() {
        EXPECT_EQ(AwaitError(ada), Refused(OutOfSync));
        EXPECT_EQ(AwaitError(bob), Refused(OutOfSync));
    }

    const C2SBattleInitFinish startRound = C2SBattleInitFinish::Build();
};

TEST_F(DuelConflicts, DuelIsDrawIfBothReportVictory) {
    EndRound(ada, {9, 0, 0});
    EndRound(bob, {9, 0, 0});
    ExpectDraw();
}

TEST_F(DuelConflicts, DuelIsDrawIfOnlyOneDeviceStartsNextRound) {
    EndRound(ada, {9, 0, 0});
    EndRound(bob, {9, 0, 0});
    bob.Send(startRound);
    ExpectDraw();
}

TEST_F(DuelConflicts, DuelIsDrawIfOnlyOneDevicePlaysQuickTimeEvent) {
    ada.Send(C2SPvpQTEInputEnd::Build(1));
    bob.Send(C2SPvpInputEnd::Build(0, 0));
    ExpectDraw();
}

TEST_F(DuelConflicts, DuelContinuesIfOnlyOnePlayerUsesSkills) {
    ada.Send(C2SPvpInputSkill::Build({4}, 1));
    SendFromBoth(C2SPvpInputEnd::Build(0, 0));
    LetAdaWin();
    EXPECT_NO_THROW(AwaitEndOfDuel(ada));
}

}  // namespace
}  // namespace ruvo
