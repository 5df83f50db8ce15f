#include "alliance/model/AllianceManager.h"
#include "alliance/model/AllianceMemberManager.h"
#include "connection/model/answers/SocialAnswers.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "social/model/ChatController.h"
#include "social/model/FriendsManager.h"
#include "social/model/GlobalPlayerRankManager.h"
#include "social/model/LobbyController.h"
#include "social/model/MailsManager.h"
#include "tests/connection/SignedInFixture.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Social : SignedInFixture {
    Social()
        : SignedInFixture(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1}], "exp1": [0], "kxp": [0],
            "gmSettings": [{"key": "AllianceRankRefreshInterval", "value": 10}]
        })") {}

    static std::shared_ptr<Friend> MakeFriend(const std::string& uid) {
        ProfileValues card;
        card.uniqueId = uid;
        return std::make_shared<Friend>(card, Friend::FriendRelationShip::kRelationAcept, true);
    }
    static void PostEvent(std::string_view event, const AnyRef& data = {}) {
        NotificationHelper::Instance().notice(event, data);
    }
};

TEST_F(Social, MailsAreReadOnceAndExpire) {
    const auto mail = [](const std::string& id, int64_t created, int64_t expires) {
        auto newMail = std::make_shared<Mail>();
        newMail->id = id;
        newMail->createDate = created;
        newMail->expireDate = expires;
        return newMail;
    };
    const auto ids = [](const MailList& list) {
        std::string text;
        for (const auto& listedMail : list) text += listedMail->id;
        return text;
    };
    profile.mails = {mail("a", 1, now), mail("b", 3, now + 1), mail("c", 3, now + 9),
                     mail("a", 9, now + 9)};
    MailsManager* mails = &SignIn().Mails();
    EXPECT_EQ(ids(mails->getMails()), "bca");
    std::vector<std::string> changes;
    const Subscription subscription = mails->OnMailDatasetChanged.Subscribe(
        [&](const MailList& list) { changes.push_back(ids(list)); });
    mails->RemoveExpiredMail();
    mails->readMail({mails->getMail("b")});
    AdvanceTime(1);
    mails->readMail({mails->getMail("c")});
    mails->RemoveExpiredMail();
    EXPECT_THAT(changes, ElementsAre("a", "b", "c", ""));
    EXPECT_EQ(mails->GetCount(), 0);

    profile.mails.clear();
    Service<ProfileManager>().clear();
    EXPECT_EQ(ids(SignIn().Mails().getReadedMails()), "cb");
    profile.uuid = "somebody else";
    EXPECT_EQ(ids(SignIn().Mails().getReadedMails()), "");
}

TEST_F(Social, MailParametersAreParsedAsNumbers) {
    Mail mail;
    mail.parameters = {"-12", "1x", "", "+3", "+-3"};
    EXPECT_EQ(MailsManager::GetIntParameter(mail, 0), -12);
    EXPECT_EQ(MailsManager::GetIntParameter(mail, 1), std::nullopt);
    EXPECT_EQ(MailsManager::GetIntParameter(mail, 2), std::nullopt);
    EXPECT_EQ(MailsManager::GetIntParameter(mail, 3), 3);
    EXPECT_EQ(MailsManager::GetIntParameter(mail, 4), std::nullopt);
    EXPECT_EQ(MailsManager::GetParameter(mail, 5), "");
}

struct Chat : Social {
    static ChatMessage MakeMessage(int64_t time,
                                   int32_t channel = ChatController::kChatRoomBoardcast) {
        return {"other", std::to_string(time), channel, "Sent", time};
    }
    void Page(const std::vector<int64_t>& timestamps,
              int32_t channel = ChatController::kChatRoomBoardcast) const {
        SimpleChatHistoryResponse page;
        for (const int64_t time : timestamps) page.response.push_back(MakeMessage(time, channel));
        Receive(page);
    }
    static void Receive(const SimpleChatHistoryResponse& page) {
        PostEvent(NotificationDef::kEventChatHistoryReceive, page);
    }
    static void Receive(const ChatMessage& line) {
        SimpleChatReceive response;
        response.response = line;
        PostEvent(NotificationDef::kEventChatReceive, response);
    }
    std::vector<int64_t> GetTimestamps(int32_t channel = ChatController::kChatRoomBoardcast) const {
        std::vector<int64_t> timestamps;
        for (const auto& line : chat.GetChannel(channel).list) timestamps.push_back(line.timestamp);
        return timestamps;
    }

    ChatController& chat = Service<ChatController>();
};

