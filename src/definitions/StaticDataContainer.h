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

/// Every table that the designers decide: species, skills, items, dungeons, settings. It exists
/// once and is filled at the start. Newer tables may take the place of the first ones, whose rows
/// stay valid.
///
/// Whoever reads a row includes its header in `definitions/rows`.
class StaticDataContainer {
public:
    StaticDataContainer();
    ~StaticDataContainer();
    StaticDataContainer(const StaticDataContainer&) = delete;
    StaticDataContainer& operator=(const StaticDataContainer&) = delete;

    /// Takes over the tables of "data.json~"; those that are missing stay empty. Tables that are
    /// already there stay, and the answer is false.
    bool Load(const Json& json, std::string_view source = "data.json~");
    /// Puts newer tables in place of all others. Rows of the old ones stay valid.
    void Replace(const Json& json, std::string_view source = "data.json~");
    bool IsLoaded() const { return isLoaded; }

    // Settings

    /// 0 when there is no such setting.
    float GetGMSetting(std::string_view key) const { return FindGMSetting(key).value_or(0.0f); }
    /// For rates: without the setting, what it prices is not available.
    std::optional<float> FindGMSetting(std::string_view key) const;
    /// For settings to divide by: none unless it is above 0.
    std::optional<float> FindGMDivisor(std::string_view key) const;

    // Tables with a row for every id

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
    /// By level.
    const RowTable<AllianceData>& GetAllianceData() const;
    /// By `Def::AllianceSkillType`.
    const RowTable<AllianceSkillData>& GetAllianceSkillData() const;

    // Lists

    ReadOnlyArray<DungeonChapterData> SPDungeonChapterData() const;
    ReadOnlyArray<DungeonEventData> DungeonEventDataList() const;
    ReadOnlyArray<EnterDungeonConditionSetting> EnterDungeonSetting() const;
    ReadOnlyArray<ShopData> GetShopData() const;
    ReadOnlyArray<DailyRewardData> GetDailyRewardData() const;
    ReadOnlyArray<NewsStaticData> NewsSchedule() const;
    /// In the order of their time.
    ReadOnlyArray<SPRankingScheduleData> SPRankingSchedules() const;
    ReadOnlyArray<TutorialData> GetTutorialData() const;
    ReadOnlyArray<TutorialData> PopupTutorialData() const;
    ReadOnlyArray<RuvoAnimStaticData> RuvoAnimData() const;
    ReadOnlyArray<PvpMapLocData> PvpMapLoc() const;
    /// By the current number of victories in a row.
    ReadOnlyArray<int32_t> PVPBouns() const;
    /// How the computer plays the player's own side.
    const AIStageSetting& GetStaticPlayerAI() const;

    // Levels

    int32_t GetLevel(int32_t exp, Def::ExpType type) const;
    /// The total experience that the level takes.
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
    /// Level 0 stands in the middle of the attribute's values.
    float GetBuffValue(Def::SkillBuffAttribute attr, int32_t buffLv) const;
    float GetComboBonus(int32_t combo) const;
    /// By how much the winner was ahead.
    float GetPvpKidnapRate(int32_t winner, int32_t loser) const;
    const SkillTypeData* GetSkillTypeData(int32_t id) const;
    const std::vector<BezierPointData>& GetMotionPath(int32_t id) const;

    using RuvoAnimations = std::vector<const RuvoAnimStaticData*>;
    /// Empty for a species without animations.
    const RuvoAnimations& GetRuvoAnimData(int32_t ruvoID) const;
    const RuvoAnimStaticData* GetRuvoAnimDataAnimType(int32_t ruvoID,
                                                      Def::SkillAnimType type) const;
    /// The animation for the most skills, but no more than `count`; else the species' first.
    const RuvoAnimStaticData* GetRuvoAnimDataBySkillCount(int32_t ruvoID, int32_t count) const;
    const BattleCameraStaticData* GetBattleCameraData(int32_t ruvoCount) const;

    // Items and the shop

    /// The neutral row when there is no such item.
    const ItemData& GetItemData(Def::ItemCategory category, int32_t refid) const;
    std::vector<const ShopData*> GetShopData(Def::ShopContentType type) const;
    std::vector<const ShopData*> GetShopData(Def::CurrencyType type) const;

    // Dungeons

    /// The chapters by id, in the order of the table.
    const OrderedMap<int32_t, const DungeonChapterData*>& GetDungeonChapterData() const {
        return chapters;
    }
    const DungeonLevelData* GetDungeonLevelDataByID(int32_t id) const;
    /// Whether the chapter is open at this moment of the server clock.
    bool DungeonFilter(const DungeonChapterData& data) const;

    bool ContainEventDataChapter(int32_t chapter) const;
    /// The event group of the chapter's first row, or -1.
    int32_t GetEventGroupByChapter(int32_t chapter) const;
    /// The last row of the chapter, or of the event group.
    const DungeonEventData* GetDungeonEventData(int32_t chapter) const;
    const DungeonEventData* GetDungeonEventDataByEventGroup(int32_t eventGroupID) const;
    std::vector<const DungeonChapterData*> getEventDungeonDataByEventId(int32_t eventId) const;
    /// The event group of the first open chapter, or -1.
    int32_t GetActiveEventId() const;

    /// The places on the invasion map; those of rival slot n stand at n.
    const std::vector<std::vector<const PvpMapLocData*>>& PvpMapLocGroup() const {
        return mapLocGroups;
    }

private:
    void BuildIndexes();
    const LevelTable& ExpTable(Def::ExpType type) const;
    const AllianceSkillData& AllianceSkill(Def::AllianceSkillType type) const;

    std::unique_ptr<StaticTables> tables;
    std::vector<StaticTables> formerTables;
    bool isLoaded = false;

    std::unordered_map<std::string, float, TextHash, std::equal_to<>> settings;
    OrderedMap<int32_t, const DungeonChapterData*> chapters;
    std::unordered_map<int32_t, const DungeonLevelData*> dungeonLevels;
    std::unordered_map<int32_t, RuvoAnimations> ruvoAnimations;
    std::unordered_map<int32_t, const BattleCameraStaticData*> battleCameras;
    std::vector<std::vector<const PvpMapLocData*>> mapLocGroups;
};

}  // namespace ruvo
