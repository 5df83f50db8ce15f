#pragma once

#include "app/model/AnalyticsRecords.h"
#include "battle/rules/flow/BattleResultData.h"

/// Analytics records for battles. The record of a battle between players is created as soon as the
/// rival is known.
namespace ruvo {

struct DungeonAnalytics : BaseAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::Dungeon;

    void SetData(int32_t stage, const BattleResultData& result);

    int32_t stageID = 0, coin = 0, playerExp = 0;
    bool win = false;
    int32_t stars = 0;
    std::vector<RuvoAnalyticsData> egg;
    std::vector<RuvoExpAnalyticsData> hExp;

    static constexpr auto fields =
        Fields(Field("StageID", &DungeonAnalytics::stageID), Field("Coin", &DungeonAnalytics::coin),
               Field("playerExp", &DungeonAnalytics::playerExp),
               Field("win", &DungeonAnalytics::win), Field("stars", &DungeonAnalytics::stars),
               Field("egg", &DungeonAnalytics::egg), Field("hExp", &DungeonAnalytics::hExp));
};

struct PvpInvasionAnalytics : BaseAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PVP_Invasion;

    void SetBattleResult(const BattleResultData& result);

    bool win = false;
    int32_t trophies = 0;
    std::optional<std::string> rivalUID;
    std::vector<RuvoAnalyticsData> team;

    static constexpr auto fields = Fields(Field("win", &PvpInvasionAnalytics::win),
                                          Field("trophies", &PvpInvasionAnalytics::trophies),
                                          Field("rivalUID", &PvpInvasionAnalytics::rivalUID),
                                          Field("team", &PvpInvasionAnalytics::team));
};

struct PvpRealtimeAnalytics : BaseDurationAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PVP_Realtime;

    void SetBattleResult(const BattleResultData& result);

    std::optional<std::string> rivalUID;
    bool win = false;
    /// True if the rival is a friend.
    bool isFd = false;
    /// The captured creature.
    std::optional<std::string> kidnapUID;
    int32_t kidnapPID = 0;
    std::vector<RuvoAnalyticsData> team;

    static constexpr auto fields =
        Fields(Field("rivalUID", &PvpRealtimeAnalytics::rivalUID),
               Field("win", &PvpRealtimeAnalytics::win), Field("isFd", &PvpRealtimeAnalytics::isFd),
               Field("kidnapUID", &PvpRealtimeAnalytics::kidnapUID),
               Field("kidnapPID", &PvpRealtimeAnalytics::kidnapPID),
               Field("team", &PvpRealtimeAnalytics::team), BaseDurationAnalyticsData::fields);
};

struct PvpRescueAnalytics : BaseAnalyticsData {
    static constexpr auto kind = EngineAnalyticsManager::AnalyticsEvent::PVP_Rescue;

    void SetBattleResult(const BattleResultData& result);

    bool win = false;
    std::optional<std::string> rivalUID;
    std::vector<RuvoAnalyticsData> team;

    static constexpr auto fields = Fields(Field("win", &PvpRescueAnalytics::win),
                                          Field("rivalUID", &PvpRescueAnalytics::rivalUID),
                                          Field("team", &PvpRescueAnalytics::team));
};

/// Records a finished battle. `dungeonId` is only used for dungeons.
void PushBattleAnalytics(Def::GameBattleMode mode, int32_t dungeonId,
                         const BattleResultData& result);

}  // namespace ruvo
