#include "core/DateTimeHelper.h"
#include "social/model/SPRankingMgr.h"
#include "tests/connection/SignedInFixture.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

int64_t GetNoon(int year, int month, int day) {
    return DateTimeHelper::ToUnixTime(DateTime::FromCalendarFields({year, month, day, 12, 0, 0}));
}
/// Returns the time at which a month starts. Month 13 is January of the next year.
int64_t GetMonthStart(int year, int month) {
    return DateTimeHelper::ToUnixTime(
        DateTime::FromCalendarFields({year + (month - 1) / 12, (month - 1) % 12 + 1, 1, 0, 0, 0}));
}
Json MakeContest(int32_t id, int64_t start, int64_t end, int64_t rewardEnd) {
    return {
        {"id", id}, {"startDate", start}, {"endDate", end - 1}, {"rewardEndDate", rewardEnd - 1}};
}

/// A fixture with contests in February, in March and April, and in May 2026. Rewards can be claimed
/// in the month after the contest. Today is 31 May.
struct Contests : SignedInFixture {
    static constexpr int32_t february = 1, marchAndApril = 2, may = 3;
    /// The positions of older contests in the list, which starts with the newest one.
    static constexpr int32_t marchAndAprilIndex = 1, februaryIndex = 2;

    Contests() : SignedInFixture("{}") {
        const auto getStart = [](int month) { return GetMonthStart(2026, month); };
        Service<StaticDataContainer>().Replace(
            {{"kxp", {0}},
             {"spRankingSchedules",
              {MakeContest(february, getStart(2), getStart(3), getStart(4)),
               MakeContest(marchAndApril, getStart(3), getStart(5), getStart(6)),
               MakeContest(may, getStart(5), getStart(6), getStart(7))}}});
        profile.serverTimeStamp = GetNoon(2026, 5, 31);
        Service<ServerTime>().UpdateServerTime(profile.serverTimeStamp);
    }

    /// Signs in without completing the pending requests.
    void SignInWithPendingRequests() const { Service<ProfileManager>().createMe(profile); }
    /// Requests the next page of the ranking, and simulates the server's response.
    static void LoadPage(SPRankingMgr& ranking, const std::vector<SPRankingData>& players,
                         const SPRankingData& me) {
        ranking.RequestMoreRankingList();
        ranking.OnReceiveRankingList(players, me);
    }
    static SPRankingData MakeRow(const std::string& uid, int32_t rank, int32_t value = 0) {
        ProfileValues card;
        card.uniqueId = uid;
        return {PublicProfile(card), rank, value};
    }
};

TEST_F(Contests, NewestContestIsSelectedFirst) {
    const SPRankingMgr ranking;
    EXPECT_EQ(ranking.ScheduleidThisMonth(), may);
    EXPECT_EQ(ranking.CurrentScheduleID(), may);
}

TEST_F(Contests, RewardCanBeClaimedInNextMonth) {
    EXPECT_THAT(SPRankingMgr().RewardScheduleIDs(), ElementsAre(marchAndApril));
}

TEST_F(Contests, ShortMonthCanBeViewedFromLastDayOfLongMonth) {
    SPRankingMgr ranking;
    EXPECT_TRUE(ranking.SetCurrentScheduleIdx(februaryIndex));
    EXPECT_EQ(ranking.CurrentScheduleID(), february);
}

TEST_F(Contests, IndexBeyondOldestContestIsRejected) {
    SPRankingMgr ranking;
    EXPECT_EQ(ranking.GetScheduleLimitCount(), 3);
    EXPECT_FALSE(ranking.SetCurrentScheduleIdx(3));
    EXPECT_EQ(ranking.CurrentScheduleID(), may);
}

TEST_F(Contests, SelectionIsKeptWhenNewDayBegins) {
    SPRankingMgr ranking;
    ranking.SetCurrentScheduleIdx(februaryIndex);
    EXPECT_FALSE(ranking.UpdateForNewDay());
    AdvanceTime(ServerTime::secondsPerDay);
    EXPECT_TRUE(ranking.UpdateForNewDay());
    EXPECT_EQ(ranking.CurrentScheduleID(), february);
}

