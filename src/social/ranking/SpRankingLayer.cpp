#include "social/ranking/SpRankingLayer.h"

#include "base/Text.h"
#include "core/DateTimeHelper.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/ServerTime.h"
#include "definitions/def/Screens.h"
#include "dungeons/model/QuestManager.h"
#include "player/model/ProfileManager.h"
#include "social/model/SPRankingMgr.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/widgets/Badge.h"

namespace ruvo {

namespace {

SPRankingMgr& GetRankingManager() {
    return Service<SPRankingMgr>();
}

std::string FormatDateTime(int64_t moment) {
    const auto date = DateTimeHelper::FromUnixTime(moment).GetParts();
    return Format("{0:00}-{1:00}-{2:0000} {3:00}:{4:00}", date.day, date.month, date.year,
                  date.hour, date.minute);
}

}  // namespace

void SpRankingLayer::OnCreated() {
    UIBaseView::OnCreated();
    uiRankGridview->SetDelegates(*this);
    uiRewardGridView->SetDelegates(*this);
    uiRankGridview->setRefreshGridViewDelegate(this);
    Listen(btnSwitchUI->Clicked, [this] {
        isShowRank = !isShowRank;
        RefreshData();
    });
    Listen(btnLeft->Clicked, [this] { ChangeMonth(1); });
    Listen(btnRight->Clicked, [this] { ChangeMonth(-1); });
}

void SpRankingLayer::Show() {
    UIBaseView::Show();
    GetRankingManager().OnDateChange();
    if (!std::exchange(hasChangedEnvironment, true)) {
        EnvReplaceMgr::Instance().PushEnv(Def::GameLobbyMain);
    }
    isShowRank = true;
    const bool hasContests = GetRankingManager().GetScheduleLimitCount() > 0;
    for (host::Node* const part : {&*tip, &*dock}) part->SetActive(hasContests);
    // These parts stay hidden until the server has responded.
    for (host::Node* const part : {&*selfRankGroup, &*rectRewardGroup}) part->SetActive(false);
    rectRankingGroup->SetActive(!hasContests);
    if (hasContests) {
        UpdateArrows();
        return ShowSchedule();
    }
    txtEmptyList->SetLangKey("monthly/none");
    uiRankGridview->reloadData(true);
}

void SpRankingLayer::OnEnabled() {
    auto& bus = NotificationHelper::Instance();
    KeepWhileEnabled(bus.On(NotificationDef::kEventOnReceiveSPRankingList, [this] {
        rankingData = GetRankingManager().GetRankingList();
        RefreshView();
    }));
    KeepWhileEnabled(
        bus.On(NotificationDef::kEventOnClaimSPRankingReward, [this] { RefreshData(); }));
    KeepWhileEnabled(bus.On(NotificationDef::kEventOnUpdateSPRankingHistory,
                            [this] { OnReceiveRankingHistory(); }));
    // Quests also change at the start of a new day, when a contest may have ended.
    ListenWhileEnabled(Me().Quests().OnQuestStateChanged, [this](const QuestList&) {
        const bool couldClaim = GetRankingManager().CanClaimCurrentMonth();
        if (GetRankingManager().OnDateChangeWhileViewed()) UpdateArrows();
        const bool canClaim = GetRankingManager().CanClaimCurrentMonth();
        const bool isCounting = canClaim && currentHistory &&
                                currentHistory->status == Def::SPRankingStatus::Calculating;
        if (!isShowRank && (canClaim != couldClaim || isCounting)) RefreshData();
    });
}

void SpRankingLayer::OnViewDidShow() {
    ChangeMonth(0);
}

void SpRankingLayer::Hide() {
    if (std::exchange(hasChangedEnvironment, false)) {
        if (auto* const environments = EnvReplaceMgr::TryGetInstance()) environments->Back();
    }
    UIBaseView::Hide();
}

void SpRankingLayer::ChangeMonth(int32_t count) {
    const bool isThere =
        GetRankingManager().SetCurrentScheduleIdx(GetRankingManager().CurrentScheduleIdx() + count);
    UpdateArrows();
    if (isThere) RefreshData();
}

void SpRankingLayer::UpdateArrows() {
    const int32_t viewed = GetRankingManager().CurrentScheduleIdx();
    btnRight->GetNode().SetActive(viewed > 0);
    btnLeft->GetNode().SetActive(viewed < GetRankingManager().GetScheduleLimitCount() - 1);
}

void SpRankingLayer::RefreshData() {
    if (GetRankingManager().GetScheduleLimitCount() == 0) return;
    if (isShowRank) return GetRankingManager().RequestMoreRankingList();
    Me().SPRankHistory().RequestHistory();
}

void SpRankingLayer::OnReceiveRankingHistory() {
    currentHistory = Me().SPRankHistory().GetCurrentHistoryData();
    rewardsData = GetRankingManager().GetCurrentScheduleData().rewardsList;
    RefreshView();
}

void SpRankingLayer::RefreshView() {
    btnSwitchUI->setText(
        LanguageMgr::getText(isShowRank ? "monthly/btn/checkrewards" : "monthly/btn/checkrank"));
    ShowSchedule();
    ShowSelfRank();
    UpdateBadges();
    selfRankGroup->SetActive(true);
    rectRankingGroup->SetActive(isShowRank);
    rectRewardGroup->SetActive(!isShowRank);
    isShowRank ? uiRankGridview->reloadData(true) : ShowRewards();
}

void SpRankingLayer::ShowRewards() {
    uiRewardGridView->reloadData(true);
    const auto own = std::ranges::find_if(rewardsData, [this](const auto& tier) {
        return GetCurrentRewardStatus(tier) != Def::SPRankingStatus::NoReward;
    });
    if (own == rewardsData.end()) return;
    uiRewardGridView->MoveToIndex(static_cast<int>(own - rewardsData.begin()));
}

void SpRankingLayer::ShowSchedule() {
    const SPRankingScheduleData& schedule = GetRankingManager().GetCurrentScheduleData();
    const auto label = [](std::string_view key) { return LanguageMgr::getText(key); };
    const std::string tip =
        Format("{0}   {1}:{2}   {3}:{4}",
               label(Format("monthly/type{0}/title", static_cast<int32_t>(schedule.type))),
               label("monthly/startdate"), FormatDateTime(schedule.startDate),
               label("monthly/enddate"), FormatDateTime(schedule.endDate));
    for (UIText* const text : loopTip->GetNode().GetAllInChildren<UIText>()) text->SetText(tip);
    loopTip->Play();
    const bool isOver = schedule.endDate < Service<ServerTime>().NowTicks();
    txtEmptyList->SetLangKey(isOver ? "ranking/over" : "ranking/none");
    const int month = DateTimeHelper::FromUnixTime(schedule.startDate).GetParts().month;
    txtTitle->SetLangKey(Format("monthly/month/{0}", month));
}

void SpRankingLayer::ShowSelfRank() {
    if (!selfRank) {
        const host::Node* const made =
            Def::CreateGameCell("Prefab/Cell/SpRankGridViewItem", *rectSelfRankLocator);
        selfRank = made ? made->Get<SpRankingGridViewItem>() : nullptr;
    }
    if (!selfRank) return;
    int32_t rank = 0, value = 0;
    const auto& own = GetRankingManager().GetCurrentSelfRank();
    if (isShowRank && own) {
        rank = own->rank;
        value = own->value;
    } else if (!isShowRank && currentHistory) {
        rank = currentHistory->rank;
        value = currentHistory->value;
    }
    selfRank->SetData(Me(), GetRankingManager().GetCurrentScheduleData().type, value);
    selfRank->SetRanking(rank, true);
}

void SpRankingLayer::UpdateBadges() {
    const std::span<const int32_t> contests = GetRankingManager().ViewableScheduleIDs();
    if (contests.empty()) return;
    const auto viewed = static_cast<std::size_t>(GetRankingManager().CurrentScheduleIdx());
    const auto show = [](const host::Part<host::Node>& notice, std::span<const int32_t> where) {
        SetBadgeVisible(notice, Me().SPRankHistory().HasUnclaimedReward(where));
    };
    show(newerBadge, contests.first(viewed));
    show(rewardBadge, contests.subspan(viewed, isShowRank ? 1 : 0));
    show(olderBadge, contests.subspan(viewed + 1));
}

int SpRankingLayer::numberOfItems(GridView& grid) {
    return static_cast<int>(IsRankingGrid(grid) ? rankingData.size() : rewardsData.size());
}

Vector2 SpRankingLayer::gridViewDidCreateItemSize(GridView& grid, int idx) {
    constexpr float pictureHeight = 119;
    Vector2 size = grid.CellSize();
    const auto index = static_cast<std::size_t>(idx);
    const bool hasPicture = !IsRankingGrid(grid) && index < rewardsData.size() &&
                            !rewardsData[index].rewardImage.empty();
    if (hasPicture) size.y += pictureHeight;
    return size;
}

GridViewItem& SpRankingLayer::gridViewDidCreateItem(GridView& grid, int idx) {
    const auto index = static_cast<std::size_t>(idx);
    if (!IsRankingGrid(grid)) {
        auto& cell = grid.TakeCell<SpRankingRewardGridViewItem>("Prefab/Cell/SpRankRewardGridItem");
        const SPRankingRewardStaticData& tier = rewardsData.at(index);
        cell.SetData(tier, GetCurrentRewardStatus(tier));
        return cell;
    }
    auto& cell = grid.TakeCell<SpRankingGridViewItem>("Prefab/Cell/SpRankGridViewItem");
    const SPRankingData& row = rankingData.at(index);
    cell.SetData(row.info, GetRankingManager().GetCurrentScheduleData().type, row.value);
    cell.SetRanking(row.rank, row.info.UniqueIdentitifer() == Me().UniqueIdentitifer());
    return cell;
}

Def::SPRankingStatus SpRankingLayer::GetCurrentRewardStatus(
    const SPRankingRewardStaticData& tier) const {
    const bool isOwn = currentHistory && tier.minRange <= currentHistory->rank &&
                       currentHistory->rank <= tier.maxRange;
    return isOwn && GetRankingManager().CanClaimCurrentMonth() ? currentHistory->status
                                                               : Def::SPRankingStatus::NoReward;
}

}  // namespace ruvo
