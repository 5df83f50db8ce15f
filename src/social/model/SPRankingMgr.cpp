#include "social/model/SPRankingMgr.h"

#include <algorithm>
#include <chrono>

#include "connection/model/ServerLink.h"
#include "core/DateTimeHelper.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "player/model/ProfileManager.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {

namespace {

constexpr int32_t maxMonthsBack = 5;

int64_t GetDayNumber(DateTime date) {
    return date.ticks / (TimeSpan::ticksPerSecond * ServerTime::secondsPerDay);
}

/// Subtracts calendar months, clamping the day to the length of the resulting month.
DateTime SubtractMonths(DateTime date, int32_t months) {
    using namespace std::chrono;
    DateTime::CalendarFields parts = date.GetCalendarFields();
    const year_month month = year(parts.year) / parts.month - std::chrono::months(months);
    const year_month_day_last last(month.year(), month_day_last(month.month()));
    parts.year = static_cast<int>(month.year());
    parts.month = static_cast<int>(static_cast<unsigned>(month.month()));
    parts.day = std::min(parts.day, static_cast<int>(static_cast<unsigned>(last.day())));
    return DateTime::FromCalendarFields(parts);
}

void AddUnique(std::vector<int32_t>& ids, int32_t id) {
    if (std::ranges::count(ids, id) == 0) ids.push_back(id);
}

}  // namespace

SPRankingMgr::SPRankingMgr() {
    InitScheduleidOrigin();
    auto& profiles = Service<ProfileManager>();
    accountSubscription = profiles.OnAccountChanged.Subscribe([this] { ClearAccountData(); });
    signInSubscription = profiles.OnSignedIn.Subscribe([this](const Player&, const NetProfile&) {
        // Discards the cached rank, since the history received at login is newer.
        selfRankThisM.reset();
        requests.clear();
    });
}

void SPRankingMgr::ClearAccountData() {
    currentRankList.clear();
    currentSelfRank.reset();
    selfRankThisM.reset();
}

void SPRankingMgr::OnDateChange() {
    const int32_t viewed = CurrentScheduleID();
    if (IsNewDay()) InitScheduleidOrigin();
    if (CurrentScheduleID() != viewed) currentRankList.clear();
}

bool SPRankingMgr::UpdateForNewDay() {
    if (!IsNewDay()) return false;
    const int32_t viewed = CurrentScheduleID();
    InitScheduleidOrigin();
    if (viewed == 0) return true;
    // Keeps the selected contest in the list, even if it has just become too old.
    AddUnique(scheduleidLimit, viewed);
    const auto selectedSchedule = std::ranges::find(scheduleidLimit, viewed);
    currentScheduleIdx = static_cast<int32_t>(selectedSchedule - scheduleidLimit.begin());
    return true;
}

bool SPRankingMgr::IsNewDay() const {
    return lastResetDay != GetDayNumber(Service<ServerTime>().Now());
}

void SPRankingMgr::InitScheduleidOrigin() {
    const DateTime today = Service<ServerTime>().Now();
    const int32_t previousScheduleId = scheduleidThisM;
    scheduleidLimit.clear();
    scheduleidClaimM.clear();
    currentScheduleIdx = 0;
    lastResetDay = GetDayNumber(today);

    const auto schedules = Service<StaticDataContainer>().SPRankingSchedules();
    const int64_t now = DateTimeHelper::ToUnixTime(today);
    for (const auto& schedule : schedules) {
        if (schedule.endDate <= now && now <= schedule.rewardEndDate) {
            AddUnique(scheduleidClaimM, schedule.id);
        }
    }
    for (int32_t months = 0; months <= maxMonthsBack; ++months) {
        const int64_t time = DateTimeHelper::ToUnixTime(SubtractMonths(today, months));
        for (auto it = schedules.end(); it != schedules.begin();) {
            const SPRankingScheduleData& schedule = *--it;
            if (time < schedule.startDate || time > schedule.endDate) continue;
            if (months == 0) scheduleidThisM = schedule.id;
            AddUnique(scheduleidLimit, schedule.id);
        }
    }
    if (scheduleidThisM != previousScheduleId) selfRankThisM.reset();
}

bool SPRankingMgr::SetCurrentScheduleIdx(int32_t index) {
    if (index < 0 || index >= GetScheduleLimitCount()) return false;
    currentScheduleIdx = index;
    currentRankList.clear();
    return true;
}

int32_t SPRankingMgr::CurrentScheduleID() const {
    return scheduleidLimit.empty() ? 0
                                   : scheduleidLimit[static_cast<std::size_t>(currentScheduleIdx)];
}

const SPRankingScheduleData& SPRankingMgr::GetCurrentScheduleData() const {
    for (const auto& schedule : Service<StaticDataContainer>().SPRankingSchedules()) {
        if (schedule.id == CurrentScheduleID()) return schedule;
    }
    return DefaultRow<SPRankingScheduleData>();
}

