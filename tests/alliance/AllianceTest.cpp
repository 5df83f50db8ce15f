#include "alliance/model/AllianceManager.h"
#include "alliance/model/AllianceMemberManager.h"
#include "alliance/model/GlobalAllianceManager.h"
#include "connection/model/answers/AllianceAnswers.h"
#include "definitions/rows/Social.h"
#include "host/device/Preferences.h"
#include "player/model/ProfileManager.h"
#include "tests/connection/SignedInFixture.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using enum AllianceRole;
using enum AllianceStatus;

struct AllianceManagerTest : SignedInFixture {
    AllianceManagerTest()
        : SignedInFixture(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1}], "exp1": [0], "kxp": [0], "axp": [0, 100, 200],
            "allianceData": [{}, {"lv": 1, "member": 2, "hatch": 1}],
            "gmSettings": [{"key": "AllianceRankRefreshInterval", "value": 10}]
        })") {}

    static std::shared_ptr<AllianceProfile> MakeMember(const std::string& uid, AllianceRole role,
                                                       int32_t totalDonate = 0, int32_t exp = 0) {
        ProfileValues card;
        card.uniqueId = uid;
        card.exp = exp;
        return std::make_shared<AllianceProfile>(card, role, totalDonate);
    }
    /// Returns an alliance with two members: the player and the co-leader "other".
    static std::shared_ptr<AllianceInfo> MakeAlliance(AllianceRole myRole,
                                                      const std::string& uid = "club") {
        auto info = std::make_shared<AllianceInfo>();
        info->uid = uid;
        info->member.Add("me", MakeMember("me", myRole));
        info->member.Add("other", MakeMember("other", kACoLeader));
        return info;
    }
    /// Returns an alliance whose co-leader is the player.
    static std::shared_ptr<AllianceInfo> MakeAllianceWithApplicants(
        const std::vector<std::string>& uids) {
        auto info = MakeAlliance(kACoLeader);
        for (const std::string& uid : uids) info->invitations.Add(uid, MakeMember(uid, kAInReivew));
        return info;
    }

    /// Signs in with the given role and records the alliance's events.
    AllianceManager& SignInWithRole(AllianceRole role) {
        profile.allianceRole = role;
        profile.allianceInfo = nullptr;
        if (role >= kAMember) profile.allianceInfo = MakeAlliance(role);
        if (role == kAInReivew) {
            profile.allianceInfo = std::make_shared<SimpleAllianceInfo>();
            profile.allianceInfo->uid = "club";
        }
        AllianceManager& alliance = SignIn().Alliance();
        subscriptions.push_back(alliance.OnAllianceStatusChanged.Subscribe(
            [this](AllianceStatus status, AllianceRole previousRole) {
                statuses.push_back(status);
                lastPreviousRole = previousRole;
            }));
        subscriptions.push_back(alliance.OnAllianceMemberChanged.Subscribe(
            [this](const AllianceProfile& who, AllianceManager::MemberUpdate update) {
                const bool isEnrolled = update == AllianceManager::MemberUpdate::Enrol;
                memberEvents.push_back(who.UniqueIdentitifer() +
                                       (isEnrolled ? " enrolled" : " removed"));
            }));
        return alliance;
    }

    /// Simulates the message that the player is no longer a member or an applicant.
    static void EndMembership() { Me().Alliance().UpdateMembers({MakeMember("me", kAUnknown)}); }

    std::vector<Subscription> subscriptions;
    std::vector<AllianceStatus> statuses;
    /// The previous role that the last status event passed. For new members, it is `kAUnknown`.
    AllianceRole lastPreviousRole{};
    std::vector<std::string> memberEvents;
};

TEST_F(AllianceManagerTest, RemovedMemberIsInformedOnce) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    EndMembership();
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusKicked));
    EXPECT_EQ(alliance.CurrentAlliance(), nullptr);
    EXPECT_TRUE(alliance.AcknowledgeMembershipEnd());
    EXPECT_FALSE(alliance.AcknowledgeMembershipEnd());
}

