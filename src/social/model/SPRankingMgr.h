#pragma once

#include <deque>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "base/DateTime.h"
#include "base/Event.h"
#include "definitions/rows/Social.h"
#include "player/model/ItemInstance.h"
#include "social/model/SPRankingData.h"

namespace ruvo {

/// A singleton for the monthly contests and their rankings. Players can view the current contest
/// and those of the previous five months, one at a time.
class SPRankingMgr {
public:
    SPRankingMgr();

    /// On a new day, updates the list of contests and selects the current one.
    void OnDateChange();
    /// Like `OnDateChange`, but keeps the selected contest. Returns true if a new day has begun.
    bool OnDateChangeWhileViewed();

    /// Returns the IDs of the viewable contests, starting with the current one. If there are none,
    /// the request functions must not be called.
    const std::vector<int32_t>& ViewableScheduleIDs() const { return scheduleidLimit; }
    int32_t GetScheduleLimitCount() const { return static_cast<int32_t>(scheduleidLimit.size()); }
    int32_t CurrentScheduleIdx() const { return currentScheduleIdx; }
    /// Returns false if the index is out of range.
    bool SetCurrentScheduleIdx(int32_t idx);
    /// Returns the ID of the selected contest, or 0 if there is none.
    int32_t CurrentScheduleID() const;
    int32_t ScheduleidThisMonth() const { return scheduleidThisM; }
    /// Returns a default row if there is no contest.
    const SPRankingScheduleData& GetCurrentScheduleData() const;
    /// Returns the IDs of the contests whose rewards can be claimed now.
    const std::vector<int32_t>& RewardScheduleIDs() const { return scheduleidClaimM; }
    /// True if the rewards of the selected contest can be claimed now.
    bool CanClaimCurrentMonth() const;

    /// Returns the entries loaded so far, sorted by rank.
    const std::vector<SPRankingData>& GetRankingList() const { return currentRankList; }
    /// Returns the player's own entry in the last ranking received, or `std::nullopt` before the
    /// first response.
    const std::optional<SPRankingData>& GetCurrentSelfRank() const { return currentSelfRank; }
    const std::optional<SPRankingData>& GetSelfRankThisM() const { return selfRankThisM; }

    void RequestMoreRankingList();
    void RequestClaimReward() const;
    void OnReceiveRankingList(const std::vector<SPRankingData>& list,
                              const SPRankingData& selfRank);
    void OnClaimReward(const ItemList& reward) const;

private:
    bool IsNewDay() const;
    void InitScheduleidOrigin();
    void ClearAccountData();

    /// The day of the last update, in days since 0001-01-01 UTC.
    int64_t lastResetDay = -1;
    std::vector<int32_t> scheduleidLimit, scheduleidClaimM;
    int32_t currentScheduleIdx = 0, scheduleidThisM = 1;
    /// The contests whose rankings have been requested, oldest request first.
    std::deque<int32_t> requests;
    std::vector<SPRankingData> currentRankList;
    std::optional<SPRankingData> currentSelfRank, selfRankThisM;
    Subscription accountSubscription, signInSubscription;
};

/// The player's own results in the monthly contests, keyed by contest ID.
class SPRankingHistoryMgr {
public:
    void AddHistory(const std::vector<SPRankingHistoryData>& results);
    /// Returns null if there is no result for this contest.
    const SPRankingHistoryData* GetHistoryData(int32_t scheduleid) const;
    /// True if any of these contests has an unclaimed reward for the player.
    bool HasUnclaimedReward(std::span<const int32_t> scheduleids) const;
    /// Returns the result of the selected contest, or null. The current month's result is updated
    /// from the ranking first.
    const SPRankingHistoryData* GetCurrentHistoryData();
    /// Requests the result of the selected contest if its reward can be claimed. Otherwise, sends
    /// the update notification immediately.
    void RequestHistory() const;
    /// Requests the results of contests that have ended since the login.
    void RequestNewResults() const;

private:
    std::map<int32_t, SPRankingHistoryData> historyData;
};

}  // namespace ruvo
