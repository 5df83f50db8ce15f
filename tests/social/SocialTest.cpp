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

/// A fixture for the player's mails.
struct Mailbox : Social {
    static std::shared_ptr<Mail> MakeMail(const std::string& id, int64_t createTime,
                                          int64_t expiryTime = now + 9) {
        auto mail = std::make_shared<Mail>();
        mail->id = id;
        mail->createDate = createTime;
        mail->expireDate = expiryTime;
        return mail;
    }
    static std::vector<std::string> GetIds(const MailList& mails) {
        std::vector<std::string> ids;
        for (const auto& mail : mails) ids.push_back(mail->id);
        return ids;
    }
};

TEST_F(Mailbox, NewestMailsComeFirst) {
    // The last mail is already stored, so it is ignored.
    profile.mails = {MakeMail("old", 1), MakeMail("new", 3), MakeMail("also new", 3),
                     MakeMail("old", 9)};
    EXPECT_THAT(GetIds(SignIn().Mails().getMails()), ElementsAre("new", "also new", "old"));
}

TEST_F(Mailbox, OnlyReadMailsMoveToHistory) {
    profile.mails = {MakeMail("expired", 1, now), MakeMail("read", 1, now + 1),
                     MakeMail("read later", 1)};
    MailsManager& mails = SignIn().Mails();
    std::vector<std::vector<std::string>> removedIds;
    const Subscription subscription = mails.OnMailDatasetChanged.Subscribe(
        [&](const MailList& removed) { removedIds.push_back(GetIds(removed)); });
    mails.RemoveExpiredMail();
    mails.readMail({mails.getMail("read")});
    AdvanceTime(1);
    mails.readMail({mails.getMail("read later")});
    // By now, the first mail that was read would have expired, too.
    mails.RemoveExpiredMail();
    EXPECT_THAT(removedIds, ElementsAre(ElementsAre("expired"), ElementsAre("read"),
                                        ElementsAre("read later"), IsEmpty()));
    EXPECT_EQ(mails.GetCount(), 0);

    // The device stores a separate history for each account.
    profile.mails.clear();
    Service<ProfileManager>().clear();
    EXPECT_THAT(GetIds(SignIn().Mails().getReadedMails()), ElementsAre("read later", "read"));
    profile.uuid = "somebody else";
    EXPECT_THAT(GetIds(SignIn().Mails().getReadedMails()), IsEmpty());
}

TEST_F(Mailbox, ParametersAreParsedAsNumbers) {
    Mail mail;
    mail.parameters = {"-12", "1x", "", "+3", "+-3"};
    std::vector<std::optional<int32_t>> numbers;
    for (std::size_t i = 0; i < mail.parameters.size(); ++i)
        numbers.push_back(MailsManager::GetIntParameter(mail, i));
    EXPECT_THAT(numbers, ElementsAre(-12, std::nullopt, std::nullopt, 3, std::nullopt));
    EXPECT_EQ(MailsManager::GetParameter(mail, mail.parameters.size()), "");
}

struct Chat : Social {
    static constexpr int32_t publicChannel = ChatController::kChatRoomBoardcast,
                             allianceChannel = ChatController::kChatRoomGuild;

    /// Creates a message whose text is the same as its timestamp.
    static ChatMessage MakeMessage(int64_t time, int32_t channel = publicChannel) {
        return {"other", std::to_string(time), channel, "Sent", time};
    }
    static void Receive(const ChatMessage& message) {
        SimpleChatReceive response;
        response.response = message;
        PostEvent(NotificationDef::kEventChatReceive, response);
    }
    static void ReceiveHistory(const SimpleChatHistoryResponse& page) {
        PostEvent(NotificationDef::kEventChatHistoryReceive, page);
    }
    static void ReceiveHistory(const std::vector<int64_t>& timestamps,
                               int32_t channel = publicChannel) {
        SimpleChatHistoryResponse page;
        for (const int64_t time : timestamps) page.response.push_back(MakeMessage(time, channel));
        ReceiveHistory(page);
    }
    std::vector<int64_t> GetTimestamps(int32_t channel = publicChannel) const {
        std::vector<int64_t> timestamps;
        for (const auto& message : chat.GetChannel(channel).list)
            timestamps.push_back(message.timestamp);
        return timestamps;
    }