TEST_F(AllianceManagerTest, LeavingIsNotReportedAsRemoval) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.Quit();
    EndMembership();
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusQuit));
    EXPECT_EQ(alliance.CurrentAlliance(), nullptr);
    EXPECT_FALSE(alliance.AcknowledgeMembershipEnd());
}

TEST_F(AllianceManagerTest, DisbandingIsNotReportedAsRemoval) {
    AllianceManager& alliance = SignInWithRole(kALeader);
    alliance.DismissAlliance();
    EndMembership();
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusDismiss));
    EXPECT_FALSE(alliance.AcknowledgeMembershipEnd());
}

TEST_F(AllianceManagerTest, RemovalAfterFailedAttemptToLeaveIsReported) {
    SignInWithRole(kAMember).Quit();
    FailOldestRequest("1");
    EndMembership();
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusKicked));
}

TEST_F(AllianceManagerTest, RemovalBeforeLeaderConfirmsToLeaveIsReported) {
    SignInWithRole(kALeader).Quit();
    ASSERT_THAT(popups, SizeIs(1));
    EndMembership();
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusKicked));
}

TEST_F(AllianceManagerTest, RemovalAfterRejectingApplicantIsReported) {
    SignInWithRole(kALeader).RejectEnroll("applicant");
    EndMembership();
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusKicked));
}

TEST_F(AllianceManagerTest, RejectedApplicantIsNotReportedAsRemoved) {
    AllianceManager& alliance = SignInWithRole(kAInReivew);
    EndMembership();
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusRejected));
    EXPECT_FALSE(alliance.AcknowledgeMembershipEnd());
}

TEST_F(AllianceManagerTest, WithdrawnApplicationIsNotReportedAsRejected) {
    AllianceManager& alliance = SignInWithRole(kAInReivew);
    alliance.QuitAlliance();
    EndMembership();
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusQuit));
    EXPECT_FALSE(alliance.AcknowledgeMembershipEnd());
}

TEST_F(AllianceManagerTest, IgnoresMembersWhoLeaveAfterPlayer) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.UpdateMembers({MakeMember("me", kAUnknown), MakeMember("other", kAUnknown)});
    EXPECT_THAT(memberEvents, IsEmpty());
}

TEST_F(AllianceManagerTest, IgnoresAllianceWithoutPlayer) {
    AllianceManager& alliance = SignInWithRole(kAUnknown);
    const auto allianceWithoutPlayer = MakeAlliance(kAMember);
    allianceWithoutPlayer->member.Remove("me");
    alliance.SetAlliance(allianceWithoutPlayer);
    EXPECT_EQ(alliance.CurrentAlliance(), nullptr);
    EXPECT_FALSE(alliance.AcknowledgeMembershipEnd()) << "the player was never a member";
}

TEST_F(AllianceManagerTest, LeavingDuringDisconnectShowsNoRemovalMessage) {
    SignInWithRole(kAMember).Quit();
    // The connection is lost before the response arrives, but the server has received the request.
    AllianceManager& alliance = SignInWithRole(kAUnknown);
    EXPECT_FALSE(alliance.AcknowledgeMembershipEnd());
}

TEST_F(AllianceManagerTest, KnowsAllianceBeforeApplicationResponseArrives) {
    AllianceManager& alliance = SignInWithRole(kAUnknown);
    SimpleAllianceInfo club;
    club.uid = "club";
    alliance.JoinAlliance(club);
    // The broadcast to all members may arrive before the response.
    alliance.UpdateMembers({MakeMember("me", kAInReivew)});
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusEnrolled));
    ASSERT_TRUE(alliance.CurrentAlliance());
    EXPECT_EQ(alliance.CurrentAlliance()->uid, "club");
}

TEST_F(AllianceManagerTest, AcceptanceOverridesUnconfirmedWithdrawal) {
    AllianceManager& alliance = SignInWithRole(kAInReivew);
    alliance.Quit();
    // The player is accepted before answering the confirmation popup.
    alliance.UpdateMembers({MakeMember("me", kAMember)});
    const std::string fullInfoRequest = R"({"type":405})";
    EXPECT_THAT(TakeSentRequests(), ElementsAre(fullInfoRequest));

    popups.front().onYes();
    EXPECT_THAT(TakeSentRequests(), IsEmpty()) << "the new member must not leave";
}

