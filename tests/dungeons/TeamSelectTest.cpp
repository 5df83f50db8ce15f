#include <gmock/gmock.h>

#include "app/model/LocalDataMgr.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/Team.h"
#include "definitions/Icons.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/chapters/TeamSelectLayer.h"
#include "player/model/ProfileManager.h"
#include "practice-server/GameObjects.h"
#include "tests/screens/GameWithServer.h"
#include "tests/wire/Hex.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

struct TeamSelection : GameWithServer {
    void Enter(const PracticeGame::Prepare& prepare) {
        GameWithServer::StartGame([&](practice::Account& account) {
            AddWeeksOfProgress(account);
            for (int32_t boost : {139, 140, 141}) {
                account.AddItem(practice::MakeItem(boost, 2, account.Id()));
            }
            prepare(account);
        });
        // Records requests instead of sending them.
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentRequests.push_back(ToHex(Decompress(body)));
        };
        // The last double fever boost was used up in the previous battle.
        Me().UpdateItems({{Def::DoubleFever, Def::ItemCategory::DoubleFever, 0}});
        LocalDataMgr::Instance().ActiveDoubleFever = true;
        const DungeonLevelData* const level =
            Service<StaticDataContainer>().GetDungeonLevelDataByID(101);
        Open<TeamSelectLayer>("TeamSelectLayer", {{TeamSelectLayer::kSelectedLevel, level}});
    }
    void ActivateBoost(int place) {
        finger.Tap("UIHolder/TeamSelectLayer/Container/ItemGroup/Item (" + std::to_string(place) +
                   ")/UIButton");
        app.RunFor(0.5);
        SaveScreenshot("team-boost");
        finger.Tap("UseItemHUD/Bg/Buttons/BtnConfirm");
        app.RunFor(0.5);
    }
    void TapFight() {
        finger.Tap("UIHolder/TeamSelectLayer/Container/btnFight");
        app.RunFor(0.5);
    }

    std::vector<std::string> sentRequests;
};

TEST_F(TeamSelection, BoostsAreSentInDisplayOrder) {
    // This battle doesn't require free capacity for partners.
    Enter([](practice::Account& account) { account.profile.coupleRuvoCapacity = 0; });
    SaveScreenshot("team-select");
    // The next level opens with the team that was selected last.
    for (const auto& [button, team] : {std::pair("btnNext", 1), {"btnPre", 0}}) {
        finger.Tap(std::string("UIHolder/TeamSelectLayer/Container/TeamIdx/") + button);
        EXPECT_EQ(LocalDataMgr::Instance().BattleSelectTeamIdx, team);
    }
    ActivateBoost(2);
    ActivateBoost(0);
    SaveScreenshot("team-select-boosts");
    TapFight();
    EXPECT_THAT(sentRequests,
                testing::ElementsAre(
                    "84a77465616d69647800a964756e67656f6e696465a87573656974656d7392cc8bcc8da4"
                    "74797065cd03e9"));
}

TEST_F(TeamSelection, DisplayedTeamFightsDespiteDuelSelection) {
    Enter([](practice::Account& account) {
        account.FindRuvo(*account.profile.teams->front().uids->front())->lifePoint = 0;
    });
    TapFight();
    Me().Teams().SetLastSelectedTeam(3);
    finger.Tap("ZeroLpHUD/Bg/Buttons/BtnRight");
    const std::string firstTeam = "a77465616d69647800";
    EXPECT_THAT(sentRequests, testing::ElementsAre(testing::HasSubstr(firstTeam)));
}

