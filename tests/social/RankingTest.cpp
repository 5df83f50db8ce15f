#include <gmock/gmock.h>

#include "connection/model/ServerLink.h"
#include "connection/model/answers/SocialAnswers.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/ServerTime.h"
#include "definitions/rows/Social.h"
#include "player/model/ProfileManager.h"
#include "practice-server/requests/Requests.h"
#include "social/lobby/GameInvitationLayer.h"
#include "social/lobby/PVPTeamSelectHUD.h"
#include "social/model/FriendsManager.h"
#include "social/model/RescueProfile.h"
#include "social/model/SPRankingMgr.h"
#include "social/ranking/PlayerRankGridViewItem.h"
#include "social/ranking/PlayerRankingLayer.h"
#include "social/ranking/SpRankingLayer.h"
#include "tests/screens/GameWithServer.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "wire/BodyText.h"
#include "wire/records/DungeonRecords.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

std::string GetText(const host::Node& node, std::string_view path) {
    return node.Find(path)->Get<UIText>()->GetText();
}

struct PlayerRankingScreen : GameWithServer {
    static constexpr int32_t trophies = 50;

    void CreatePlayersWithMoreTrophies(int count) const {
        practice::Accounts accounts(folder / "accounts");
        for (int i = 0; i < count; ++i) {
            practice::Account& player = accounts.Create("", "Somebody else");
            player.profile.trophies = trophies + 1;
            accounts.Save(player);
        }
    }
    /// Starts the game, and waits for the ranking of the 100 top players.
    void OpenRanking() {
        StartGameWithoutTown(
            [](practice::Account& account) { account.profile.trophies = trophies; });
        screen = &Open<PlayerRankingLayer>("PlayerRankingLayer").GetNode();
        RunUntil([&] { return !GetVisibleNames().empty(); });
    }
    std::vector<std::string> GetVisibleNames() const {
        std::vector<std::string> names;
        for (const auto* const row : screen->GetAllInChildren<PlayerRankGridViewItem>()) {
            if (row->GetNode().IsActiveInHierarchy())
                names.push_back(GetText(row->GetNode(), "Player/Text"));
        }
        return names;
    }

    const host::Node* screen = nullptr;
};

TEST_F(PlayerRankingScreen, ShowsPlayersNearOwnRank) {
    constexpr int topRankingSize = 100;
    CreatePlayersWithMoreTrophies(topRankingSize);
    OpenRanking();
    finger.Tap(*screen->Find("btnMyRank"));
    EXPECT_EQ(GetText(*screen, "Tip/txt"), LanguageMgr::getText("alliance/ranking/near100"));
    RunUntil([&] { return std::ranges::count(GetVisibleNames(), "Ada") == 1; });
}

TEST_F(PlayerRankingScreen, ShowsFirstPlaceAsOrdinalNumber) {
    OpenRanking();
    const host::Node& firstRow = screen->GetInChildren<GridView>()->GetCell(0)->GetNode();
    EXPECT_EQ(GetText(firstRow, "Player/Text"), "Ada");
    EXPECT_EQ(GetText(firstRow, "RankObj/txtRank"), "1<size=20>st</size>");
}

/// A fixture with the screen of the monthly contests.
struct ContestScreen : GameWithServer {
    /// Starts the game and opens the screen. Ada has taken part in all contests.
    void OpenContest() {
        StartGame([](practice::Account& account) {
            AddWeeksOfProgress(account);
            for (const auto& contest : Service<StaticDataContainer>().SPRankingSchedules())
                AddResult(account, contest.id, 7);
        });
        OpenScreen();
        WaitForRanking();
    }
    void OpenScreen() { screen = &Open<SpRankingLayer>("SPRankingLayer").GetNode(); }
    static void AddResult(practice::Account& account, int32_t contest, int32_t points) {
        account.profile.rankingHistory->push_back({.scheduleid = contest, .value = points});
    }
    void WaitForRanking(std::source_location location = std::source_location::current()) {
        RunUntil([] { return !Service<SPRankingMgr>().GetRankingList().empty(); }, location);
        app.RunFor(0.5);
    }
    void OpenPreviousContest() { finger.Tap(*screen->Find("btnL/btnLeft")); }
    bool CanOpenNextContest() const { return screen->Find("btnR/btnRight")->IsActive(); }
    void SkipToNextMonth() {
        constexpr int64_t minute = 60;
        const int64_t end = Service<SPRankingMgr>().GetCurrentScheduleData().endDate;
        SkipSeconds(static_cast<double>(end - practice::Now() + minute));
    }
    /// Switches from the ranking to the rewards. The list scrolls to the player's reward.
    void OpenRewards() {
        finger.Tap(*screen->Find("Content/SelfRankGroup/btnSwitchUI"));
        const host::Node& rewards = *screen->Find("Content/RewardGroup");
        RunUntil([&] { return rewards.IsActive(); });
        app.RunFor(0.5);
    }
    /// Returns the button for claiming a reward, or null if the reward isn't visible. Tier 0 is for
    /// the winner.
    const host::Node* FindClaimButton(int tier) const {
        const GridView& rewards = *screen->Find("Content/RewardGroup/UI_GridView")->Get<GridView>();
        const GridViewItem* const reward = rewards.GetCell(tier);
        return reward ? reward->GetNode().Find("Bg/btnClaim") : nullptr;
    }
    bool CanClaim(int tier) const {
        const host::Node* const claimButton = FindClaimButton(tier);
        return claimButton && claimButton->IsActive();
    }
    /// Returns the message that replaces the ranking if it is empty.
    std::string GetMessage() const {
        return GetText(*screen, "Content/RankingGroup/Nobody/Empty/Text");
    }

