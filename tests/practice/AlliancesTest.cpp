#include <gmock/gmock.h>

#include "definitions/rows/Social.h"
#include "tests/practice/Actions.h"
#include "wire/messages/AllianceRequests.h"

namespace ruvo {
namespace {

using namespace std::chrono_literals;
using enum InnerGamePacketType;
using enum practice::RequestError;
using enum AllianceRole;
using testing::Contains;
using testing::ElementsAre;
using testing::FieldsAre;
using testing::Not;
using testing::Optional;
using testing::UnorderedElementsAre;

/// The role of players who aren't in the alliance.
constexpr AllianceRole noMember = kAUnknown;

/// Returns a request that changes the role of a member or an applicant.
C2SAllianceUpdateMemberRoleRequest RoleChange(const Player& target, AllianceRole role) {
    return C2SAllianceUpdateMemberRoleRequest::Build(target.id, role);
}

/// Returns a request that expels a member, rejects an applicant, or lets the sender leave.
C2SAllianceUpdateMemberRoleRequest Removal(const Player& target) {
    return RoleChange(target, noMember);
}

/// Waits until the server sends a member the data of the alliance, and returns it.
MPAllianceInfo AwaitAlliance(Player& member) {
    const auto update = member.Await<MPAllianceUpdatePushStruct>(kAllianceUpdatePush);
    return std::get<MPAllianceInfo>(*update.allianceInfo);
}

/// Returns the data that a member sees.
MPAllianceInfo GetAlliance(Player& member) {
    member.Send(C2SAllianceInfoRequest::Build());
    return AwaitAlliance(member);
}

std::vector<std::string> GetMemberIds(const MPAllianceInfo& alliance) {
    std::vector<std::string> ids;
    for (const MPAllianceProfileMemberStruct& member : *alliance.members)
        ids.push_back(*member.uid);
    return ids;
}

struct PracticeAlliances : TwoPlayersTest {
    /// Waits until a player is notified of a change in their alliance, and returns the member or
    /// applicant.
    static MPAllianceProfileMemberStruct AwaitChangedMember(Player& player) {
        return player.Await<MPAllianceUpdateMemberRoleStruct>(kAllianceMemberUpdate)
            .allianceProfiles->at(0);
    }
    static void Donate(Player& player, int32_t coins) {
        constexpr int32_t skill = 1;
        player.Request(C2SAllianceSkillDonateRequest::Build(skill, coins));
    }