    ChatController& chat = Service<ChatController>();
};

TEST_F(Chat, LoadsOlderMessagesPageByPage) {
    SignIn();
    std::vector<std::string_view> insertions;
    const Subscription subscription =
        chat.OnChatRecivedNewMessage.Subscribe([&](const ChatMessage&, bool isBottom) {
            insertions.push_back(isBottom ? "bottom" : "top");
        });
    chat.RequestHistory();
    EXPECT_FALSE(chat.HasHistory());
    ReceiveHistory({30, 10, 20});
    ReceiveHistory({9, 8, 7});
    EXPECT_THAT(GetTimestamps(), ElementsAre(7, 8, 9, 10, 20, 30));
    EXPECT_THAT(insertions, ElementsAre("bottom", "bottom", "bottom", "top", "top", "top"));

    // The next page ends before the oldest message.
    chat.RequestHistory();
    const std::string latestTime = "2147483647";
    EXPECT_THAT(TakeSentRequests(),
                ElementsAre(HasSubstr(latestTime), HasSubstr(R"("timestamp":7)")));
}

TEST_F(Chat, HistoryDoesNotDuplicateReceivedMessages) {
    SignIn();
    for (const int32_t channel : {allianceChannel, publicChannel}) {
        for (const int64_t time : {8, 9}) Receive(MakeMessage(time, channel));
        ReceiveHistory({9, 8, 7, 6}, channel);
        EXPECT_THAT(GetTimestamps(channel), ElementsAre(6, 7, 8, 9)) << "channel " << channel;
    }
}

TEST_F(Chat, LoadsMessagesMissedWhileOffline) {
    SignIn();
    ReceiveHistory({9, 8});
    SignIn();
    EXPECT_FALSE(chat.HasHistory());
    // Two messages from the same second, the newer one first.
    SimpleChatHistoryResponse page{
        {MakeMessage(10), MakeMessage(10), MakeMessage(9), MakeMessage(8)}};
    page.response[0].message = "newer";
    ReceiveHistory(page);
    EXPECT_THAT(GetTimestamps(), ElementsAre(8, 9, 10, 10));
    EXPECT_EQ(chat.GetChannel(publicChannel).list.back().message, "newer");
}

TEST_F(Chat, MessagesStaySortedIfHistoryArrivesLate) {
    profile.allianceRole = AllianceRole::kAMember;
    SignIn();
    Receive(MakeMessage(1, allianceChannel));
    SignIn();
    Receive(MakeMessage(5));
    ReceiveHistory({4}, allianceChannel);
    // More messages may have been sent between those received so far and the first page.
    ReceiveHistory({3, 2, 1}, allianceChannel);
    EXPECT_THAT(GetTimestamps(allianceChannel), ElementsAre(1, 2, 3, 4));
}

TEST_F(Chat, OtherAccountsDoNotSeeAllianceMessages) {
    profile.allianceRole = AllianceRole::kAMember;
    SignIn();
    Receive(MakeMessage(1, allianceChannel));
    // A member of another alliance signs in on the same device.
    profile.uuid = "somebody else";
    SignIn();
    EXPECT_THAT(GetTimestamps(allianceChannel), IsEmpty());
}

TEST_F(Chat, LeavingAllianceClearsItsMessages) {
    profile.allianceRole = AllianceRole::kAMember;
    Player& me = SignIn();
    Receive(MakeMessage(1, allianceChannel));
    chat.SetSelectedChannel(allianceChannel);
    me.Alliance().UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_THAT(GetTimestamps(allianceChannel), IsEmpty());
    EXPECT_EQ(chat.SelectedChannelID(), publicChannel);
}

