#include "alliance/model/AllianceManager.h"
#include "alliance/model/AllianceMemberManager.h"
#include "alliance/model/GlobalAllianceManager.h"
#include "connection/model/answers/AllianceAnswers.h"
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
        info->exp = 150;
        info->member.Add("me", MakeMember("me", myRole));
        info->member.Add("other", MakeMember("other", kACoLeader));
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
            [this](AllianceStatus status, AllianceRole) { statuses.push_back(status); }));
        subscriptions.push_back(alliance.OnAllianceMemberChanged.Subscribe(
            [this](const AllianceProfile& who, AllianceManager::MemberUpdate update) {
                const bool isEnrolled = update == AllianceManager::MemberUpdate::Enrol;
                memberEvents.push_back(who.UniqueIdentitifer() +
                                       (isEnrolled ? " enrolled" : " removed"));
            }));
        return alliance;
    }

    std::vector<Subscription> subscriptions;
    std::vector<AllianceStatus> statuses;
    std::vector<std::string> memberEvents;
};

TEST_F(AllianceManagerTest, ReportsWhyMembershipEnded) {
    struct Case {
        const char* description;
        AllianceRole role;
        void (*act)(AllianceManager&);
        AllianceStatus expectedStatus;
    };
    const Case cases[] = {
        {"a member is removed", kAMember, [](AllianceManager&) {}, kAllianceStatusKicked},
        {"a member leaves", kAMember, [](AllianceManager& a) { a.Quit(); }, kAllianceStatusQuit},
        {"a member is removed after failing to leave", kAMember,
         [](AllianceManager& a) {
             a.Quit();
             FailOldestRequest("1");
         },
         kAllianceStatusKicked},
        {"the leader disbands the alliance", kALeader,
         [](AllianceManager& a) { a.DismissAlliance(); }, kAllianceStatusDismiss},
        {"the leader is removed before answering the confirmation popup", kALeader,
         [](AllianceManager& a) { a.Quit(); }, kAllianceStatusKicked},
        {"the leader is removed after rejecting an applicant", kALeader,
         [](AllianceManager& a) { a.RejectEnroll("x"); }, kAllianceStatusKicked},
        {"an applicant is rejected", kAInReivew, [](AllianceManager&) {}, kAllianceStatusRejected},
        {"an applicant withdraws", kAInReivew, [](AllianceManager& a) { a.QuitAlliance(); },
         kAllianceStatusQuit},
    };
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testCase.description);
        statuses.clear();
        AllianceManager& alliance = SignInWithRole(testCase.role);
        testCase.act(alliance);

        alliance.UpdateMembers({MakeMember("me", kAUnknown)});

        EXPECT_THAT(statuses, ElementsAre(testCase.expectedStatus));
        EXPECT_EQ(alliance.CurrentAlliance(), nullptr);
        EXPECT_EQ(alliance.AcknowledgeMembershipEnd(),
                  testCase.expectedStatus == kAllianceStatusKicked)
            << "only players who were kicked out are informed later";
    }
}

TEST_F(AllianceManagerTest, IgnoresUpdatesAfterMembershipEnded) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.Quit();
    alliance.UpdateMembers({MakeMember("me", kAUnknown), MakeMember("other", kAUnknown)});
    EXPECT_THAT(memberEvents, IsEmpty()) << "the other member left after the player";

    const auto allianceWithoutPlayer = MakeAlliance(kAMember);
    allianceWithoutPlayer->member.Remove("me");
    alliance.SetAlliance(allianceWithoutPlayer);
    EXPECT_EQ(alliance.CurrentAlliance(), nullptr);
    EXPECT_FALSE(alliance.AcknowledgeMembershipEnd()) << "the player has left voluntarily";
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
    AllianceManager& alliance = SignInWithRole(kAMember);
    // For new members, the event passes `kAUnknown` as their previous role.
    std::vector<AllianceRole> previousRoles;
    const Subscription subscription = alliance.OnAllianceStatusChanged.Subscribe(
        [&](AllianceStatus, AllianceRole role) { previousRoles.push_back(role); });

    alliance.SetAlliance(MakeAlliance(kAMember));
    alliance.AcknowledgeWelcomeMessage();
    alliance.SetAlliance(MakeAlliance(kAMember));

    EXPECT_THAT(previousRoles, ElementsAre(kAUnknown, kAMember));
}

