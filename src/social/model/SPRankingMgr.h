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

/// The contest of the month and those of the five months before. One of them is viewed at a time.
/// Exists once.
class SPRankingMgr {
public:
    SPRankingMgr();

    /// On a new day, looks which contests there are, and views the current one.
    void OnDateChange();
    /// The same for somebody who is reading: the contest being viewed stays. Tells whether a new
    /// day has begun.
    bool OnDateChangeWhileViewed();

    /// The contests that can be viewed, the current one first. There may be none; then nothing may
    /// be asked for.
    const std::vector<int32_t>& ViewableScheduleIDs() const { return scheduleidLimit; }
    int32_t GetScheduleLimitCount() const { return static_cast<int32_t>(scheduleidLimit.size()); }
    int32_t CurrentScheduleIdx() const { return currentScheduleIdx; }
    /// False when there is no such contest.
    bool SetCurrentScheduleIdx(int32_t idx);
    /// 0 without a contest.
    int32_t CurrentScheduleID() const;
    int32_t ScheduleidThisMonth() const { return scheduleidThisM; }
    /// The neutral row without a contest.
    const SPRankingScheduleData& GetCurrentScheduleData() const;
    /// Those whose rewards can be claimed now.
    const std::vector<int32_t>& RewardScheduleIDs() const { return scheduleidClaimM; }
    /// Whether that is so for the contest being viewed.
    bool CanClaimCurrentMonth() const;

    /// By rank.
    const std::vector<SPRankingData>& GetRankingList() const { return currentRankList; }
    /// The player's own place, or none before the server has answered.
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
    void Forget();

    /// In days since the year 1, UTC.
    int64_t lastResetDay = -1;
    std::vector<int32_t> scheduleidLimit, scheduleidClaimM;
    int32_t currentScheduleIdx = 0, scheduleidThisM = 1;
    /// The contests whose rankings the server has not answered yet.
    std::deque<int32_t> requests;
    std::vector<SPRankingData> currentRankList;
    std::optional<SPRankingData> currentSelfRank, selfRankThisM;
    Subscription accountChanging, signedIn;
};

/// The player's own results, by contest.
class SPRankingHistoryMgr {
public:
    void AddHistory(const std::vector<SPRankingHistoryData>& results);
    /// The result, or none.
    const SPRankingHistoryData* GetHistoryData(int32_t scheduleid) const;
    /// Whether one of these contests has a reward for the player that waits to be claimed.
    bool HasReward(std::span<const int32_t> scheduleids) const;
    /// That of the contest being viewed. For the current month it is made from the ranking.
    const SPRankingHistoryData* GetCurrentHistoryData();
    /// Asks for that result while its reward can be claimed. Otherwise what is known is told again,
    /// before this returns.
    void RequestHistory() const;
    /// How the player has ended in a contest that was still running at the login.
    void RequestNewResults() const;

private:
    std::map<int32_t, SPRankingHistoryData> historyData;
};

}  // namespace ruvo
