#include "battle/scene/BattleAnalytics.h"

#include "creatures/model/RuvoManager.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

/// Returns the player's creatures that took part in the battle.
std::vector<RuvoExpAnalyticsData> GetParticipants(const BattleResultData& result) {
    std::vector<RuvoExpAnalyticsData> participants;
    for (const RuvoExp& gain : result.ruvoExp) {
        const auto ruvo = Me().Ruvos().getRuvo(gain.ruvoid);
        if (ruvo) participants.push_back({{gain.ruvoid, ruvo->SpeciesId()}, gain.exp});
    }
    return participants;
}

std::vector<RuvoAnalyticsData> GetTeam(const BattleResultData& result) {
    const auto participants = GetParticipants(result);
    return {participants.begin(), participants.end()};
}

template <class Record>
void Push(const BattleResultData& result) {
    auto& analytics = EngineAnalyticsManager::Instance();
    analytics.GetRecordingEvent<Record>().SetBattleResult(result);
    analytics.PushRecordingEvent<Record>();
}

}  // namespace

void DungeonAnalytics::SetData(int32_t dungeonId, const BattleResultData& result) {
    stageID = dungeonId;
    coin = result.deltaCoin;
    playerExp = result.deltaExp;
    isWin = result.isWin;
    rewardMask = static_cast<int32_t>(result.rewardMask);
    for (const ItemInstance& item : result.items) {
        if (item.category != Def::ItemCategory::Egg || !item.extra) continue;
        eggs.push_back({item.extra->UID(), item.extra->SpeciesId()});
    }
    ruvoExp = GetParticipants(result);
}

void PvpInvasionAnalytics::SetBattleResult(const BattleResultData& result) {
    isWin = result.isWin;
    trophies = result.deltaTrophies;
    team = GetTeam(result);
}

void PvpRealtimeAnalytics::SetBattleResult(const BattleResultData& result) {
    isWin = result.isWin;
    for (const ItemInstance& item : result.items) {
        if (item.category != Def::ItemCategory::RuvoSnapshot || !item.extra) continue;
        capturedCreatureUid = item.extra->UID();
        capturedSpeciesId = item.extra->SpeciesId();
    }
    team = GetTeam(result);
}

void PvpRescueAnalytics::SetBattleResult(const BattleResultData& result) {
    isWin = result.isWin;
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
