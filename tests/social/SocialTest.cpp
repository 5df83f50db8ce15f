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
using testing::SizeIs;
using enum Friend::FriendRelationShip;

struct Social : SignedInFixture {
    Social()
        : SignedInFixture(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1}], "exp1": [0], "kxp": [0],
            "gmSettings": [{"key": "AllianceRankRefreshInterval", "value": 10}]
        })") {}

    static std::shared_ptr<Friend> MakeFriend(const std::string& uid) {
        ProfileValues card;
        card.uniqueId = uid;
        return std::make_shared<Friend>(card, kRelationAcept, true);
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
    profile.mails = {MakeMail("old", 1), MakeMail("new", 3), MakeMail("also new", 3)};
    EXPECT_THAT(GetIds(SignIn().Mails().getMails()), ElementsAre("new", "also new", "old"));
}

TEST_F(Mailbox, MailWithKnownIdIsIgnored) {
    profile.mails = {MakeMail("a", 1), MakeMail("a", 9)};
    const MailList mails = SignIn().Mails().getMails();
    ASSERT_THAT(mails, SizeIs(1));
    EXPECT_EQ(mails[0]->createDate, 1);
}

TEST_F(Mailbox, ListenersReceiveRemovedMails) {
    profile.mails = {MakeMail("expired", 1, now), MakeMail("read", 1)};
    MailsManager& mails = SignIn().Mails();
    std::vector<std::string> removedIds;
    const Subscription subscription = mails.OnMailDatasetChanged.Subscribe(
        [&](const MailList& removed) { removedIds = GetIds(removed); });
    mails.RemoveExpiredMail();
    EXPECT_THAT(removedIds, ElementsAre("expired"));
    mails.readMail({mails.getMail("read")});
    EXPECT_THAT(removedIds, ElementsAre("read"));
}

TEST_F(Mailbox, ReadMailIsNotRemovedAgainWhenItExpires) {
    profile.mails = {MakeMail("read", 1, now + 1)};
    MailsManager& mails = SignIn().Mails();
    mails.readMail({mails.getMail("read")});
    EXPECT_EQ(mails.GetCount(), 0);
    MailList removedMails;
    const Subscription subscription = mails.OnMailDatasetChanged.Subscribe(
        [&](const MailList& removed) { removedMails = removed; });
    AdvanceTime(1);
    mails.RemoveExpiredMail();
    EXPECT_THAT(removedMails, IsEmpty());
}

TEST_F(Mailbox, HistoryContainsOnlyReadMails) {
    profile.mails = {MakeMail("expired", 1, now), MakeMail("unread", 1), MakeMail("read", 1),
                     MakeMail("read later", 1)};
    MailsManager& mails = SignIn().Mails();
    mails.RemoveExpiredMail();
    mails.readMail({mails.getMail("read")});
    AdvanceTime(1);
    mails.readMail({mails.getMail("read later")});
    EXPECT_THAT(GetIds(mails.getReadedMails()), ElementsAre("read later", "read"));
}

TEST_F(Mailbox, DeviceStoresHistoryForEachAccount) {
    profile.mails = {MakeMail("read", 1)};
    MailsManager& mails = SignIn().Mails();
    mails.readMail({mails.getMail("read")});

    profile.mails.clear();
    Service<ProfileManager>().clear();
    EXPECT_THAT(GetIds(SignIn().Mails().getReadedMails()), ElementsAre("read"));
    profile.uuid = "somebody else";
    EXPECT_THAT(GetIds(SignIn().Mails().getReadedMails()), IsEmpty());
}

TEST_F(Mailbox, ParametersMayBeSignedNumbers) {
    Mail mail;
    mail.parameters = {"-12", "+3"};
    EXPECT_EQ(MailsManager::GetIntParameter(mail, 0), -12);
    EXPECT_EQ(MailsManager::GetIntParameter(mail, 1), 3);
}

TEST_F(Mailbox, OtherParametersAreNotConvertedToNumbers) {
    for (const char* const text : {"1x", "", "+-3"}) {
        Mail mail;
        mail.parameters = {text};
        EXPECT_EQ(MailsManager::GetIntParameter(mail, 0), std::nullopt) << '"' << text << '"';
    }
}