    static constexpr int32_t initialCoins = 20'000;
    /// Lets Ada found an alliance whose applicants she reviews. Returns its data.
    MPAllianceInfo FoundAlliance(const std::string& name) {
        const std::vector<int32_t> badge = {1, 2, 3, 4, 5, 6};
        ChangeAccount(ada,
                      [](practice::Account& account) { account.profile.money = initialCoins; });
        ada.Request(C2SAllianceCreateRequest::Build(name, AllianceInviteMode::kInviteModeReview,
                                                    badge, "Hello"));
        return GetAlliance(ada);
    }
    /// Returns the IDs of the alliances that a player finds.
    static std::vector<NullableText> Search(Player& player, const std::string& name,
                                            AllianceInviteMode mode) {
        const auto response =
            player.Request<MPAllianceListStruct>(C2SAllianceListRequest::Build(name, mode, 0));
        std::vector<NullableText> ids;
        for (const AllianceInfoUnion& alliance : *response.allianceInfos)
            ids.push_back(std::get<MPSimpleAllianceInfoStruct>(*alliance).uid);
        return ids;
    }
};

TEST_F(PracticeAlliances, FoundingCostsDisplayedPrice) {
    FoundAlliance("Friends");
    EXPECT_EQ(ada.GetProfile().money, initialCoins - Def::GetAllianceFoundingCost());
}

TEST_F(PracticeAlliances, SearchFindsPartOfNameInAnyCase) {
    const MPAllianceInfo alliance = FoundAlliance("Rồng Đỏ");
    EXPECT_THAT(Search(bob, "đỏ", AllianceInviteMode::kInviteModeReview),
                ElementsAre(alliance.uid));
}

TEST_F(PracticeAlliances, SearchFindsOnlySelectedInviteMode) {
    FoundAlliance("Friends");
    EXPECT_EQ(Search(bob, "Friends", AllianceInviteMode::kInviteModeReview).size(), 1u);
    EXPECT_EQ(Search(bob, "Friends", AllianceInviteMode::kInviteModeAuto).size(), 0u);
}

TEST_F(PracticeAlliances, LeaderReviewsApplicant) {
    const MPAllianceInfo alliance = FoundAlliance("Friends");
    const auto application =
        bob.Request<MPAllianceJoinStruct>(C2SAllianceJoinRequest::Build(*alliance.uid));
    EXPECT_EQ(AllianceRole{application.role}, kAInReivew);
    EXPECT_EQ(AwaitChangedMember(ada).uid, bob.id);
    EXPECT_THAT(GetMemberIds(GetAlliance(ada)), ElementsAre(ada.id));
}

TEST_F(PracticeAlliances, AcceptedApplicantBecomesMember) {
    AddAlliance({{ada.id, kALeader}, {bob.id, kAInReivew}});
    ada.Send(RoleChange(bob, kAMember));
    EXPECT_THAT(GetMemberIds(AwaitAlliance(bob)), UnorderedElementsAre(ada.id, bob.id));
}

TEST_F(PracticeAlliances, SurviveRestart) {
    AddAlliance({{ada.id, kALeader}, {bob.id, kAMember}});
    Donate(bob, 500);

    RestartServer();

    EXPECT_EQ(AllianceRole{ada.Reconnect().allianceRole}, kALeader);
    EXPECT_EQ(AllianceRole{bob.Reconnect().allianceRole}, kAMember);
    EXPECT_EQ(GetAlliance(ada).exp, 500);
}

TEST_F(PracticeAlliances, MembersSeeDonation) {
    AddAlliance({{ada.id, kALeader}, {bob.id, kAMember}});
    Donate(bob, 500);
    const auto update = ada.Await<MPAllianceDonateStruct>(kAllianceSkillDonateResponse);
    EXPECT_EQ(update.donator.uid, bob.id);
    EXPECT_EQ(update.skill.exp, 500);
}

TEST_F(PracticeAlliances, MembersSeeExpOfSkills) {
    constexpr int32_t skill = 2, exp = 500;
    AddAlliance({{ada.id, kAMember}}, {{skill, exp}});
    EXPECT_THAT(GetAlliance(ada).skillids, Optional(ElementsAre(FieldsAre(skill, exp))));
}

TEST_F(PracticeAlliances, DonationCannotExceedMaximum) {
    constexpr int32_t maxExp = 70'000;
    AddAlliance({{ada.id, kALeader}});
    ChangeAccount(ada, [](practice::Account& account) { account.profile.money = 2 * maxExp; });
    Donate(ada, 500);
    EXPECT_EQ(CatchError([&] { Donate(ada, maxExp - 500 + 1); }), Refused(InvalidState));
    EXPECT_NO_THROW(Donate(ada, maxExp - 500));
}

TEST_F(PracticeAlliances, DonationCannotBeNegative) {
    AddAlliance({{ada.id, kALeader}});
    EXPECT_EQ(CatchError([&] { Donate(ada, -100); }), Refused(InvalidState));
}

TEST_F(PracticeAlliances, MembersSeeLeadersNewName) {
    AddAlliance({{ada.id, kALeader}, {bob.id, kAMember}});
    ada.Send(C2SChangeName::Build("Adelaide"));
    EXPECT_EQ(AwaitAlliance(bob).owner, "Adelaide");
}

TEST_F(PracticeAlliances, LeaderCannotLeave) {
    AddAlliance({{ada.id, kALeader}, {bob.id, kAMember}});
    EXPECT_EQ(CatchError([&] { ada.Request(Removal(ada)); }), Refused(PermissionDenied));
}

TEST_F(PracticeAlliances, LeaderMayLeaveAfterAppointingSuccessor) {
    AddAlliance({{ada.id, kALeader}, {bob.id, kAMember}});
    ada.Send(RoleChange(bob, kALeader));
    EXPECT_EQ(AwaitChangedMember(bob).uid, bob.id);
    ada.Send(Removal(ada));
    EXPECT_EQ(AllianceRole{AwaitChangedMember(bob).role}, noMember);
    EXPECT_THAT(GetMemberIds(GetAlliance(bob)), ElementsAre(bob.id));
}

TEST_F(PracticeAlliances, PlayerWhoHasLeftCanBeRemovedAgain) {
    AddAlliance({{ada.id, kALeader}, {bob.id, kAMember}});
    bob.Request(Removal(bob));
    EXPECT_NO_THROW(bob.Request(Removal(bob)));
    EXPECT_NO_THROW(ada.Request(Removal(bob)));
}

TEST_F(PracticeAlliances, NewestCommentReplacesOldest) {
    constexpr std::size_t maxComments = 50;
    AddAlliance({{ada.id, kAMember}});
    RunOnServer([&] {
        auto& comments = server->alliances.Change(allianceId).comments;
        comments.resize(maxComments);
        comments.front().content = "Old news";
    });
    EXPECT_EQ(GetAlliance(ada).comments->front().content, "Old news");

    ada.Request(C2SAllianceCommentRequest::Build("News"));

    const auto comments = *GetAlliance(ada).comments;
    EXPECT_EQ(comments.size(), maxComments);
    EXPECT_NE(comments.front().content, "Old news");
    EXPECT_EQ(comments.back().content, "News");
}

// Alliance chat

TEST_F(PracticeAlliances, ApplicantCannotWriteInChat) {
    AddAlliance({{ada.id, kALeader}, {bob.id, kAInReivew}});
    SendChat(bob, "Let me in", allianceChat);
    Say(bob, "Hello", publicChat);
    EXPECT_EQ(ada.Await<MPChatStruct>(kChatReceived).message, "Hello");
    EXPECT_EQ(GetChatHistory(ada).size(), 1u);
}

TEST_F(PracticeAlliances, ApplicantReadsChatOnceAccepted) {
    AddAlliance({{ada.id, kALeader}, {bob.id, kAInReivew}});
    Say(ada, "Welcome", allianceChat);
    EXPECT_EQ(GetChatHistory(bob).size(), 0u);
    ada.Request(RoleChange(bob, kAMember));
    EXPECT_EQ(GetChatHistory(bob).size(), 1u);
}

TEST_F(PracticeAlliances, ChatStaysPrivateAfterRestart) {
    AddAlliance({{ada.id, kALeader}});
    Say(ada, "Welcome", allianceChat);
    RestartServer();
    ada.Reconnect();
    bob.Reconnect();
    EXPECT_EQ(GetChatHistory(ada).size(), 1u);
    EXPECT_EQ(GetChatHistory(bob).size(), 0u);
}

TEST_F(PracticeAlliances, NewMessagesReplaceOnlyThoseOfSameChat) {
    constexpr int maxMessages = 200;
    AddAlliance({{ada.id, kALeader}});
    Say(ada, "Old public message", publicChat);
    Say(ada, "Old alliance message", allianceChat);
    for (int i = 0; i < maxMessages; ++i) Say(ada, "New alliance message", allianceChat);

    std::vector<std::string> texts;
    for (const ChatMessage& message : GetChatHistory(ada)) texts.push_back(*message.message);
    EXPECT_THAT(texts, Contains("Old public message"));
    EXPECT_THAT(texts, Not(Contains("Old alliance message")));
    EXPECT_THAT(texts, Contains("New alliance message").Times(maxMessages));
}

TEST_F(PracticeAlliances, ChatPageContainsLatestMessagesOfBothChats) {
    constexpr std::size_t pageSize = 30;
    AddAlliance({{ada.id, kALeader}});
    for (std::size_t i = 0; i < pageSize; ++i) Say(ada, "Welcome", allianceChat);
    AdvanceClock(1s);
    for (std::size_t i = 0; i < pageSize; ++i) Say(ada, "Hello", publicChat);
    EXPECT_EQ(GetChatHistory(ada).size(), 2 * pageSize);
}

// Shared nest

/// A fixture with an alliance, whose members share a nest.
struct PracticeSharedNest : TwoPlayersTest {
    PracticeSharedNest() { AddAlliance({{ada.id, kAMember}, {bob.id, kALeader}}); }