TEST_F(AllianceManagerTest, ApplicationsAreNewUntilRead) {
    AllianceManager& alliance = SignInWithRole(kACoLeader);
    alliance.UpdateMembers({MakeMember("a", kAInReivew), MakeMember("b", kAInReivew)});
    alliance.UpdateMembers({MakeMember("a", kAMember)});
    EXPECT_TRUE(alliance.HasNewInvitation()) << "b's application is still new";
    alliance.SetReadInvitation();
    EXPECT_FALSE(alliance.HasNewInvitation());

    // Another leader rejects b, and c applies.
    alliance.UpdateMembers({MakeMember("b", kAUnknown), MakeMember("c", kAInReivew)});
    EXPECT_TRUE(alliance.HasNewInvitation());
}

TEST_F(AllianceManagerTest, ReadApplicationsAreRememberedAfterRestart) {
    AllianceManager& alliance = SignInWithRole(kACoLeader);
    alliance.UpdateMembers({MakeMember("seen", kAInReivew)});
    alliance.SetReadInvitation();

    // After a restart, the server sends all applications again.
    const auto resentAlliance = MakeAlliance(kACoLeader);
    resentAlliance->invitations.Add("seen", MakeMember("seen", kAInReivew));
    alliance.SetAlliance(resentAlliance);
    EXPECT_FALSE(alliance.HasNewInvitation());
    resentAlliance->invitations.Add("new", MakeMember("new", kAInReivew));
    EXPECT_TRUE(alliance.HasNewInvitation());
}

TEST_F(AllianceManagerTest, EachDonationIsDeductedOnce) {
    profile.money = 100;
    AllianceManager& alliance = SignInWithRole(kAMember);
    const auto receiveTotalDonation = [&](const std::string& uid, int32_t coins) {
        alliance.UpdateMemberTotalDonate(*MakeMember(uid, kAMember, coins));
    };
    constexpr int32_t skill = 1;
    EXPECT_TRUE(alliance.Donate(skill, 10));
    EXPECT_FALSE(alliance.Donate(skill, 30)) << "the first donation is still pending";

    receiveTotalDonation("other", 7);
    EXPECT_EQ(alliance.GetFullInfo()->member["other"]->TotalDonate(), 7);
    EXPECT_EQ(Me().Money(), 100) << "somebody else has donated";
    receiveTotalDonation("me", 10);
    EXPECT_EQ(Me().Money(), 100 - 10);

    // In the game, the response completes the pending request.
    FailOldestRequest("1");
    EXPECT_TRUE(alliance.Donate(skill, 5));
    receiveTotalDonation("me", 10 + 5);
    EXPECT_EQ(Me().Money(), 100 - 10 - 5);
    receiveTotalDonation("me", 10 + 5);
    EXPECT_EQ(Me().Money(), 100 - 10 - 5) << "a repeated message deducts nothing";
}

TEST_F(AllianceManagerTest, CoLeaderSendsOnlyPermittedRequests) {
    AllianceManager& alliance = SignInWithRole(kACoLeader);
    const auto otherCoLeader = MakeMember("other", kACoLeader);
    EXPECT_TRUE(alliance.UpgradeMember(*otherCoLeader, kALeader));
    EXPECT_FALSE(alliance.ExileMember(*otherCoLeader));
    EXPECT_FALSE(alliance.ExileMember(*MakeMember("applicant", kAInReivew)));
    EXPECT_FALSE(alliance.ChangeAllianceInfoUpdate("hi", {}, {}));
    EXPECT_FALSE(alliance.DismissAlliance());
    EXPECT_THAT(TakeSentRequests(), SizeIs(1));
}

TEST_F(AllianceManagerTest, EggsNeedFreeNest) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    // The alliance's level is beyond the end of the table, whose last row has one nest.
    EXPECT_TRUE(alliance.Hatch("egg"));
    alliance.HatchUpdate({MakeCreature("egg")});
    EXPECT_FALSE(alliance.Hatch("next egg"));

    alliance.HatchPop({"unknown egg", "egg"});
    EXPECT_TRUE(alliance.Hatch("next egg"));
}

TEST_F(AllianceManagerTest, RepeatedEggIsUpdatedInsteadOfAdded) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.HatchUpdate({MakeCreature("egg")});
    alliance.HatchUpdate({MakeCreature("egg")});

    const RuvoList eggs = alliance.GetFullInfo()->eggs;
    ASSERT_THAT(eggs, SizeIs(1));
    constexpr int32_t eggLifePoints = 99;
    EXPECT_EQ(eggs[0]->LP(), eggLifePoints);
}

