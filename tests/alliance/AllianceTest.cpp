#include "alliance/model/AllianceManager.h"
#include "alliance/model/AllianceMemberManager.h"
#include "alliance/model/GlobalAllianceManager.h"
#include "connection/model/answers/AllianceAnswers.h"
#include "host/device/Preferences.h"
#include "player/model/ProfileManager.h"
#include "tests/connection/SignedInFixture.h"
#include "tests/wire/Hex.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using enum AllianceRole;
using enum AllianceStatus;

struct AllianceManagerTest : SignedInFixture {
    AllianceManagerTest()
        : SignedInFixture(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1}], "exp1": [0], "kxp": [0], "axp": [0, 100, 200],
            "allianceData": [{}, {"lv": 1, "member": 2, "hatch": 1}],
            "gmSettings": [{"key": "AllianceRankRefreshInterval", "value": 10}]
        })") {
        profile.money = 100;
    }

    static std::shared_ptr<AllianceProfile> MakeMember(const std::string& uid, AllianceRole role,
                                                       int32_t totalDonate = 0, int32_t kxp = 0) {
        ProfileValues card;
        card.uniqueId = uid;
        card.exp = kxp;
        return std::make_shared<AllianceProfile>(card, role, totalDonate);
    }
    static std::shared_ptr<AllianceInfo> Alliance(AllianceRole myRole) {
        auto info = std::make_shared<AllianceInfo>();
        info->uid = "club";
        info->exp = 150;
        info->member.Add("me", MakeMember("me", myRole));
        info->member.Add("other", MakeMember("other", kACoLeader));
        return info;
    }

    /// Signs in with the given role and records the alliance's events.
    AllianceManager& SignInWithRole(AllianceRole role) {
        profile.allianceRole = role;
        profile.allianceInfo = nullptr;
        if (role >= kAMember) profile.allianceInfo = Alliance(role);
        if (role == kAInReivew) {
            profile.allianceInfo = std::make_shared<SimpleAllianceInfo>();
            profile.allianceInfo->uid = "club";
        }
        AllianceManager& alliance = SignIn().Alliance();
        subscriptions.push_back(alliance.OnAllianceStatusChanged.Subscribe(
            [this](AllianceStatus status, AllianceRole) { statuses.push_back(status); }));
        subscriptions.push_back(alliance.OnAllianceMemberChanged.Subscribe(
            [this](const AllianceProfile& who, AllianceManager::MemberUpdate update) {
                const bool hasJoined = update == AllianceManager::MemberUpdate::Enrol;
                members.push_back((hasJoined ? "+" : "-") + who.UniqueIdentitifer());
            }));
        return alliance;
    }

    std::vector<Subscription> subscriptions;
    std::vector<AllianceStatus> statuses;
    std::vector<std::string> members;
};

TEST_F(AllianceManagerTest, ReportsWhyMembershipEnded) {
    struct Case {
        AllianceRole initialRole;
        void (*act)(AllianceManager&);
        AllianceStatus status;
    };
    const Case cases[] = {
        {kAMember, [](AllianceManager&) {}, kAllianceStatusKicked},
        {kAMember, [](AllianceManager& a) { a.Quit(); }, kAllianceStatusQuit},
        {kALeader, [](AllianceManager& a) { a.DismissAlliance(); }, kAllianceStatusDismiss},
        {kALeader, [](AllianceManager& a) { a.RejectEnroll("x"); }, kAllianceStatusKicked},
        // The leader hasn't confirmed disbanding the alliance yet.
        {kALeader, [](AllianceManager& a) { a.Quit(); }, kAllianceStatusKicked},
        {kAInReivew, [](AllianceManager&) {}, kAllianceStatusRejected},
        {kAInReivew, [](AllianceManager& a) { a.QuitAlliance(); }, kAllianceStatusQuit},
        {kAMember,
         [](AllianceManager& a) {
             a.Quit();
             FailOldestRequest("1");
         },
         kAllianceStatusKicked},
    };
    for (const Case& testCase : cases) {
        statuses.clear();
        AllianceManager& alliance = SignInWithRole(testCase.initialRole);
        testCase.act(alliance);
        alliance.UpdateMembers({MakeMember("me", kAUnknown), MakeMember("other", kAUnknown)});
        EXPECT_THAT(statuses, ElementsAre(testCase.status));
        // Member updates may still arrive after the player has left.
        const auto others = Alliance(kAMember);
        others->member.Remove("me");
        alliance.SetAlliance(others);
        EXPECT_EQ(alliance.CurrentAlliance(), nullptr);
        EXPECT_EQ(alliance.AcknowledgeMembershipEnd(), testCase.status == kAllianceStatusKicked)
            << "only players who were kicked out are informed later";
    }
    EXPECT_THAT(members, IsEmpty()) << "updates about other members are ignored";
}

