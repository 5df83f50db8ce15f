#include <algorithm>

#include "base/Services.h"
#include "definitions/rows/Social.h"
#include "practice-server/Fighters.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

namespace {

constexpr std::size_t playersPerPage = 20;

MPPlayerRankProfile MakeRankProfile(const PracticeServer& server, const Account& account) {
    const MPFriendStruct card = MakePublicProfile(server, account, account);
    return {card.uuid,      card.alias,  card.exp,        card.petid,
            card.teamscore, card.trophy, card.playerTitle};
}

void SendRanking(Client& client, const C2SPlayerRankingRequest& request) {
    const Account& me = client.GetAccount();
    std::vector<const Account*> players;
    for (const Account& account : client.server.accounts.All()) players.push_back(&account);
    const auto trophies = [](const Account* account) { return account->profile.trophies; };
    std::ranges::stable_sort(players, std::greater(), trophies);
    constexpr std::size_t topPlayerCount = 100;
    const std::size_t count = request.myrank ? playersPerPage : topPlayerCount;
    std::size_t first = 0;
    if (request.myrank) {
        const auto ownIndex =
            static_cast<std::size_t>(std::ranges::find(players, &me) - players.begin());
        first = ownIndex > playersPerPage / 2 ? ownIndex - playersPerPage / 2 : 0;
    }
    MPPlayerRankingStruct page{{{}}, request.myrank};
    for (std::size_t i = first; i < std::min(players.size(), first + count); ++i) {
        page.ranks->push_back({GetRank(players, trophies(players[i]), trophies),
                               MakeRankProfile(client.server, *players[i])});
    }
    client.Send(kPlayerRankingResponse, page);
}

// Monthly contests

const SPRankingScheduleData* FindSchedule(int32_t id) {
    const auto schedules = Service<StaticDataContainer>().SPRankingSchedules();
    const auto found = std::ranges::find(schedules, id, &SPRankingScheduleData::id);
    return found == schedules.end() ? nullptr : &*found;
}

const SPRankingScheduleData& GetSchedule(int32_t id) {
    const SPRankingScheduleData* const schedule = FindSchedule(id);
    if (!schedule) throw RequestError::InvalidState;
    return *schedule;
}

/// Returns the player's entry in a contest, or null. It contains the points, but not the rank.
const MPSPRankingHistoryStruct* FindEntry(const Account& account, int32_t scheduleId) {
    const auto& entries = *account.profile.rankingHistory;
    const auto found =
        std::ranges::find(entries, scheduleId, &MPSPRankingHistoryStruct::scheduleid);
    return found == entries.end() ? nullptr : &*found;
}

std::vector<const Account*> GetContestants(const PracticeServer& server, int32_t scheduleId) {
    std::vector<const Account*> players;
    for (const Account& account : server.accounts.All()) {
        // Residents are excluded, since nobody would claim their rewards.
        if (!account.IsNpc() && FindEntry(account, scheduleId)) players.push_back(&account);
    }
    std::ranges::stable_sort(players, std::greater(), [&](const Account* account) {
        return FindEntry(*account, scheduleId)->value;
    });
    return players;
}

int32_t GetContestRank(const std::vector<const Account*>& contestants, int32_t scheduleId,
                       int32_t value) {
    return GetRank(contestants, value, [&](const Account* contestant) {
        return FindEntry(*contestant, scheduleId)->value;
    });
}

const SPRankingRewardStaticData* FindReward(const SPRankingScheduleData& schedule, int32_t rank) {
    const auto reward = std::ranges::find_if(schedule.rewardsList, [&](const auto& tier) {
        return tier.minRange <= rank && rank <= tier.maxRange;
    });
    return reward == schedule.rewardsList.end() ? nullptr : &*reward;
}

/// Returns the player's current or final position in a contest.
MPSPRankingHistoryStruct GetStanding(const PracticeServer& server, const Account& account,
                                     const SPRankingScheduleData& schedule) {
    const auto toInt = [](Def::SPRankingStatus status) { return static_cast<int32_t>(status); };
    MPSPRankingHistoryStruct standing{schedule.id, toInt(Def::SPRankingStatus::NoReward), 0, 0};
    const MPSPRankingHistoryStruct* const entry = FindEntry(account, schedule.id);
    if (!entry) return standing;
    standing.value = entry->value;
    standing.rank = GetContestRank(GetContestants(server, schedule.id), schedule.id, entry->value);
    if (Now() <= schedule.endDate) {
        standing.status = toInt(Def::SPRankingStatus::Calculating);
    } else if (entry->status == toInt(Def::SPRankingStatus::Claimed)) {
        standing.status = entry->status;
    } else if (FindReward(schedule, standing.rank) && Now() <= schedule.rewardEndDate) {
        standing.status = toInt(Def::SPRankingStatus::NotClaim);
    }
    return standing;
}

void SendContest(Client& client, const C2SSPRankingListRequest& request) {
    const PracticeServer& server = client.server;
    const Account& me = client.GetAccount();
    const SPRankingScheduleData& schedule = GetSchedule(request.scheduleid);
    const auto players = GetContestants(server, schedule.id);
    const MPSPRankingHistoryStruct ownStanding = GetStanding(server, me, schedule);
    MPSPRankingStruct page{{{}},
                           {MakeRankProfile(server, me), ownStanding.rank, ownStanding.value}};
    const auto first = static_cast<std::size_t>(std::max(0, request.offset));
    for (std::size_t i = first; i < players.size() && i - first < playersPerPage; ++i) {
        const int32_t value = FindEntry(*players[i], schedule.id)->value;
        page.rankData->push_back({MakeRankProfile(server, *players[i]),
                                  GetContestRank(players, schedule.id, value), value});
    }
    client.Send(kSPRankingResponse, page);
}

void SendStanding(Client& client, const C2SSPRankingHistoryRequest& request) {
    const SPRankingScheduleData& schedule = GetSchedule(request.scheduleid);
    client.Send(kSPRankingHistoryResponse, MPSPRankingHistoryUpdateStruct{GetStanding(
                                               client.server, client.GetAccount(), schedule)});
}

void ClaimContestReward(Client& client, const C2SSPRankingClaimRequest& request) {
    Account& me = client.GetMutableAccount();
    const SPRankingScheduleData& schedule = GetSchedule(request.scheduleid);
    const MPSPRankingHistoryStruct standing = GetStanding(client.server, me, schedule);
    if (standing.status != static_cast<int32_t>(Def::SPRankingStatus::NotClaim)) {
        throw RequestError::InvalidState;
    }
    MPSPRankingClaimStruct response{{{}}};
    for (const SPRankingRewardItem& reward : FindReward(schedule, standing.rank)->reward) {
        for (const MPItemInstance& item : MakeItems(reward.id, reward.amount, *me.profile.alias)) {
            me.AddItem(item);
            response.items->push_back(item);
        }
    }
    std::ranges::find(*me.profile.rankingHistory, schedule.id,
                      &MPSPRankingHistoryStruct::scheduleid)
        ->status = static_cast<int32_t>(Def::SPRankingStatus::Claimed);
    client.Send(kSPRankingRankingClamResponse, response);
}

}  // namespace