TEST_F(Chat, InsertsOlderPagesAboveNewerOnes) {
    SignIn();
    std::vector<bool> ends;
    const Subscription subscription = chat.OnChatRecivedNewMessage.Subscribe(
        [&](const ChatMessage&, bool isBottom) { ends.push_back(isBottom); });
    chat.RequestHistory();
    EXPECT_FALSE(chat.HasHistory());
    Page({30, 10, 20});
    Page({9, 8, 7});
    EXPECT_THAT(GetTimestamps(), ElementsAre(7, 8, 9, 10, 20, 30));
    EXPECT_THAT(ends, ElementsAre(true, true, true, false, false, false));
    chat.RequestHistory();
    EXPECT_THAT(TakeSentRequests(),
                ElementsAre(HasSubstr("2147483647"), HasSubstr(R"("timestamp":7)")));
}

TEST_F(Chat, HistoryDoesNotDuplicateReceivedMessages) {
    SignIn();
    for (const int32_t channel :
         {ChatController::kChatRoomGuild, ChatController::kChatRoomBoardcast}) {
        for (const int64_t time : {8, 9}) Receive(MakeMessage(time, channel));
        Page({9, 8, 7, 6}, channel);
        EXPECT_THAT(GetTimestamps(channel), ElementsAre(6, 7, 8, 9));
    }
}

TEST_F(Chat, LoadsMessagesMissedWhileOffline) {
    SignIn();
    Page({9, 8});
    SignIn();
    EXPECT_FALSE(chat.HasHistory());
    // Two messages from the same second, the newer one first.
    SimpleChatHistoryResponse page{
        {MakeMessage(10), MakeMessage(10), MakeMessage(9), MakeMessage(8)}};
    page.response[0].message = "newer";
    Receive(page);
    EXPECT_THAT(GetTimestamps(), ElementsAre(8, 9, 10, 10));
    EXPECT_EQ(chat.GetChannel(ChatController::kChatRoomBoardcast).list.back().message, "newer");
}

TEST_F(Chat, MessagesStaySortedIfHistoryArrivesLate) {
    profile.allianceRole = AllianceRole::kAMember;
    SignIn();
    Receive(MakeMessage(1, ChatController::kChatRoomGuild));
    SignIn();
    Receive(MakeMessage(5));
    Page({4}, ChatController::kChatRoomGuild);
    // More messages may have been sent between those received so far and the first page.
    Page({3, 2, 1}, ChatController::kChatRoomGuild);
    EXPECT_THAT(GetTimestamps(ChatController::kChatRoomGuild), ElementsAre(1, 2, 3, 4));

    // A member of another alliance signs in on the same device.
    profile.uuid = "somebody else";
    SignIn();
    EXPECT_THAT(GetTimestamps(ChatController::kChatRoomGuild), IsEmpty());
}

TEST_F(Chat, LeavingAllianceClearsItsMessages) {
    profile.allianceRole = AllianceRole::kAMember;
    Player& me = SignIn();
    chat.GetChannel(ChatController::kChatRoomGuild).list = {MakeMessage(1, 0)};
    chat.SetSelectedChannel(ChatController::kChatRoomGuild);
    me.Alliance().UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_THAT(chat.GetChannel(ChatController::kChatRoomGuild).list, IsEmpty());
    EXPECT_EQ(chat.SelectedChannelID(), ChatController::kChatRoomBoardcast);
}

TEST_F(Chat, CountsUnreadMessages) {
    auto allianceInfo = std::make_shared<AllianceInfo>();
    ProfileValues card;
    card.alias = "Member";
    allianceInfo->member.Add("other",
                             std::make_shared<AllianceProfile>(card, AllianceRole::kAMember, 0));
    auto& alliance = chat.GetChannel(ChatController::kChatRoomGuild);
    Receive(MakeMessage(1, ChatController::kChatRoomGuild));
    Service<AllianceMemberManager>().SetAllianceMember(allianceInfo);
    Receive(MakeMessage(2, ChatController::kChatRoomGuild));
    chat.isOpeningChat = true;
    Receive(MakeMessage(3));
    Receive(MakeMessage(4, ChatController::kChatRoomGuild));
    EXPECT_EQ(alliance.unreadedCount, 3);
    std::vector<int32_t> unreadCounts;
    const Subscription subscription = chat.OnChatChannelChanged.Subscribe(
        [&](int32_t) { unreadCounts.push_back(alliance.unreadedCount); });
    chat.SetSelectedChannel(ChatController::kChatRoomGuild);
    EXPECT_THAT(unreadCounts, ElementsAre(0));
    EXPECT_EQ(alliance.list[0].alias, "Sent");
    EXPECT_EQ(alliance.list[1].alias, "Member");
    EXPECT_EQ(chat.GetChannel(ChatController::kChatRoomBoardcast).unreadedCount, 0);
}