TEST_F(AllianceManagerTest, LeavingDuringDisconnectShowsNoRemovalMessage) {
    SignInWithRole(kAMember).Quit();
    EXPECT_FALSE(SignInWithRole(kAUnknown).AcknowledgeMembershipEnd());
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
    TakeSentRequests();
    alliance.UpdateMembers({MakeMember("me", kAMember)});
    EXPECT_THAT(TakeSentRequests(), ElementsAre(R"({"type":405})"))
        << "the alliance's full data has to be requested";
    popups.front().onYes();
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
}

TEST_F(AllianceManagerTest, AppliesMemberUpdates) {
    AllianceManager& alliance = SignInWithRole(kACoLeader);
    alliance.UpdateMembers({MakeMember("new", kAInReivew)});
    EXPECT_TRUE(alliance.HasNewInvitation());
    alliance.UpdateMembers({MakeMember("new", kAMember), MakeMember("other", kAUnknown)});
    EXPECT_FALSE(alliance.HasNewInvitation());
    EXPECT_THAT(members, ElementsAre("+new", "+new", "-other"));
    EXPECT_TRUE(Service<AllianceMemberManager>().GetMemberByUID("new"));
    EXPECT_EQ(Service<AllianceMemberManager>().GetMemberProfile("other")->Alias(), "???");

    alliance.UpdateMembers({MakeMember("me", kALeader)});
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusJobUpgrade));
    EXPECT_TRUE(alliance.MyAgent().CanDimissAlliance());
    alliance.CurrentAlliance()->rank = 3;
    alliance.SetAlliance(Alliance(kALeader));
    EXPECT_EQ(statuses.back(), kAllianceStatusJoined);
    EXPECT_EQ(alliance.CurrentAlliance()->rank, 3) << "only the ranking contains the rank";
}

TEST_F(AllianceManagerTest, WelcomesMemberAcceptedWhileOffline) {
    SignInWithRole(kAInReivew);
    AllianceManager& alliance = SignInWithRole(kAMember);
    std::vector<AllianceRole> previousRoles;
    subscriptions.push_back(alliance.OnAllianceStatusChanged.Subscribe(
        [&](AllianceStatus, AllianceRole role) { previousRoles.push_back(role); }));
    alliance.SetAlliance(Alliance(kAMember));
    alliance.AcknowledgeWelcomeMessage();
    alliance.SetAlliance(Alliance(kAMember));
    EXPECT_THAT(previousRoles, ElementsAre(kAUnknown, kAMember));
}

