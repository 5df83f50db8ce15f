#include <gmock/gmock.h>

#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/rows/Social.h"
#include "player/model/ProfileManager.h"
#include "practice-server/requests/Requests.h"
#include "social/lobby/GameInvitationLayer.h"
#include "social/lobby/PVPTeamSelectHUD.h"
#include "social/model/FriendsManager.h"
#include "social/model/SPRankingMgr.h"
#include "social/ranking/PlayerRankingLayer.h"
#include "social/ranking/SpRankingLayer.h"
#include "tests/screens/GameWithServer.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

struct Rankings : GameWithServer {
    static std::string GetText(const host::Node& node, std::string_view path) {
        return node.Find(path)->Get<UIText>()->GetText();
    }

    // The monthly contest

    const host::Node& OpenContest() { return Open<SpRankingLayer>("SPRankingLayer").GetNode(); }
    void WaitForRanking(std::source_location location = std::source_location::current()) {
        RunUntil([] { return !Service<SPRankingMgr>().GetRankingList().empty(); }, location);
        app.RunFor(0.5);
    }
    /// Switches from the ranking to the rewards. Returns their list, which scrolls to the player's
    /// reward.
    GridView& ShowRewards(const host::Node& contestScreen) {
        finger.Tap(*contestScreen.Find("Content/SelfRankGroup/btnSwitchUI"));
        const host::Node& rewards = *contestScreen.Find("Content/RewardGroup");
        RunUntil([&] { return rewards.IsActive(); });
        app.RunFor(0.5);
        return *rewards.Find("UI_GridView")->Get<GridView>();
    }
};

TEST_F(Rankings, ShowBestPlayersAndOwnRank) {
    StartGame([](practice::Account& account) {
        AddWeeksOfProgress(account);
        account.profile.trophies = 50;
    });
    auto& screen = Open<PlayerRankingLayer>("PlayerRankingLayer");
    auto& grid = *screen.GetNode().GetInChildren<GridView>();
    RunUntil([&] { return screen.numberOfItems(grid) > 0; });
    finger.Tap("UIHolder/PlayerRankingLayer/btnMyRank");
    app.RunFor(1);
    EXPECT_EQ(GetText(screen.GetNode(), "Tip/txt"),
              LanguageMgr::getText("alliance/ranking/near100"));
    const host::Node& firstRow = grid.GetCell(0)->GetNode();
    EXPECT_EQ(GetText(firstRow, "RankObj/txtRank"), "1<size=20>st</size>");
    EXPECT_EQ(GetText(firstRow, "Player/Text"), "Ada");
}

/// A fixture in which Ada came fourth in the previous monthly contest, and also takes part in the
/// current one.
struct MonthlyReward : Rankings {
    MonthlyReward() {
        {
            practice::Accounts accounts(folder / "accounts");
            for (const char* const name : {"Bea", "Cleo", "Dan"}) {
                practice::Account& other = accounts.Create(name, name);
                AddResults(other, 8);
                accounts.Save(other);
            }
        }
        StartGame([](practice::Account& account) {
            AddWeeksOfProgress(account);
            AddResults(account, 7);
        });
    }
    static void AddResults(practice::Account& account, int32_t points) {
        const auto schedules = Service<StaticDataContainer>().SPRankingSchedules();
        const auto currentSchedule = std::ranges::find_if(
            schedules, [](const auto& schedule) { return practice::Now() <= schedule.endDate; });
        for (const int32_t id : {std::prev(currentSchedule)->id, currentSchedule->id}) {
            account.profile.rankingHistory->push_back({.scheduleid = id, .value = points});
        }
    }
};

TEST_F(MonthlyReward, HasBadgesUntilItIsClaimed) {
    const host::Node& homeBadge = *Service<host::Scenes>()
                                       .FindNodeByPath("UIHolder/HomeDefaultLayer")
                                       ->Find("Functions/BtnSpRanking/BG/TextBg/Image");
    EXPECT_TRUE(homeBadge.IsActive());
    const host::Node& screen = OpenContest();
    WaitForRanking();
    const host::Node& olderContestsBadge = *screen.Find("btnL/btnLeft/Notice");
    const host::Node& rewardBadge = *screen.Find("Content/SelfRankGroup/btnSwitchUI/Notice");
    EXPECT_FALSE(screen.Find("btnR/btnRight")->IsActive()) << "there is no newer contest";
    EXPECT_TRUE(olderContestsBadge.IsActive());
    EXPECT_FALSE(rewardBadge.IsActive()) << "the current contest has no reward yet";

    finger.Tap(*screen.Find("btnL/btnLeft"));
    WaitForRanking();
    EXPECT_FALSE(olderContestsBadge.IsActive());
    EXPECT_TRUE(rewardBadge.IsActive());

    constexpr int tierOfFourthPlace = 2;
    const GridViewItem* const ownReward = ShowRewards(screen).GetCell(tierOfFourthPlace);
    ASSERT_TRUE(ownReward) << "the list scrolls to the player's reward";
    const int32_t initialGems = Me().Gems();
    finger.Tap(*ownReward->GetNode().Find("Bg/btnClaim"));
    // The page requests the month's result again, and ignores taps meanwhile.
    RunUntil([&] {
        return Me().Gems() > initialGems &&
               !Service<ServerLink>().pendingRequests.IsPlayerWaiting();
    });
    finger.Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
    app.RunFor(0.5);
    EXPECT_TRUE(SceneManager::Instance().getScene()->OnBackPressed());
    RunUntil([&] { return Current() == "HomeDefaultLayer" && !homeBadge.IsActive(); });
}