TEST_F(AllianceManagerTest, FullAllianceCannotBeJoined) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    EXPECT_EQ(alliance.GetMaxMember(), 2);
    alliance.JoinAlliance(*MakeAlliance(kAMember));
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    EXPECT_EQ(popups.size(), 1u) << "a message explains why";
}

TEST_F(AllianceManagerTest, UpdatesOnlyFieldsSentByServer) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    alliance.GetFullInfo()->intro = "old";
    S2CAllianceInfoUpdate update;
    update.exp = 7;
    alliance.UpdateAllianceInfo(update);
    EXPECT_EQ(alliance.CurrentAlliance()->intro, "old");

    update.intro = "";
    alliance.UpdateAllianceInfo(update);
    EXPECT_EQ(alliance.CurrentAlliance()->intro, "") << "the leader has deleted the introduction";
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

TEST_F(AllianceManagerTest, RequestsContainEnteredValues) {
    AllianceManager& alliance = SignInWithRole(kALeader);
    alliance.Donate(3, 1500);
    const CoatOfArms badge = {3, 1, 5, 7, 0, 2};
    alliance.ChangeAllianceInfoUpdate("hi", badge, AllianceInviteMode::kInviteModePrivate);
    EXPECT_THAT(TakeSentRequests(),
                ElementsAre(R"({"skillid":3,"money":1500,"type":412})",
                            R"({"values":[null,"hi",null,[3,1,5,7,0,2],2],"type":410})"));
}

/// A fixture that records the order of the members whenever they are sorted.
struct AllianceMemberSorting : AllianceManagerTest {
    using enum Def::AllianceMemeberSortingOptions;
    static constexpr bool ascending = false, descending = true;

    AllianceMemberManager& memberManager = Service<AllianceMemberManager>();
    std::vector<std::string> sortedUids;
    const Subscription subscription =
        memberManager.CreateProfilesSortedEvent().Subscribe([this](const auto& profiles) {
            sortedUids.clear();
            for (const auto& member : profiles) sortedUids.push_back(member->UniqueIdentitifer());
        });
};

TEST_F(AllianceMemberSorting, AppliesAndSavesSelectedOrder) {
    SignInWithRole(kALeader);
    memberManager.SetSorting(kMemberRole, ascending);
    EXPECT_THAT(sortedUids, ElementsAre("other", "me"));
    memberManager.SetSorting(kMemberLevel, descending);
    EXPECT_THAT(sortedUids, ElementsAre("me", "other")) << "both have the same level";
    EXPECT_TRUE(AllianceMemberManager().LastIsDescending()) << "a new manager loads the order";
}

TEST_F(AllianceMemberSorting, KeepsOrderOfEqualMembersInBothDirections) {
    const auto club = std::make_shared<AllianceInfo>();
    for (const auto& [uid, exp] : {std::pair("a", 50), {"b", 50}, {"c", 10}}) {
        club->member.Add(uid, MakeMember(uid, kAMember, 0, exp));
    }
    memberManager.SetAllianceMember(club);
    memberManager.SetSorting(kMemberLevel, ascending);
    EXPECT_THAT(sortedUids, ElementsAre("c", "a", "b"));
    memberManager.SetSorting(kMemberLevel, descending);
    EXPECT_THAT(sortedUids, ElementsAre("a", "b", "c"));
}

struct AllianceRankings : AllianceManagerTest {
    static constexpr bool topRanking = false, ownRanking = true;

    GlobalAllianceManager rankings;
    int changeCount = 0;
    const Subscription subscription =
        rankings.OnGlobalAllianceDataSetChanged.Subscribe([this] { ++changeCount; });
};

TEST_F(AllianceRankings, AreRequestedAgainOnlyAfterInterval) {
    for (const bool ranking : {topRanking, ownRanking}) {
        rankings.SearchRankAlliance(ranking);
        rankings.AddRange(ranking, {MakeAlliance(kALeader)});
    }
    EXPECT_THAT(TakeSentRequests(), SizeIs(2));
    EXPECT_EQ(changeCount, 2);

    rankings.SearchRankAlliance(topRanking);
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    EXPECT_EQ(changeCount, 3) << "the cached ranking is shown again";

    constexpr double refreshInterval = 10;
    AdvanceTime(refreshInterval + 0.5);
    rankings.SearchRankAlliance(topRanking);
    EXPECT_THAT(TakeSentRequests(), SizeIs(1));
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
