#include "core/DateTimeHelper.h"
#include "social/model/SPRankingMgr.h"
#include "tests/connection/SignedInFixture.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

void SetServerTime(const DateTime::CalendarFields& date) {
    Service<ServerTime>().UpdateServerTime(
        DateTimeHelper::ToUnixTime(DateTime::FromCalendarFields(date)));
}

// A fixture with contests in February, in March and April, and in May 2026.
struct Contests : SignedInFixture {
    Contests()
        : SignedInFixture(R"({
            "kxp": [0],
            "spRankingSchedules": [
                {"id": 1, "startDate": 1769904000, "endDate": 1772323199, "rewardEndDate": 1775001599},
                {"id": 2, "startDate": 1772323200, "endDate": 1777593599, "rewardEndDate": 1780271999},
                {"id": 3, "startDate": 1777593600, "endDate": 1780271999, "rewardEndDate": 1782863999}]
        })") {
        SetServerTime({2026, 5, 31, 12, 0, 0});
    }

    static SPRankingData MakeRow(const std::string& uid, int32_t rank, int32_t value = 0) {
        ProfileValues card;
        card.uniqueId = uid;
        return {PublicProfile(card), rank, value};
    }
};

TEST_F(Contests, ContestsOfLastSixMonthsCanBeViewed) {
    SPRankingMgr ranking;
    EXPECT_EQ(ranking.GetScheduleLimitCount(), 3);
    EXPECT_EQ(ranking.ScheduleidThisMonth(), 3);
    EXPECT_THAT(ranking.RewardScheduleIDs(), ElementsAre(2));
    EXPECT_FALSE(ranking.SetCurrentScheduleIdx(3));
    EXPECT_TRUE(ranking.SetCurrentScheduleIdx(2));
    EXPECT_EQ(ranking.CurrentScheduleID(), 1) << "28 February, seen from 31 May";
    ranking.OnDateChange();
    EXPECT_EQ(ranking.CurrentScheduleID(), 1);
    EXPECT_FALSE(ranking.UpdateForNewDay());
    AdvanceTime(86'400);
    EXPECT_TRUE(ranking.UpdateForNewDay());
    EXPECT_EQ(ranking.CurrentScheduleID(), 1)
        << "the month that the player is viewing stays selected";
    AdvanceTime(86'400);
    ranking.OnDateChange();
    EXPECT_EQ(ranking.CurrentScheduleID(), 3) << "the current month is selected again";
}

/// A fixture with monthly contests from September 2023 to March 2024. Rewards can be claimed for 10
/// days after each contest.
struct Months : SignedInFixture {
    Months() : SignedInFixture("{}") {
        Json schedules = Json::array();
        for (int32_t id = 1; id <= 7; ++id) {
            const int64_t end = GetMonthStart(id + 1) - 1;
            schedules.push_back({{"id", id},
                                 {"startDate", GetMonthStart(id)},
                                 {"endDate", end},
                                 {"rewardEndDate", end + 10 * 86'400}});
        }
        Service<StaticDataContainer>().Replace({{"spRankingSchedules", schedules}});
    }
    static int64_t GetMonthStart(int32_t id) {
        const int32_t month = id + 7;
        return DateTimeHelper::ToUnixTime(
            DateTime::FromCalendarFields({2023 + month / 12, month % 12 + 1, 1, 0, 0, 0}));
    }
    static std::vector<int32_t> GetViewableIds(SPRankingMgr& ranking) {
        std::vector<int32_t> ids;
        for (int32_t i = 0; i < ranking.GetScheduleLimitCount(); ++i) {
            ranking.SetCurrentScheduleIdx(i);
            ids.push_back(ranking.CurrentScheduleID());
        }
        return ids;
    }
};

TEST_F(Months, ViewableContestsCoverLastSixMonths) {
    SetServerTime({2024, 3, 31, 12, 0, 0});
    SPRankingMgr endOfMarchRanking;
    EXPECT_THAT(GetViewableIds(endOfMarchRanking), ElementsAre(7, 6, 5, 4, 3, 2));
    EXPECT_THAT(endOfMarchRanking.RewardScheduleIDs(), IsEmpty());
    SetServerTime({2024, 3, 5, 12, 0, 0});
    EXPECT_THAT(SPRankingMgr().RewardScheduleIDs(), ElementsAre(6));
}

TEST_F(Contests, AreLoadedPageByPage) {
    SPRankingMgr ranking;
    ranking.RequestMoreRankingList();
    ranking.OnReceiveRankingList({MakeRow("b", 2), MakeRow("a", 1), MakeRow("c", 2)},
                                 MakeRow("me", 50));
    ranking.RequestMoreRankingList();
    EXPECT_THAT(TakeSentRequests(),
                ElementsAre(HasSubstr(R"("offset":0)"), HasSubstr(R"("offset":3)")));
    ranking.OnReceiveRankingList({MakeRow("a", 3, 7)}, MakeRow("me", 51));
    EXPECT_THAT(ranking.GetRankingList(), SizeIs(3));
    EXPECT_EQ(ranking.GetRankingList()[2].value, 7);

    ranking.RequestMoreRankingList();
    ranking.SetCurrentScheduleIdx(1);
    ranking.RequestMoreRankingList();
    ranking.OnReceiveRankingList({MakeRow("a", 3)}, MakeRow("me", 52));
    EXPECT_THAT(ranking.GetRankingList(), IsEmpty()) << "the response is for May";
    ranking.OnReceiveRankingList({MakeRow("x", 1)}, MakeRow("me", 9));
    EXPECT_THAT(ranking.GetRankingList(), SizeIs(1));
    EXPECT_EQ(ranking.GetCurrentSelfRank()->rank, 9);
    EXPECT_EQ(ranking.GetSelfRankThisM()->rank, 51);

    ranking.RequestMoreRankingList();
    Service<ProfileManager>().createMe(profile);
    FailOldestRequest("1");
    ranking.OnReceiveRankingList({MakeRow("y", 2)}, MakeRow("me", 9));
    EXPECT_THAT(ranking.GetRankingList(), IsEmpty()) << "the request was sent before the login";
}

TEST_F(Contests, HistoryIncludesThePlayersResult) {
    profile.serverTimeStamp = 1780228800;
    profile.rankingHistory = {{2, Def::SPRankingStatus::NotClaim, 4, 10}};
    SPRankingHistoryMgr& history = SignIn().SPRankHistory();
    auto& ranking = Service<SPRankingMgr>();
    EXPECT_EQ(history.GetCurrentHistoryData(), nullptr);
    ranking.RequestMoreRankingList();
    ranking.OnReceiveRankingList({}, MakeRow("me", 5, 11));
    EXPECT_EQ(history.GetCurrentHistoryData()->status, Def::SPRankingStatus::NoReward);
    EXPECT_EQ(history.GetCurrentHistoryData()->rank, 5);
    ranking.RequestMoreRankingList();
    ranking.OnReceiveRankingList({}, MakeRow("me", 5, 12));
    EXPECT_EQ(history.GetCurrentHistoryData()->value, 12)
        << "the current month's result is still updated";
    TakeSentRequests();
    history.RequestHistory();
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    ranking.SetCurrentScheduleIdx(1);
    EXPECT_EQ(history.GetCurrentHistoryData()->rank, 4);
    history.RequestHistory();
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("scheduleid":2)")));
}

}  // namespace
}  // namespace ruvo