bool SPRankingMgr::CanClaimCurrentMonth() const {
    return std::ranges::count(scheduleidClaimM, CurrentScheduleID()) > 0;
}

void SPRankingMgr::RequestMoreRankingList() {
    const bool isSent = Service<ServerLink>().send(
        C2SSPRankingListRequest::Build(CurrentScheduleID(),
                                       static_cast<int32_t>(currentRankList.size())),
        [this](const RequestFailure&) {
            // A login may have cleared the queue in the meantime.
            if (!requests.empty()) requests.pop_front();
        });
    if (isSent) requests.push_back(CurrentScheduleID());
}

void SPRankingMgr::RequestClaimReward() const {
    Service<ServerLink>().send(C2SSPRankingClaimRequest::Build(CurrentScheduleID()));
}

void SPRankingMgr::OnReceiveRankingList(const std::vector<SPRankingData>& list,
                                        const SPRankingData& selfRank) {
    if (requests.empty()) return;
    const int32_t requestedId = requests.front();
    requests.pop_front();
    if (requestedId != CurrentScheduleID()) return;
    for (const SPRankingData& entry : list) {
        const auto existingEntry =
            std::ranges::find_if(currentRankList, [&](const SPRankingData& other) {
                return other.info.UniqueIdentitifer() == entry.info.UniqueIdentitifer();
            });
        if (existingEntry == currentRankList.end()) {
            currentRankList.push_back(entry);
        } else {
            existingEntry->rank = entry.rank;
            existingEntry->value = entry.value;
        }
    }
    std::ranges::stable_sort(currentRankList, std::less(), &SPRankingData::rank);
    currentSelfRank = selfRank;
    if (CurrentScheduleID() == scheduleidThisM) selfRankThisM = selfRank;
    NotificationHelper::Instance().notice(NotificationDef::kEventOnReceiveSPRankingList);
}

void SPRankingMgr::OnClaimReward(const ItemList& reward) const {
    NotificationHelper::Instance().notice(NotificationDef::kEventOnClaimSPRankingReward, reward);
}

void SPRankingHistoryMgr::AddHistory(const std::vector<SPRankingHistoryData>& results) {
    for (const SPRankingHistoryData& result : results) historyData[result.scheduleid] = result;
    NotificationHelper::Instance().notice(NotificationDef::kEventOnUpdateSPRankingHistory);
}

const SPRankingHistoryData* SPRankingHistoryMgr::GetHistoryData(int32_t scheduleid) const {
    const auto found = historyData.find(scheduleid);
    return found == historyData.end() ? nullptr : &found->second;
}

bool SPRankingHistoryMgr::HasUnclaimedReward(std::span<const int32_t> scheduleIds) const {
    return std::ranges::any_of(scheduleIds, [this](int32_t id) {
        const auto* const result = GetHistoryData(id);
        return result && result->status == Def::SPRankingStatus::NotClaim;
    });
}

const SPRankingHistoryData* SPRankingHistoryMgr::GetCurrentHistoryData() {
    const auto& ranking = Service<SPRankingMgr>();
    const int32_t viewed = ranking.CurrentScheduleID();
    const auto& ownRank = ranking.GetSelfRankThisM();
    const auto* const knownResult = GetHistoryData(viewed);
    // While the contest is running, the ranking is newer than the result received at login.
    if (viewed == ranking.ScheduleidThisMonth() && ownRank &&
        (!knownResult || knownResult->rank != ownRank->rank ||
         knownResult->value != ownRank->value)) {
        const auto status = knownResult ? knownResult->status : Def::SPRankingStatus::NoReward;
        AddHistory({{viewed, status, ownRank->rank, ownRank->value}});
    }
    return GetHistoryData(viewed);
}

void SPRankingHistoryMgr::RequestNewResults() const {
    const int64_t signInTime = Service<ProfileManager>().SignInTime();
    const int64_t now = Service<ServerTime>().NowTicks();
    for (const auto& schedule : Service<StaticDataContainer>().SPRankingSchedules()) {
        if (schedule.endDate < signInTime || now <= schedule.endDate) continue;
        const auto* const knownResult = GetHistoryData(schedule.id);
        const bool hasFinalResult =
            knownResult && (knownResult->status == Def::SPRankingStatus::NotClaim ||
                            knownResult->status == Def::SPRankingStatus::Claimed);
        if (hasFinalResult) continue;
        Service<ServerLink>().SendInBackground(C2SSPRankingHistoryRequest::Build(schedule.id));
    }
}

void SPRankingHistoryMgr::RequestHistory() const {
    const auto& ranking = Service<SPRankingMgr>();
    if (ranking.CanClaimCurrentMonth()) {
        Service<ServerLink>().send(C2SSPRankingHistoryRequest::Build(ranking.CurrentScheduleID()));
    } else {
        NotificationHelper::Instance().notice(NotificationDef::kEventOnUpdateSPRankingHistory);
    }
}

}  // namespace ruvo