TEST_F(AllianceManagerTest, RemembersSeenApplications) {
    AllianceManager& alliance = SignInWithRole(kACoLeader);
    alliance.UpdateMembers({MakeMember("a", kAInReivew), MakeMember("b", kAInReivew)});
    alliance.UpdateMembers({MakeMember("a", kAMember)});
    EXPECT_TRUE(alliance.HasNewInvitation()) << "b's application is still new";
    alliance.SetReadInvitation();
    EXPECT_FALSE(alliance.HasNewInvitation());
    // Another leader rejects b, and c applies.
    alliance.UpdateMembers({MakeMember("b", kAUnknown), MakeMember("c", kAInReivew)});
    EXPECT_TRUE(alliance.HasNewInvitation());
    alliance.SetReadInvitation();

    const auto next = Alliance(kACoLeader);
    next->invitations.Add("c", MakeMember("c", kAInReivew));
    alliance.SetAlliance(next);
    EXPECT_FALSE(alliance.HasNewInvitation()) << "c was already seen before the restart";
    next->invitations.Add("d", MakeMember("d", kAInReivew));
    EXPECT_TRUE(alliance.HasNewInvitation());
}

TEST_F(AllianceManagerTest, DeductsExactlyTheDonatedCoins) {
    AllianceManager& alliance = SignInWithRole(kAMember);
    EXPECT_TRUE(alliance.Donate(1, 10));
    EXPECT_FALSE(alliance.Donate(1, 30)) << "the first donation is still pending";
    const auto money = [] { return Me().Money(); };
    alliance.UpdateMemberTotalDonate(*MakeMember("other", kACoLeader, 7));
    EXPECT_EQ(money(), 100);
    alliance.UpdateMemberTotalDonate(*MakeMember("me", kAMember, 10));
    EXPECT_EQ(money(), 90);
    FailOldestRequest("1");
    EXPECT_TRUE(alliance.Donate(1, 5));
    alliance.UpdateMemberTotalDonate(*MakeMember("me", kAMember, 15));
    alliance.UpdateMemberTotalDonate(*MakeMember("me", kAMember, 15));
    EXPECT_EQ(money(), 85);
    EXPECT_EQ(alliance.GetFullInfo()->member["other"]->TotalDonate(), 7);
}

TEST_F(AllianceManagerTest, SendsOnlyPermittedRequests) {
    AllianceManager& alliance = SignInWithRole(kACoLeader);
    EXPECT_TRUE(alliance.UpgradeMember(*MakeMember("other", kACoLeader), kALeader));
    EXPECT_FALSE(alliance.ExileMember(*MakeMember("other", kACoLeader)));
    EXPECT_FALSE(alliance.ExileMember(*MakeMember("asks", kAInReivew)));
    EXPECT_FALSE(alliance.ChangeAllianceInfoUpdate("hi", {}, {}));
    EXPECT_FALSE(alliance.DismissAlliance());
    EXPECT_EQ(TakeSentRequests().size(), 1u);

    EXPECT_TRUE(alliance.Hatch("egg"));
    alliance.HatchUpdate({MakeCreature("egg")});
    EXPECT_FALSE(alliance.Hatch("egg2")) << "levels beyond the end of the table use its last row";
    alliance.HatchUpdate({MakeCreature("egg")});
    EXPECT_EQ(alliance.GetFullInfo()->eggs.front()->LP(), 99);
    alliance.HatchPop({"none", "egg"});
    EXPECT_TRUE(alliance.Hatch("egg2"));
    TakeSentRequests();

    alliance.JoinAlliance(*alliance.GetFullInfo());
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    EXPECT_EQ(popups.size(), 1u);
    EXPECT_EQ(alliance.GetMaxMember(), 2);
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

    std::vector<int32_t> expGains;
    subscriptions.push_back(alliance.OnAllianceInfoChanged.Subscribe(
        [&](const auto& change) { expGains.push_back(change.skill.deltaExp); }));
    alliance.UpdateSkill({3, 40});
    alliance.UpdateSkill({3, 65});
    EXPECT_THAT(expGains, ElementsAre(0, 25));

    alliance.UpdateComment({now, "hello", "other"});
    EXPECT_TRUE(alliance.HasNewComment());
    alliance.SetReadLastComment();
    EXPECT_FALSE(alliance.HasNewComment());
}