TEST_F(Social, FriendUpdateWithoutNameKeepsKnownProfile) {
    using enum Friend::FriendRelationShip;
    const auto card = [](const char* alias, Friend::FriendRelationShip relationShip) {
        ProfileValues values;
        values.uniqueId = "a";
        values.alias = alias;
        return std::make_shared<Friend>(values, relationShip, values.alias == "New");
    };
    FriendsManager friends;
    friends.addFriends({card("Old", kRelationRequest)});
    const auto friendProfile = friends.getFriendProfile("a");
    friends.updateFriends({card("New", kRelationWaiting)});
    const auto namelessFriend = card("", kRelationAcept);
    friends.updateFriends({namelessFriend});
    for (const auto& one : {friendProfile, namelessFriend}) {
        EXPECT_TRUE(one->IsOnline() && one->Alias() == "New");
        EXPECT_EQ(one->RelationShip(), kRelationAcept);
    }
    EXPECT_EQ(friends.GetCount(), 1);
}

TEST_F(Social, EachFriendHasAtMostOneInvitation) {
    auto& lobby = Service<LobbyController>();
    std::string changes;
    const Subscription subscription = lobby.OnLobbyReceivedInvitation.Subscribe(
        [&](const NetLobbyInvitation* invitation) { changes += invitation ? "+" : "-"; });
    const NetLobbyInvitation firstInvitation{MakeFriend("a")}, secondInvitation{MakeFriend("b")};
    for (const auto& one :
         {firstInvitation, firstInvitation, secondInvitation, NetLobbyInvitation{}}) {
        lobby.addInvitation(one);
        lobby.setCurrentInvitation(one);
    }
    EXPECT_EQ(lobby.currentInvite().rival, secondInvitation.rival);
    lobby.RejectInvitation("nobody");
    lobby.RejectInvitation("a");
    EXPECT_EQ(changes, "++");
    // A friend who was rejected can invite the player again.
    lobby.addInvitation(firstInvitation);
    EXPECT_EQ(lobby.invitations().size(), 2u);
    lobby.removeInvitation(firstInvitation);
    lobby.removeInvitation({});
    EXPECT_EQ(changes, "+++-");
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("uuid":"a")")));

    std::shared_ptr<Friend> rival;
    const Subscription rivalSubscription = lobby.OnLobbyReceivedRival.Subscribe(
        [&](const std::shared_ptr<Friend>& foundRival) { rival = foundRival; });
    lobby.addInvitation(firstInvitation);
    PostEvent(NotificationDef::kEventReceivedLobbyRivalPlayer, firstInvitation);
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("uuid":"b")")));
    EXPECT_EQ(rival, firstInvitation.rival);
    EXPECT_THAT(lobby.invitations(), IsEmpty());
}

TEST_F(Social, BroadcastsAreIgnoredDuringMatchmaking) {
    auto& lobby = Service<LobbyController>();
    int broadcastCount = 0;
    const Subscription subscription =
        lobby.OnLobbyReceivedBroadcast.Subscribe([&] { ++broadcastCount; });
    lobby.EnterLobby(LobbyController::LobbyMode::Random, {}, false);
    lobby.isShowingPvpTeamSelectHUD = true;
    PostEvent(NotificationDef::kEventBoardcastBattlePush);
    EXPECT_EQ(broadcastCount, 0);
    lobby.QuitLobby();
    PostEvent(NotificationDef::kEventBoardcastBattlePush);
    EXPECT_EQ(broadcastCount, 1);
}

TEST_F(Social, OnlineFriendsAreListedFirst) {
    FriendsManager friends;
    const auto add = [&](const std::string& uid, int64_t lastLogin, bool isOnline) {
        ProfileValues card;
        card.uniqueId = uid;
        card.lastLoginTimeStamp = lastLogin;
        friends.addFriends(
            {std::make_shared<Friend>(card, Friend::FriendRelationShip::kRelationAcept, isOnline)});
    };
    add("long ago", 1, false);
    add("a moment ago", 9, false);
    add("here", 5, true);
    friends.Sort();
    std::vector<std::string> order;
    for (const auto& friendProfile :
         friends.GetFriends(Friend::FriendRelationShip::kRelationAcept)) {
        order.push_back(friendProfile->UniqueIdentitifer());
    }
    EXPECT_THAT(order, ElementsAre("here", "a moment ago", "long ago"));
}

TEST_F(Social, RankingRequestsAreRateLimited) {
    GlobalPlayerRankManager ranking;
    const auto makeProfile = [](int32_t rank) {
        ProfileValues card;
        card.rank = rank;
        return PublicProfile(card);
    };
    ranking.SearchPlayerRank(false);
    ranking.AddRange({makeProfile(2), makeProfile(1)}, false);
    EXPECT_EQ(ranking.GetGlobalRankingList()[0].PlayerRank(), 1);
    ranking.SearchPlayerRank(false);
    ranking.SearchPlayerRank(true);
    EXPECT_EQ(TakeSentRequests().size(), 2u);
    ranking.AddRange({makeProfile(3)}, true);
    AdvanceTime(10.5);
    ranking.SearchPlayerRank(false);
    ranking.SearchPlayerRank(true);
    EXPECT_EQ(TakeSentRequests().size(), 2u) << "the two rankings expire independently";
}

}  // namespace
}  // namespace ruvo
