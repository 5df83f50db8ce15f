#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <unordered_map>

#include "base/OrderedMap.h"
#include "core/ReadOnlyArray.h"
#include "definitions/RowTable.h"
#include "definitions/def/Battles.h"
#include "definitions/def/Creatures.h"
#include "definitions/def/Items.h"
#include "definitions/def/Skills.h"
#include "definitions/def/Social.h"
#include "definitions/rows/Levels.h"

namespace ruvo {

struct AIStageSetting;
struct AllianceData;
struct AllianceSkillData;
struct BattleCameraStaticData;
struct BattleQTEData;
struct BattleQTEResultData;
struct BezierPointData;
struct CameraSettingData;
struct CommandData;
struct DailyRewardData;
struct DungeonChapterData;
struct DungeonEventData;
struct DungeonLevelData;
struct DungeonQTEData;
struct EffectData;
struct EnterDungeonConditionSetting;
struct ItemData;
struct NewsStaticData;
struct PvpMapLocData;
struct QuestData;
struct RewardData;
struct RuvoAnimStaticData;
class RuvoData;
class RuvoSkillData;
struct SPRankingScheduleData;
struct ShakeCameraData;
struct ShopData;
struct SkillTypeData;
struct SoundData;
struct TutorialData;
struct StaticTables;

/// A singleton that holds the game's static data, such as species, skills, items and dungeons.
/// References to rows remain valid even if the tables are replaced.
///
/// To access a row's members, include its header from `definitions/rows`.
class StaticDataContainer {
public:
    StaticDataContainer();
    ~StaticDataContainer();
    StaticDataContainer(const StaticDataContainer&) = delete;
    StaticDataContainer& operator=(const StaticDataContainer&) = delete;

    /// Loads all tables from JSON, leaving missing tables empty. If the tables are already loaded,
    /// does nothing and returns false.
    bool Load(const Json& json, std::string_view source = "data.json~");
    /// Replaces all tables. References to old rows remain valid.
    void Replace(const Json& json, std::string_view source = "data.json~");
    bool IsLoaded() const { return isLoaded; }

    // Settings

    /// Returns a game setting, or 0 if it is missing.
    float GetGMSetting(std::string_view key) const { return FindGMSetting(key).value_or(0.0f); }
    /// Returns a game setting, or `std::nullopt` if it is missing. Use this for costs per unit, so
    /// that a missing setting makes the purchase unavailable instead of free.
    std::optional<float> FindGMSetting(std::string_view key) const;
    /// Returns a game setting, or `std::nullopt` if it is missing or not positive. Use this for
    /// divisors.
    std::optional<float> FindPositiveGMSetting(std::string_view key) const;

    // Tables indexed by ID

    const RowTable<RuvoData>& GetRuvoData() const;
    const RowTable<RuvoSkillData>& SkillData() const;
    const RowTable<CommandData>& GetCommandData() const;
    const RowTable<SkillTypeData>& SkillTypeDataList() const;
    const RowTable<CameraSettingData>& CameraData() const;
    const RowTable<EffectData>& GetEffectData() const;
    const RowTable<ShakeCameraData>& ShakeCamData() const;
    const RowTable<SoundData>& GetSoundData() const;
    const RowTable<ItemData>& GetItemData() const;
    const RowTable<RewardData>& Rewards() const;
    const RowTable<QuestData>& Quests() const;
    const RowTable<BattleQTEData>& GetBattleQTEData() const;
    const RowTable<BattleQTEResultData>& GetBattleQTEResultData() const;
    const RowTable<DungeonQTEData>& DungeonQTEDataList() const;
    /// Returns the alliance limits, indexed by alliance level.
    const RowTable<AllianceData>& GetAllianceData() const;
    /// Returns the alliance skills, indexed by `Def::AllianceSkillType`.
    const RowTable<AllianceSkillData>& GetAllianceSkillData() const;

    // Lists

    ReadOnlyArray<DungeonChapterData> SPDungeonChapterData() const;
    ReadOnlyArray<DungeonEventData> DungeonEventDataList() const;
    ReadOnlyArray<EnterDungeonConditionSetting> EnterDungeonSetting() const;
    ReadOnlyArray<ShopData> GetShopData() const;
    ReadOnlyArray<DailyRewardData> GetDailyRewardData() const;
    ReadOnlyArray<NewsStaticData> NewsSchedule() const;
    /// Returns the monthly ranking schedules in chronological order.
    ReadOnlyArray<SPRankingScheduleData> SPRankingSchedules() const;
    ReadOnlyArray<TutorialData> GetTutorialData() const;
    ReadOnlyArray<TutorialData> PopupTutorialData() const;
    ReadOnlyArray<RuvoAnimStaticData> RuvoAnimData() const;
    ReadOnlyArray<PvpMapLocData> PvpMapLoc() const;
    /// Returns the trophies awarded for a victory, indexed by the length of the preceding win
    /// streak.
    ReadOnlyArray<int32_t> PVPBouns() const;
    /// Returns the AI settings for the player's own team in auto battles.
    const AIStageSetting& GetStaticPlayerAI() const;