    /// Places a player's first egg in the shared nest, and returns it.
    static MPRuvoStruct PlaceInSharedNest(Player& player) {
        return PlaceInNest(player, GetEgg(player.GetProfile()), Def::HatchNestType::Guild);
    }

    static constexpr std::chrono::minutes hatchingTime = 1h;
};

TEST_F(PracticeSharedNest, ShowsOwnersNewName) {
    ada.Request(C2SChangeName::Build("Grace"));
    PlaceInSharedNest(ada);
    const auto update = bob.Await<MPAllianceHatchUpdateStruct>(kAllianceHatchUpdate);
    EXPECT_EQ(update.eggs->at(0)->firstOwnerAlias, "Grace");
}

TEST_F(PracticeSharedNest, HoldsOneEgg) {
    PlaceInSharedNest(ada);
    EXPECT_EQ(CatchError([&] { PlaceInSharedNest(bob); }), Refused(CapacityReached));
}

TEST_F(PracticeSharedNest, ReadyEggHatchesWhenOwnerLeaves) {
    const MPRuvoStruct egg = PlaceInSharedNest(ada);
    AdvanceClock(hatchingTime);
    ada.Request(Removal(ada));
    EXPECT_EQ(bob.Await<MPAllianceHatchPopStruct>(kAllianceHatchPop).eggsid->at(0), egg.uid);
    EXPECT_EQ(GetEgg(ada.GetProfile()).lastStatus, RuvoStatus::kLocateUnknown);
}

TEST_F(PracticeSharedNest, ReadyEggOfAbsentOwnerLeavesAfterOneDay) {
    PlaceInSharedNest(ada);
    ada.Disconnect();
    AdvanceClock(hatchingTime + 23h);
    EXPECT_EQ(GetAlliance(bob).eggs->size(), 1u);
    AdvanceClock(1h);
    EXPECT_EQ(GetAlliance(bob).eggs->size(), 0u);
    EXPECT_EQ(GetEgg(ada.Reconnect()).lastStatus, RuvoStatus::kLocateUnknown);
}

TEST_F(PracticeSharedNest, EggKeepsProgressWhenAllianceIsDissolved) {
    const MPRuvoStruct egg = PlaceInSharedNest(ada);
    AdvanceClock(hatchingTime / 2);
    bob.Request(C2SAllianceDismissRequest::Build());
    EXPECT_EQ(GetEgg(ada.GetProfile()).lastStatus, RuvoStatus::kLocateEgg);

    const MPRuvoStruct movedEgg = PlaceInNest(ada, egg, Def::HatchNestType::Self);
    EXPECT_EQ(movedEgg.hatchTime, egg.hatchTime) << "the move shouldn't restart the hatching";
}

// Roles

/// A fixture with an alliance that is full, and players with different roles in it.
struct PracticeAllianceRoles : PracticeServerTest {
    PracticeAllianceRoles() {
        constexpr std::size_t maxMembers = 10;
        std::map<std::string, AllianceRole> roles = {{leader.id, kALeader},
                                                     {deputy.id, kACoLeader},
                                                     {member.id, kAMember},
                                                     {applicant.id, kAInReivew}};
        for (std::size_t i = 3; i < maxMembers; ++i) roles[std::to_string(i)] = kAMember;
        AddAlliance(roles);
    }

