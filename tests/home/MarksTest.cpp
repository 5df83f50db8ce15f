#include <gmock/gmock.h>

#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Social.h"
#include "dungeons/model/QuestManager.h"
#include "practice-server/GameObjects.h"
#include "practice-server/Residents.h"
#include "practice-server/requests/Requests.h"
#include "social/model/ChatController.h"
#include "tests/screens/GameWithServer.h"

namespace ruvo {
namespace {

/// A fixture for the badges on the home screen.
struct HomeBadges : GameWithServer {
    void TapAndWait(const std::string& button) {
        finger.Tap(button);
        app.RunFor(2);
    }
    /// Taps a button in the home screen's right column.
    void OpenScreen(const std::string& button) { TapAndWait(columnPath + button); }
    void CloseScreen() { TapAndWait("UIHolder/" + Current() + "/AnimatedTitle/BtnClose"); }
    /// Whether a button in the home screen's right column has a badge.
    bool HasBadge(const std::string& button) const {
        return ObjectExists(columnPath + button + "/BG/TextBg/Image");
    }
    /// Whether the tab of a screen or of the chat has a badge.
    static bool IsTabMarked(const std::string& tab) { return ObjectExists(tab + "/Notice"); }

    void ViewMailHistory() {
        OpenScreen("BtnMails");
        TapAndWait("UIHolder/GameMailListLayer/Tabs/TgHistory");
        CloseScreen();
    }
    void ClaimUnreadMails() {
        TapAndWait(unreadMailsTab);
        TapAndWait("UIHolder/GameMailListLayer/Gifts/BtnClaimAll");
        CloseScreen();
    }

    void StartGameWithFriendsAndAlliance() {
        practice::UpdateNpcAccounts(folder / "accounts");
        StartGame([this](practice::Account& account) {
            AddWeeksOfProgress(account);
            AddFriendsAndAlliance(account, folder / "accounts");
        });
    }
    static void CompleteEventMission(practice::Account& account) {
        practice::RefreshQuests(account);
        MPQuestData& mission = account.profile.questEvent->back().detail->front();
        mission.current = Service<StaticDataContainer>().Quests()[mission.id].criteriaValue;
        mission.state = static_cast<int32_t>(QuestState::kClear);
    }

    const std::string homePath = "UIHolder/HomeDefaultLayer/", columnPath = homePath + "Functions/",
                      unreadMailsTab = "UIHolder/GameMailListLayer/Tabs/TgUnread",
                      chatButton = homePath + "BtnChating",
                      chatTabs = "Home/TopUIHolder/ChatingCanvas/Bg/CommonTagGroup/";
    ChatController& chat = Service<ChatController>();
};

TEST_F(HomeBadges, MissionBadgeLeadsToReward) {
    StartGame([](practice::Account& account) {
        AddWeeksOfProgress(account);
        CompleteEventMission(account);
    });
    EXPECT_TRUE(HasBadge("BtnMission"));
    OpenScreen("BtnMission");
    EXPECT_FALSE(IsTabMarked("UIHolder/GameMissionLayer/Tabs/TgDaily"));
    EXPECT_TRUE(IsTabMarked("UIHolder/GameMissionLayer/Tabs/TgChallenge"));
}

TEST_F(HomeBadges, FriendBadgeLeadsToRequest) {
    // One of the residents has sent a friend request.
    StartGameWithFriendsAndAlliance();
    EXPECT_TRUE(HasBadge("BtnFriends"));
    OpenScreen("BtnFriends");
    EXPECT_TRUE(IsTabMarked("UIHolder/GameFriendLayer/CommonToggleGroup/TgRequest"));
}

TEST_F(HomeBadges, MailBadgeStaysUntilMailIsClaimed) {
    // Today's reward arrives by mail.
    StartGame();
    EXPECT_TRUE(HasBadge("BtnMails"));
    ViewMailHistory();
    EXPECT_TRUE(HasBadge("BtnMails"));

    OpenScreen("BtnMails");
    EXPECT_TRUE(IsTabMarked(unreadMailsTab));
    ClaimUnreadMails();
    EXPECT_FALSE(HasBadge("BtnMails"));
}

TEST_F(HomeBadges, ChatBadgeDisappearsWhenMessageIsShown) {
    StartGame();
    const std::string publicTab = chatTabs + "TgBoardcast";
    // Public messages stay unread while the chat shows another channel.
    chat.SetSelectedChannel(ChatController::kChatRoomGuild);
    EXPECT_FALSE(ObjectExists(chatButton + "/Badge"));
    chat.sendMessage(ChatController::kChatRoomBoardcast, "Hello!");
    RunUntil([&] { return ObjectExists(chatButton + "/Badge"); });

    TapAndWait(chatButton);
    EXPECT_TRUE(IsTabMarked(publicTab));
    TapAndWait(publicTab);
    EXPECT_FALSE(IsTabMarked(publicTab));
    EXPECT_FALSE(ObjectExists(chatButton + "/Badge"));
}

TEST_F(HomeBadges, AllianceTabIsMarkedUntilMessageIsShown) {
    StartGameWithFriendsAndAlliance();
    const std::string allianceTab = chatTabs + "TgGuild";
    chat.SetSelectedChannel(ChatController::kChatRoomBoardcast);
    TapAndWait(chatButton);
    EXPECT_FALSE(IsTabMarked(allianceTab));
    chat.sendMessage(ChatController::kChatRoomGuild, "Hello!");
    RunUntil([&] { return IsTabMarked(allianceTab); });
    TapAndWait(allianceTab);
    EXPECT_FALSE(IsTabMarked(allianceTab));
}

TEST_F(HomeBadges, AreHiddenIfNothingIsNew) {
    StartGame([](practice::Account& account) {
        AddWeeksOfProgress(account);
        // Today's reward has already been sent, so there is no unread mail.
        account.lastRewardDay = practice::GetCurrentDay();
    });
    const std::pair<std::string, std::string> targets[] = {
        {"BtnMission", "UIHolder/GameMissionLayer/Tabs/TgChallenge"},
        {"BtnMails", unreadMailsTab},
        {"BtnFriends", "UIHolder/GameFriendLayer/CommonToggleGroup/TgRequest"}};
    for (const auto& [button, tab] : targets) {
        SCOPED_TRACE(button);
        EXPECT_FALSE(HasBadge(button));
        OpenScreen(button);
        EXPECT_TRUE(ObjectExists(tab));
        EXPECT_FALSE(IsTabMarked(tab));
        CloseScreen();
    }
}

SPRankingScheduleData GetCurrentContest() {
    for (const auto& contest : Service<StaticDataContainer>().SPRankingSchedules()) {
        if (practice::Now() <= contest.endDate) return contest;
    }
    throw std::runtime_error("No more contests are scheduled");
}

TEST_F(HomeBadges, RankingBadgeAppearsWhenContestEnds) {
    const SPRankingScheduleData contest = GetCurrentContest();
    StartGame([&](practice::Account& account) {
        account.profile.rankingHistory->push_back({.scheduleid = contest.id, .value = 7});
    });
    EXPECT_FALSE(HasBadge("BtnSpRanking"));
    // The game waits several seconds before it requests the result.
    constexpr int64_t minute = 60;
    SkipSeconds(static_cast<double>(contest.endDate - practice::Now() + minute));
    RunUntil([&] { return HasBadge("BtnSpRanking"); });
}

}  // namespace
}  // namespace ruvo
