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
#include "tutorial/model/TutorialMgr.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "wire/BodyText.h"

namespace ruvo {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct TeamSelection : GameWithServer {
    /// Starts the game with two of each boost, and opens the screen for the first level.
    void Enter(const PracticeGame::Prepare& prepare = [](practice::Account&) {}) {
        StartGame([&](practice::Account& account) {
            AddWeeksOfProgress(account);
            for (const int32_t boost :
                 {Def::DoubleExpMoney, Def::DoubleFever, Def::FriendlyCommand}) {
                account.AddItem(practice::MakeItem(boost, 2, account.Id()));
            }
            prepare(account);
        });
        // Records requests instead of sending them.
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentRequests.push_back(FormatBodyText(body));
        };
        // The last double fever boost was used up in the previous battle.
        Me().UpdateItems({{Def::DoubleFever, Def::ItemCategory::DoubleFever, 0}});
        LocalDataMgr::Instance().ActiveDoubleFever = true;
        constexpr int32_t firstLevel = 101;
        OpenLevel(*Service<StaticDataContainer>().GetDungeonLevelDataByID(firstLevel));
    }
    void OpenLevel(const DungeonLevelData& level) {
        Open<TeamSelectLayer>("TeamSelectLayer", {{TeamSelectLayer::kSelectedLevel, &level}});
        app.RunFor(0.5);
    }
    static const DungeonChapterData& FindChapter(int32_t id) {
        return **Service<StaticDataContainer>().GetDungeonChapterData().Find(id);
    }
    /// Taps a button, and waits until popups have opened or closed.
    void Tap(std::string_view path) {
        finger.Tap(path);
        app.RunFor(0.5);
    }
    void ActivateBoost(int place) {
        Tap(Format("UIHolder/TeamSelectLayer/Container/ItemGroup/Item ({0})/UIButton", place));
        Tap("UseItemHUD/Bg/Buttons/BtnConfirm");
    }
    void TapFight() { Tap("UIHolder/TeamSelectLayer/Container/btnFight"); }
    void FightDespiteMissingLifePoints() { Tap("ZeroLpHUD/Bg/Buttons/BtnRight"); }

    /// The sent requests, formatted as JSON.
    std::vector<std::string> sentRequests;
};

TEST_F(TeamSelection, BoostsAreSentInDisplayOrder) {
    // This battle doesn't require free capacity for partners.
    Enter([](practice::Account& account) { account.profile.coupleRuvoCapacity = 0; });
    constexpr int firstPlace = 0;
    constexpr int lastPlace = 2;
    ActivateBoost(lastPlace);
    ActivateBoost(firstPlace);

    TapFight();

    EXPECT_THAT(sentRequests,
                ElementsAre(AllOf(HasSubstr(R"("teamidx":0,"dungeonid":101)"),
                                  HasSubstr(Format(R"("useitems":[{0},{1}])", Def::DoubleExpMoney,
                                                   Def::FriendlyCommand)))));
}

TEST_F(TeamSelection, SelectedTeamIsRemembered) {
    Enter();
    const auto& selectedTeam = LocalDataMgr::Instance().BattleSelectTeamIdx;
    finger.Tap("UIHolder/TeamSelectLayer/Container/TeamIdx/btnNext");
    EXPECT_EQ(selectedTeam, 1);
    finger.Tap("UIHolder/TeamSelectLayer/Container/TeamIdx/btnPre");
    EXPECT_EQ(selectedTeam, 0);
}

TEST_F(TeamSelection, DisplayedTeamFightsDespiteDuelSelection) {
    Enter([](practice::Account& account) {
        account.FindRuvo(*account.profile.teams->front().uids->front())->lifePoint = 0;
    });
    TapFight();

    // Before the player answers the warning, another team is selected for a duel.
    constexpr int32_t duelTeam = 3;
    Me().Teams().SetLastSelectedTeam(duelTeam);
    FightDespiteMissingLifePoints();

    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr(R"("teamidx":0)")));
}

TEST_F(TeamSelection, ShowsOnlyMissionsOfSelectedLevel) {
    Enter();
    const auto& missions = *Service<host::Scenes>().FindNodeByPath(
        "UIHolder/TeamSelectLayer/Container/Content/Container/Details/Mission/MissionTarget");
    const auto countVisible = [&] {
        return std::ranges::count_if(missions.GetAllInChildren<UIText>(), [](const UIText* text) {
            return text->GetNode().IsActiveInHierarchy();
        });
    };
    EXPECT_EQ(countVisible(), 3);

    constexpr int32_t secondLevel = 102;
    DungeonLevelData level = *Service<StaticDataContainer>().GetDungeonLevelDataByID(secondLevel);
    level.dungeonMissions.resize(1);
    OpenLevel(level);
    EXPECT_EQ(countVisible(), 1);
}

TEST_F(TeamSelection, ChallengeShowsFavouredSpecies) {
    Enter();
    const std::string favouredPath = "UIHolder/TeamSelectLayer/Container/DungeonTitle/Favoured";
    EXPECT_FALSE(ObjectExists(favouredPath)) << "the first level isn't a challenge";

    constexpr int32_t challenge = 1002;
    OpenLevel(FindChapter(challenge).levels.front());
    ASSERT_TRUE(ObjectExists(favouredPath));
    const host::Node& favoured = *Service<host::Scenes>().FindNodeByPath(favouredPath);
    EXPECT_EQ(favoured.Find("UIText")->Get<UIText>()->GetText(), "25% stronger here");
    const auto getIcon = [&](std::string_view place) {
        return favoured.Find(place)->Get<host::Image>()->GetSprite();
    };
    constexpr int32_t cindle = 1;
    constexpr int32_t dribblet = 10;
    EXPECT_EQ(getIcon("0"), Def::GetBattleRuvoIcon(cindle));
    EXPECT_EQ(getIcon("3"), Def::GetBattleRuvoIcon(dribblet));
}

TEST_F(TeamSelection, CapturedMemberWarningTakesPrecedence) {
    Enter([](practice::Account& account) {
        const auto& team = *account.profile.teams->front().uids;
        account.FindRuvo(*team[0])->lastStatus = RuvoStatus::kKidnapped;
        account.FindRuvo(*team[1])->lifePoint = 0;
    });
    TapFight();
    ASSERT_NE(HUDController::Instance().findHUD<CommonHUD>(), nullptr);

    // Declining doesn't lead to the question about missing life points.
    Tap("TroviHUD/Bg/Buttons/BtnNo");
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    EXPECT_THAT(sentRequests, IsEmpty());
}

TEST_F(TeamSelection, ExpiredEventCannotBeEntered) {
    Enter();
    constexpr int32_t eggHunt = 1001;
    const DungeonChapterData& event = FindChapter(eggHunt);
    OpenLevel(event.levels.front());
    Service<ServerTime>().UpdateServerTime(event.endTime);
    TapFight();
    EXPECT_NE(HUDController::Instance().findHUD<CommonHUD>(), nullptr);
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

    Tap("ZeroLpHUD/Bg/BtnCloseHUD");
    EXPECT_EQ(tutorial.GetCurrentStep(), fightStep);
}

}  // namespace
}  // namespace ruvo
