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
    static const host::Node& GetRow(std::string_view list, int index) {
        // Looked up each time, since lists reuse their cells for other rows.
        return Service<host::Scenes>()
            .FindNodeByPath(list)
            ->Get<GridView>()
            ->GetCell(index)
            ->GetNode();
    }
    static std::string GetText(const host::Node& node, std::string_view path) {
        return node.Find(path)->Get<UIText>()->GetText();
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
    app.RunFor(0.5);
    SaveScreenshot("ranking");
    finger.Tap("UIHolder/PlayerRankingLayer/btnMyRank");
    app.RunFor(1);
    const host::Node& firstRow =
        GetRow("UIHolder/PlayerRankingLayer/Content/UI_RefreshGridView", 0);
    EXPECT_EQ(GetText(firstRow, "RankObj/txtRank"), "1<size=20>st</size>");
    EXPECT_EQ(GetText(firstRow, "Player/Text"), "Ada");
}

TEST_F(Rankings, HomeShowsBadgeForMonthlyRewards) {
    const auto addResults = [](practice::Account& account, int32_t points) {
        const auto schedules = Service<StaticDataContainer>().SPRankingSchedules();
        const auto currentSchedule = std::ranges::find_if(
            schedules, [](const auto& schedule) { return practice::Now() <= schedule.endDate; });
        for (const int32_t id : {std::prev(currentSchedule)->id, currentSchedule->id}) {
            account.profile.rankingHistory->push_back({id, 0, 0, points});
        }
    };
    // The reward for fourth place is below the visible part of the page.
    {
        practice::Accounts accounts(folder / "accounts");
        for (const char* const name : {"Bea", "Cleo", "Dan"}) {
            practice::Account& other = accounts.Create(name, name);
            addResults(other, 8);
            accounts.Save(other);
        }
    }
    StartGame([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        addResults(account, 7);
    });
    const host::Node& homeScreen =
        *Service<host::Scenes>().FindNodeByPath("UIHolder/HomeDefaultLayer");
    const host::Node& notice = *homeScreen.Find("Functions/BtnSpRanking/BG/TextBg/Image");
    EXPECT_TRUE(notice.IsActive());
    app.RunFor(0.5);
    SaveScreenshot("month-town");
    const auto& contests = Service<SPRankingMgr>();
    auto& screen = Open<SpRankingLayer>("SPRankingLayer");
    ASSERT_GT(contests.GetScheduleLimitCount(), 1);
    RunUntil([&] { return !contests.GetRankingList().empty(); });
    app.RunFor(0.5);
    SaveScreenshot("month");
    const std::string path = "UIHolder/SPRankingLayer/";
    EXPECT_FALSE(screen.GetNode().Find("btnR/btnRight")->IsActive());
    const auto hasRewardBadge = [&](std::string_view button) {
        return screen.GetNode().Find(button)->Find("Notice")->IsActive();
    };
    const std::string rewardsButton = "Content/SelfRankGroup/btnSwitchUI";
    EXPECT_TRUE(hasRewardBadge("btnL/btnLeft"));
    EXPECT_FALSE(hasRewardBadge(rewardsButton));
    finger.Tap(path + "btnL/btnLeft");
    RunUntil([&] { return !contests.GetRankingList().empty(); });
    app.RunFor(0.5);
    SaveScreenshot("month-before");
    EXPECT_FALSE(hasRewardBadge("btnL/btnLeft"));
    EXPECT_TRUE(hasRewardBadge(rewardsButton));
    finger.Tap(path + rewardsButton);
    const auto& rewards = *screen.GetNode().Find("Content/RewardGroup");
    RunUntil([&] { return rewards.IsActive(); });
    app.RunFor(0.5);
    SaveScreenshot("month-rewards");
    // Last month's reward can be claimed.
    const int32_t gems = Me().Gems();
    const GridViewItem* const ownReward = rewards.Find("UI_GridView")->Get<GridView>()->GetCell(2);
    ASSERT_TRUE(ownReward) << "the list starts at the player's reward";
    finger.Tap(*ownReward->GetNode().Find("Bg/btnClaim"));
    // The page requests the month's result again, and ignores taps meanwhile.
    RunUntil([&] {
        return Me().Gems() > gems && !Service<ServerLink>().pendingRequests.IsPlayerWaiting();
    });
    app.RunFor(0.5);
    SaveScreenshot("month-claimed");
    finger.Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
    app.RunFor(0.5);
    EXPECT_TRUE(SceneManager::Instance().getScene()->OnBackPressed());
    RunUntil([&] { return Current() == "HomeDefaultLayer" && !notice.IsActive(); });
}