TEST_F(AllianceManagerTest, SortsMembersBySelectedOption) {
    SignInWithRole(kALeader);
    auto& memberManager = Service<AllianceMemberManager>();
    std::vector<std::string> sortedIds;
    const Subscription subscription =
        memberManager.CreateProfilesSortedEvent().Subscribe([&](const auto& profiles) {
            sortedIds.clear();
            for (const auto& member : profiles) sortedIds.push_back(member->UniqueIdentitifer());
        });
    memberManager.SetSorting(Def::AllianceMemeberSortingOptions::kMemberRole, false);
    EXPECT_THAT(sortedIds, ElementsAre("other", "me"));
    memberManager.SetSorting(Def::AllianceMemeberSortingOptions::kMemberLevel, true);
    EXPECT_THAT(sortedIds, ElementsAre("me", "other")) << "the sort is stable";
    AllianceMemberManager reloadedManager;
    EXPECT_TRUE(reloadedManager.LastIsDescending());
}

TEST_F(AllianceManagerTest, ReversedSortingKeepsOrderOfEqualMembers) {
    SignInWithRole(kALeader);
    auto& memberManager = Service<AllianceMemberManager>();
    auto club = std::make_shared<AllianceInfo>();
    for (const auto& [uid, exp] : {std::pair("A", 50), {"B", 50}, {"C", 10}}) {
        club->member.Add(uid, MakeMember(uid, kAMember, 0, exp));
    }
    memberManager.SetAllianceMember(club);
    std::string sortedIds;
    const Subscription subscription =
        memberManager.CreateProfilesSortedEvent().Subscribe([&](const auto& profiles) {
            sortedIds.clear();
            for (const auto& member : profiles) sortedIds += member->UniqueIdentitifer();
        });
    memberManager.SetSorting(Def::AllianceMemeberSortingOptions::kMemberLevel, false);
    EXPECT_EQ(sortedIds, "CAB");
    memberManager.SetSorting(Def::AllianceMemeberSortingOptions::kMemberLevel, true);
    EXPECT_EQ(sortedIds, "ABC");
}

TEST_F(AllianceManagerTest, RankingRequestsAreRateLimited) {
    GlobalAllianceManager rankings;
    int changeCount = 0;
    const Subscription subscription =
        rankings.OnGlobalAllianceDataSetChanged.Subscribe([&] { ++changeCount; });
    rankings.SearchRankAlliance(false);
    rankings.AddRange(false, {Alliance(kALeader)});
    rankings.SearchRankAlliance(true);
    rankings.AddRange(true, {Alliance(kALeader)});
    EXPECT_EQ(TakeSentRequests().size(), 2u);
    const auto other = Alliance(kALeader);
    other->uid = "other";
    rankings.AddRange(false, {other});
    EXPECT_THAT(rankings.GlobalList(), ElementsAre(other)) << "the dissolved alliance is removed";
    rankings.SearchRankAlliance(false);
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    EXPECT_EQ(changeCount, 4);
    AdvanceTime(10.5);
    rankings.SearchRankAlliance(false);
    rankings.AddSearchResults({Alliance(kALeader)});
    rankings.SearchAlliance("x", {});
    EXPECT_THAT(TakeSentRequests(), ElementsAre(testing::_, HasSubstr(R"("offset":1)")));
}

TEST_F(AllianceManagerTest, RequestsMatchServerEncoding) {
    std::string last;
    Service<ServerLink>().sendMessage = [&](InnerGamePacketType, const MessageBody& body) {
        last = ToHex(body);
    };
    AllianceManager& leader = SignInWithRole(kALeader);
    leader.Donate(3, 1500);
    EXPECT_THAT(last, HasSubstr("83a7736b696c6c696403a56d6f6e6579cd05dca474797065cd019c"));
    const AllianceBadge badge = {3, 1, 5, 7, 0, 2};
    leader.ChangeAllianceInfoUpdate("hi", badge, AllianceInviteMode::kInviteModePrivate);
    EXPECT_THAT(last, HasSubstr("82a676616c75657395c0a26869c0960301050700020"
                                "2a474797065cd019a"));
}

}  // namespace
}  // namespace ruvo
