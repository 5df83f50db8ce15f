#include <gmock/gmock.h>

#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Social.h"
#include "dungeons/model/QuestManager.h"
#include "practice-server/GameObjects.h"
#include "practice-server/Residents.h"
#include "practice-server/requests/Requests.h"
#include "social/model/ChatController.h"
#include "tests/screens/AtHome.h"

namespace ruvo {
namespace {

/// A fixture for the badges on the home screen.
struct HomeBadges : AtHome {
    void Go(const std::string& button) {
        finger.Tap(button);
        app.RunFor(2);
    }
    const std::string town = "UIHolder/HomeDefaultLayer/";
};

TEST_F(HomeBadges, MatchTheTabsBehindTheirButtons) {
    practice::UpdateResidents(folder / "accounts");
    Enter([this](practice::Account& account) {
        AddWeeksOfProgress(account);
        AddFriendsAndAlliance(account, folder / "accounts");
        practice::RefreshQuests(account);
        MPQuestData& quest = account.profile.questEvent->back().detail->front();
        quest.current = Service<StaticDataContainer>().Quests()[quest.id].criteriaValue;
        quest.state = static_cast<int32_t>(QuestState::kClear);
    });
    const std::string missions = town + "Functions/BtnMission",
                      friends = town + "Functions/BtnFriends";
    EXPECT_TRUE(ObjectExists(missions + "/BG/TextBg/Image"));
    Go(missions);
    SaveScreenshot("marks-missions");
    EXPECT_FALSE(ObjectExists("UIHolder/GameMissionLayer/Tabs/TgDaily/Notice"));
    EXPECT_TRUE(ObjectExists("UIHolder/GameMissionLayer/Tabs/TgChallenge/Notice"));
    Go("UIHolder/GameMissionLayer/AnimatedTitle/BtnClose");

    EXPECT_TRUE(ObjectExists(friends + "/BG/TextBg/Image"));
    Go(friends);
    SaveScreenshot("marks-friends");
    EXPECT_TRUE(ObjectExists("UIHolder/GameFriendLayer/CommonToggleGroup/TgRequest/Notice"));
    Go("UIHolder/GameFriendLayer/AnimatedTitle/BtnClose");

    const std::string mails = town + "Functions/BtnMails", letters = "UIHolder/GameMailListLayer/";
    EXPECT_TRUE(ObjectExists(mails + "/BG/TextBg/Image"));
    Go(mails);
    Go(letters + "Tabs/TgHistory");
    Go(letters + "AnimatedTitle/BtnClose");
    Go(mails);
    SaveScreenshot("marks-mails");
    EXPECT_TRUE(ObjectExists(letters + "Tabs/TgUnread/Notice")) << "the old mails are still unread";
    Go(letters + "AnimatedTitle/BtnClose");

    const std::string tabs = "Home/TopUIHolder/ChatingCanvas/Bg/CommonTagGroup/";
    auto& chat = Service<ChatController>();
    chat.SetSelectedChannel(ChatController::kChatRoomGuild);
    chat.sendMessage(ChatController::kChatRoomBoardcast, "Hello!");
    RunUntil([&] { return ObjectExists(town + "BtnChating/Badge"); });
    Go(town + "BtnChating");
    SaveScreenshot("marks-chat");
    EXPECT_TRUE(ObjectExists(tabs + "TgBoardcast/Notice"));
    Go(tabs + "TgBoardcast");
    EXPECT_FALSE(ObjectExists(tabs + "TgBoardcast/Notice"));
    EXPECT_FALSE(ObjectExists(town + "BtnChating/Badge"));
    chat.sendMessage(ChatController::kChatRoomGuild, "Hello!");
    RunUntil([&] { return ObjectExists(tabs + "TgGuild/Notice"); });
    SaveScreenshot("marks-chat-alliance");
    Go(tabs + "TgGuild");
    EXPECT_FALSE(ObjectExists(tabs + "TgGuild/Notice"));
}

TEST_F(HomeBadges, AppearWhileHomeIsOpen) {
    constexpr int64_t hour = 3600;
    int64_t endOfContest = 0;
    Enter([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        // Today's reward has already been sent, so there is no unread mail.
        account.rewardDay = practice::Today();
        MPRuvoStruct egg = practice::MakeRuvo(1, account.Id(), RuvoStatus::kLocateHatch);
        egg.hatchTimeStamp = practice::Now() + hour;
        account.profile.ruvos->push_back(egg);
        const auto contests = Service<StaticDataContainer>().SPRankingSchedules();
        const auto present = std::ranges::find_if(
            contests, [](const auto& contest) { return practice::Now() <= contest.endDate; });
        endOfContest = present->endDate;
        account.profile.rankingHistory->push_back({present->id, 0, 0, 7});
    });
    const std::string egg = menuPath + "Buttons/BtnCastle/Mark";
    const std::string prize = town + "Functions/BtnSpRanking/BG/TextBg/Image";
    EXPECT_FALSE(ObjectExists(egg));
    for (const auto& [button, tab] :
         {std::pair("BtnMission", "GameMissionLayer/Tabs/TgChallenge"),
          {"BtnMails", "GameMailListLayer/Tabs/TgUnread"},
          {"BtnFriends", "GameFriendLayer/CommonToggleGroup/TgRequest"}}) {
        EXPECT_FALSE(ObjectExists(town + "Functions/" + button + "/BG/TextBg/Image")) << button;
        Go(town + "Functions/" + button);
        EXPECT_TRUE(ObjectExists("UIHolder/" + std::string(tab)));
        EXPECT_FALSE(ObjectExists("UIHolder/" + std::string(tab) + "/Notice")) << tab;
        SceneManager::Instance().getScene()->OnBackPressed();
        app.RunFor(2);
    }
    SkipSeconds(hour);
    RunUntil([&] { return ObjectExists(egg); });
    EXPECT_FALSE(ObjectExists(prize));
    SkipSeconds(static_cast<double>(endOfContest - practice::Now()) + 60);
    RunUntil([&] { return ObjectExists(prize); });
}

}  // namespace
}  // namespace ruvo