TEST_F(Contests, SelectionIsResetWhenScreenOpensOnAnotherDay) {
    SPRankingMgr ranking;
    ranking.SetCurrentScheduleIdx(februaryIndex);
    // The screen calls this whenever it opens.
    ranking.OnDateChange();
    EXPECT_EQ(ranking.CurrentScheduleID(), february) << "it is still the same day";
    AdvanceTime(2 * ServerTime::secondsPerDay);
    ranking.OnDateChange();
    EXPECT_EQ(ranking.CurrentScheduleID(), may) << "the newest contest should be selected";
}

TEST_F(Contests, NextPageStartsAfterLoadedPlayers) {
    SPRankingMgr ranking;
    LoadPage(ranking, {MakeRow("Ada", 1), MakeRow("Bea", 2), MakeRow("Cleo", 2)},
             MakeRow("me", 50));
    ranking.RequestMoreRankingList();
    EXPECT_THAT(TakeSentRequests(),
                ElementsAre(HasSubstr(R"("offset":0)"), HasSubstr(R"("offset":3)")));
}

TEST_F(Contests, PlayerOnTwoPagesIsListedOnce) {
    SPRankingMgr ranking;
    LoadPage(ranking, {MakeRow("Ada", 1, 20), MakeRow("Bea", 2, 10)}, MakeRow("me", 50));
    // Bea and Cleo overtake Ada before the next page is sent.
    LoadPage(ranking, {MakeRow("Ada", 3, 21)}, MakeRow("me", 50));
    ASSERT_THAT(ranking.GetRankingList(), SizeIs(2));
    const SPRankingData& last = ranking.GetRankingList()[1];
    EXPECT_EQ(last.info.UniqueIdentitifer(), "Ada");
    EXPECT_EQ(last.rank, 3);
    EXPECT_EQ(last.value, 21);
}

TEST_F(Contests, ResponseForPreviouslySelectedContestIsIgnored) {
    SPRankingMgr ranking;
    ranking.RequestMoreRankingList();
    ranking.SetCurrentScheduleIdx(marchAndAprilIndex);
    ranking.RequestMoreRankingList();

    ranking.OnReceiveRankingList({MakeRow("winner in May", 1)}, MakeRow("me", 52));
    EXPECT_THAT(ranking.GetRankingList(), IsEmpty());
    ranking.OnReceiveRankingList({MakeRow("winner in April", 1)}, MakeRow("me", 9));
    EXPECT_THAT(ranking.GetRankingList(), SizeIs(1));
    EXPECT_EQ(ranking.GetCurrentSelfRank()->rank, 9);
}

TEST_F(Contests, OwnRankThisMonthIsKeptWhenPastContestIsSelected) {
    SPRankingMgr ranking;
    LoadPage(ranking, {}, MakeRow("me", 51));
    ranking.SetCurrentScheduleIdx(marchAndAprilIndex);
    LoadPage(ranking, {}, MakeRow("me", 9));
    ASSERT_TRUE(ranking.GetSelfRankThisM());
    EXPECT_EQ(ranking.GetSelfRankThisM()->rank, 51);
}

TEST_F(Contests, LoginClearsRanking) {
    SPRankingMgr ranking;
    LoadPage(ranking, {MakeRow("Ada", 1)}, MakeRow("me", 9));
    EXPECT_THAT(ranking.GetRankingList(), SizeIs(1));
    SignIn();
    EXPECT_THAT(ranking.GetRankingList(), IsEmpty());
}

TEST_F(Contests, ResponseToRequestBeforeLoginIsIgnored) {
    SPRankingMgr ranking;
    ranking.RequestMoreRankingList();
    SignInWithPendingRequests();
    ranking.OnReceiveRankingList({MakeRow("Ada", 1)}, MakeRow("me", 9));
    EXPECT_THAT(ranking.GetRankingList(), IsEmpty());
}