    // Levels

    int32_t GetLevel(int32_t exp, Def::ExpType type) const;
    /// Returns the total experience required to reach a level.
    int32_t GetRequiredExp(int32_t level, Def::ExpType type) const;
    int32_t GetAllianceMaxLevel() const;

    int32_t GetAllianceSkillLevel(int32_t exp, Def::AllianceSkillType type) const;
    int32_t GetAllianceSkillExp(int32_t level, Def::AllianceSkillType type) const;
    int32_t GetAllianceSkillMaxLevel(Def::AllianceSkillType type) const;
    int32_t GetAllianceSkillMaxLevelExp(Def::AllianceSkillType type) const;
    float GetAllianceSkillMultiFromLV(int32_t level, Def::AllianceSkillType type) const;
    float GetAllianceSkillMultiFromExp(int32_t exp, Def::AllianceSkillType type) const;

    // Battle

    float GetNatureDamage(Def::Nature from, Def::Nature to) const;
    float GetBodySizeDamage(Def::Bodysize from, Def::Bodysize to, bool isPhy) const;
    /// Returns the multiplier for a buff level. Negative levels are debuffs. Out-of-range levels
    /// are clamped.
    float GetBuffValue(Def::SkillBuffAttribute attr, int32_t buffLv) const;
    float GetComboBonus(int32_t combo) const;
    /// Returns the probability of capturing a creature in an invasion.
    float GetPvpKidnapRate(int32_t winnerLevel, int32_t loserLevel) const;
    const SkillTypeData* GetSkillTypeData(int32_t id) const;
    const std::vector<BezierPointData>& GetMotionPath(int32_t id) const;

    using RuvoAnimations = std::vector<const RuvoAnimStaticData*>;
    /// Returns the species' animations, or an empty list if there are none.
    const RuvoAnimations& GetRuvoAnimData(int32_t ruvoID) const;
    const RuvoAnimStaticData* GetRuvoAnimDataAnimType(int32_t ruvoID,
                                                      Def::SkillAnimType type) const;
    /// Returns the animation with the highest positive `triggerSkillCount` up to `count`. If there
    /// is none, returns the species' first animation, or null if it has no animations.
    const RuvoAnimStaticData* GetRuvoAnimDataBySkillCount(int32_t ruvoID, int32_t count) const;
    const BattleCameraStaticData* GetBattleCameraData(int32_t ruvoCount) const;

    // Items and the shop

    /// Returns the item with this category and reference ID, or the default row if there is none.
    const ItemData& GetItemData(Def::ItemCategory category, int32_t refId) const;
    std::vector<const ShopData*> GetShopData(Def::ShopContentType type) const;
    std::vector<const ShopData*> GetShopData(Def::CurrencyType type) const;

    // Dungeons

    /// Returns all dungeon chapters in table order, keyed by ID.
    const OrderedMap<int32_t, const DungeonChapterData*>& GetDungeonChapterData() const {
        return chapters;
    }
    const DungeonLevelData* GetDungeonLevelDataByID(int32_t id) const;
    /// Returns true if the chapter is currently open according to the server clock.
    bool DungeonFilter(const DungeonChapterData& data) const;

    bool HasEventData(int32_t chapter) const;
    /// Returns the event group of the chapter's first event row, or -1 if there is none.
    int32_t GetEventGroupByChapter(int32_t chapter) const;
    /// Returns the event data for a chapter, or null if there is none. If several rows match,
    /// returns the last one.
    const DungeonEventData* GetDungeonEventData(int32_t chapter) const;
    /// Returns the event data for an event group, or null if there is none. If several rows match,
    /// returns the last one.
    const DungeonEventData* GetDungeonEventDataByEventGroup(int32_t eventGroupId) const;
    std::vector<const DungeonChapterData*> getEventDungeonDataByEventId(int32_t eventId) const;
    /// Returns the event group of the first open chapter in table order, or -1 if there is none.
    int32_t GetActiveEventId() const;

    /// Returns the opponents' possible locations on the invasion map. The outer index is the
    /// opponent's index.
    const std::vector<std::vector<const PvpMapLocData*>>& PvpMapLocGroup() const {
        return mapLocationsByOpponent;
    }

private:
    void BuildIndexes();
    const LevelTable& GetLevelTable(Def::ExpType type) const;
    const AllianceSkillData& AllianceSkill(Def::AllianceSkillType type) const;

    std::unique_ptr<StaticTables> tables;
    std::vector<StaticTables> previousTables;
    bool isLoaded = false;

    std::unordered_map<std::string, float, StringHash, std::equal_to<>> settings;
    OrderedMap<int32_t, const DungeonChapterData*> chapters;
    std::unordered_map<int32_t, const DungeonLevelData*> dungeonLevels;
    std::unordered_map<int32_t, RuvoAnimations> ruvoAnimations;
    std::unordered_map<int32_t, const BattleCameraStaticData*> battleCameras;
    std::vector<std::vector<const PvpMapLocData*>> mapLocationsByOpponent;
};

}  // namespace ruvo