TEST_F(Chat, CountsUnreadMessages) {
    auto& alliance = chat.GetChannel(allianceChannel);
    Receive(MakeMessage(1, allianceChannel));
    // The chat opens with the public channel.
    chat.isOpeningChat = true;
    Receive(MakeMessage(2, allianceChannel));
    Receive(MakeMessage(3));
    EXPECT_EQ(alliance.unreadedCount, 2);
    EXPECT_EQ(chat.GetChannel(publicChannel).unreadedCount, 0);

    std::vector<int32_t> countsWhenNotified;
    const Subscription subscription = chat.OnChatChannelChanged.Subscribe(
        [&](int32_t) { countsWhenNotified.push_back(alliance.unreadedCount); });
    chat.SetSelectedChannel(allianceChannel);
    EXPECT_THAT(countsWhenNotified, ElementsAre(0));
}

TEST_F(Chat, ShowsCurrentNamesOfAllianceMembers) {
    ProfileValues card;
    card.alias = "Member";
    auto allianceInfo = std::make_shared<AllianceInfo>();
    allianceInfo->member.Add("other",
                             std::make_shared<AllianceProfile>(card, AllianceRole::kAMember, 0));
    Receive(MakeMessage(1, allianceChannel));
    Service<AllianceMemberManager>().SetAllianceMember(allianceInfo);
    Receive(MakeMessage(2, allianceChannel));
    const auto& messages = chat.GetChannel(allianceChannel).list;
    EXPECT_EQ(messages[0].alias, "Sent") << "the member was still unknown";
    EXPECT_EQ(messages[1].alias, "Member");
}

TEST_F(Social, FriendUpdateWithoutNameKeepsKnownProfile) {
    using enum Friend::FriendRelationShip;
    const auto makeUpdate = [](const char* name, bool isOnline,
                               Friend::FriendRelationShip relationship) {
        ProfileValues card;
        card.uniqueId = "a";
        card.alias = name;
        return std::make_shared<Friend>(card, relationship, isOnline);
    };
    constexpr bool offline = false, online = true;
    FriendsManager friends;
    friends.addFriends({makeUpdate("Old", offline, kRelationRequest)});
    const auto storedProfile = friends.getFriendProfile("a");
    friends.updateFriends({makeUpdate("New", online, kRelationWaiting)});
    const auto namelessUpdate = makeUpdate("", offline, kRelationAcept);
    friends.updateFriends({namelessUpdate});
    EXPECT_EQ(friends.GetCount(), 1);

    // The update is completed as well, since listeners receive it.
    for (const auto& updated : {storedProfile, namelessUpdate}) {
        EXPECT_EQ(updated->Alias(), "New");
        EXPECT_TRUE(updated->IsOnline());
        EXPECT_EQ(updated->RelationShip(), kRelationAcept);
    }
}

/// A fixture for duel invitations from friends.
struct Invitations : Social {
    LobbyController& lobby = Service<LobbyController>();
    const NetLobbyInvitation anns{MakeFriend("Ann")}, bens{MakeFriend("Ben")};
    std::vector<std::string> events;
    const Subscription subscription =
        lobby.OnLobbyReceivedInvitation.Subscribe([this](const NetLobbyInvitation* invitation) {
            events.push_back(invitation ? invitation->rival->UniqueIdentitifer() + " invites"
                                        : "invitations ended");
        });
};

TEST_F(Invitations, EachFriendHasAtMostOne) {
    lobby.addInvitation(anns);
    lobby.addInvitation(anns);
    lobby.addInvitation(bens);
    EXPECT_EQ(lobby.invitations().size(), 2u);
    EXPECT_THAT(events, ElementsAre("Ann invites", "Ben invites"));
}