void AddContestPoint(Account& account, Def::SPRankingType type) {
    for (const SPRankingScheduleData& schedule :
         Service<StaticDataContainer>().SPRankingSchedules()) {
        const bool isOn = schedule.startDate <= Now() && Now() <= schedule.endDate;
        if (schedule.type != type || !isOn) continue;
        auto& entries = *account.profile.rankingHistory;
        auto entry = std::ranges::find(entries, schedule.id, &MPSPRankingHistoryStruct::scheduleid);
        if (entry == entries.end()) entry = entries.insert(entries.end(), {schedule.id, 0, 0, 0});
        ++entry->value;
    }
}

std::vector<MPSPRankingHistoryStruct> GetContestStandings(const PracticeServer& server,
                                                          const Account& account) {
    std::vector<MPSPRankingHistoryStruct> standings;
    for (const MPSPRankingHistoryStruct& entry : *account.profile.rankingHistory) {
        if (const auto* const schedule = FindSchedule(entry.scheduleid)) {
            standings.push_back(GetStanding(server, account, *schedule));
        }
    }
    return standings;
}

std::span<const RequestHandler> RankingHandlers() {
    static constexpr RequestHandler handlers[] = {
        handlerFor<SendRanking>,
        handlerFor<SendContest>,
        handlerFor<SendStanding>,
        handlerFor<ClaimContestReward>,
    };
    return handlers;
}

}  // namespace ruvo::practice
