#include "battle/scene/BattleAnalytics.h"

#include "creatures/model/RuvoManager.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

/// Returns the player's creatures that took part in the battle.
std::vector<RuvoExpAnalyticsData> GetParticipants(const BattleResultData& result) {
    std::vector<RuvoExpAnalyticsData> fighters;
    for (const RuvoExp& gain : result.ruvoExp) {
        const auto ruvo = Me().Ruvos().getRuvo(gain.ruvoid);
        if (ruvo) fighters.push_back({{gain.ruvoid, ruvo->PID()}, gain.exp});
    }
    return fighters;
}

std::vector<RuvoAnalyticsData> GetTeam(const BattleResultData& result) {
    const auto fighters = GetParticipants(result);
    return {fighters.begin(), fighters.end()};
}

template <class Record>
void Push(const BattleResultData& result) {
    auto& analytics = EngineAnalyticsManager::Instance();
    analytics.GetRecordingEvent<Record>().SetBattleResult(result);
    analytics.PushRecordingEvent<Record>();
}

}  // namespace

void DungeonAnalytics::SetData(int32_t stage, const BattleResultData& result) {
    stageID = stage;
    coin = result.deltaCoin;
    playerExp = result.deltaExp;
    win = result.isWin;
    stars = static_cast<int32_t>(result.rewardMask);
    for (const ItemInstance& item : result.items) {
        if (item.category != Def::ItemCategory::Egg || !item.extra) continue;
        egg.push_back({item.extra->UID(), item.extra->PID()});
    }
    hExp = GetParticipants(result);
}

void PvpInvasionAnalytics::SetBattleResult(const BattleResultData& result) {
    win = result.isWin;
    trophies = result.deltaTrophies;
    team = GetTeam(result);
}

void PvpRealtimeAnalytics::SetBattleResult(const BattleResultData& result) {
    win = result.isWin;
    for (const ItemInstance& item : result.items) {
        if (item.category != Def::ItemCategory::RuvoSnapshot || !item.extra) continue;
        kidnapUID = item.extra->UID();
        kidnapPID = item.extra->PID();
    }
    team = GetTeam(result);
}

void PvpRescueAnalytics::SetBattleResult(const BattleResultData& result) {
    win = result.isWin;
    team = GetTeam(result);
}

void PushBattleAnalytics(Def::GameBattleMode mode, int32_t dungeonId,
                         const BattleResultData& result) {
    switch (mode) {
        case Def::GameBattleMode::PVE: {
            auto& analytics = EngineAnalyticsManager::Instance();
            analytics.GetRecordingEvent<DungeonAnalytics>().SetData(dungeonId, result);
            return analytics.PushRecordingEvent<DungeonAnalytics>();
        }
        case Def::GameBattleMode::PVPAggression:
            return Push<PvpInvasionAnalytics>(result);
        case Def::GameBattleMode::PVPRealTime:
            return Push<PvpRealtimeAnalytics>(result);
        case Def::GameBattleMode::PVPRescue:
            return Push<PvpRescueAnalytics>(result);
        default:
            return;
    }
}

}  // namespace ruvo