TEST_F(AllianceManagerTest, AcceptedApplicantBecomesMember) {
    AllianceManager& alliance = SignInWithRole(kACoLeader);
    alliance.UpdateMembers({MakeMember("new", kAInReivew)});
    EXPECT_TRUE(alliance.HasNewInvitation());

    alliance.UpdateMembers({MakeMember("new", kAMember)});
    EXPECT_FALSE(alliance.HasNewInvitation());
    EXPECT_TRUE(Service<AllianceMemberManager>().GetMemberByUID("new"));
    EXPECT_THAT(memberEvents, ElementsAre("new enrolled", "new enrolled"))
        << "applicants are enrolled, and again when they become members";
}

TEST_F(AllianceManagerTest, RemovedMemberIsNoLongerKnown) {
    SignInWithRole(kACoLeader).UpdateMembers({MakeMember("other", kAUnknown)});
    EXPECT_THAT(memberEvents, ElementsAre("other removed"));
    EXPECT_EQ(Service<AllianceMemberManager>().GetMemberProfile("other")->Alias(), "???");
}

TEST_F(AllianceManagerTest, PromotionGrantsPermissions) {
    AllianceManager& alliance = SignInWithRole(kACoLeader);
    alliance.UpdateMembers({MakeMember("me", kALeader)});
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusJobUpgrade));
    EXPECT_TRUE(alliance.MyAgent().CanDimissAlliance());
}

TEST_F(AllianceManagerTest, ResentAllianceKeepsRank) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.CurrentAlliance()->rank = 3;
    alliance.SetAlliance(MakeAlliance(kAMember));
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusJoined));
    EXPECT_EQ(alliance.CurrentAlliance()->rank, 3) << "only the ranking contains the rank";
}

TEST_F(AllianceManagerTest, MemberAcceptedWhileOfflineIsNewUntilWelcomed) {
    SignInWithRole(kAInReivew);
    // The player is accepted while offline.
    AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.SetAlliance(MakeAlliance(kAMember));
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusJoined));
    EXPECT_EQ(lastPreviousRole, kAUnknown) << "the player should still be a new member";

    alliance.AcknowledgeWelcomeMessage();
    alliance.SetAlliance(MakeAlliance(kAMember));
    EXPECT_EQ(lastPreviousRole, kAMember);
}

TEST_F(AllianceManagerTest, ApplicationIsNewUntilRead) {
    AllianceManager& alliance = SignInWithRole(kACoLeader);
    alliance.UpdateMembers({MakeMember("Ann", kAInReivew), MakeMember("Ben", kAInReivew)});
    alliance.UpdateMembers({MakeMember("Ann", kAMember)});
    EXPECT_TRUE(alliance.HasNewInvitation()) << "Ben's application is still new";
    alliance.SetReadInvitation();
    EXPECT_FALSE(alliance.HasNewInvitation());
}

TEST_F(AllianceManagerTest, ApplicationIsNewEvenIfItReplacesReadOne) {
    AllianceManager& alliance = SignInWithRole(kACoLeader);
    alliance.UpdateMembers({MakeMember("Ben", kAInReivew)});
    alliance.SetReadInvitation();
    alliance.UpdateMembers({MakeMember("Ben", kAUnknown), MakeMember("Cleo", kAInReivew)});
    EXPECT_TRUE(alliance.HasNewInvitation());
}

TEST_F(AllianceManagerTest, ReadApplicationsAreRememberedAfterRestart) {
    profile.allianceRole = kACoLeader;
    profile.allianceInfo = MakeAllianceWithApplicants({"seen"});
    SignIn().Alliance().SetReadInvitation();

    EXPECT_FALSE(SignIn().Alliance().HasNewInvitation());
    profile.allianceInfo = MakeAllianceWithApplicants({"seen", "new"});
    EXPECT_TRUE(SignIn().Alliance().HasNewInvitation());
}

/// A fixture with a member who can donate coins.
struct AllianceDonations : AllianceManagerTest {
    static constexpr int32_t skill = 1, initialMoney = 100;