TEST_F(Mailbox, MissingParameterIsEmpty) {
    EXPECT_EQ(MailsManager::GetParameter(Mail(), 0), "");
    EXPECT_EQ(MailsManager::GetIntParameter(Mail(), 0), std::nullopt);
}

struct Chat : Social {
    static constexpr int32_t publicChannel = ChatController::kChatRoomBoardcast,
                             allianceChannel = ChatController::kChatRoomGuild;

    /// Creates a message whose text is the same as its timestamp.
    static ChatMessage MakeMessage(int64_t time, int32_t channel = publicChannel) {
        return {"other", std::to_string(time), channel, "Sent", time};
    }
    static ChatMessage MakeAllianceMessage(const std::string& sender, const std::string& alias) {
        ChatMessage message = MakeMessage(1, allianceChannel);
        message.from = sender;
        message.alias = alias;
        return message;
    }
    /// Replaces the alliance by one with a single member.
    static void SetAllianceMember(const std::string& uid, const std::string& alias) {
        ProfileValues card;
        card.alias = alias;
        const auto info = std::make_shared<AllianceInfo>();
        info->member.Add(uid, std::make_shared<AllianceProfile>(card, AllianceRole::kAMember, 0));
        Service<AllianceMemberManager>().SetAllianceMember(info);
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
    /// Returns the displayed name of the last message's sender.
    std::string GetLastSender(int32_t channel) const {
        const auto& messages = chat.GetChannel(channel).list;
        return messages.empty() ? "" : messages.back().alias.value_or("");
    }
    std::vector<int64_t> GetTimestamps(int32_t channel = publicChannel) const {
        std::vector<int64_t> timestamps;
        for (const auto& message : chat.GetChannel(channel).list)
            timestamps.push_back(message.timestamp);
        return timestamps;
    }

    ChatController& chat = Service<ChatController>();
};

TEST_F(Chat, HistoryIsSortedByTime) {
    SignIn();
    EXPECT_FALSE(chat.HasHistory());
    ReceiveHistory({30, 10, 20});
    EXPECT_TRUE(chat.HasHistory());
    EXPECT_THAT(GetTimestamps(), ElementsAre(10, 20, 30));
}

TEST_F(Chat, ListenersLearnWhereMessagesAreInserted) {
    SignIn();
    ReceiveHistory({9});
    std::vector<std::string_view> insertions;
    const Subscription subscription =
        chat.OnChatRecivedNewMessage.Subscribe([&](const ChatMessage&, bool isBottom) {
            insertions.push_back(isBottom ? "bottom" : "top");
        });
    ReceiveHistory({8, 7});
    Receive(MakeMessage(10));
    EXPECT_THAT(insertions, ElementsAre("top", "top", "bottom"));
}

TEST_F(Chat, OlderPageIsInsertedAboveKnownMessages) {
    SignIn();
    ReceiveHistory({9});
    ReceiveHistory({8, 7});
    Receive(MakeMessage(10));
    EXPECT_THAT(GetTimestamps(), ElementsAre(7, 8, 9, 10));
}

TEST_F(Chat, NextHistoryPageEndsBeforeOldestMessage) {
    SignIn();
    chat.RequestHistory();
    ReceiveHistory({9, 7, 8});
    chat.RequestHistory();
    const std::string latestTime = "2147483647";
    EXPECT_THAT(TakeSentRequests(),
                ElementsAre(HasSubstr(latestTime), HasSubstr(R"("timestamp":7)")));
}

TEST_F(Chat, FirstHistoryPageDoesNotDuplicateReceivedMessages) {
    SignIn();
    Receive(MakeMessage(8));
    Receive(MakeMessage(9));
    ReceiveHistory({9, 8, 7, 6});
    EXPECT_THAT(GetTimestamps(), ElementsAre(6, 7, 8, 9));
}

TEST_F(Chat, LaterHistoryPageDoesNotDuplicateReceivedMessages) {
    SignIn();
    ReceiveHistory({10}, allianceChannel);
    Receive(MakeMessage(8));
    Receive(MakeMessage(9));
    ReceiveHistory({9, 8, 7, 6});
    EXPECT_THAT(GetTimestamps(), ElementsAre(6, 7, 8, 9));
}

TEST_F(Chat, LoadsMessagesMissedWhileOffline) {
    SignIn();
    ReceiveHistory({9, 8});
    SignIn();
    EXPECT_FALSE(chat.HasHistory());
    ReceiveHistory({10, 9, 8});
    EXPECT_THAT(GetTimestamps(), ElementsAre(8, 9, 10));
}

TEST_F(Chat, FirstOfSimultaneousHistoryMessagesIsNewest) {
    SignIn();
    ChatMessage newest = MakeMessage(1);
    newest.message = "newest";
    ReceiveHistory(SimpleChatHistoryResponse{{newest, MakeMessage(1)}});
    EXPECT_EQ(chat.GetChannel(publicChannel).list.back().message, "newest");
}

TEST_F(Chat, AllianceMessagesStaySortedAfterReconnecting) {
    profile.allianceRole = AllianceRole::kAMember;
    SignIn();
    Receive(MakeMessage(1, allianceChannel));
    SignIn();
    // The channel keeps its messages. Those missed in the meantime arrive in two pages.
    ReceiveHistory({4}, allianceChannel);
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

TEST_F(Chat, OnlyMessagesInSelectedChannelAreRead) {
    chat.isOpeningChat = true;
    chat.SetSelectedChannel(publicChannel);
    Receive(MakeMessage(1, allianceChannel));
    Receive(MakeMessage(2, allianceChannel));
    Receive(MakeMessage(3, publicChannel));
    EXPECT_EQ(chat.GetChannel(allianceChannel).unreadedCount, 2);
    EXPECT_EQ(chat.GetChannel(publicChannel).unreadedCount, 0);
}

TEST_F(Chat, MessagesAreUnreadWhileChatIsClosed) {
    ASSERT_EQ(chat.SelectedChannelID(), publicChannel);
    Receive(MakeMessage(1, publicChannel));
    EXPECT_EQ(chat.GetChannel(publicChannel).unreadedCount, 1);
}

TEST_F(Chat, SelectedChannelIsReadWhenListenersAreNotified) {
    chat.isOpeningChat = true;
    Receive(MakeMessage(1, allianceChannel));
    const ChatChannelContainer& alliance = chat.GetChannel(allianceChannel);
    ASSERT_EQ(alliance.unreadedCount, 1);
    std::vector<int32_t> countsWhenNotified;
    const Subscription subscription = chat.OnChatChannelChanged.Subscribe(
        [&](int32_t) { countsWhenNotified.push_back(alliance.unreadedCount); });
    chat.SetSelectedChannel(allianceChannel);
    EXPECT_THAT(countsWhenNotified, ElementsAre(0));
}

TEST_F(Chat, AllianceMembersAppearUnderTheirCurrentName) {
    SetAllianceMember("member", "New name");
    Receive(MakeAllianceMessage("member", "Old name"));
    EXPECT_EQ(GetLastSender(allianceChannel), "New name");
}

TEST_F(Chat, UnknownAllianceMembersAppearUnderNameInMessage) {
    Receive(MakeAllianceMessage("unknown", "Old name"));
    EXPECT_EQ(GetLastSender(allianceChannel), "Old name");
}

/// A fixture with a player called Hana who is offline and hasn't answered a friend request.
struct KnownPlayer : Social {
    static constexpr bool offline = false, online = true;

    KnownPlayer() { friends.addFriends({hana}); }
    static std::shared_ptr<Friend> MakeHana(const std::string& name,
                                            Friend::FriendRelationShip relationship,
                                            bool isOnline) {
        ProfileValues card;
        card.uniqueId = "hana";
        card.alias = name;
        return std::make_shared<Friend>(card, relationship, isOnline);
    }

    FriendsManager friends;
    const std::shared_ptr<Friend> hana = MakeHana("Hana", kRelationRequest, offline);
};

TEST_F(KnownPlayer, IsUpdatedInPlace) {
    friends.updateFriends({MakeHana("Hanako", kRelationAcept, online)});
    EXPECT_EQ(friends.getFriendProfile("hana"), hana);
    EXPECT_EQ(hana->Alias(), "Hanako");
    EXPECT_EQ(hana->RelationShip(), kRelationAcept);
    EXPECT_TRUE(hana->IsOnline());
}

TEST_F(KnownPlayer, UpdateWithoutNameChangesOnlyRelationship) {
    friends.updateFriends({MakeHana("", kRelationAcept, online)});
    EXPECT_EQ(hana->RelationShip(), kRelationAcept);
    EXPECT_EQ(hana->Alias(), "Hana");
    EXPECT_FALSE(hana->IsOnline());
}

TEST_F(KnownPlayer, UpdateWithoutNameIsCompletedForListeners) {
    const auto update = MakeHana("", kRelationAcept, online);
    friends.updateFriends({update});
    EXPECT_EQ(update->RelationShip(), kRelationAcept);
    EXPECT_EQ(update->Alias(), "Hana");
    EXPECT_FALSE(update->IsOnline());
}

/// A fixture for duel invitations from the friends Ann and Ben.
struct Invitations : Social {
    LobbyController& lobby = Service<LobbyController>();
    const NetLobbyInvitation ann{MakeFriend("Ann")}, ben{MakeFriend("Ben")}, unknownPlayer;
    std::vector<std::string> events;
    const Subscription subscription =
        lobby.OnLobbyReceivedInvitation.Subscribe([this](const NetLobbyInvitation* invitation) {
            events.push_back(invitation ? invitation->rival->UniqueIdentitifer() + " invites"
                                        : "invitations ended");
        });
};

TEST_F(Invitations, RepeatedInvitationIsIgnored) {
    lobby.addInvitation(ann);
    lobby.addInvitation(ann);
    lobby.addInvitation(ben);
    EXPECT_THAT(lobby.invitations(), SizeIs(2));
    EXPECT_THAT(events, ElementsAre("Ann invites", "Ben invites"));
}

TEST_F(Invitations, UnknownPlayersCannotInvite) {
    lobby.addInvitation(unknownPlayer);
    lobby.removeInvitation(unknownPlayer);
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(Invitations, UnknownPlayerDoesNotReplaceCurrentInvitation) {
    lobby.setCurrentInvitation(ann);
    lobby.setCurrentInvitation(ben);
    lobby.setCurrentInvitation(unknownPlayer);
    EXPECT_EQ(lobby.currentInvite().rival, ben.rival);
}

TEST_F(Invitations, RejectedFriendCanInviteAgain) {
    lobby.addInvitation(ann);
    lobby.RejectInvitation("Ann");
    lobby.addInvitation(ann);
    EXPECT_THAT(events, ElementsAre("Ann invites", "Ann invites"));
}

TEST_F(Invitations, OnlyRejectionNotifiesServer) {
    lobby.addInvitation(ann);
    lobby.addInvitation(ben);
    lobby.removeInvitation(ben);
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    lobby.RejectInvitation("Ann");
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("uuid":"Ann")")));
}

TEST_F(Invitations, EndIsReportedOnlyIfFriendWithdrawsInvitation) {
    lobby.addInvitation(ann);
    lobby.addInvitation(ben);
    events.clear();
    lobby.RejectInvitation("Ann");
    EXPECT_THAT(events, IsEmpty());
    lobby.removeInvitation(ben);
    EXPECT_THAT(events, ElementsAre("invitations ended"));
}

TEST_F(Invitations, MissingInvitationCannotBeRejected) {
    lobby.RejectInvitation("nobody");
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
}

TEST_F(Invitations, OthersAreRejectedOnceRivalIsFound) {
    lobby.addInvitation(ann);
    lobby.addInvitation(ben);
    PostEvent(NotificationDef::kEventReceivedLobbyRivalPlayer, ann);
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("uuid":"Ben")")));
    EXPECT_THAT(lobby.invitations(), IsEmpty());
}

TEST_F(Invitations, ListenersReceiveFoundRival) {
    std::shared_ptr<Friend> rival;
    const Subscription rivalSubscription = lobby.OnLobbyReceivedRival.Subscribe(
        [&](const std::shared_ptr<Friend>& foundRival) { rival = foundRival; });
    PostEvent(NotificationDef::kEventReceivedLobbyRivalPlayer, ann);
    EXPECT_EQ(rival, ann.rival);
}

/// A fixture that counts the invitations to everyone who is online.
struct Broadcasts : Social {
    void SearchRival() {
        constexpr bool isAccepting = false;
        lobby.EnterLobby(LobbyController::LobbyMode::Random, {}, isAccepting);
    }
    static void ReceiveBroadcast() { PostEvent(NotificationDef::kEventBoardcastBattlePush); }

    LobbyController& lobby = Service<LobbyController>();
    int broadcastCount = 0;
    const Subscription subscription =
        lobby.OnLobbyReceivedBroadcast.Subscribe([this] { ++broadcastCount; });
};

TEST_F(Broadcasts, AreIgnoredDuringMatchmaking) {
    // This popup is also used for invasions, but then the player isn't in the lobby.
    lobby.isShowingPvpTeamSelectHUD = true;
    SearchRival();
    ReceiveBroadcast();
    EXPECT_EQ(broadcastCount, 0);
    lobby.QuitLobby();
    ReceiveBroadcast();
    EXPECT_EQ(broadcastCount, 1);
}

/// A fixture for the order of the player's friends.
struct FriendOrder : Social {
    static constexpr bool offline = false, online = true;

    void AddFriend(const std::string& uid, int64_t lastLogin, bool isOnline) {
        ProfileValues card;
        card.uniqueId = uid;
        card.lastLoginTimeStamp = lastLogin;
        friends.addFriends({std::make_shared<Friend>(card, kRelationAcept, isOnline)});
    }
    std::vector<std::string> GetSortedIds() {
        friends.Sort();
        std::vector<std::string> ids;
        for (const auto& friendProfile : friends.GetFriends(kRelationAcept))
            ids.push_back(friendProfile->UniqueIdentitifer());
        return ids;
    }

    FriendsManager friends;
};

TEST_F(FriendOrder, OnlineFriendsComeBeforeLatestVisitors) {
    AddFriend("long ago", 1, offline);
    AddFriend("a moment ago", 9, offline);
    AddFriend("here", 5, online);
    EXPECT_THAT(GetSortedIds(), ElementsAre("here", "a moment ago", "long ago"));
}

/// A fixture for the rankings of the top players and of those near the signed-in player.
struct PlayerRankings : Social {
    static constexpr bool topPlayers = false, nearbyPlayers = true;
    static PublicProfile MakeProfile(int32_t rank) {
        ProfileValues card;
        card.rank = rank;
        return PublicProfile(card);
    }

    GlobalPlayerRankManager ranking;
};

TEST_F(PlayerRankings, AreSorted) {
    ranking.AddRange({MakeProfile(2), MakeProfile(1)}, topPlayers);
    EXPECT_EQ(ranking.GetGlobalRankingList()[0].PlayerRank(), 1);
}

TEST_F(PlayerRankings, AreCachedForTenSeconds) {
    for (const bool kind : {topPlayers, nearbyPlayers}) {
        SCOPED_TRACE(kind == topPlayers ? "top players" : "nearby players");
        ranking.SearchPlayerRank(kind);
        ranking.AddRange({MakeProfile(1)}, kind);
        EXPECT_THAT(TakeSentRequests(), SizeIs(1));
        AdvanceTime(9.5);
        ranking.SearchPlayerRank(kind);
        EXPECT_THAT(TakeSentRequests(), IsEmpty());
        AdvanceTime(1);
        ranking.SearchPlayerRank(kind);
        EXPECT_THAT(TakeSentRequests(), SizeIs(1));
    }
}

TEST_F(PlayerRankings, AreRequestedSeparately) {
    ranking.SearchPlayerRank(topPlayers);
    ranking.AddRange({MakeProfile(1)}, topPlayers);
    ranking.SearchPlayerRank(nearbyPlayers);
    EXPECT_THAT(TakeSentRequests(),
                ElementsAre(HasSubstr(R"("myrank":false)"), HasSubstr(R"("myrank":true)")));
}

}  // namespace
}  // namespace ruvo
