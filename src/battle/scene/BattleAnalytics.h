#pragma once

#include "app/model/AnalyticsRecords.h"
#include "battle/rules/flow/BattleResultData.h"

/// Analytics events for battles.
namespace ruvo {

struct DungeonAnalytics : BaseAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::Dungeon;

    void SetData(int32_t dungeonId, const BattleResultData& result);

    int32_t stageID = 0, coin = 0, playerExp = 0;
    bool isWin = false;
    int32_t rewardMask = 0;
    std::vector<RuvoAnalyticsData> eggs;
    std::vector<RuvoExpAnalyticsData> ruvoExp;

    static constexpr auto fields = Fields(
        Field("StageID", &DungeonAnalytics::stageID), Field("Coin", &DungeonAnalytics::coin),
        Field("playerExp", &DungeonAnalytics::playerExp), Field("win", &DungeonAnalytics::isWin),
        Field("stars", &DungeonAnalytics::rewardMask), Field("egg", &DungeonAnalytics::eggs),
        Field("hExp", &DungeonAnalytics::ruvoExp));
};

struct PvpInvasionAnalytics : BaseAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PVP_Invasion;

    void SetBattleResult(const BattleResultData& result);

    bool isWin = false;
    int32_t trophies = 0;
    std::optional<std::string> rivalUID;
    std::vector<RuvoAnalyticsData> team;

    static constexpr auto fields = Fields(Field("win", &PvpInvasionAnalytics::isWin),
                                          Field("trophies", &PvpInvasionAnalytics::trophies),
                                          Field("rivalUID", &PvpInvasionAnalytics::rivalUID),
                                          Field("team", &PvpInvasionAnalytics::team));
};

struct PvpRealtimeAnalytics : BaseDurationAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PVP_Realtime;

    void SetBattleResult(const BattleResultData& result);

    std::optional<std::string> rivalUID;
    bool isWin = false;
    /// Whether the opponent is a friend.
    bool isFd = false;
    /// The UID and species ID of the creature captured in the battle, if any.
    std::optional<std::string> capturedCreatureUid;
    int32_t capturedSpeciesId = 0;
    std::vector<RuvoAnalyticsData> team;

    static constexpr auto fields = Fields(
        Field("rivalUID", &PvpRealtimeAnalytics::rivalUID),
        Field("win", &PvpRealtimeAnalytics::isWin), Field("isFd", &PvpRealtimeAnalytics::isFd),
        Field("kidnapUID", &PvpRealtimeAnalytics::capturedCreatureUid),
        Field("kidnapPID", &PvpRealtimeAnalytics::capturedSpeciesId),
        Field("team", &PvpRealtimeAnalytics::team), BaseDurationAnalyticsData::fields);
};

struct PvpRescueAnalytics : BaseAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PVP_Rescue;

    void SetBattleResult(const BattleResultData& result);

    bool isWin = false;
    std::optional<std::string> rivalUID;
    std::vector<RuvoAnalyticsData> team;

    static constexpr auto fields = Fields(Field("win", &PvpRescueAnalytics::isWin),
                                          Field("rivalUID", &PvpRescueAnalytics::rivalUID),
                                          Field("team", &PvpRescueAnalytics::team));
};

/// Submits the analytics event for a finished battle. `dungeonId` is only used for dungeon battles.
void PushBattleAnalytics(Def::GameBattleMode mode, int32_t dungeonId,
                         const BattleResultData& result);

}  // namespace ruvo
