/*
 * Checks friendship and public chat between two players, Ada and Bob, who are connected to a
 * practice server. One player acts, and the outcome is read either from the message that the
 * server pushes to a player or from a fresh request for the profile or chat history. Some tests
 * also move the clock to control the timestamps of messages.
 */
#include <gtest/gtest.h>

#include "tests/practice/PracticeServerTest.h"

namespace ruvo {
namespace {

using namespace std::chrono_literals;
using enum InnerGamePacketType;
using enum practice::RequestError;

struct PracticeFriends : TwoPlayersTest {
    /// Waits until the server reports the player's relationship to the other one, and returns it.
    static practice::Account::Relationship AwaitRelationship(Player& player) {
        const auto update = player.Await<MPFriendStatusChangeStruct>(kCommonFriendResponse);
        return practice::Account::Relationship{update.friends->at(0).relationShip};
    }
};

TEST_F(PracticeFriends, FriendshipMustBeAccepted) {
    // The same request asks for a friendship and accepts one. Ada's request leaves the two sides
    // in different states, and Bob's answer with her ID makes both friends.
    ada.Send(C2SAcceptFriend::Build(bob.id));
    EXPECT_EQ(AwaitRelationship(ada), practice::Account::requestSent);
    EXPECT_EQ(AwaitRelationship(bob), practice::Account::requestReceived);

    bob.Send(C2SAcceptFriend::Build(ada.id));
    EXPECT_EQ(AwaitRelationship(ada), practice::Account::friends);
    EXPECT_EQ(AwaitRelationship(bob), practice::Account::friends);
}

TEST_F(PracticeFriends, SearchFindsStranger) {
    ada.Send(C2SSearchFriend::Build(bob.id));
    EXPECT_EQ(AwaitRelationship(ada), practice::Account::none);
}

TEST_F(PracticeFriends, SeeWhoIsOnline) {
    BecomeFriends();
    EXPECT_TRUE(bob.GetProfile().friends->at(0)->isonline);
    ada.Disconnect();
    // Waiting for this message first makes sure that the server has noticed the disconnect before
    // the profile is requested.
    EXPECT_FALSE(bob.Await<MPFriendOnlineChangeStruct>(kfriendOnlineStatusChanged).online);
    EXPECT_FALSE(bob.GetProfile().friends->at(0)->isonline);
}

TEST_F(PracticeFriends, BlockOutlastsFriendship) {
    BecomeFriends();
    bob.Send(C2SblackListFriend::Build(ada.id));
    EXPECT_EQ(AwaitRelationship(ada), practice::Account::none) << "Ada shouldn't see the block";
    // Ada tries to undo it by ending the friendship herself.
    ada.Request(C2SRemoveFriend::Build(bob.id));
    // The refusal names an unknown player, so the error doesn't reveal the block either.
    EXPECT_EQ(CatchError([&] { ada.Request(C2SAcceptFriend::Build(bob.id)); }),
              Refused(UnknownPlayer));
}

using PracticeChat = TwoPlayersTest;

TEST_F(PracticeChat, MessageReachesEveryone) {
    Say(ada, "Hello!");
    const auto message = bob.Await<MPChatStruct>(kChatReceived);
    EXPECT_EQ(message.message, "Hello!");
    EXPECT_EQ(message.alias, "ada");
}

TEST_F(PracticeChat, MessageStaysInHistory) {
    Say(ada, "Hello!");
    const auto history = GetChatHistory(bob);
    ASSERT_EQ(history.size(), 1u);
    EXPECT_EQ(history[0].message, "Hello!");
    EXPECT_EQ(history[0].from, ada.id);
}

TEST_F(PracticeChat, TallMessagesAreIgnored) {
    constexpr std::size_t maxLineBreaks = 10;
    // Ten line breaks are still accepted and eleven aren't, so one of the two messages is stored.
    SendChat(ada, std::string(maxLineBreaks + 1, '\n') + "Far below", publicChat);
    Say(ada, std::string(maxLineBreaks, '\n') + "Hello!");
    EXPECT_EQ(GetChatHistory(ada).size(), 1u);
}

TEST_F(PracticeChat, PageContainsAllMessagesOfSameSecond) {
    // More messages than usual on a page. Clients request all messages before a time, so a page
    // can't end within a second.
    constexpr std::size_t messageCount = 70;
    for (std::size_t i = 1; i <= messageCount; ++i) Say(ada, std::to_string(i));

    const auto page = GetChatHistory(bob);
    ASSERT_EQ(page.size(), messageCount);
    // A page starts with the newest message, so message 70 comes first and message 1 last.
    EXPECT_EQ(page.front().message, std::to_string(messageCount));
    EXPECT_EQ(page.back().message, "1");
}

TEST_F(PracticeChat, NextPageContainsOlderMessages) {
    Say(ada, "Old");
    // With equal timestamps, the page before the new message would leave out the old one too.
    AdvanceClock(1s);
    Say(ada, "New");
    const int64_t timeOfNewMessage = GetChatHistory(ada).at(0).timestamp;
    const auto nextPage = GetChatHistory(ada, timeOfNewMessage);
    ASSERT_EQ(nextPage.size(), 1u);
    EXPECT_EQ(nextPage[0].message, "Old");
}

TEST_F(PracticeChat, OldMessagesAreNotDatedInFuture) {
    // The server's clock is a day ahead until the restart.
    AdvanceClock(day);
    Say(ada, "Hi");
    AdvanceClock(-day);
    // The message was stored with tomorrow's time. After the restart it must carry the present
    // time instead.
    RestartServer();
    ada.Reconnect();
    const auto history = GetChatHistory(ada);
    ASSERT_EQ(history.size(), 1u);
    EXPECT_EQ(history[0].timestamp, practice::Now()) << "new messages would appear before it";
}

}  // namespace
}  // namespace ruvo