TEST_F(Rankings, RewardsBecomeClaimableWhenMonthEnds) {
    StartGame([](practice::Account& account) {
        AddWeeksOfProgress(account);
        for (const auto& schedule : Service<StaticDataContainer>().SPRankingSchedules()) {
            account.profile.rankingHistory->push_back({schedule.id, 0, 0, 7});
        }
    });
    const auto& contests = Service<SPRankingMgr>();
    const host::Node& screen = Open<SpRankingLayer>("SPRankingLayer").GetNode();
    RunUntil([&] { return !contests.GetRankingList().empty(); });
    finger.Tap("UIHolder/SPRankingLayer/Content/SelfRankGroup/btnSwitchUI");
    const host::Node& rewards = *screen.Find("Content/RewardGroup");
    RunUntil([&] { return rewards.IsActive(); });
    const auto canClaim = [&] {
        const GridViewItem* const firstReward =
            rewards.Find("UI_GridView")->Get<GridView>()->GetCell(0);
        return firstReward && firstReward->GetNode().Find("Bg/btnClaim")->IsActive();
    };
    EXPECT_FALSE(canClaim());

    constexpr int64_t minute = 60;
    const int64_t remainingSeconds = contests.GetCurrentScheduleData().endDate - practice::Now();
    const int32_t viewed = contests.CurrentScheduleID();
    SkipSeconds(static_cast<double>(remainingSeconds + minute));
    RunUntil(canClaim);
    SaveScreenshot("month-ended");
    EXPECT_EQ(contests.CurrentScheduleID(), viewed);
    EXPECT_TRUE(screen.Find("btnR/btnRight")->IsActive()) << "the new month is available";
}

TEST_F(Rankings, EmptyRankingInvitesOnlyToRunningContests) {
    StartGame();
    const auto& screen = Open<SpRankingLayer>("SPRankingLayer").GetNode();
    const auto getMessage = [&] {
        return GetText(screen, "Content/RankingGroup/Nobody/Empty/Text");
    };
    RunUntil([&] { return getMessage() == LanguageMgr::getText("ranking/none"); });
    finger.Tap("UIHolder/SPRankingLayer/btnL/btnLeft");
    RunUntil([&] { return getMessage() == LanguageMgr::getText("ranking/over"); });
    app.RunFor(0.5);
    SaveScreenshot("month-over");
}

TEST_F(Rankings, ShowMessageIfNoContestExists) {
    Json tables = ReadStaticData();
    tables.erase("spRankingSchedules");
    Service<StaticDataContainer>().Replace(tables);
    StartGame();
    const auto& screen = Open<SpRankingLayer>("SPRankingLayer").GetNode();
    app.RunFor(1);
    SaveScreenshot("month-none");
    EXPECT_TRUE(screen.Find("Content/RankingGroup/Nobody")->IsActive());
    EXPECT_EQ(GetText(screen, "Content/RankingGroup/Nobody/Empty/Text"),
              LanguageMgr::getText("monthly/none"));
    EXPECT_FALSE(screen.Find("Content/SelfRankGroup")->IsActive());
}

TEST_F(Rankings, CaptivesCanBeFreedForGems) {
    StartGame([this](practice::Account& account) {
        AddWeeksOfProgress(account);
        practice::Accounts accounts(folder / "accounts");
        practice::Account& captor = accounts.Create("", "Kim");
        accounts.Save(captor);
        MPRuvoStruct& captive = *account.profile.ruvos->back();
        captive.lastStatus = RuvoStatus::kKidnapped;
        account.captives[*captive.uid] = {captor.Id(), practice::Now() + 7230};
    });
    auto& screen = Open<GameInvitationLayer>("GameInvitationLayer");
    auto& grid = *screen.GetNode().GetInChildren<GridView>();
    RunUntil([&] { return screen.numberOfItems(grid) == 2; });
    app.RunFor(0.5);
    SaveScreenshot("captive");
    const auto& left = *GetRow("UIHolder/GameInvitationLayer/Content/UI_RefreshGridView", 0)
                            .Find("JailGroup/txtTime")
                            ->Get<host::Text>();
    EXPECT_EQ(left.GetText(), "Home in 2h");
    SkipSeconds(60);
    EXPECT_EQ(left.GetText(), "Home in 1h");
    const auto openBoostPopup = [&] {
        finger.Tap(*GetRow("UIHolder/GameInvitationLayer/Content/UI_RefreshGridView", 0)
                        .Find("JailGroup/IconLocator"));
        app.RunFor(0.5);
    };
    openBoostPopup();
    finger.Tap("HatchBoostHUD/Bg/Buttons/Video/BtnVideo");
    NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, AdsResult::Skipped);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting())
        << "the advert was skipped";
    HUDController::DismissLoadingHUD();
    app.RunFor(0.5);
    openBoostPopup();
    SaveScreenshot("captive-boost");
    const host::Node& gems =
        *Service<host::Scenes>().FindNodeByPath("HatchBoostHUD/Bg/Buttons/Gems");
    EXPECT_EQ(gems.Find("txtCost")->Get<host::Text>()->GetText(), "11")
        << "the price for two hours";
    finger.Tap(*gems.Find("BtnGem"));
    RunUntil([&] { return screen.numberOfItems(grid) == 1; });
    EXPECT_EQ(HUDController::Instance().findHUD<CommonHUD>(), nullptr)
        << "no message about a finished video is shown";
}

