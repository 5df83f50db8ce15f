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

std::string FormatDateTime(int64_t timestamp) {
    const auto date = DateTimeHelper::FromUnixTime(timestamp).GetCalendarFields();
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
    for (host::Node* const part : {&*scheduleTickerPanel, &*bottomBar})
        part->SetActive(hasContests);
    // These parts stay hidden until the server has responded.
    for (host::Node* const part : {&*selfRankGroup, &*rectRewardGroup}) part->SetActive(false);
    rectRankingGroup->SetActive(!hasContests);
    if (hasContests) {
        UpdateArrowButtons();
        return UpdateSchedule();
    }
    emptyListText->SetTextKey("monthly/none");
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
        if (GetRankingManager().UpdateForNewDay()) UpdateArrowButtons();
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
    const bool hasMoved =
        GetRankingManager().SetCurrentScheduleIdx(GetRankingManager().CurrentScheduleIdx() + count);
    UpdateArrowButtons();
    if (hasMoved) RefreshData();
}

void SpRankingLayer::UpdateArrowButtons() {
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
    UpdateSchedule();
    UpdateSelfRank();
    UpdateBadges();
    selfRankGroup->SetActive(true);
    rectRankingGroup->SetActive(isShowRank);
    rectRewardGroup->SetActive(!isShowRank);
    isShowRank ? uiRankGridview->reloadData(true) : ShowRewards();
}

void SpRankingLayer::ShowRewards() {
    uiRewardGridView->reloadData(true);
    const auto ownTier = std::ranges::find_if(rewardsData, [this](const auto& tier) {
        return GetCurrentRewardStatus(tier) != Def::SPRankingStatus::NoReward;
    });
    if (ownTier == rewardsData.end()) return;
    uiRewardGridView->MoveToIndex(static_cast<int>(ownTier - rewardsData.begin()));
}

void SpRankingLayer::UpdateSchedule() {
    const SPRankingScheduleData& schedule = GetRankingManager().GetCurrentScheduleData();
    const auto label = [](std::string_view key) { return LanguageMgr::getText(key); };
    const std::string scheduleText =
        Format("{0}   {1}:{2}   {3}:{4}",
               label(Format("monthly/type{0}/title", static_cast<int32_t>(schedule.type))),
               label("monthly/startdate"), FormatDateTime(schedule.startDate),
               label("monthly/enddate"), FormatDateTime(schedule.endDate));
    for (UIText* const text : loopTip->GetNode().GetAllInChildren<UIText>())
        text->SetText(scheduleText);
    loopTip->Play();
    const bool hasEnded = schedule.endDate < Service<ServerTime>().NowTicks();
    emptyListText->SetTextKey(hasEnded ? "ranking/over" : "ranking/none");
    const int month = DateTimeHelper::FromUnixTime(schedule.startDate).GetCalendarFields().month;
    txtTitle->SetTextKey(Format("monthly/month/{0}", month));
}

void SpRankingLayer::UpdateSelfRank() {
    if (!selfRank) {
        const host::Node* const instance =
            Def::CreateGameCell("Prefab/Cell/SpRankGridViewItem", *rectSelfRankLocator);
        selfRank = instance ? instance->Get<SpRankingGridViewItem>() : nullptr;
    }
    if (!selfRank) return;
    int32_t rank = 0, value = 0;
    const auto& ownRank = GetRankingManager().GetCurrentSelfRank();
    if (isShowRank && ownRank) {
        rank = ownRank->rank;
        value = ownRank->value;
    } else if (!isShowRank && currentHistory) {
        rank = currentHistory->rank;
        value = currentHistory->value;
    }
    selfRank->SetData(Me(), GetRankingManager().GetCurrentScheduleData().type, value);
    selfRank->SetRanking(rank, true);
}

void SpRankingLayer::UpdateBadges() {
    const std::span<const int32_t> scheduleIds = GetRankingManager().GetViewableScheduleIds();
    if (scheduleIds.empty()) return;
    const auto viewed = static_cast<std::size_t>(GetRankingManager().CurrentScheduleIdx());
    const auto show = [](const host::Part<host::Node>& notice, std::span<const int32_t> ids) {
        SetBadgeVisible(notice, Me().SPRankHistory().HasUnclaimedReward(ids));
    };
    show(newerContestsBadge, scheduleIds.first(viewed));
    show(rewardBadge, scheduleIds.subspan(viewed, isShowRank ? 1 : 0));
    show(olderContestsBadge, scheduleIds.subspan(viewed + 1));
}

int SpRankingLayer::numberOfItems(GridView& grid) {
    return static_cast<int>(IsRankingGrid(grid) ? rankingData.size() : rewardsData.size());
}

Vector2 SpRankingLayer::gridViewDidCreateItemSize(GridView& grid, int itemIndex) {
    constexpr float imageHeight = 119;
    Vector2 size = grid.CellSize();
    const auto index = static_cast<std::size_t>(itemIndex);
    const bool hasImage = !IsRankingGrid(grid) && index < rewardsData.size() &&
                          !rewardsData[index].rewardImage.empty();
    if (hasImage) size.y += imageHeight;
    return size;
}

GridViewItem& SpRankingLayer::gridViewDidCreateItem(GridView& grid, int itemIndex) {
    const auto index = static_cast<std::size_t>(itemIndex);
    if (!IsRankingGrid(grid)) {
        auto& cell =
            grid.AcquireCell<SpRankingRewardGridViewItem>("Prefab/Cell/SpRankRewardGridItem");
        const SPRankingRewardStaticData& tier = rewardsData.at(index);
        cell.SetData(tier, GetCurrentRewardStatus(tier));
        return cell;
    }
    auto& cell = grid.AcquireCell<SpRankingGridViewItem>("Prefab/Cell/SpRankGridViewItem");
    const SPRankingData& entry = rankingData.at(index);
    cell.SetData(entry.info, GetRankingManager().GetCurrentScheduleData().type, entry.value);
    cell.SetRanking(entry.rank, entry.info.UniqueIdentitifer() == Me().UniqueIdentitifer());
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