    AllianceDonations() {
        profile.money = initialMoney;
        SignInWithRole(kAMember);
    }
    /// Simulates the server's message about all coins that a member has donated so far.
    void ReceiveTotalDonation(const std::string& uid, int32_t coins) const {
        MyAlliance().UpdateMemberTotalDonate(*MakeMember(uid, kAMember, coins));
    }
    /// Donates coins, and simulates the server's response.
    void Donate(int32_t coins) {
        EXPECT_TRUE(MyAlliance().Donate(skill, coins));
        donatedCoins += coins;
        ReceiveTotalDonation("me", donatedCoins);
        Service<ServerLink>().pendingRequests = {};
    }
    static AllianceManager& MyAlliance() { return Me().Alliance(); }

    int32_t donatedCoins = 0;
};

TEST_F(AllianceDonations, AreDeductedOnceConfirmed) {
    EXPECT_TRUE(MyAlliance().Donate(skill, 10));
    EXPECT_EQ(Me().Money(), initialMoney);
    ReceiveTotalDonation("me", 10);
    EXPECT_EQ(Me().Money(), initialMoney - 10);
}

TEST_F(AllianceDonations, RepeatedConfirmationDeductsNothing) {
    MyAlliance().Donate(skill, 10);
    ReceiveTotalDonation("me", 10);
    ReceiveTotalDonation("me", 10);
    EXPECT_EQ(Me().Money(), initialMoney - 10);
}

TEST_F(AllianceDonations, SecondDonationDeductsOnlyItsOwnAmount) {
    Donate(10);
    Donate(5);
    EXPECT_EQ(Me().Money(), initialMoney - 10 - 5);
}

TEST_F(AllianceDonations, OtherMembersDonationsCostPlayerNothing) {
    MyAlliance().Donate(skill, 10);
    ReceiveTotalDonation("other", 7);
    EXPECT_EQ(MyAlliance().GetFullInfo()->member["other"]->TotalDonate(), 7);
    EXPECT_EQ(Me().Money(), initialMoney);
}

TEST_F(AllianceDonations, OnlyOneCanBePending) {
    EXPECT_TRUE(MyAlliance().Donate(skill, 10));
    EXPECT_FALSE(MyAlliance().Donate(skill, 30));
}

TEST_F(AllianceManagerTest, CoLeaderCanPromoteAndDemoteOthers) {
    AllianceManager& alliance = SignInWithRole(kACoLeader);
    EXPECT_TRUE(alliance.UpgradeMember(*MakeMember("member", kAMember), kACoLeader));
    EXPECT_TRUE(alliance.DowngradeMember(*MakeMember("other", kACoLeader), kAMember));
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("member")"), HasSubstr(R"("other")")));
}

TEST_F(AllianceManagerTest, CoLeaderSendsNoRequestsReservedForLeader) {
    AllianceManager& alliance = SignInWithRole(kACoLeader);
    EXPECT_FALSE(alliance.ExileMember(*MakeMember("other", kACoLeader)));
    EXPECT_FALSE(alliance.ExileMember(*MakeMember("applicant", kAInReivew)));
    EXPECT_FALSE(alliance.ChangeAllianceInfoUpdate("hi", {}, {}));
    EXPECT_FALSE(alliance.DismissAlliance());
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
}

TEST_F(AllianceManagerTest, EggsNeedFreeNest) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    ASSERT_EQ(alliance.CurrentAlliance()->GetLevelData().hatch, 1) << "there should be one nest";
    EXPECT_TRUE(alliance.Hatch("egg"));
    alliance.HatchUpdate({MakeCreature("egg")});
    EXPECT_FALSE(alliance.Hatch("next egg"));
    alliance.HatchPop({"egg"});
    EXPECT_TRUE(alliance.Hatch("next egg"));
}

TEST_F(AllianceManagerTest, UnknownEggIsIgnoredWhenEggsAreCollected) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.HatchUpdate({MakeCreature("egg")});
    alliance.HatchPop({"unknown egg", "egg"});
    EXPECT_THAT(alliance.GetFullInfo()->eggs, IsEmpty());
}

