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

/// A singleton that manages the monthly contests and their rankings. Players can view the current
/// contest and those of the previous five months.
class SPRankingMgr {
public:
    SPRankingMgr();

    /// If a new day has begun, updates the list of contests and selects the current one.
    void OnDateChange();
    /// If a new day has begun, updates the list of contests and returns true. Doesn't change the
    /// selection.
    bool UpdateForNewDay();

    /// Returns the IDs of the viewable contests, newest first. If the list is empty,
    /// `RequestMoreRankingList` and `RequestClaimReward` must not be called.
    const std::vector<int32_t>& GetViewableScheduleIds() const { return scheduleidLimit; }
    int32_t GetScheduleLimitCount() const { return static_cast<int32_t>(scheduleidLimit.size()); }
    int32_t CurrentScheduleIdx() const { return currentScheduleIdx; }
    /// Selects the contest at the given index. Returns false if the index is out of range.
    bool SetCurrentScheduleIdx(int32_t index);
    /// Returns the ID of the selected contest, or 0 if there is none.
    int32_t CurrentScheduleID() const;
    int32_t ScheduleidThisMonth() const { return scheduleidThisM; }
    /// Returns the static data of the selected contest, or a default-constructed row if there is
    /// none.
    const SPRankingScheduleData& GetCurrentScheduleData() const;
    /// Returns the IDs of the contests whose rewards can currently be claimed.
    const std::vector<int32_t>& RewardScheduleIDs() const { return scheduleidClaimM; }
    /// Returns true if the reward for the selected contest can currently be claimed.
    bool CanClaimCurrentMonth() const;

    /// Returns the ranking entries loaded so far, sorted by rank.
    const std::vector<SPRankingData>& GetRankingList() const { return currentRankList; }
    /// Returns the player's own entry from the last ranking received, or `std::nullopt` before the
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
    /// The contest IDs of the pending ranking requests, oldest first.
    std::deque<int32_t> requests;
    std::vector<SPRankingData> currentRankList;
    std::optional<SPRankingData> currentSelfRank, selfRankThisM;
    Subscription accountSubscription, signInSubscription;
};

/// Stores the player's monthly contest results, keyed by contest ID.
class SPRankingHistoryMgr {
public:
    void AddHistory(const std::vector<SPRankingHistoryData>& results);
    /// Returns the player's result in the given contest, or null if there is none.
    const SPRankingHistoryData* GetHistoryData(int32_t scheduleid) const;
    /// Returns true if the player has an unclaimed reward for any of the given contests.
    bool HasUnclaimedReward(std::span<const int32_t> scheduleIds) const;
    /// Returns the player's result in the selected contest, or null if there is none. If the
    /// contest is still running, first updates the result from the ranking. If this changes it,
    /// posts `kEventOnUpdateSPRankingHistory`.
    const SPRankingHistoryData* GetCurrentHistoryData();
    /// Requests the result of the selected contest. If its reward can't be claimed, immediately
    /// posts `kEventOnUpdateSPRankingHistory` instead.
    void RequestHistory() const;
    /// Requests missing results for contests that have ended since the last login.
    void RequestNewResults() const;

private:
    std::map<int32_t, SPRankingHistoryData> historyData;
};

}  // namespace ruvo