TEST_F(Invitations, FromUnknownPlayersAreIgnored) {
    const NetLobbyInvitation unknownPlayers;
    lobby.setCurrentInvitation(anns);
    lobby.setCurrentInvitation(bens);
    lobby.setCurrentInvitation(unknownPlayers);
    EXPECT_EQ(lobby.currentInvite().rival, bens.rival);
    lobby.addInvitation(unknownPlayers);
    lobby.removeInvitation(unknownPlayers);
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(Invitations, RejectedFriendCanInviteAgain) {
    lobby.addInvitation(anns);
    lobby.RejectInvitation("nobody");
    lobby.RejectInvitation("Ann");
    lobby.addInvitation(anns);
    lobby.removeInvitation(anns);
    EXPECT_THAT(events, ElementsAre("Ann invites", "Ann invites", "invitations ended"));
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("uuid":"Ann")")))
        << "only the rejection";
}

TEST_F(Invitations, OthersAreRejectedOnceRivalIsFound) {
    std::shared_ptr<Friend> rival;
    const Subscription rivalSubscription = lobby.OnLobbyReceivedRival.Subscribe(
        [&](const std::shared_ptr<Friend>& foundRival) { rival = foundRival; });
    lobby.addInvitation(anns);
    lobby.addInvitation(bens);
    PostEvent(NotificationDef::kEventReceivedLobbyRivalPlayer, anns);
    EXPECT_EQ(rival, anns.rival);
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("uuid":"Ben")")));
    EXPECT_THAT(lobby.invitations(), IsEmpty());
}

TEST_F(Social, BroadcastsAreIgnoredDuringMatchmaking) {
    auto& lobby = Service<LobbyController>();
    int broadcastCount = 0;
    const Subscription subscription =
        lobby.OnLobbyReceivedBroadcast.Subscribe([&] { ++broadcastCount; });
    constexpr bool isAccepting = false;
    lobby.EnterLobby(LobbyController::LobbyMode::Random, {}, isAccepting);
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
    constexpr bool offline = false, online = true;
    add("long ago", 1, offline);
    add("a moment ago", 9, offline);
    add("here", 5, online);
    friends.Sort();
    std::vector<std::string> order;
    for (const auto& friendProfile :
         friends.GetFriends(Friend::FriendRelationShip::kRelationAcept)) {
        order.push_back(friendProfile->UniqueIdentitifer());
    }
    EXPECT_THAT(order, ElementsAre("here", "a moment ago", "long ago"));
}

/// A fixture for the rankings of the top players and of those near the signed-in player.
struct PlayerRankings : Social {
    static constexpr bool topPlayers = false, nearbyPlayers = true;
    static PublicProfile MakeProfile(int32_t rank) {
        ProfileValues card;
        card.rank = rank;
        return PublicProfile(card);
    }
    void RequestBoth() {
        ranking.SearchPlayerRank(topPlayers);
        ranking.SearchPlayerRank(nearbyPlayers);
    }

    GlobalPlayerRankManager ranking;
};

TEST_F(PlayerRankings, AreSorted) {
    ranking.AddRange({MakeProfile(2), MakeProfile(1)}, topPlayers);
    EXPECT_EQ(ranking.GetGlobalRankingList()[0].PlayerRank(), 1);
}

TEST_F(PlayerRankings, AreCachedForTenSeconds) {
    const auto topRequest = HasSubstr(R"("myrank":false)");
    const auto nearbyRequest = HasSubstr(R"("myrank":true)");
    ranking.SearchPlayerRank(topPlayers);
    ranking.AddRange({MakeProfile(1)}, topPlayers);
    RequestBoth();
    EXPECT_THAT(TakeSentRequests(), ElementsAre(topRequest, nearbyRequest));

    ranking.AddRange({MakeProfile(3)}, nearbyPlayers);
    AdvanceTime(10.5);
    RequestBoth();
    EXPECT_THAT(TakeSentRequests(), ElementsAre(topRequest, nearbyRequest))
        << "the two rankings expire independently";
}

}  // namespace
}  // namespace ruvo
