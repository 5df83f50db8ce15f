#include <gmock/gmock.h>

#include "definitions/rows/Social.h"
#include "tests/practice/PracticeServerTest.h"

namespace ruvo {
namespace {

using enum practice::RequestError;

struct PracticeRankings : TwoPlayersTest {
    /// Returns the ranking of all players.
    std::vector<MPPlayerRank> GetRanking() {
        constexpr bool aroundOwnRank = false;
        return *ada.Request<MPPlayerRankingStruct>(C2SPlayerRankingRequest::Build(aroundOwnRank))
                    .ranks;
    }
};

TEST_F(PracticeRankings, StartWithMostTrophies) {
    ChangeAccount(bob, [](practice::Account& account) { account.profile.trophies = 50; });
    const auto ranking = GetRanking();
    ASSERT_EQ(ranking.size(), 2u);
    EXPECT_EQ(ranking[0].info.uid, bob.id);
    EXPECT_EQ(ranking[1].info.uid, ada.id);
}

TEST_F(PracticeRankings, ShowTitlesOfExperiencedPlayers) {
    constexpr int32_t noTitle = 0, expert = 3;
    ChangeAccount(bob, [](practice::Account& account) { account.profile.exp = 50'000; });
    std::map<std::string, int32_t> titles;
    for (const MPPlayerRank& player : GetRanking()) titles[*player.info.uid] = player.info.title;
    EXPECT_EQ(titles.at(ada.id), noTitle);
    EXPECT_EQ(titles.at(bob.id), expert);
}

TEST_F(PracticeRankings, ExperiencedPlayerReceivesTitle) {
    constexpr int32_t expert = 3;
    ChangeAccount(bob, [](practice::Account& account) { account.profile.exp = 50'000; });
    EXPECT_EQ(bob.GetProfile().playerTitle, expert);
}

/// A fixture with a running contest.
struct PracticeContests : TwoPlayersTest {
    void SetPoints(const Player& player, int32_t points) {
        ChangeAccount(player, [&](practice::Account& account) {
            account.profile.rankingHistory = {{{contest.id, 0, 0, points}}};
        });
    }
    void TurnIntoResident(const Player& player) {
        // Only residents have no device.
        ChangeAccount(player, [](practice::Account& account) { account.deviceId.clear(); });
    }
    MPSPRankingStruct GetRanking(Player& player) {
        return player.Request<MPSPRankingStruct>(C2SSPRankingListRequest::Build(contest.id, 0));
    }
    /// Claims Ada's reward, and returns it.
    std::vector<std::optional<MPItemInstance>> ClaimReward() {
        const auto request = C2SSPRankingClaimRequest::Build(contest.id);
        return *ada.Request<MPSPRankingClaimStruct>(request).items;
    }

    static const SPRankingScheduleData& FindRunningContest() {
        const auto contests = Service<StaticDataContainer>().SPRankingSchedules();
        return *std::ranges::find_if(contests, [](const SPRankingScheduleData& row) {
            return row.startDate <= practice::Now() && practice::Now() <= row.endDate;
        });
    }
    const SPRankingScheduleData& contest = FindRunningContest();
};

TEST_F(PracticeContests, RewardCannotBeClaimedBeforeEnd) {
    SetPoints(ada, 7);
    AdvanceClockTo(contest.endDate);
    EXPECT_EQ(CatchError([&] { ClaimReward(); }), Refused(InvalidState));
    AdvanceClockTo(contest.endDate + 1);
    EXPECT_NO_THROW(ClaimReward());
}

TEST_F(PracticeContests, WinnerReceivesFirstReward) {
    SetPoints(ada, 7);
    AdvanceClockTo(contest.rewardEndDate);
    const int32_t initialGems = ada.GetProfile().gems;
    const std::vector<SPRankingRewardItem>& firstReward = contest.rewardsList[0].reward;
    ASSERT_EQ(firstReward[0].id, Def::GemItemId);

    EXPECT_EQ(ClaimReward().size(), firstReward.size());
    EXPECT_EQ(ada.GetProfile().gems, initialGems + firstReward[0].amount);
}

TEST_F(PracticeContests, RewardIsClaimedOnce) {
    SetPoints(ada, 7);
    AdvanceClockTo(contest.rewardEndDate);
    ClaimReward();
    EXPECT_EQ(CatchError([&] { ClaimReward(); }), Refused(InvalidState));
}

TEST_F(PracticeContests, TiedContestantsShareRank) {
    Player cleo(server, "cleo");
    SetPoints(ada, 7);
    SetPoints(bob, 7);
    SetPoints(cleo, 3);

    const MPSPRankingStruct ranking = GetRanking(cleo);
    std::vector<int32_t> ranks;
    for (const MPSPRankingData& row : *ranking.rankData) ranks.push_back(row.rank);
    EXPECT_THAT(ranks, testing::ElementsAre(1, 1, 3));
    EXPECT_EQ(ranking.selfRank.rank, 3);
}

TEST_F(PracticeContests, ExcludeResidents) {
    SetPoints(ada, 7);
    SetPoints(bob, 9);
    EXPECT_EQ(GetRanking(ada).selfRank.rank, 2);

    TurnIntoResident(bob);
    EXPECT_EQ(GetRanking(ada).selfRank.rank, 1);
    EXPECT_EQ(GetRanking(ada).rankData->size(), 1u);
}

}  // namespace
}  // namespace ruvo