TEST_F(Rankings, InvitationsListAvailablePlayers) {
    StartGame([](practice::Account& account) { AddWeeksOfProgress(account); });
    ProfileValues card;
    card.uniqueId = "u7";
    card.alias = "Hana";
    card.defaultPetId = 6;
    Me().Friends().addFriends(
        {std::make_shared<Friend>(card, Friend::FriendRelationShip::kRelationAcept, true)});
    auto& screen = Open<GameInvitationLayer>("GameInvitationLayer");
    auto& grid = *screen.GetNode().GetInChildren<GridView>();
    RunUntil([&] { return screen.numberOfItems(grid) == 2; });
    for (const bool isOnline : {false, true}) {
        Me().Friends().getFriendProfile("u7")->SetIsOnline(isOnline, 0);
        NotificationHelper::Instance().notice(NotificationDef::kEventFriendOnlineStatusChange);
        EXPECT_EQ(screen.numberOfItems(grid), isOnline ? 2 : 1)
            << "friends can be invited as soon as they are online";
    }
    app.RunFor(0.5);
    SaveScreenshot("invitations");
    finger.Tap(*GetRow("UIHolder/GameInvitationLayer/Content/UI_RefreshGridView", 1).Find("btn"));
    app.RunFor(0.5);
    SaveScreenshot("invite");
    finger.Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(0.5);

    // The same question appears for every rival.
    Me().UpdateItems({{44, Def::ItemCategory::RuvoSnapshotCapacity, 0}});
    const auto getConfirmation = [&](int row) {
        finger.Tap(
            *GetRow("UIHolder/GameInvitationLayer/Content/UI_RefreshGridView", row).Find("btn"));
        app.RunFor(0.5);
        SaveScreenshot("invite-camp-full" + std::to_string(row));
        return Service<host::Scenes>()
            .FindNodeByPath("TroviHUD/Bg/ContentContainer/Container/Text")
            ->Get<UIText>()
            ->GetText();
    };
    EXPECT_THAT(getConfirmation(1), testing::HasSubstr(LanguageMgr::getText("pvp/campFull")));
    finger.Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(0.5);
    EXPECT_EQ(getConfirmation(0), LanguageMgr::getText("aggression/campFull"));
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_NE(HUDController::Instance().findHUD<PVPTeamSelectHUD>(), nullptr);
}

TEST_F(Rankings, PullToRefreshIndicatorShowsProgress) {
    StartGame([](practice::Account& account) { AddWeeksOfProgress(account); });
    auto& screen = Open<GameInvitationLayer>("GameInvitationLayer");
    const auto& grid = *screen.GetNode().GetInChildren<GridView>();
    RunUntil([&] { return screen.numberOfItems(*screen.GetNode().GetInChildren<GridView>()) > 0; });
    const host::Node& pullIndicator = *grid.GetNode().Find("Pull");
    const auto getArrowRotation = [&] {
        return pullIndicator.Find("Arrow")->transform.EulerAngles().z;
    };
    // Holds back the requests, as if the server were slow.
    auto& link = Service<ServerLink>();
    const auto deliver = link.sendMessage;
    std::vector<std::pair<InnerGamePacketType, MessageBody>> heldRequests;
    link.sendMessage = [&](InnerGamePacketType type, MessageBody body) {
        heldRequests.emplace_back(type, std::move(body));
    };

    app.RunFor(1.5);
    finger.Press(host::Finger::GetCenter(grid.GetNode()));
    finger.MoveBy({0, -60});
    EXPECT_TRUE(pullIndicator.IsActive());
    EXPECT_EQ(getArrowRotation(), 0);
    SaveScreenshot("pull-begun");
    finger.MoveBy({0, -300}, 0.4);
    app.RunFor(0.3);
    EXPECT_NEAR(getArrowRotation(), 180, 1);
    SaveScreenshot("pull");
    finger.Release();
    RunUntil([&] { return !heldRequests.empty(); });
    app.RunFor(0.3);
    SaveScreenshot("pull-waits");
    EXPECT_TRUE(pullIndicator.Find("Waiting")->IsActiveInHierarchy());
    for (auto& [type, body] : heldRequests) deliver(type, std::move(body));
    link.sendMessage = deliver;
    RunUntil([&] { return !pullIndicator.IsActive(); });
}

}  // namespace
}  // namespace ruvo
