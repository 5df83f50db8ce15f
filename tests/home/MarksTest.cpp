#include <gmock/gmock.h>

#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Social.h"
#include "dungeons/model/QuestManager.h"
#include "practice-server/Residents.h"
#include "practice-server/Things.h"
#include "practice-server/requests/Requests.h"
#include "social/model/ChatController.h"
#include "tests/screens/AtHome.h"

namespace ruvo {
namespace {

/// What calls the player in the town.
struct Marks : AtHome {
    void Go(const std::string& button) {
        finger.Tap(button);
        app.PlayFor(2);
    }
    const std::string town = "UIHolder/HomeDefaultLayer/";
};

TEST_F(Marks, LeadToWhatTheyTellOf) {
    practice::MoveInResidents(folder / "accounts");
    Enter([this](practice::Account& account) {
        HasPlayedForWeeks(account);
        HasCompany(account, folder / "accounts");
        practice::OpenQuests(account);
        MPQuestData& quest = account.profile.questEvent->back().detail->front();
        quest.current = Service<StaticDataContainer>().Quests()[quest.id].criteriaValue;
        quest.state = static_cast<int32_t>(QuestState::kClear);
    });
    const std::string missions = town + "Functions/BtnMission",
                      friends = town + "Functions/BtnFriends";
    EXPECT_TRUE(IsThere(missions + "/BG/TextBg/Image"));
    Go(missions);
    Shoot("marks-missions");
    EXPECT_FALSE(IsThere("UIHolder/GameMissionLayer/Tabs/TgDaily/Notice"));
    EXPECT_TRUE(IsThere("UIHolder/GameMissionLayer/Tabs/TgChallenge/Notice"));
    Go("UIHolder/GameMissionLayer/AnimatedTitle/BtnClose");

    EXPECT_TRUE(IsThere(friends + "/BG/TextBg/Image"));
    Go(friends);
    Shoot("marks-friends");
    EXPECT_TRUE(IsThere("UIHolder/GameFriendLayer/CommonToggleGroup/TgRequest/Notice"));
    Go("UIHolder/GameFriendLayer/AnimatedTitle/BtnClose");

    const std::string mails = town + "Functions/BtnMails", letters = "UIHolder/GameMailListLayer/";
    EXPECT_TRUE(IsThere(mails + "/BG/TextBg/Image"));
    Go(mails);
    Go(letters + "Tabs/TgHistory");
    Go(letters + "AnimatedTitle/BtnClose");
    Go(mails);
    Shoot("marks-mails");
    EXPECT_TRUE(IsThere(letters + "Tabs/TgUnread/Notice")) << "the old ones are still open";
    Go(letters + "AnimatedTitle/BtnClose");

    const std::string tabs = "Home/TopUIHolder/ChatingCanvas/Bg/CommonTagGroup/";
    auto& chat = Service<ChatController>();
    chat.SetSelectedChannel(ChatController::kChatRoomGuild);
    chat.sendMessage(ChatController::kChatRoomBoardcast, "Hello!");
    PlayUntil([&] { return IsThere(town + "BtnChating/Badge"); });
    Go(town + "BtnChating");
    Shoot("marks-chat");
    EXPECT_TRUE(IsThere(tabs + "TgBoardcast/Notice"));
    Go(tabs + "TgBoardcast");
    EXPECT_FALSE(IsThere(tabs + "TgBoardcast/Notice"));
    EXPECT_FALSE(IsThere(town + "BtnChating/Badge"));
    chat.sendMessage(ChatController::kChatRoomGuild, "Hello!");
    PlayUntil([&] { return IsThere(tabs + "TgGuild/Notice"); });
    Shoot("marks-chat-alliance");
    Go(tabs + "TgGuild");
    EXPECT_FALSE(IsThere(tabs + "TgGuild/Notice"));
}

TEST_F(Marks, ComeAlsoWhileThePlayerWaitsInTheTown) {
    constexpr int64_t hour = 3600;
    int64_t endOfContest = 0;
    Enter([&](practice::Account& account) {
        HasPlayedForWeeks(account);
        // Today's reward has come, so no letter waits.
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
    const std::string egg = menu + "Buttons/BtnCastle/Mark";
    const std::string prize = town + "Functions/BtnSpRanking/BG/TextBg/Image";
    EXPECT_FALSE(IsThere(egg));
    for (const auto& [button, tab] :
         {std::pair("BtnMission", "GameMissionLayer/Tabs/TgChallenge"),
          {"BtnMails", "GameMailListLayer/Tabs/TgUnread"},
          {"BtnFriends", "GameFriendLayer/CommonToggleGroup/TgRequest"}}) {
        EXPECT_FALSE(IsThere(town + "Functions/" + button + "/BG/TextBg/Image")) << button;
        Go(town + "Functions/" + button);
        EXPECT_TRUE(IsThere("UIHolder/" + std::string(tab)));
        EXPECT_FALSE(IsThere("UIHolder/" + std::string(tab) + "/Notice")) << tab;
        SceneManager::Instance().getScene()->OnBackPressed();
        app.PlayFor(2);
    }
    LetTimePass(hour);
    PlayUntil([&] { return IsThere(egg); });
    EXPECT_FALSE(IsThere(prize));
    LetTimePass(static_cast<double>(endOfContest - practice::Now()) + 60);
    PlayUntil([&] { return IsThere(prize); });
}

}  // namespace
}  // namespace ruvo
