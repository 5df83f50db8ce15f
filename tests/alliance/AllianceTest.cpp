#include "alliance/model/AllianceManager.h"
#include "alliance/model/AllianceMemberManager.h"
#include "alliance/model/GlobalAllianceManager.h"
#include "connection/model/answers/AllianceAnswers.h"
#include "host/device/Preferences.h"
#include "player/model/ProfileManager.h"
#include "tests/connection/SignedIn.h"
#include "tests/wire/Hex.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using enum AllianceRole;
using enum AllianceStatus;

struct Alliances : SignedIn {
    Alliances()
        : SignedIn(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1}], "exp1": [0], "kxp": [0], "axp": [0, 100, 200],
            "allianceData": [{}, {"lv": 1, "member": 2, "hatch": 1}],
            "gmSettings": [{"key": "AllianceRankRefreshInterval", "value": 10}]
        })") {
        profile.money = 100;
    }

    static std::shared_ptr<AllianceProfile> Member(const std::string& uid, AllianceRole role,
                                                   int32_t totalDonate = 0, int32_t kxp = 0) {
        ProfileValues card;
        card.uniqueID = uid;
        card.kxp = kxp;
        return std::make_shared<AllianceProfile>(card, role, totalDonate);
    }
    static std::shared_ptr<AllianceInfo> Alliance(AllianceRole myRole) {
        auto info = std::make_shared<AllianceInfo>();
        info->uid = "club";
        info->axp = 150;
        info->member.Add("me", Member("me", myRole));
        info->member.Add("other", Member("other", kACoLeader));
        return info;
    }

    /// Signs in with the given role and records the alliance's events.
    AllianceManager& Join(AllianceRole role) {
        profile.allianceRole = role;
        profile.allianceInfo = nullptr;
        if (role >= kAMember) profile.allianceInfo = Alliance(role);
        if (role == kAInReivew) {
            profile.allianceInfo = std::make_shared<SimpleAllianceInfo>();
            profile.allianceInfo->uid = "club";
        }
        AllianceManager& alliance = SignIn().Alliance();
        listening.push_back(alliance.OnAllianceStatusChanged.Subscribe(
            [this](AllianceStatus status, AllianceRole) { statuses.push_back(status); }));
        listening.push_back(alliance.OnAllianceMemberChanged.Subscribe(
            [this](const AllianceProfile& who, AllianceManager::MemberUpdate update) {
                const bool came = update == AllianceManager::MemberUpdate::Enrol;
                members.push_back((came ? "+" : "-") + who.UniqueIdentitifer());
            }));
        return alliance;
    }

    std::vector<Subscription> listening;
    std::vector<AllianceStatus> statuses;
    std::vector<std::string> members;
};

TEST_F(Alliances, ReportWhyMembershipEnded) {
    struct Case {
        AllianceRole before;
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
             ServerError("1");
         },
         kAllianceStatusKicked},
    };
    for (const Case& one : cases) {
        statuses.clear();
        AllianceManager& alliance = Join(one.before);
        one.act(alliance);
        alliance.UpdateMembers({Member("me", kAUnknown), Member("other", kAUnknown)});
        EXPECT_THAT(statuses, ElementsAre(one.status));
        // Member updates may still arrive after the player has left.
        const auto others = Alliance(kAMember);
        others->member.Remove("me");
        alliance.SetAlliance(others);
        EXPECT_EQ(alliance.CurrentAlliance(), nullptr);
        EXPECT_EQ(alliance.AcknowledgeMembershipEnd(), one.status == kAllianceStatusKicked)
            << "only players who were kicked out are informed later";
    }
    EXPECT_THAT(members, IsEmpty()) << "updates about other members are ignored";
}

TEST_F(Alliances, LeavingDuringDisconnectShowsNoRemovalMessage) {
    Join(kAMember).Quit();
    EXPECT_FALSE(Join(kAUnknown).AcknowledgeMembershipEnd());
}

TEST_F(Alliances, AreKnownWhenApplicationIsConfirmed) {
    AllianceManager& alliance = Join(kAUnknown);
    SimpleAllianceInfo club;
    club.uid = "club";
    alliance.JoinAlliance(club);
    // The broadcast to all members may arrive before the response.
    alliance.UpdateMembers({Member("me", kAInReivew)});
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusEnrolled));
    ASSERT_TRUE(alliance.CurrentAlliance());
    EXPECT_EQ(alliance.CurrentAlliance()->uid, "club");
}