TEST_F(Contests, ErrorOfRequestBeforeLoginIsIgnored) {
    SPRankingMgr ranking;
    ranking.RequestMoreRankingList();
    SignInWithPendingRequests();
    const std::string anyError = "1";
    FailOldestRequest(anyError);
    LoadPage(ranking, {MakeRow("Ada", 1)}, MakeRow("me", 9));
    EXPECT_THAT(ranking.GetRankingList(), SizeIs(1)) << "later requests should still succeed";
}

TEST_F(Contests, RankingUpdatesOwnResultInCurrentContest) {
    SPRankingHistoryMgr& history = SignIn().SPRankHistory();
    auto& ranking = Service<SPRankingMgr>();
    EXPECT_EQ(history.GetCurrentHistoryData(), nullptr);

    LoadPage(ranking, {}, MakeRow("me", 5, 11));
    ASSERT_TRUE(history.GetCurrentHistoryData());
    EXPECT_EQ(history.GetCurrentHistoryData()->status, Def::SPRankingStatus::NoReward);
    EXPECT_EQ(history.GetCurrentHistoryData()->rank, 5);
    EXPECT_EQ(history.GetCurrentHistoryData()->value, 11);

    LoadPage(ranking, {}, MakeRow("me", 4, 12));
    EXPECT_EQ(history.GetCurrentHistoryData()->rank, 4);
    EXPECT_EQ(history.GetCurrentHistoryData()->value, 12);
}

TEST_F(Contests, RankingDoesNotChangeResultsOfPastContests) {
    constexpr int32_t finalRank = 4, currentRank = 5;
    profile.rankingHistory = {{marchAndApril, Def::SPRankingStatus::NotClaim, finalRank, 10}};
    SPRankingHistoryMgr& history = SignIn().SPRankHistory();
    auto& ranking = Service<SPRankingMgr>();
    LoadPage(ranking, {}, MakeRow("me", currentRank));
    ranking.SetCurrentScheduleIdx(marchAndAprilIndex);
    ASSERT_TRUE(history.GetCurrentHistoryData());
    EXPECT_EQ(history.GetCurrentHistoryData()->rank, finalRank);
}

TEST_F(Contests, OnlyResultsWithRewardsAreRequested) {
    const SPRankingHistoryMgr& history = SignIn().SPRankHistory();
    history.RequestHistory();
    EXPECT_THAT(TakeSentRequests(), IsEmpty()) << "the current contest has no reward yet";
    Service<SPRankingMgr>().SetCurrentScheduleIdx(marchAndAprilIndex);
    history.RequestHistory();
    EXPECT_THAT(TakeSentRequests(),
                ElementsAre(HasSubstr(Format(R"("scheduleid":{0})", marchAndApril))));
}

/// A fixture with monthly contests from September 2023 to March 2024. Rewards can be claimed for 10
/// days after each contest.
struct MonthlyContests : SignedInFixture {
    MonthlyContests() : SignedInFixture("{}") {
        Json contests = Json::array();
        // Each contest's ID consists of its year and month.
        for (const int32_t id : {202309, 202310, 202311, 202312, 202401, 202402, 202403}) {
            const int year = id / 100, month = id % 100;
            const int64_t end = GetMonthStart(year, month + 1);
            contests.push_back(MakeContest(id, GetMonthStart(year, month), end,
                                           end + 10 * ServerTime::secondsPerDay));
        }
        Service<StaticDataContainer>().Replace({{"spRankingSchedules", contests}});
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

TEST_F(MonthlyContests, OfLastSixMonthsCanBeViewed) {
    Service<ServerTime>().UpdateServerTime(GetNoon(2024, 3, 31));
    SPRankingMgr ranking;
    EXPECT_THAT(GetViewableIds(ranking),
                ElementsAre(202403, 202402, 202401, 202312, 202311, 202310));
}

TEST_F(MonthlyContests, HaveRewardsForTenDays) {
    Service<ServerTime>().UpdateServerTime(GetNoon(2024, 3, 5));
    EXPECT_THAT(SPRankingMgr().RewardScheduleIDs(), ElementsAre(202402));
    Service<ServerTime>().UpdateServerTime(GetNoon(2024, 3, 31));
    EXPECT_THAT(SPRankingMgr().RewardScheduleIDs(), IsEmpty());
}

}  // namespace
}  // namespace ruvo