TEST_F(Rankings, RewardsBecomeClaimableWhenMonthEnds) {
    StartGame([](practice::Account& account) {
        AddWeeksOfProgress(account);
        for (const auto& schedule : Service<StaticDataContainer>().SPRankingSchedules()) {
            account.profile.rankingHistory->push_back({.scheduleid = schedule.id, .value = 7});
        }
    });
    const host::Node& screen = OpenContest();
    WaitForRanking();
    const GridView& rewards = ShowRewards(screen);
    const auto canClaim = [&] {
        const GridViewItem* const firstReward = rewards.GetCell(0);
        return firstReward && firstReward->GetNode().Find("Bg/btnClaim")->IsActive();
    };
    EXPECT_FALSE(canClaim());

    constexpr int64_t minute = 60;
    const auto& contests = Service<SPRankingMgr>();
    const int64_t remainingSeconds = contests.GetCurrentScheduleData().endDate - practice::Now();
    const int32_t viewedContest = contests.CurrentScheduleID();
    SkipSeconds(static_cast<double>(remainingSeconds + minute));
    RunUntil(canClaim);
    EXPECT_EQ(contests.CurrentScheduleID(), viewedContest);
    EXPECT_TRUE(screen.Find("btnR/btnRight")->IsActive()) << "the new month is available";
}

TEST_F(Rankings, EmptyRankingInvitesOnlyToRunningContests) {
    StartGame();
    const host::Node& screen = OpenContest();
    const auto getMessage = [&] {
        return GetText(screen, "Content/RankingGroup/Nobody/Empty/Text");
    };
    RunUntil([&] { return getMessage() == LanguageMgr::getText("ranking/none"); });
    finger.Tap("UIHolder/SPRankingLayer/btnL/btnLeft");
    RunUntil([&] { return getMessage() == LanguageMgr::getText("ranking/over"); });
}

TEST_F(Rankings, ShowMessageIfNoContestExists) {
    Json tables = ReadStaticData();
    tables.erase("spRankingSchedules");
    Service<StaticDataContainer>().Replace(tables);
    StartGame();
    const host::Node& screen = OpenContest();
    EXPECT_TRUE(screen.Find("Content/RankingGroup/Nobody")->IsActive());
    EXPECT_EQ(GetText(screen, "Content/RankingGroup/Nobody/Empty/Text"),
              LanguageMgr::getText("monthly/none"));
    EXPECT_FALSE(screen.Find("Content/SelfRankGroup")->IsActive());
}

/// A fixture with the page that lists captives, a random rival and friends, in this order.
struct DuelList : GameWithServer {
    /// Opens the page and waits until it has `rowCount` rows.
    void OpenPage(int rowCount, std::source_location location = std::source_location::current()) {
        page = &Open<GameInvitationLayer>("GameInvitationLayer");
        RunUntil([&] { return CountRows() == rowCount; }, location);
        app.RunFor(0.5);
    }
    static std::shared_ptr<Friend> AddOnlineFriend() {
        ProfileValues card;
        card.uniqueId = card.alias = "Hana";
        card.defaultPetId = 6;
        const auto hana =
            std::make_shared<Friend>(card, Friend::FriendRelationShip::kRelationAcept, true);
        Me().Friends().addFriends({hana});
        return hana;
    }

    GridView& List() const { return *page->GetNode().GetInChildren<GridView>(); }
    int CountRows() const { return page->numberOfItems(List()); }
    /// Must be called again after each change, since lists reuse their cells for other rows.
    const host::Node& GetRow(int index) const { return List().GetCell(index)->GetNode(); }

    GameInvitationLayer* page = nullptr;
};