    const host::Node* screen = nullptr;
};

/// A fixture in which Ada came fourth in the previous contest, and also takes part in the current
/// one.
struct ContestReward : ContestScreen {
    ContestReward() {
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
        const auto contests = Service<StaticDataContainer>().SPRankingSchedules();
        const auto current = std::ranges::find_if(
            contests, [](const auto& contest) { return practice::Now() <= contest.endDate; });
        AddResult(account, std::prev(current)->id, points);
        AddResult(account, current->id, points);
    }
    /// Claims the reward for the previous contest.
    void ClaimReward() {
        OpenScreen();
        OpenPreviousContest();
        WaitForRanking();
        OpenRewards();
        constexpr int tierOfFourthPlace = 2;
        const host::Node* const claimButton = FindClaimButton(tierOfFourthPlace);
        ASSERT_TRUE(claimButton) << "the list should scroll to the player's reward";
        const int32_t initialGems = Me().Gems();
        finger.Tap(*claimButton);
        // The page requests the month's result again, and ignores taps meanwhile.
        RunUntil([&] {
            return Me().Gems() > initialGems &&
                   !Service<ServerLink>().pendingRequests.IsPlayerWaiting();
        });
        finger.Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
        app.RunFor(0.5);
    }
    static bool HasHomeBadge() {
        return ObjectExists("UIHolder/HomeDefaultLayer/Functions/BtnSpRanking/BG/TextBg/Image");
    }
};

TEST_F(ContestReward, BadgesLeadToPreviousContest) {
    EXPECT_TRUE(HasHomeBadge());
    OpenScreen();
    WaitForRanking();
    const host::Node& previousContestBadge = *screen->Find("btnL/btnLeft/Notice");
    const host::Node& rewardBadge = *screen->Find("Content/SelfRankGroup/btnSwitchUI/Notice");
    EXPECT_TRUE(previousContestBadge.IsActive());
    EXPECT_FALSE(rewardBadge.IsActive());

    OpenPreviousContest();
    WaitForRanking();
    EXPECT_FALSE(previousContestBadge.IsActive());
    EXPECT_TRUE(rewardBadge.IsActive());
}

TEST_F(ContestReward, ClaimingRewardRemovesHomeBadge) {
    EXPECT_TRUE(HasHomeBadge());
    ClaimReward();
    EXPECT_TRUE(SceneManager::Instance().getScene()->OnBackPressed());
    RunUntil([] { return Current() == "HomeDefaultLayer"; });
    RunUntil([] { return !HasHomeBadge(); });
}

TEST_F(ContestScreen, RewardsBecomeClaimableWhenMonthEnds) {
    constexpr int winnersTier = 0;
    OpenContest();
    OpenRewards();
    EXPECT_FALSE(CanClaim(winnersTier));
    SkipToNextMonth();
    RunUntil([&] { return CanClaim(winnersTier); });
}

TEST_F(ContestScreen, NextContestCanBeOpenedWhenMonthEnds) {
    OpenContest();
    const int32_t viewedContest = Service<SPRankingMgr>().CurrentScheduleID();
    EXPECT_FALSE(CanOpenNextContest());
    SkipToNextMonth();
    RunUntil([&] { return CanOpenNextContest(); });
    EXPECT_EQ(Service<SPRankingMgr>().CurrentScheduleID(), viewedContest);
}

