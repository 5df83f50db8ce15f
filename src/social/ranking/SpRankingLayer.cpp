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

SPRankingMgr& Contests() {
    return Service<SPRankingMgr>();
}

std::string DateAndTime(int64_t moment) {
    const auto date = DateTimeHelper::FromUnixTime(moment).GetParts();
    return Format("{0:00}-{1:00}-{2:0000} {3:00}:{4:00}", date.day, date.month, date.year,
                  date.hour, date.minute);
}

}  // namespace

void SpRankingLayer::OnCreated() {
    UIBaseView::OnCreated();
    uiRankGridview->FillFrom(*this);
    uiRewardGridView->FillFrom(*this);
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
    Contests().OnDateChange();
    if (!std::exchange(hasChangedEnvironment, true)) {
        EnvReplaceMgr::Instance().PushEnv(Def::GameLobbyMain);
    }
    isShowRank = true;
    const bool hasContests = Contests().GetScheduleLimitCount() > 0;
    for (host::Node* const part : {&*tip, &*dock}) part->SetActive(hasContests);
    // The server has still to say what stands there.
    for (host::Node* const part : {&*selfRankGroup, &*rectRewardGroup}) part->SetActive(false);
    rectRankingGroup->SetActive(!hasContests);
    if (hasContests) {
        ShowArrows();
        return ShowSchedule();
    }
    txtNobody->SetLangKey("monthly/none");
    uiRankGridview->reloadData(true);
}

void SpRankingLayer::OnEnabled() {
    auto& bus = NotificationHelper::Instance();
    KeepWhileEnabled(bus.On(NotificationDef::kEventOnReceiveSPRankingList, [this] {
        rankingData = Contests().GetRankingList();
        RefreshView();
    }));
    KeepWhileEnabled(
        bus.On(NotificationDef::kEventOnClaimSPRankingReward, [this] { RefreshData(); }));
    KeepWhileEnabled(bus.On(NotificationDef::kEventOnUpdateSPRankingHistory,
                            [this] { OnReceiveRankingHistory(); }));
    // With the missions of a new day the server says that a contest may have ended.
    ListenWhileEnabled(Me().Quests().OnQuestStateChanged, [this](const QuestList&) {
        const bool couldClaim = Contests().CanClaimCurrentMonth();
        if (Contests().OnDateChangeWhileViewed()) ShowArrows();
        const bool canClaim = Contests().CanClaimCurrentMonth();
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
        if (auto* const environments = EnvReplaceMgr::InstanceIfAny()) environments->Back();
    }
    UIBaseView::Hide();
}

void SpRankingLayer::ChangeMonth(int32_t count) {
    const bool isThere = Contests().SetCurrentScheduleIdx(Contests().CurrentScheduleIdx() + count);
    ShowArrows();
    if (isThere) RefreshData();
}

void SpRankingLayer::ShowArrows() {
    const int32_t viewed = Contests().CurrentScheduleIdx();
    btnRight->GetNode().SetActive(viewed > 0);
    btnLeft->GetNode().SetActive(viewed < Contests().GetScheduleLimitCount() - 1);
}

void SpRankingLayer::RefreshData() {
    if (Contests().GetScheduleLimitCount() == 0) return;
    if (isShowRank) return Contests().RequestMoreRankingList();
    Me().SPRankHistory().RequestHistory();
}

void SpRankingLayer::OnReceiveRankingHistory() {
    currentHistory = Me().SPRankHistory().GetCurrentHistoryData();
    rewardsData = Contests().GetCurrentScheduleData().rewardsList;
    RefreshView();
}

void SpRankingLayer::RefreshView() {
    btnSwitchUI->setText(
        LanguageMgr::getText(isShowRank ? "monthly/btn/checkrewards" : "monthly/btn/checkrank"));
    ShowSchedule();
    ShowSelfRank();
    ShowNotices();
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
    const SPRankingScheduleData& schedule = Contests().GetCurrentScheduleData();
    const auto label = [](std::string_view key) { return LanguageMgr::getText(key); };
    const std::string tip =
        Format("{0}   {1}:{2}   {3}:{4}",
               label(Format("monthly/type{0}/title", static_cast<int32_t>(schedule.type))),
               label("monthly/startdate"), DateAndTime(schedule.startDate),
               label("monthly/enddate"), DateAndTime(schedule.endDate));
    for (UIText* const text : loopTip->GetNode().GetAllBelow<UIText>()) text->SetText(tip);
    loopTip->Play();
    const bool isOver = schedule.endDate < Service<ServerTime>().NowTicks();
    txtNobody->SetLangKey(isOver ? "ranking/over" : "ranking/none");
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
    const auto& own = Contests().GetCurrentSelfRank();
    if (isShowRank && own) {
        rank = own->rank;
        value = own->value;
    } else if (!isShowRank && currentHistory) {
        rank = currentHistory->rank;
        value = currentHistory->value;
    }
    selfRank->SetData(Me(), Contests().GetCurrentScheduleData().type, value);
    selfRank->SetRanking(rank, true);
}

void SpRankingLayer::ShowNotices() {
    const std::span<const int32_t> contests = Contests().ViewableScheduleIDs();
    if (contests.empty()) return;
    const auto viewed = static_cast<std::size_t>(Contests().CurrentScheduleIdx());
    const auto show = [](const host::Part<host::Node>& notice, std::span<const int32_t> where) {
        ShowBadge(notice, Me().SPRankHistory().HasReward(where));
    };
    show(imgNewerNotice, contests.first(viewed));
    show(imgRewardNotice, contests.subspan(viewed, isShowRank ? 1 : 0));
    show(imgOlderNotice, contests.subspan(viewed + 1));
}

int SpRankingLayer::numberOfItems(GridView& grid) {
    return static_cast<int>(IsRanking(grid) ? rankingData.size() : rewardsData.size());
}

Vector2 SpRankingLayer::gridViewDidCreateItemSize(GridView& grid, int idx) {
    constexpr float pictureHeight = 119;
    Vector2 size = grid.CellSize();
    const auto place = static_cast<std::size_t>(idx);
    const bool hasPicture =
        !IsRanking(grid) && place < rewardsData.size() && !rewardsData[place].rewardImage.empty();
    if (hasPicture) size.y += pictureHeight;
    return size;
}

GridViewItem& SpRankingLayer::gridViewDidCreateItem(GridView& grid, int idx) {
    const auto place = static_cast<std::size_t>(idx);
    if (!IsRanking(grid)) {
        auto& cell = grid.TakeCell<SpRankingRewardGridViewItem>("Prefab/Cell/SpRankRewardGridItem");
        const SPRankingRewardStaticData& tier = rewardsData.at(place);
        cell.SetData(tier, GetCurrentRewardStatus(tier));
        return cell;
    }
    auto& cell = grid.TakeCell<SpRankingGridViewItem>("Prefab/Cell/SpRankGridViewItem");
    const SPRankingData& row = rankingData.at(place);
    cell.SetData(row.info, Contests().GetCurrentScheduleData().type, row.value);
    cell.SetRanking(row.rank, row.info.UniqueIdentitifer() == Me().UniqueIdentitifer());
    return cell;
}

Def::SPRankingStatus SpRankingLayer::GetCurrentRewardStatus(
    const SPRankingRewardStaticData& tier) const {
    const bool isOwn = currentHistory && tier.minRange <= currentHistory->rank &&
                       currentHistory->rank <= tier.maxRange;
    return isOwn && Contests().CanClaimCurrentMonth() ? currentHistory->status
                                                      : Def::SPRankingStatus::NoReward;
}

}  // namespace ruvo