TEST_F(Alliances, AcceptanceOverridesUnconfirmedWithdrawal) {
    AllianceManager& alliance = Join(kAInReivew);
    alliance.Quit();
    Sent();
    alliance.UpdateMembers({Member("me", kAMember)});
    EXPECT_THAT(Sent(), ElementsAre(R"({"type":405})"))
        << "the alliance's full data has to be requested";
    popups.front().onYes();
    EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(Alliances, ApplyMemberUpdates) {
    AllianceManager& alliance = Join(kACoLeader);
    alliance.UpdateMembers({Member("new", kAInReivew)});
    EXPECT_TRUE(alliance.HasNewInvitation());
    alliance.UpdateMembers({Member("new", kAMember), Member("other", kAUnknown)});
    EXPECT_FALSE(alliance.HasNewInvitation());
    EXPECT_THAT(members, ElementsAre("+new", "+new", "-other"));
    EXPECT_TRUE(Service<AllianceMemberManager>().GetMemberByUID("new"));
    EXPECT_EQ(Service<AllianceMemberManager>().GetMemberProfile("other")->Alias(), "???");

    alliance.UpdateMembers({Member("me", kALeader)});
    EXPECT_THAT(statuses, ElementsAre(kAllianceStatusJobUpgrade));
    EXPECT_TRUE(alliance.MyAgent().CanDimissAlliance());
    alliance.CurrentAlliance()->rank = 3;
    alliance.SetAlliance(Alliance(kALeader));
    EXPECT_EQ(statuses.back(), kAllianceStatusJoined);
    EXPECT_EQ(alliance.CurrentAlliance()->rank, 3) << "only the ranking contains the rank";
}

TEST_F(Alliances, WelcomeMemberAcceptedWhileOffline) {
    Join(kAInReivew);
    AllianceManager& alliance = Join(kAMember);
    std::vector<AllianceRole> before;
    listening.push_back(alliance.OnAllianceStatusChanged.Subscribe(
        [&](AllianceStatus, AllianceRole role) { before.push_back(role); }));
    alliance.SetAlliance(Alliance(kAMember));
    alliance.AcknowledgeWelcome();
    alliance.SetAlliance(Alliance(kAMember));
    EXPECT_THAT(before, ElementsAre(kAUnknown, kAMember));
}

TEST_F(Alliances, RememberSeenApplications) {
    AllianceManager& alliance = Join(kACoLeader);
    alliance.UpdateMembers({Member("a", kAInReivew), Member("b", kAInReivew)});
    alliance.UpdateMembers({Member("a", kAMember)});
    EXPECT_TRUE(alliance.HasNewInvitation()) << "b's application is still new";
    alliance.SetReadInvitation();
    EXPECT_FALSE(alliance.HasNewInvitation());
    // Another leader rejects b, and c applies.
    alliance.UpdateMembers({Member("b", kAUnknown), Member("c", kAInReivew)});
    EXPECT_TRUE(alliance.HasNewInvitation());
    alliance.SetReadInvitation();

    const auto next = Alliance(kACoLeader);
    next->invitations.Add("c", Member("c", kAInReivew));
    alliance.SetAlliance(next);
    EXPECT_FALSE(alliance.HasNewInvitation()) << "c was already seen before the restart";
    next->invitations.Add("d", Member("d", kAInReivew));
    EXPECT_TRUE(alliance.HasNewInvitation());
}

TEST_F(Alliances, DeductExactlyTheDonatedCoins) {
    AllianceManager& alliance = Join(kAMember);
    EXPECT_TRUE(alliance.Donate(1, 10));
    EXPECT_FALSE(alliance.Donate(1, 30)) << "the first donation is still pending";
    const auto money = [] { return Me().Money(); };
    alliance.UpdateMemberTotalDonate(*Member("other", kACoLeader, 7));
    EXPECT_EQ(money(), 100);
    alliance.UpdateMemberTotalDonate(*Member("me", kAMember, 10));
    EXPECT_EQ(money(), 90);
    ServerError("1");
    EXPECT_TRUE(alliance.Donate(1, 5));
    alliance.UpdateMemberTotalDonate(*Member("me", kAMember, 15));
    alliance.UpdateMemberTotalDonate(*Member("me", kAMember, 15));
    EXPECT_EQ(money(), 85);
    EXPECT_EQ(alliance.FullInfo()->member["other"]->TotalDonate(), 7);
}

TEST_F(Alliances, SendOnlyPermittedRequests) {
    AllianceManager& alliance = Join(kACoLeader);
    EXPECT_TRUE(alliance.UpgradeMember(*Member("other", kACoLeader), kALeader));
    EXPECT_FALSE(alliance.ExileMember(*Member("other", kACoLeader)));
    EXPECT_FALSE(alliance.ExileMember(*Member("asks", kAInReivew)));
    EXPECT_FALSE(alliance.ChangeAllianceInfoUpdate("hi", {}, {}));
    EXPECT_FALSE(alliance.DismissAlliance());
    EXPECT_EQ(Sent().size(), 1u);

    EXPECT_TRUE(alliance.Hatch("egg"));
    alliance.HatchUpdate({Creature("egg")});
    EXPECT_FALSE(alliance.Hatch("egg2")) << "levels beyond the end of the table use its last row";
    alliance.HatchUpdate({Creature("egg")});
    EXPECT_EQ(alliance.FullInfo()->eggs.front()->LP(), 99);
    alliance.HatchPop({"none", "egg"});
    EXPECT_TRUE(alliance.Hatch("egg2"));
    Sent();

    alliance.JoinAlliance(*alliance.FullInfo());
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_EQ(popups.size(), 1u);
    EXPECT_EQ(alliance.GetMaxMember(), 2);
}

TEST_F(Alliances, UpdateOnlyFieldsSentByServer) {
    AllianceManager& alliance = Join(kAMember);
    alliance.FullInfo()->intro = "old";
    S2CAllianceInfoUpdate update;
    update.axp = 7;
    alliance.UpdateAllianceInfo(update);
    EXPECT_EQ(alliance.CurrentAlliance()->intro, "old");
    update.intro = "";
    alliance.UpdateAllianceInfo(update);
    EXPECT_EQ(alliance.CurrentAlliance()->intro, "") << "the leader has deleted the introduction";
    EXPECT_EQ(alliance.CurrentAlliance()->axp, 7);

    std::vector<int32_t> gains;
    listening.push_back(alliance.OnAllianceInfoChanged.Subscribe(
        [&](const auto& change) { gains.push_back(change.skill.deltaExp); }));
    alliance.UpdateSkill({3, 40});
    alliance.UpdateSkill({3, 65});
    EXPECT_THAT(gains, ElementsAre(0, 25));

    alliance.UpdateComment({now, "hello", "other"});
    EXPECT_TRUE(alliance.HasNewComment());
    alliance.SetReadLastComment();
    EXPECT_FALSE(alliance.HasNewComment());
}

TEST_F(Alliances, SortTheirMembers) {
    Join(kALeader);
    auto& sorter = Service<AllianceMemberManager>();
    std::vector<std::string> seen;
    const Subscription hearing = sorter.NewListener().Subscribe([&](const auto& profiles) {
        seen.clear();
        for (const auto& one : profiles) seen.push_back(one->UniqueIdentitifer());
    });
    sorter.SetSorting(Def::AllianceMemeberSortingOptions::kMemberRole, false);
    EXPECT_THAT(seen, ElementsAre("other", "me"));
    sorter.SetSorting(Def::AllianceMemeberSortingOptions::kMemberLevel, true);
    EXPECT_THAT(seen, ElementsAre("me", "other")) << "the sort is stable";
    AllianceMemberManager nextStart;
    EXPECT_TRUE(nextStart.LastIsDescending());
}

TEST_F(Alliances, ReversedSortingKeepsOrderOfEqualMembers) {
    Join(kALeader);
    auto& sorter = Service<AllianceMemberManager>();
    auto club = std::make_shared<AllianceInfo>();
    for (const auto& [uid, exp] : {std::pair("A", 50), {"B", 50}, {"C", 10}}) {
        club->member.Add(uid, Member(uid, kAMember, 0, exp));
    }
    sorter.SetAllianceMember(club);
    std::string seen;
    const Subscription hearing = sorter.NewListener().Subscribe([&](const auto& profiles) {
        seen.clear();
        for (const auto& one : profiles) seen += one->UniqueIdentitifer();
    });
    sorter.SetSorting(Def::AllianceMemeberSortingOptions::kMemberLevel, false);
    EXPECT_EQ(seen, "CAB");
    sorter.SetSorting(Def::AllianceMemeberSortingOptions::kMemberLevel, true);
    EXPECT_EQ(seen, "ABC");
}

TEST_F(Alliances, RankingRequestsAreRateLimited) {
    GlobalAllianceManager global;
    int told = 0;
    const Subscription hearing = global.OnGlobalAllianceDataSetChanged.Subscribe([&] { ++told; });
    global.SearchRankAlliance(false);
    global.AddRange(false, {Alliance(kALeader)});
    global.SearchRankAlliance(true);
    global.AddRange(true, {Alliance(kALeader)});
    EXPECT_EQ(Sent().size(), 2u);
    const auto other = Alliance(kALeader);
    other->uid = "other";
    global.AddRange(false, {other});
    EXPECT_THAT(global.GlobalList(), ElementsAre(other)) << "the dissolved alliance is removed";
    global.SearchRankAlliance(false);
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_EQ(told, 4);
    Wait(10.5);
    global.SearchRankAlliance(false);
    global.AddSearchResults({Alliance(kALeader)});
    global.SearchAlliance("x", {});
    EXPECT_THAT(Sent(), ElementsAre(testing::_, HasSubstr(R"("offset":1)")));
}

TEST_F(Alliances, RequestsAreEncodedAsServerExpects) {
    std::string last;
    Service<ServerLink>().deliver = [&](InnerGamePacketType, const MessageBody& body) {
        last = Hex(body);
    };
    AllianceManager& leader = Join(kALeader);
    leader.Donate(3, 1500);
    EXPECT_THAT(last, HasSubstr("83a7736b696c6c696403a56d6f6e6579cd05dca474797065cd019c"));
    const AllianceBadge badge = {3, 1, 5, 7, 0, 2};
    leader.ChangeAllianceInfoUpdate("hi", badge, AllianceInviteMode::kInviteModePrivate);
    EXPECT_THAT(last, HasSubstr("82a676616c75657395c0a26869c0960301050700020"
                                "2a474797065cd019a"));
}

}  // namespace
}  // namespace ruvo
