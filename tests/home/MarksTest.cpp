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
    const std::string homePath = "UIHolder/HomeDefaultLayer/";
};

TEST_F(HomeBadges, MatchBadgesOnTabsOfTargetScreens) {
    practice::UpdateNpcAccounts(folder / "accounts");
    StartGame([this](practice::Account& account) {
        AddWeeksOfProgress(account);
        AddFriendsAndAlliance(account, folder / "accounts");
        practice::RefreshQuests(account);
        MPQuestData& quest = account.profile.questEvent->back().detail->front();
        quest.current = Service<StaticDataContainer>().Quests()[quest.id].criteriaValue;
        quest.state = static_cast<int32_t>(QuestState::kClear);
    });
    const std::string missionButton = homePath + "Functions/BtnMission",
                      friends = homePath + "Functions/BtnFriends";
    EXPECT_TRUE(ObjectExists(missionButton + "/BG/TextBg/Image"));
    TapAndWait(missionButton);
    SaveScreenshot("marks-missions");
    EXPECT_FALSE(ObjectExists("UIHolder/GameMissionLayer/Tabs/TgDaily/Notice"));
    EXPECT_TRUE(ObjectExists("UIHolder/GameMissionLayer/Tabs/TgChallenge/Notice"));
    TapAndWait("UIHolder/GameMissionLayer/AnimatedTitle/BtnClose");

    EXPECT_TRUE(ObjectExists(friends + "/BG/TextBg/Image"));
    TapAndWait(friends);
    SaveScreenshot("marks-friends");
    EXPECT_TRUE(ObjectExists("UIHolder/GameFriendLayer/CommonToggleGroup/TgRequest/Notice"));
    TapAndWait("UIHolder/GameFriendLayer/AnimatedTitle/BtnClose");

    const std::string mails = homePath + "Functions/BtnMails",
                      mailScreen = "UIHolder/GameMailListLayer/";
    EXPECT_TRUE(ObjectExists(mails + "/BG/TextBg/Image"));
    TapAndWait(mails);
    TapAndWait(mailScreen + "Tabs/TgHistory");
    TapAndWait(mailScreen + "AnimatedTitle/BtnClose");
    TapAndWait(mails);
    SaveScreenshot("marks-mails");
    EXPECT_TRUE(ObjectExists(mailScreen + "Tabs/TgUnread/Notice"))
        << "the old mails are still unread";
    TapAndWait(mailScreen + "AnimatedTitle/BtnClose");

    const std::string chatTabs = "Home/TopUIHolder/ChatingCanvas/Bg/CommonTagGroup/";
    auto& chat = Service<ChatController>();
    chat.SetSelectedChannel(ChatController::kChatRoomGuild);
    chat.sendMessage(ChatController::kChatRoomBoardcast, "Hello!");
    RunUntil([&] { return ObjectExists(homePath + "BtnChating/Badge"); });
    TapAndWait(homePath + "BtnChating");
    SaveScreenshot("marks-chat");
    EXPECT_TRUE(ObjectExists(chatTabs + "TgBoardcast/Notice"));
    TapAndWait(chatTabs + "TgBoardcast");
    EXPECT_FALSE(ObjectExists(chatTabs + "TgBoardcast/Notice"));
    EXPECT_FALSE(ObjectExists(homePath + "BtnChating/Badge"));
    chat.sendMessage(ChatController::kChatRoomGuild, "Hello!");
    RunUntil([&] { return ObjectExists(chatTabs + "TgGuild/Notice"); });
    SaveScreenshot("marks-chat-alliance");
    TapAndWait(chatTabs + "TgGuild");
    EXPECT_FALSE(ObjectExists(chatTabs + "TgGuild/Notice"));
}

TEST_F(HomeBadges, AppearWhileHomeIsOpen) {
    constexpr int64_t hour = 3600;
    int64_t endOfContest = 0;
    StartGame([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        // Today's reward has already been sent, so there is no unread mail.
        account.lastRewardDay = practice::GetCurrentDay();
        MPRuvoStruct egg = practice::MakeRuvo(1, account.Id(), RuvoStatus::kLocateHatch);
        egg.hatchTime = practice::Now() + hour;
        account.profile.ruvos->push_back(egg);
        const auto contests = Service<StaticDataContainer>().SPRankingSchedules();
        const auto currentContest = std::ranges::find_if(
            contests, [](const auto& contest) { return practice::Now() <= contest.endDate; });
        endOfContest = currentContest->endDate;
        account.profile.rankingHistory->push_back({currentContest->id, 0, 0, 7});
    });
    const std::string eggBadge = menuPath + "Buttons/BtnCastle/Mark";
    const std::string rewardBadge = homePath + "Functions/BtnSpRanking/BG/TextBg/Image";
    EXPECT_FALSE(ObjectExists(eggBadge));
    for (const auto& [button, tab] :
         {std::pair("BtnMission", "GameMissionLayer/Tabs/TgChallenge"),
          {"BtnMails", "GameMailListLayer/Tabs/TgUnread"},
          {"BtnFriends", "GameFriendLayer/CommonToggleGroup/TgRequest"}}) {
        EXPECT_FALSE(ObjectExists(homePath + "Functions/" + button + "/BG/TextBg/Image")) << button;
        TapAndWait(homePath + "Functions/" + button);
        EXPECT_TRUE(ObjectExists("UIHolder/" + std::string(tab)));
        EXPECT_FALSE(ObjectExists("UIHolder/" + std::string(tab) + "/Notice")) << tab;
        SceneManager::Instance().getScene()->OnBackPressed();
        app.RunFor(2);
    }
    SkipSeconds(hour);
    RunUntil([&] { return ObjectExists(eggBadge); });
    EXPECT_FALSE(ObjectExists(rewardBadge));
    SkipSeconds(static_cast<double>(endOfContest - practice::Now()) + 60);
    RunUntil([&] { return ObjectExists(rewardBadge); });
}

}  // namespace
}  // namespace ruvo
