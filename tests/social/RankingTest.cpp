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
#include "tests/screens/AtHome.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

struct Rankings : AtHome {
    static const host::Node& Row(std::string_view list, int index) {
        // Looked up each time, since lists reuse their cells for other rows.
        return Service<host::Scenes>()
            .FindNodeByPath(list)
            ->Get<GridView>()
            ->GetCell(index)
            ->GetNode();
    }
    static std::string TextOf(const host::Node& node, std::string_view path) {
        return node.Find(path)->Get<UIText>()->GetText();
    }
};

TEST_F(Rankings, ShowBestPlayersAndOwnRank) {
    Enter([](practice::Account& account) {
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
    const host::Node& first = Row("UIHolder/PlayerRankingLayer/Content/UI_RefreshGridView", 0);
    EXPECT_EQ(TextOf(first, "RankObj/txtRank"), "1<size=20>st</size>");
    EXPECT_EQ(TextOf(first, "Player/Text"), "Ada");
}

TEST_F(Rankings, HomeShowsBadgeForMonthlyRewards) {
    const auto takePart = [](practice::Account& account, int32_t points) {
        const auto schedules = Service<StaticDataContainer>().SPRankingSchedules();
        const auto present = std::ranges::find_if(
            schedules, [](const auto& schedule) { return practice::Now() <= schedule.endDate; });
        for (const int32_t id : {std::prev(present)->id, present->id}) {
            account.profile.rankingHistory->push_back({id, 0, 0, points});
        }
    };
    // The reward for fourth place is below the visible part of the page.
    {
        practice::Accounts accounts(folder / "accounts");
        for (const char* const name : {"Bea", "Cleo", "Dan"}) {
            practice::Account& other = accounts.Create(name, name);
            takePart(other, 8);
            accounts.Save(other);
        }
    }
    Enter([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        takePart(account, 7);
    });
    const host::Node& town = *Service<host::Scenes>().FindNodeByPath("UIHolder/HomeDefaultLayer");
    const host::Node& notice = *town.Find("Functions/BtnSpRanking/BG/TextBg/Image");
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
    const auto leadsToReward = [&](std::string_view button) {
        return screen.GetNode().Find(button)->Find("Notice")->IsActive();
    };
    const std::string toRewards = "Content/SelfRankGroup/btnSwitchUI";
    EXPECT_TRUE(leadsToReward("btnL/btnLeft"));
    EXPECT_FALSE(leadsToReward(toRewards));
    finger.Tap(path + "btnL/btnLeft");
    RunUntil([&] { return !contests.GetRankingList().empty(); });
    app.RunFor(0.5);
    SaveScreenshot("month-before");
    EXPECT_FALSE(leadsToReward("btnL/btnLeft"));
    EXPECT_TRUE(leadsToReward(toRewards));
    finger.Tap(path + toRewards);
    const auto& rewards = *screen.GetNode().Find("Content/RewardGroup");
    RunUntil([&] { return rewards.IsActive(); });
    app.RunFor(0.5);
    SaveScreenshot("month-rewards");
    // Last month's reward can be claimed.
    const int32_t gems = Me().Gems();
    const GridViewItem* const own = rewards.Find("UI_GridView")->Get<GridView>()->GetCell(2);
    ASSERT_TRUE(own) << "the list starts at the player's reward";
    finger.Tap(*own->GetNode().Find("Bg/btnClaim"));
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
    Enter([](practice::Account& account) {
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
        const GridViewItem* const first = rewards.Find("UI_GridView")->Get<GridView>()->GetCell(0);
        return first && first->GetNode().Find("Bg/btnClaim")->IsActive();
    };
    EXPECT_FALSE(canClaim());

    constexpr int64_t minute = 60;
    const int64_t rest = contests.GetCurrentScheduleData().endDate - practice::Now();
    const int32_t viewed = contests.CurrentScheduleID();
    SkipSeconds(static_cast<double>(rest + minute));
    RunUntil(canClaim);
    SaveScreenshot("month-ended");
    EXPECT_EQ(contests.CurrentScheduleID(), viewed);
    EXPECT_TRUE(screen.Find("btnR/btnRight")->IsActive()) << "the new month is available";
}

TEST_F(Rankings, EmptyPageInvitesOnlyToRunningContests) {
    Enter();
    const auto& screen = Open<SpRankingLayer>("SPRankingLayer").GetNode();
    const auto says = [&] { return TextOf(screen, "Content/RankingGroup/Nobody/Empty/Text"); };
    RunUntil([&] { return says() == LanguageMgr::getText("ranking/none"); });
    finger.Tap("UIHolder/SPRankingLayer/btnL/btnLeft");
    RunUntil([&] { return says() == LanguageMgr::getText("ranking/over"); });
    app.RunFor(0.5);
    SaveScreenshot("month-over");
}

TEST_F(Rankings, ShowMessageIfThereIsNoContest) {
    Json tables = ReadStaticData();
    tables.erase("spRankingSchedules");
    Service<StaticDataContainer>().Replace(tables);
    Enter();
    const auto& screen = Open<SpRankingLayer>("SPRankingLayer").GetNode();
    app.RunFor(1);
    SaveScreenshot("month-none");
    EXPECT_TRUE(screen.Find("Content/RankingGroup/Nobody")->IsActive());
    EXPECT_EQ(TextOf(screen, "Content/RankingGroup/Nobody/Empty/Text"),
              LanguageMgr::getText("monthly/none"));
    EXPECT_FALSE(screen.Find("Content/SelfRankGroup")->IsActive());
}

TEST_F(Rankings, CaptivesCanBeFreedForGems) {
    Enter([this](practice::Account& account) {
        AddWeeksOfProgress(account);
        practice::Accounts others(folder / "accounts");
        practice::Account& captor = others.Create("", "Kim");
        others.Save(captor);
        MPRuvoStruct& captive = *account.profile.ruvos->back();
        captive.lastStatus = RuvoStatus::kKidnapped;
        account.captives[*captive.uid] = {captor.Id(), practice::Now() + 7230};
    });
    auto& screen = Open<GameInvitationLayer>("GameInvitationLayer");
    auto& grid = *screen.GetNode().GetInChildren<GridView>();
    RunUntil([&] { return screen.numberOfItems(grid) == 2; });
    app.RunFor(0.5);
    SaveScreenshot("captive");
    const auto& left = *Row("UIHolder/GameInvitationLayer/Content/UI_RefreshGridView", 0)
                            .Find("JailGroup/txtTime")
                            ->Get<host::Text>();
    EXPECT_EQ(left.GetText(), "Home in 2h");
    SkipSeconds(60);
    EXPECT_EQ(left.GetText(), "Home in 1h");
    const auto choose = [&] {
        finger.Tap(*Row("UIHolder/GameInvitationLayer/Content/UI_RefreshGridView", 0)
                        .Find("JailGroup/IconLocator"));
        app.RunFor(0.5);
    };
    choose();
    finger.Tap("HatchBoostHUD/Bg/Buttons/Video/BtnVideo");
    NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, AdsResult::Skipped);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting())
        << "the advert was skipped";
    HUDController::DismissLoadingHUD();
    app.RunFor(0.5);
    choose();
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
    Enter([](practice::Account& account) { AddWeeksOfProgress(account); });
    ProfileValues card;
    card.uniqueID = "u7";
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
    finger.Tap(*Row("UIHolder/GameInvitationLayer/Content/UI_RefreshGridView", 1).Find("btn"));
    app.RunFor(0.5);
    SaveScreenshot("invite");
    finger.Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(0.5);

    // The same question appears for every rival.
    Me().UpdateItems({{44, Def::ItemCategory::RuvoSnapshotCapacity, 0}});
    const auto ask = [&](int row) {
        finger.Tap(
            *Row("UIHolder/GameInvitationLayer/Content/UI_RefreshGridView", row).Find("btn"));
        app.RunFor(0.5);
        SaveScreenshot("invite-camp-full" + std::to_string(row));
        return Service<host::Scenes>()
            .FindNodeByPath("TroviHUD/Bg/ContentContainer/Container/Text")
            ->Get<UIText>()
            ->GetText();
    };
    EXPECT_THAT(ask(1), testing::HasSubstr(LanguageMgr::getText("pvp/campFull")));
    finger.Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(0.5);
    EXPECT_EQ(ask(0), LanguageMgr::getText("aggression/campFull"));
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_NE(HUDController::Instance().findHUD<PVPTeamSelectHUD>(), nullptr);
}

TEST_F(Rankings, PullToRefreshShowsItsState) {
    Enter([](practice::Account& account) { AddWeeksOfProgress(account); });
    auto& screen = Open<GameInvitationLayer>("GameInvitationLayer");
    const auto& grid = *screen.GetNode().GetInChildren<GridView>();
    RunUntil([&] { return screen.numberOfItems(*screen.GetNode().GetInChildren<GridView>()) > 0; });
    const host::Node& sign = *grid.GetNode().Find("Pull");
    const auto turn = [&] { return sign.Find("Arrow")->transform.EulerAngles().z; };
    // Holds back the requests, as if the server were slow.
    auto& link = Service<ServerLink>();
    const auto deliver = link.deliver;
    std::vector<std::pair<InnerGamePacketType, MessageBody>> held;
    link.deliver = [&](InnerGamePacketType type, MessageBody body) {
        held.emplace_back(type, std::move(body));
    };

    app.RunFor(1.5);
    finger.Press(host::Finger::GetCenter(grid.GetNode()));
    finger.MoveBy({0, -60});
    EXPECT_TRUE(sign.IsActive());
    EXPECT_EQ(turn(), 0);
    SaveScreenshot("pull-begun");
    finger.MoveBy({0, -300}, 0.4);
    app.RunFor(0.3);
    EXPECT_NEAR(turn(), 180, 1);
    SaveScreenshot("pull");
    finger.Release();
    RunUntil([&] { return !held.empty(); });
    app.RunFor(0.3);
    SaveScreenshot("pull-waits");
    EXPECT_TRUE(sign.Find("Waiting")->IsActiveInHierarchy());
    for (auto& [type, body] : held) deliver(type, std::move(body));
    link.deliver = deliver;
    RunUntil([&] { return !sign.IsActive(); });
}

}  // namespace
}  // namespace ruvo