    void AddEmptyAlliance(const std::string& id, AllianceInviteMode mode) {
        practice::Alliance alliance;
        alliance.id = id;
        alliance.mode = mode;
        RunOnServer([&] { server->alliances.Add(alliance); });
    }
    /// Sends a request, and returns the error response, or an empty string if there is none.
    static std::string GetError(Player& player, const auto& request) {
        return CatchError([&] { player.Request(request); });
    }

    Player leader{server, "leader"}, deputy{server, "deputy"}, member{server, "member"},
        applicant{server, "applicant"}, stranger{server, "stranger"};
};

TEST_F(PracticeAllianceRoles, DeputyHasFewerRightsThanLeader) {
    EXPECT_EQ(GetError(deputy, Removal(member)), Refused(PermissionDenied));
    EXPECT_EQ(GetError(deputy, RoleChange(leader, kAMember)), Refused(PermissionDenied));
    EXPECT_EQ(GetError(deputy, RoleChange(member, kALeader)), Refused(PermissionDenied));
}

TEST_F(PracticeAllianceRoles, MemberCannotManageAlliance) {
    const auto changeIntroduction = C2SAllianceInfoUpdateRequest::Build(
        {{Def::AllianceInfoUpdateFlags::intro, std::string("Mine!")}});
    EXPECT_EQ(GetError(member, changeIntroduction), Refused(PermissionDenied));
    EXPECT_EQ(GetError(member, C2SAllianceDismissRequest::Build()), Refused(PermissionDenied));
}

TEST_F(PracticeAllianceRoles, ApplicantHasNoRights) {
    const std::string egg = *GetEgg(applicant.GetProfile()).uid;
    EXPECT_EQ(GetError(applicant, RoleChange(applicant, kAMember)), Refused(PermissionDenied));
    EXPECT_EQ(GetError(applicant, C2SHatchEgg::Build(egg, Def::HatchNestType::Guild)),
              Refused(PermissionDenied));
}

TEST_F(PracticeAllianceRoles, StrangerCannotExpelMembers) {
    EXPECT_EQ(GetError(stranger, Removal(member)), Refused(NotInAlliance));
}

TEST_F(PracticeAllianceRoles, OnlyApplicantsCanBeAccepted) {
    EXPECT_EQ(GetError(leader, RoleChange(stranger, kAMember)), Refused(PlayerHasLeft));
    const auto acceptUnknownPlayer = C2SAllianceUpdateMemberRoleRequest::Build("nobody", kAMember);
    EXPECT_EQ(GetError(leader, acceptUnknownPlayer), Refused(UnknownPlayer));
}

TEST_F(PracticeAllianceRoles, FullAllianceAcceptsNobody) {
    EXPECT_EQ(GetError(deputy, RoleChange(applicant, kAMember)), Refused(CapacityReached));
    EXPECT_EQ(GetError(stranger, C2SAllianceJoinRequest::Build(allianceId)),
              Refused(CapacityReached));
}

TEST_F(PracticeAllianceRoles, PrivateAllianceAcceptsNobody) {
    AddEmptyAlliance("private", AllianceInviteMode::kInviteModePrivate);
    EXPECT_EQ(GetError(stranger, C2SAllianceJoinRequest::Build("private")),
              Refused(AllianceClosed));
}

TEST_F(PracticeAllianceRoles, DissolvedAllianceCannotBeJoined) {
    leader.Request(C2SAllianceDismissRequest::Build());
    EXPECT_EQ(GetError(stranger, C2SAllianceJoinRequest::Build(allianceId)),
              Refused(AllianceClosed));
}

TEST_F(PracticeAllianceRoles, MemberCannotJoinSecondAlliance) {
    AddEmptyAlliance("open", AllianceInviteMode::kInviteModeAuto);
    EXPECT_EQ(GetError(member, C2SAllianceJoinRequest::Build("open")), Refused(InvalidState));
    EXPECT_EQ(GetError(stranger, C2SAllianceJoinRequest::Build("open")), "");
}

TEST_F(PracticeAllianceRoles, CommentCannotFillWholeBoard) {
    const std::string tallComment = std::string(400, '\n') + "!";
    EXPECT_EQ(GetError(member, C2SAllianceCommentRequest::Build(tallComment)),
              Refused(InvalidText));
}

}  // namespace
}  // namespace ruvo