TEST_F(ContestScreen, EmptyRankingInvitesOnlyToRunningContests) {
    StartGame();
    OpenScreen();
    RunUntil([&] { return GetMessage() == LanguageMgr::getText("ranking/none"); });
    OpenPreviousContest();
    RunUntil([&] { return GetMessage() == LanguageMgr::getText("ranking/over"); });
}

TEST_F(ContestScreen, MessageSaysThatNoContestExists) {
    Json tables = ReadStaticData();
    tables.erase("spRankingSchedules");
    Service<StaticDataContainer>().Replace(tables);
    StartGame();
    OpenScreen();
    EXPECT_TRUE(screen->Find("Content/RankingGroup/Nobody")->IsActive());
    EXPECT_EQ(GetMessage(), LanguageMgr::getText("monthly/none"));
    EXPECT_FALSE(screen->Find("Content/SelfRankGroup")->IsActive());
}

/// A fixture with the page that lists captives, a random rival and friends who are online, in this
/// order. There is no server, and requests are only recorded.
struct DuelList : GameWithData {
    static constexpr int32_t minute = 60, hour = 60 * minute;

    DuelList() {
        SignIn();
        Service<ServerTime>().UpdateServerTime(practice::Now());
        auto& link = Service<ServerLink>();
        link.isConnected = [] { return true; };
        link.showLoadingIndicator = [] {};
        link.sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentRequests.push_back(FormatBodyText(body));
        };
        Team team(0);
        team.UpdateMember({"r1", "r2", "r3"});
        Me().Teams().SetTeam({team});
        page.Show();
        link.pendingRequests.FailAll();
        ReceiveCaptives({});
        sentRequests.clear();
    }
    /// Simulates the server's response to a request for the list.
    void ReceiveCaptives(const std::vector<RescueProfile>& captives) {
        NotificationHelper::Instance().notice(NotificationDef::kEventSearchResqueResponse,
                                              captives);
        app.RunFor(0.5);
    }
    /// Adds a row for a captive who comes home after `seconds`.
    void ReceiveCaptive(int32_t seconds) {
        MPResqueRivalData captive;
        captive.kidnappedruvoid = "r1";
        captive.kidnappedpetid = 1;
        captive.kidnappedendtime = Service<ServerTime>().NowTicks() + seconds;
        ReceiveCaptives({RescueProfile(captive)});
    }
    /// Opens the popup for bringing the captive in the first row home sooner.
    void OpenBoostPopup() {
        finger.Tap(*GetRow(0).Find("JailGroup/IconLocator"));
        app.RunFor(0.5);
    }
    void PayGems() {
        OpenBoostPopup();
        finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
    }
    void WatchVideo(AdsResult result) {
        OpenBoostPopup();
        finger.Tap("HatchBoostHUD/Bg/Buttons/Video/BtnVideo");
        NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, result);
        HUDController::DismissLoadingHUD();
        app.RunFor(0.5);
    }
    /// Simulates the server's response to a payment or a video.
    static void ConfirmEarlierReturn() {
        NotificationHelper::Instance().notice(NotificationDef::kEventReceivedReduceKidnapTime,
                                              RuvoList());
    }
    static std::shared_ptr<Friend> AddFriend() {
        ProfileValues card;
        card.uniqueId = card.alias = "Hana";
        card.defaultPetId = 6;
        const auto hana =
            std::make_shared<Friend>(card, Friend::FriendRelationShip::kRelationAcept, false);
        Me().Friends().addFriends({hana});
        return hana;
    }
    void SetOnline(Friend& player, bool isOnline) {
        player.SetIsOnline(isOnline, 0);
        NotificationHelper::Instance().notice(NotificationDef::kEventFriendOnlineStatusChange);
        app.RunFor(0.5);
    }
    void Challenge(int row) {
        finger.Tap(*GetRow(row).Find("btn"));
        app.RunFor(0.5);
    }
    static std::string GetQuestion() {
        const auto* const popup = HUDController::Instance().findHUD<CommonHUD>();
        return popup ? GetText(popup->GetNode(), "Bg/ContentContainer/Container/Text") : "";
    }

    void TouchList() {
        // The list can't be refreshed in the first second.
        app.RunFor(1);
        finger.Press(host::Finger::GetCenter(list.GetNode()));
    }

    void PullDown(float distance) {
        finger.MoveBy({0, -distance}, 0.4);
        app.RunFor(0.3);
    }
    float GetArrowAngle() const { return pullIndicator.Find("Arrow")->transform.EulerAngles().z; }

    int CountRows() const { return page.numberOfItems(list); }
    const host::Node& GetRow(int index) const { return list.GetCell(index)->GetNode(); }

    host::Finger finger;
    std::vector<std::string> sentRequests;
    GameInvitationLayer& page =
        host::CreateFromTemplate<GameInvitationLayer>("UILayer/GameInvitationLayer", &canvas);
    GridView& list = *page.GetNode().GetInChildren<GridView>();
    const host::Node& pullIndicator = *list.GetNode().Find("Pull");
};