TEST_F(AllianceManagerTest, RepeatedEggIsUpdatedInsteadOfAdded) {
    constexpr int32_t species = 1, eggLifePoints = 99;
    AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.HatchUpdate({MakeCreature("egg", species, RuvoStatus::kLocateEgg)});
    alliance.HatchUpdate({MakeCreature("egg", species, RuvoStatus::kLocateGuild)});
    const RuvoList eggs = alliance.GetFullInfo()->eggs;
    ASSERT_THAT(eggs, SizeIs(1));
    EXPECT_EQ(eggs[0]->Status(), RuvoStatus::kLocateGuild);
    EXPECT_EQ(eggs[0]->LP(), eggLifePoints) << "updated eggs should have full life points";
}

TEST_F(AllianceManagerTest, MemberLimitOfHighestLevelAppliesToAnyFurtherExp) {
    const AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.CurrentAlliance()->exp = std::numeric_limits<int32_t>::max();
    EXPECT_EQ(alliance.GetMaxMember(), 2);
}

TEST_F(AllianceManagerTest, FullAllianceCannotBeJoined) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    EXPECT_EQ(alliance.GetMaxMember(), 2);
    alliance.JoinAlliance(*MakeAlliance(kAMember));
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    EXPECT_EQ(popups.size(), 1u) << "a message should explain why";
}

TEST_F(AllianceManagerTest, UpdateWithoutIntroductionKeepsIt) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.GetFullInfo()->intro = "Welcome!";
    S2CAllianceInfoUpdate update;
    update.exp = 7;
    alliance.UpdateAllianceInfo(update);
    EXPECT_EQ(alliance.CurrentAlliance()->exp, 7);
    EXPECT_EQ(alliance.CurrentAlliance()->intro, "Welcome!");
}

TEST_F(AllianceManagerTest, LeaderCanDeleteIntroduction) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.GetFullInfo()->intro = "Welcome!";
    alliance.GetFullInfo()->exp = 7;
    S2CAllianceInfoUpdate update;
    update.intro = "";
    alliance.UpdateAllianceInfo(update);
    EXPECT_EQ(alliance.CurrentAlliance()->intro, "");
    EXPECT_EQ(alliance.CurrentAlliance()->exp, 7);
}

TEST_F(AllianceManagerTest, ReportsSkillProgress) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    std::vector<int32_t> expGains;
    const Subscription subscription = alliance.OnAllianceInfoChanged.Subscribe(
        [&](const auto& change) { expGains.push_back(change.skill.deltaExp); });
    constexpr int32_t skill = 3;
    alliance.UpdateSkill({skill, 40});
    alliance.UpdateSkill({skill, 65});
    EXPECT_THAT(expGains, ElementsAre(0, 65 - 40))
        << "the first message only sets the initial value";
}

TEST_F(AllianceManagerTest, CommentIsNewUntilRead) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.UpdateComment({now, "hello", "other"});
    EXPECT_TRUE(alliance.HasNewComment());
    alliance.SetReadLastComment();
    EXPECT_FALSE(alliance.HasNewComment());
}

TEST_F(AllianceManagerTest, DonationRequestContainsSkillAndAmount) {
    constexpr int32_t skill = 3;
    SignInWithRole(kAMember).Donate(skill, 1500);
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("skillid":3,"money":1500)")));
}

TEST_F(AllianceManagerTest, ChangedAllianceIsSentToServer) {
    const CoatOfArms coat = {3, 1, 5, 7, 0, 2};
    constexpr auto inviteMode = AllianceInviteMode::kInviteModePrivate;
    ASSERT_EQ(static_cast<int>(inviteMode), 2);
    SignInWithRole(kALeader).ChangeAllianceInfoUpdate("hi", coat, inviteMode);
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"([null,"hi",null,[3,1,5,7,0,2],2])")));
}

/// A fixture that records the order of the members whenever they are sorted.
struct AllianceMemberSorting : AllianceManagerTest {
    using enum Def::AllianceMemeberSortingOptions;
    static constexpr bool ascending = false, descending = true;