TEST_F(TeamSelection, ShowsOnlyMissionsOfSelectedLevel) {
    Enter([](practice::Account&) {});
    const auto& missions = *Service<host::Scenes>().FindNodeByPath(
        "UIHolder/TeamSelectLayer/Container/Content/Container/Details/Mission/MissionTarget");
    const auto count = [&] {
        int visibleCount = 0;
        for (const UIText* const text : missions.GetAllInChildren<UIText>()) {
            visibleCount += text->GetNode().IsActiveInHierarchy();
        }
        return visibleCount;
    };
    EXPECT_EQ(count(), 3);
    DungeonLevelData level = *Service<StaticDataContainer>().GetDungeonLevelDataByID(102);
    level.dungeonMissions.resize(1);
    Open<TeamSelectLayer>("TeamSelectLayer", {{TeamSelectLayer::kSelectedLevel, &level}});
    app.RunFor(0.5);
    SaveScreenshot("team-select-one-mission");
    EXPECT_EQ(count(), 1);
}

TEST_F(TeamSelection, ChallengeShowsFavouredSpecies) {
    Enter([](practice::Account&) {});
    const std::string favouredPath = "UIHolder/TeamSelectLayer/Container/DungeonTitle/Favoured";
    EXPECT_FALSE(ObjectExists(favouredPath));
    const auto& challenge = **Service<StaticDataContainer>().GetDungeonChapterData().Find(1002);
    Open<TeamSelectLayer>("TeamSelectLayer",
                          {{TeamSelectLayer::kSelectedLevel, &challenge.levels.front()}});
    app.RunFor(0.5);
    SaveScreenshot("team-challenge");
    const host::Node& favoured = *Service<host::Scenes>().FindNodeByPath(favouredPath);
    EXPECT_EQ(favoured.Find("UIText")->Get<UIText>()->GetText(), "25% stronger here");
    constexpr int32_t cindle = 1, dribblet = 10;
    EXPECT_EQ(favoured.Find("0")->Get<host::Image>()->GetSprite(), Def::GetBattleRuvoIcon(cindle));
    EXPECT_EQ(favoured.Find("3")->Get<host::Image>()->GetSprite(),
              Def::GetBattleRuvoIcon(dribblet));
}

TEST_F(TeamSelection, CapturedMemberWarningTakesPrecedence) {
    Enter([](practice::Account& account) {
        const auto& team = *account.profile.teams->front().uids;
        account.FindRuvo(*team[0])->lastStatus = RuvoStatus::kKidnapped;
        account.FindRuvo(*team[1])->lifePoint = 0;
    });
    SaveScreenshot("team-select-tired");
    TapFight();
    SaveScreenshot("team-captured");
    ASSERT_NE(HUDController::Instance().findHUD<CommonHUD>(), nullptr);
    finger.Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(0.5);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    EXPECT_TRUE(sentRequests.empty());
}

TEST_F(TeamSelection, ExpiredEventCannotBeEntered) {
    Enter([](practice::Account&) {});
    const auto& chapters = Service<StaticDataContainer>().GetDungeonChapterData();
    const DungeonChapterData& expiredEvent = **chapters.Find(1001);
    Open<TeamSelectLayer>("TeamSelectLayer",
                          {{TeamSelectLayer::kSelectedLevel, &expiredEvent.levels.front()}});
    Service<ServerTime>().UpdateServerTime(expiredEvent.endTime);
    TapFight();
    SaveScreenshot("team-event-over");
    EXPECT_TRUE(HUDController::Instance().findHUD<CommonHUD>());
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.Contains(
        InnerGamePacketType::kGameEnterDungeonRequest));
}

TEST_F(TeamSelection, CancellingRepeatsTutorialStep) {
    Enter([](practice::Account& account) {
        account.profile.tutorialStep = 1;
        account.FindRuvo(*account.profile.teams->front().uids->front())->lifePoint = 0;
    });
    auto& tutorial = Service<TutorialMgr>();
    constexpr int32_t fightStep = 7;
    tutorial.PushSpecificUi(fightStep);
    app.RunFor(0.5);
    TapFight();
    EXPECT_EQ(tutorial.GetCurrentStep(), fightStep + 1);
    finger.Tap("ZeroLpHUD/Bg/BtnCloseHUD");
    app.RunFor(0.5);
    EXPECT_EQ(tutorial.GetCurrentStep(), fightStep);
}

}  // namespace
}  // namespace ruvo