TEST_F(DuelList, CaptivesComeHomeSoonerForGems) {
    constexpr int minute = 60, hour = 60 * minute;
    StartGame([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        practice::Accounts accounts(folder / "accounts");
        practice::Account& captor = accounts.Create("", "Kim");
        accounts.Save(captor);
        MPRuvoStruct& captive = *account.profile.ruvos->back();
        captive.lastStatus = RuvoStatus::kKidnapped;
        account.captives[*captive.uid] = {captor.Id(), practice::Now() + 2 * hour + minute / 2};
    });
    OpenPage(2);
    const auto& timeText = *GetRow(0).Find("JailGroup/txtTime")->Get<host::Text>();
    EXPECT_EQ(timeText.GetText(), "Home in 2h");
    SkipSeconds(minute);
    EXPECT_EQ(timeText.GetText(), "Home in 1h");

    const auto openBoostPopup = [&] {
        finger.Tap(*GetRow(0).Find("JailGroup/IconLocator"));
        app.RunFor(0.5);
    };
    // The player first chooses an advert, but skips it.
    openBoostPopup();
    finger.Tap("HatchBoostHUD/Bg/Buttons/Video/BtnVideo");
    NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, AdsResult::Skipped);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting());
    HUDController::DismissLoadingHUD();
    app.RunFor(0.5);

    openBoostPopup();
    const host::Node& gems =
        *Service<host::Scenes>().FindNodeByPath("HatchBoostHUD/Bg/Buttons/Gems");
    EXPECT_EQ(gems.Find("txtCost")->Get<host::Text>()->GetText(), "11")
        << "one gem for each full 10 minutes of the 119 minutes that are left";
    finger.Tap(*gems.Find("BtnGem"));
    RunUntil([&] { return CountRows() == 1; });
    EXPECT_EQ(HUDController::Instance().findHUD<CommonHUD>(), nullptr)
        << "no message about a finished video is shown";
}

TEST_F(DuelList, FriendsCanBeInvitedWhileOnline) {
    StartGame(AddWeeksOfProgress);
    const auto hana = AddOnlineFriend();
    OpenPage(2);
    const auto setOnline = [&](bool isOnline) {
        hana->SetIsOnline(isOnline, 0);
        NotificationHelper::Instance().notice(NotificationDef::kEventFriendOnlineStatusChange);
    };
    setOnline(false);
    EXPECT_EQ(CountRows(), 1);
    setOnline(true);
    EXPECT_EQ(CountRows(), 2);
    app.RunFor(0.5);
    finger.Tap(*GetRow(1).Find("btn"));
    EXPECT_TRUE(ObjectExists("TroviHUD")) << "the player has to confirm the invitation";
}

TEST_F(DuelList, OneQuestionAlsoWarnsThatCampIsFull) {
    StartGame(AddWeeksOfProgress);
    AddOnlineFriend();
    OpenPage(2);
    Me().UpdateItems({{.category = Def::ItemCategory::RuvoSnapshotCapacity, .quantity = 0}});
    const auto getQuestion = [&](int row) {
        finger.Tap(*GetRow(row).Find("btn"));
        return Service<host::Scenes>()
            .FindNodeByPath("TroviHUD/Bg/ContentContainer/Container/Text")
            ->Get<UIText>()
            ->GetText();
    };
    constexpr int randomRival = 0, onlineFriend = 1;
    EXPECT_THAT(getQuestion(onlineFriend),
                testing::HasSubstr(LanguageMgr::getText("pvp/campFull")));
    finger.Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(0.5);
    EXPECT_EQ(getQuestion(randomRival), LanguageMgr::getText("aggression/campFull"));
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_NE(HUDController::Instance().findHUD<PVPTeamSelectHUD>(), nullptr);
}

TEST_F(DuelList, PullToRefreshIndicatorShowsProgress) {
    StartGame(AddWeeksOfProgress);
    OpenPage(1);
    const host::Node& pullIndicator = *List().GetNode().Find("Pull");
    const auto getArrowRotation = [&] {
        return pullIndicator.Find("Arrow")->transform.EulerAngles().z;
    };
    // Holds back the player's requests, as if the server were slow.
    auto& link = Service<ServerLink>();
    const auto deliver = link.sendMessage;
    std::vector<std::pair<InnerGamePacketType, MessageBody>> heldRequests;
    link.sendMessage = [&](InnerGamePacketType type, MessageBody body) {
        heldRequests.emplace_back(type, std::move(body));
    };

    // The arrow turns once the list has been pulled far enough.
    finger.Press(host::Finger::GetCenter(List().GetNode()));
    finger.MoveBy({0, -60});
    EXPECT_TRUE(pullIndicator.IsActive());
    EXPECT_EQ(getArrowRotation(), 0);
    finger.MoveBy({0, -300}, 0.4);
    app.RunFor(0.3);
    EXPECT_NEAR(getArrowRotation(), 180, 1);

    // The indicator stays until the server has responded.
    finger.Release();
    RunUntil([&] { return !heldRequests.empty(); });
    app.RunFor(0.3);
    EXPECT_TRUE(pullIndicator.Find("Waiting")->IsActiveInHierarchy());
    for (auto& [type, body] : heldRequests) deliver(type, std::move(body));
    link.sendMessage = deliver;
    RunUntil([&] { return !pullIndicator.IsActive(); });
}

}  // namespace
}  // namespace ruvo
