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

    const std::string homePath = "UIHolder/HomeDefaultLayer/", columnPath = homePath + "Functions/";
};

TEST_F(HomeBadges, MatchBadgesOnTabs) {
    practice::UpdateNpcAccounts(folder / "accounts");
    StartGame([this](practice::Account& account) {
        AddWeeksOfProgress(account);
        AddFriendsAndAlliance(account, folder / "accounts");
        practice::RefreshQuests(account);
        // Completes an event mission, whose reward the player can claim.
        MPQuestData& mission = account.profile.questEvent->back().detail->front();
        mission.current = Service<StaticDataContainer>().Quests()[mission.id].criteriaValue;
        mission.state = static_cast<int32_t>(QuestState::kClear);
    });
    EXPECT_TRUE(HasBadge("BtnMission"));
    OpenScreen("BtnMission");
    EXPECT_FALSE(IsTabMarked("UIHolder/GameMissionLayer/Tabs/TgDaily"));
    EXPECT_TRUE(IsTabMarked("UIHolder/GameMissionLayer/Tabs/TgChallenge"));
    CloseScreen();

    EXPECT_TRUE(HasBadge("BtnFriends"));
    OpenScreen("BtnFriends");
    EXPECT_TRUE(IsTabMarked("UIHolder/GameFriendLayer/CommonToggleGroup/TgRequest"));
    CloseScreen();

    EXPECT_TRUE(HasBadge("BtnMails"));
    OpenScreen("BtnMails");
    TapAndWait("UIHolder/GameMailListLayer/Tabs/TgHistory");
    CloseScreen();
    OpenScreen("BtnMails");
    EXPECT_TRUE(IsTabMarked("UIHolder/GameMailListLayer/Tabs/TgUnread"))
        << "the old mails are still unread";
    CloseScreen();

    // The chat's badges disappear when the player opens the channel with the new message.
    const std::string chatTabs = "Home/TopUIHolder/ChatingCanvas/Bg/CommonTagGroup/";
    auto& chat = Service<ChatController>();
    chat.SetSelectedChannel(ChatController::kChatRoomGuild);
    chat.sendMessage(ChatController::kChatRoomBoardcast, "Hello!");
    RunUntil([&] { return ObjectExists(homePath + "BtnChating/Badge"); });
    TapAndWait(homePath + "BtnChating");
    EXPECT_TRUE(IsTabMarked(chatTabs + "TgBoardcast"));
    TapAndWait(chatTabs + "TgBoardcast");
    EXPECT_FALSE(IsTabMarked(chatTabs + "TgBoardcast"));
    EXPECT_FALSE(ObjectExists(homePath + "BtnChating/Badge"));
    chat.sendMessage(ChatController::kChatRoomGuild, "Hello!");
    RunUntil([&] { return IsTabMarked(chatTabs + "TgGuild"); });
    TapAndWait(chatTabs + "TgGuild");
    EXPECT_FALSE(IsTabMarked(chatTabs + "TgGuild"));
}

TEST_F(HomeBadges, AppearOnlyWhenSomethingIsNew) {
    constexpr int64_t minute = 60, hour = 60 * minute;
    const auto contests = Service<StaticDataContainer>().SPRankingSchedules();
    const SPRankingScheduleData currentContest = *std::ranges::find_if(
        contests, [](const auto& contest) { return practice::Now() <= contest.endDate; });
    StartGame([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        // Today's reward has already been sent, so there is no unread mail.
        account.lastRewardDay = practice::GetCurrentDay();
        constexpr int32_t anySpecies = 1;
        MPRuvoStruct egg = practice::MakeRuvo(anySpecies, account.Id(), RuvoStatus::kLocateHatch);
        egg.hatchTime = practice::Now() + hour;
        account.profile.ruvos->push_back(egg);
        account.profile.rankingHistory->push_back({.scheduleid = currentContest.id, .value = 7});
    });
    const std::string eggBadge = menuPath + "Buttons/BtnCastle/Mark";
    EXPECT_FALSE(ObjectExists(eggBadge));
    const std::pair<std::string, std::string> targets[] = {
        {"BtnMission", "UIHolder/GameMissionLayer/Tabs/TgChallenge"},
        {"BtnMails", "UIHolder/GameMailListLayer/Tabs/TgUnread"},
        {"BtnFriends", "UIHolder/GameFriendLayer/CommonToggleGroup/TgRequest"}};
    for (const auto& [button, tab] : targets) {
        SCOPED_TRACE(button);
        EXPECT_FALSE(HasBadge(button));
        OpenScreen(button);
        EXPECT_TRUE(ObjectExists(tab));
        EXPECT_FALSE(IsTabMarked(tab));
        CloseScreen();
    }

    // An egg can hatch.
    SkipSeconds(hour);
    RunUntil([&] { return ObjectExists(eggBadge); });

    // A contest ends. The game waits several seconds before it requests the result.
    EXPECT_FALSE(HasBadge("BtnSpRanking"));
    SkipSeconds(static_cast<double>(currentContest.endDate - practice::Now() + minute));
    RunUntil([&] { return HasBadge("BtnSpRanking"); });
}

}  // namespace
}  // namespace ruvo