TEST_F(DuelList, CaptiveShowsTimeUntilReturn) {
    ReceiveCaptive(2 * hour + minute / 2);
    EXPECT_EQ(GetText(GetRow(0), "JailGroup/txtTime"), "Home in 2h");
    app.AdvanceFrame(minute);
    EXPECT_EQ(GetText(GetRow(0), "JailGroup/txtTime"), "Home in 1h");
}

TEST_F(DuelList, EarlierReturnCostsOneGemPerTenMinutes) {
    ReceiveCaptive(119 * minute);
    OpenBoostPopup();
    const host::Node& popup = *Service<host::Scenes>().FindNodeByPath("HatchBoostHUD");
    EXPECT_EQ(GetText(popup, "Bg/Buttons/Gems/txtCost"), "11")
        << "incomplete 10 minutes should be free";
}

TEST_F(DuelList, PlayerCanPayForEarlierReturn) {
    ReceiveCaptive(2 * hour);
    PayGems();
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr("r1")));
}

TEST_F(DuelList, SkippedVideoDoesNotBringCaptiveHome) {
    ReceiveCaptive(2 * hour);
    WatchVideo(AdsResult::Skipped);
    EXPECT_THAT(sentRequests, IsEmpty());
    WatchVideo(AdsResult::Finish);
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr("r1")));
}

TEST_F(DuelList, NoMessageConfirmsPayment) {
    ReceiveCaptive(2 * hour);
    PayGems();
    ConfirmEarlierReturn();
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(DuelList, MessageConfirmsRewardForVideo) {
    ReceiveCaptive(2 * hour);
    WatchVideo(AdsResult::Finish);
    ConfirmEarlierReturn();
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
}

TEST_F(DuelList, ContainsOnlyFriendsWhoAreOnline) {
    const auto hana = AddFriend();
    SetOnline(*hana, false);
    EXPECT_EQ(CountRows(), 1);
    SetOnline(*hana, true);
    EXPECT_EQ(CountRows(), 2);
}

TEST_F(DuelList, InvitingFriendNeedsConfirmation) {
    SetOnline(*AddFriend(), true);
    Challenge(1);
    EXPECT_THAT(GetQuestion(), HasSubstr("Hana"));
    EXPECT_THAT(sentRequests, IsEmpty());
}

TEST_F(DuelList, QuestionAboutFriendIncludesCampWarning) {
    SetOnline(*AddFriend(), true);
    Me().UpdateItems({{.category = Def::ItemCategory::RuvoSnapshotCapacity, .quantity = 0}});
    Challenge(1);
    EXPECT_THAT(GetQuestion(), HasSubstr(LanguageMgr::getText("pvp/campFull")));
}

TEST_F(DuelList, SearchingRandomRivalWarnsThatCampIsFull) {
    Me().UpdateItems({{.category = Def::ItemCategory::RuvoSnapshotCapacity, .quantity = 0}});
    Challenge(0);
    EXPECT_EQ(GetQuestion(), LanguageMgr::getText("aggression/campFull"));
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_NE(HUDController::Instance().findHUD<PVPTeamSelectHUD>(), nullptr);
}

TEST_F(DuelList, ArrowTurnsWhenListIsPulledFarEnough) {
    TouchList();
    PullDown(60);
    EXPECT_TRUE(pullIndicator.IsActive());
    EXPECT_NEAR(GetArrowAngle(), 0, 1);
    PullDown(300);
    EXPECT_NEAR(GetArrowAngle(), 180, 1);
}

TEST_F(DuelList, PullIndicatorStaysUntilServerResponds) {
    TouchList();
    PullDown(360);
    finger.Release();
    app.RunFor(1);
    EXPECT_THAT(sentRequests, SizeIs(1));
    EXPECT_TRUE(pullIndicator.Find("Waiting")->IsActiveInHierarchy());

    Service<ServerLink>().pendingRequests.FailOldest({});
    app.RunFor(1);
    EXPECT_FALSE(pullIndicator.IsActive());
}

}  // namespace
}  // namespace ruvo