    void AddMember(const std::string& uid, int32_t exp) const {
        constexpr int32_t donatedCoins = 0;
        club->member.Add(uid, MakeMember(uid, kAMember, donatedCoins, exp));
    }

    const std::shared_ptr<AllianceInfo> club = std::make_shared<AllianceInfo>();
    AllianceMemberManager& memberManager = Service<AllianceMemberManager>();
    std::vector<std::string> sortedUids;
    const Subscription subscription =
        memberManager.CreateProfilesSortedEvent().Subscribe([this](const auto& profiles) {
            sortedUids.clear();
            for (const auto& member : profiles) sortedUids.push_back(member->UniqueIdentitifer());
        });
};

TEST_F(AllianceMemberSorting, CoLeaderComesBeforeLeaderInAscendingOrder) {
    SignInWithRole(kALeader);
    memberManager.SetSorting(kMemberRole, ascending);
    EXPECT_THAT(sortedUids, ElementsAre("other", "me"));
}

TEST_F(AllianceMemberSorting, SelectedOrderIsStoredOnDevice) {
    memberManager.SetSorting(kMemberRole, ascending);
    EXPECT_FALSE(AllianceMemberManager().LastIsDescending());
    memberManager.SetSorting(kMemberLevel, descending);
    EXPECT_TRUE(AllianceMemberManager().LastIsDescending());
}

TEST_F(AllianceMemberSorting, KeepsOrderOfEqualMembersInBothDirections) {
    AddMember("a", 50);
    AddMember("b", 50);
    AddMember("c", 10);
    memberManager.SetAllianceMember(club);
    memberManager.SetSorting(kMemberLevel, ascending);
    EXPECT_THAT(sortedUids, ElementsAre("c", "a", "b"));
    memberManager.SetSorting(kMemberLevel, descending);
    EXPECT_THAT(sortedUids, ElementsAre("a", "b", "c"));
}

struct AllianceRankings : AllianceManagerTest {
    static constexpr bool topRanking = false, ownRanking = true;
    static constexpr double refreshInterval = 10;

    void LoadBoth() {
        rankings.SearchRankAlliance(topRanking);
        rankings.AddRange(topRanking, {MakeAlliance(kALeader)});
        rankings.SearchRankAlliance(ownRanking);
        rankings.AddRange(ownRanking, {MakeAlliance(kALeader)});
    }

    GlobalAllianceManager rankings;
    int changeCount = 0;
    const Subscription subscription =
        rankings.OnGlobalAllianceDataSetChanged.Subscribe([this] { ++changeCount; });
};

TEST_F(AllianceRankings, AreRequestedAgainOnlyAfterInterval) {
    LoadBoth();
    EXPECT_THAT(TakeSentRequests(), SizeIs(2));
    AdvanceTime(refreshInterval - 0.5);
    rankings.SearchRankAlliance(topRanking);
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    AdvanceTime(1);
    rankings.SearchRankAlliance(topRanking);
    EXPECT_THAT(TakeSentRequests(), SizeIs(1));
}

TEST_F(AllianceRankings, ListenersAreNotifiedOfCachedRanking) {
    LoadBoth();
    EXPECT_EQ(changeCount, 2);
    rankings.SearchRankAlliance(topRanking);
    EXPECT_EQ(changeCount, 3);
}

TEST_F(AllianceRankings, NewRankingReplacesPreviousOne) {
    rankings.AddRange(topRanking, {MakeAlliance(kALeader)});
    const auto other = MakeAlliance(kALeader, "other");
    rankings.AddRange(topRanking, {other});
    EXPECT_THAT(rankings.GlobalList(), ElementsAre(other)) << "the first alliance was disbanded";
    EXPECT_EQ(changeCount, 2);
}

TEST_F(AllianceRankings, NextSearchPageFollowsKnownResults) {
    rankings.AddRange(topRanking, {MakeAlliance(kALeader, "ranked")});
    rankings.AddSearchResults({MakeAlliance(kALeader, "found")});
    rankings.SearchAlliance("x", {});
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("offset":1)")))
        << "only search results count";
}

}  // namespace
}  // namespace ruvo
