#include "definitions/StaticDataContainer.h"

#include <algorithm>

#include "base/Json.h"
#include "base/Services.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticTables.h"

namespace ruvo {

namespace {

/// Returns the element at `index`, or the nearest one if the index is out of range. Returns 0 if
/// the list is empty.
template <class Value>
Value GetClamped(const std::vector<Value>& values, int64_t index) {
    if (values.empty()) return Value{};
    return values[std::clamp<int64_t>(index, 0, static_cast<int64_t>(values.size()) - 1)];
}

/// Returns pointers to the rows that match `predicate`.
template <class Row, class Wanted>
std::vector<const Row*> FilterRows(const std::vector<Row>& rows, Wanted predicate) {
    std::vector<const Row*> selected;
    for (const Row& row : rows) {
        if (predicate(row)) selected.push_back(&row);
    }
    return selected;
}

template <class Map, class Key>
auto FindValue(const Map& map, const Key& key) -> typename Map::mapped_type {
    const auto found = map.find(key);
    return found == map.end() ? nullptr : found->second;
}

}  // namespace

std::vector<bool> detail::FindRowsInUse(const Json& rows) {
    std::vector<bool> rowsInUse;
    for (const Json& row : rows) rowsInUse.push_back(!row.empty());
    return rowsInUse;
}

float SkillTable::GetMultiplier(int32_t row, int32_t column) const {
    const auto r = static_cast<std::size_t>(row), c = static_cast<std::size_t>(column);
    return r < entries.size() && c < entries[r].values.size() ? entries[r].values[c] : 1.0f;
}

StaticDataContainer::StaticDataContainer() : tables(std::make_unique<StaticTables>()) {}

StaticDataContainer::~StaticDataContainer() = default;

bool StaticDataContainer::Load(const Json& json, std::string_view source) {
    if (isLoaded) return false;
    StaticTables newTables;
    ReadJson(json, newTables, JsonPath(source));
    *tables = std::move(newTables);
    BuildIndexes();
    isLoaded = true;
    return true;
}

void StaticDataContainer::Replace(const Json& json, std::string_view source) {
    StaticTables newTables;
    ReadJson(json, newTables, JsonPath(source));
    previousTables.push_back(std::exchange(*tables, std::move(newTables)));
    BuildIndexes();
    isLoaded = true;
}

void StaticDataContainer::BuildIndexes() {
    settings.clear();
    chapters = {};
    dungeonLevels.clear();
    ruvoAnimations.clear();
    battleCameras.clear();
    mapLocationsByOpponent.clear();
    for (RuvoSkillData& skill : tables->skillDatas) {
        skill.LinkTables(tables->skillTypeData, tables->commandDatas);
    }
    for (RuvoData& species : tables->ruvoDatas) {
        species.LinkTables(GetLevelTable(species.expType), tables->skillDatas);
    }

    for (const GMSetting& setting : tables->gmSettings) settings[setting.key] = setting.value;

    for (const DungeonChapterData& chapter : tables->dungeonChapterData) {
        if (!chapters.Add(chapter.chapterId, &chapter)) {
            Log::Error("Dungeon chapter " + std::to_string(chapter.chapterId) +
                       " exists twice; only the first one is used");
        }
        for (const DungeonLevelData& level : chapter.levels)
            dungeonLevels.emplace(level.id, &level);
    }

    for (const RuvoAnimStaticData& row : tables->ruvoAnimData) {
        if (row.ruvoId > 0) ruvoAnimations[row.ruvoId].push_back(&row);
    }
    for (const BattleCameraStaticData& row : tables->battleCamData) {
        if (row.id > 0) battleCameras.emplace(row.ruvoCount, &row);
    }
    for (const PvpMapLocData& location : tables->pvpMapLoc) {
        if (location.group < 1) continue;
        const auto group = static_cast<std::size_t>(location.group);
        // Valid data never has more groups than locations.
        if (group > tables->pvpMapLoc.size()) {
            Log::Error("pvpMapLoc has an invalid group: " + std::to_string(group));
            continue;
        }
        if (mapLocationsByOpponent.size() < group) mapLocationsByOpponent.resize(group);
        mapLocationsByOpponent[group - 1].push_back(&location);
    }
}

std::optional<float> StaticDataContainer::FindGMSetting(std::string_view key) const {
    const auto found = settings.find(key);
    return found == settings.end() ? std::nullopt : std::optional(found->second);
}

std::optional<float> StaticDataContainer::FindPositiveGMSetting(std::string_view key) const {
    const auto value = FindGMSetting(key);
    return value && *value > 0.0f ? value : std::nullopt;
}

const RowTable<RuvoData>& StaticDataContainer::GetRuvoData() const {
    return tables->ruvoDatas;
}

const RowTable<RuvoSkillData>& StaticDataContainer::SkillData() const {
    return tables->skillDatas;
}

const RowTable<CommandData>& StaticDataContainer::GetCommandData() const {
    return tables->commandDatas;
}

const RowTable<SkillTypeData>& StaticDataContainer::SkillTypeDataList() const {
    return tables->skillTypeData;
}

const RowTable<CameraSettingData>& StaticDataContainer::CameraData() const {
    return tables->cameraDatas;
}

const RowTable<EffectData>& StaticDataContainer::GetEffectData() const {
    return tables->effectDatas;
}

const RowTable<ShakeCameraData>& StaticDataContainer::ShakeCamData() const {
    return tables->shakeCamData;
}

const RowTable<SoundData>& StaticDataContainer::GetSoundData() const {
    return tables->soundData;
}

const RowTable<ItemData>& StaticDataContainer::GetItemData() const {
    return tables->itemData;
}

const RowTable<RewardData>& StaticDataContainer::Rewards() const {
    return tables->rewards;
}

const RowTable<QuestData>& StaticDataContainer::Quests() const {
    return tables->quests;
}

const RowTable<BattleQTEData>& StaticDataContainer::GetBattleQTEData() const {
    return tables->battleQTEData;
}

const RowTable<BattleQTEResultData>& StaticDataContainer::GetBattleQTEResultData() const {
    return tables->battleQTEResultData;
}

const RowTable<DungeonQTEData>& StaticDataContainer::DungeonQTEDataList() const {
    return tables->dungeonQTEData;
}

const RowTable<AllianceData>& StaticDataContainer::GetAllianceData() const {
    return tables->allianceData;
}

const RowTable<AllianceSkillData>& StaticDataContainer::GetAllianceSkillData() const {
    return tables->allianceSkillData;
}

ReadOnlyArray<DungeonEventData> StaticDataContainer::DungeonEventDataList() const {
    return tables->dungeonEventData;
}

ReadOnlyArray<ShopData> StaticDataContainer::GetShopData() const {
    return tables->shopData;
}

ReadOnlyArray<DailyRewardData> StaticDataContainer::GetDailyRewardData() const {
    return tables->dailyRewardData;
}

ReadOnlyArray<NewsStaticData> StaticDataContainer::NewsSchedule() const {
    return tables->newsData;
}

ReadOnlyArray<SPRankingScheduleData> StaticDataContainer::SPRankingSchedules() const {
    return tables->spRankingSchedules;
}

ReadOnlyArray<TutorialData> StaticDataContainer::GetTutorialData() const {
    return tables->tutorialData;
}

ReadOnlyArray<TutorialData> StaticDataContainer::PopupTutorialData() const {
    return tables->popupTutorialData;
}

ReadOnlyArray<RuvoAnimStaticData> StaticDataContainer::RuvoAnimData() const {
    return tables->ruvoAnimData;
}

ReadOnlyArray<PvpMapLocData> StaticDataContainer::PvpMapLoc() const {
    return tables->pvpMapLoc;
}

ReadOnlyArray<int32_t> StaticDataContainer::PVPBouns() const {
    return tables->pvpBonus;
}

const AIStageSetting& StaticDataContainer::GetStaticPlayerAI() const {
    return tables->playerAIJson;
}

int32_t StaticDataContainer::GetAllianceMaxLevel() const {
    return tables->allianceData.Count() - 1;
}

const SkillTypeData* StaticDataContainer::GetSkillTypeData(int32_t id) const {
    return tables->skillTypeData.Find(id);
}

const std::vector<BezierPointData>& StaticDataContainer::GetMotionPath(int32_t id) const {
    return tables->motionPaths[id].data;
}

ReadOnlyArray<DungeonChapterData> StaticDataContainer::SPDungeonChapterData() const {
    return tables->spDungeonChapterData;
}

ReadOnlyArray<EnterDungeonConditionSetting> StaticDataContainer::EnterDungeonSetting() const {
    return tables->enterDungeonSettings;
}

const LevelTable& StaticDataContainer::GetLevelTable(Def::ExpType type) const {
    switch (type) {
        case Def::ExpType::Player:
            return tables->playerLevelTable;
        case Def::ExpType::Ruvo1:
            return tables->exp1;
        case Def::ExpType::Ruvo2:
            return tables->exp2;
        case Def::ExpType::Alliance:
            return tables->allianceLevelTable;
        case Def::ExpType::AllianceSkill:
            break;
    }
    return DefaultRow<LevelTable>();
}

int32_t StaticDataContainer::GetLevel(int32_t exp, Def::ExpType type) const {
    return LevelForExp(exp, GetLevelTable(type));
}

int32_t StaticDataContainer::GetRequiredExp(int32_t level, Def::ExpType type) const {
    return RequiredExp(level, GetLevelTable(type));
}

const AllianceSkillData& StaticDataContainer::AllianceSkill(Def::AllianceSkillType type) const {
    const AllianceSkillData& row = tables->allianceSkillData[static_cast<int32_t>(type)];
    if (row.type == type) return row;
    const auto found = std::ranges::find(tables->allianceSkillData, type, &AllianceSkillData::type);
    return found == tables->allianceSkillData.end() ? DefaultRow<AllianceSkillData>() : *found;
}

int32_t StaticDataContainer::GetAllianceSkillLevel(int32_t exp, Def::AllianceSkillType type) const {
    return std::max(LevelForExp(exp, AllianceSkill(type).xp) - 1, 0);
}

int32_t StaticDataContainer::GetAllianceSkillExp(int32_t level, Def::AllianceSkillType type) const {
    return std::max(GetClamped(AllianceSkill(type).xp, level), 0);
}

int32_t StaticDataContainer::GetAllianceSkillMaxLevel(Def::AllianceSkillType type) const {
    return std::max(static_cast<int32_t>(AllianceSkill(type).xp.size()) - 1, 0);
}

int32_t StaticDataContainer::GetAllianceSkillMaxLevelExp(Def::AllianceSkillType type) const {
    return GetClamped(AllianceSkill(type).xp, INT32_MAX);
}

float StaticDataContainer::GetAllianceSkillMultiFromLV(int32_t level,
                                                       Def::AllianceSkillType type) const {
    return GetClamped(AllianceSkill(type).multiplier, level);
}

float StaticDataContainer::GetAllianceSkillMultiFromExp(int32_t exp,
                                                        Def::AllianceSkillType type) const {
    return GetAllianceSkillMultiFromLV(GetAllianceSkillLevel(exp, type), type);
}

float StaticDataContainer::GetNatureDamage(Def::Nature from, Def::Nature to) const {
    return tables->natureDamageTable.GetMultiplier(static_cast<int32_t>(from) - 1,
                                                   static_cast<int32_t>(to) - 1);
}

float StaticDataContainer::GetBodySizeDamage(Def::Bodysize from, Def::Bodysize to,
                                             bool isPhy) const {
    const SkillTable& table =
        isPhy ? tables->bodySizeDamageTablePhy : tables->bodySizeDamageTableMag;
    return table.GetMultiplier(static_cast<int32_t>(from), static_cast<int32_t>(to));
}

float StaticDataContainer::GetBuffValue(Def::SkillBuffAttribute attr, int32_t buffLv) const {
    const auto& entries = tables->buffLvValuePair.entries;
    const auto row = static_cast<std::size_t>(attr);
    if (row >= entries.size() || entries[row].values.empty()) return 1.0f;
    const auto& values = entries[row].values;
    return GetClamped(values, static_cast<int64_t>(values.size() / 2) + buffLv);
}

float StaticDataContainer::GetComboBonus(int32_t combo) const {
    return GetClamped(tables->comboData, int64_t{combo} - 1);
}

float StaticDataContainer::GetPvpKidnapRate(int32_t winnerLevel, int32_t loserLevel) const {
    const auto& rows = tables->pvpKidnapRate;
    if (rows.size() < 2) return 0.0f;
    // Row 0 is a placeholder. A difference below the first threshold uses the first rate.
    const int64_t difference =
        std::max<int64_t>(int64_t{winnerLevel} - loserLevel, rows[1].difference);
    float rate = 0.0f;
    for (std::size_t i = 1; i < rows.size(); ++i) {
        if (rows[i].difference <= difference) rate = rows[i].rate;
    }
    return rate;
}

const StaticDataContainer::RuvoAnimations& StaticDataContainer::GetRuvoAnimData(
    int32_t ruvoID) const {
    const auto found = ruvoAnimations.find(ruvoID);
    return found == ruvoAnimations.end() ? DefaultRow<RuvoAnimations>() : found->second;
}

const RuvoAnimStaticData* StaticDataContainer::GetRuvoAnimDataAnimType(
    int32_t ruvoID, Def::SkillAnimType type) const {
    const auto& rows = GetRuvoAnimData(ruvoID);
    const auto found = std::ranges::find(rows, type, &RuvoAnimStaticData::skillAnimType);
    return found == rows.end() ? nullptr : *found;
}

const RuvoAnimStaticData* StaticDataContainer::GetRuvoAnimDataBySkillCount(int32_t ruvoID,
                                                                           int32_t count) const {
    const auto& rows = GetRuvoAnimData(ruvoID);
    const RuvoAnimStaticData* bestRow = rows.empty() ? nullptr : rows.front();
    int32_t best = 0;
    for (const RuvoAnimStaticData* row : rows) {
        if (row->triggerSkillCount > best && row->triggerSkillCount <= count) {
            bestRow = row;
            best = row->triggerSkillCount;
        }
    }
    return bestRow;
}

const BattleCameraStaticData* StaticDataContainer::GetBattleCameraData(int32_t ruvoCount) const {
    return FindValue(battleCameras, ruvoCount);
}

const ItemData& StaticDataContainer::GetItemData(Def::ItemCategory category, int32_t refId) const {
    const auto found = std::ranges::find_if(tables->itemData, [&](const ItemData& item) {
        return item.category == category && item.refId == refId;
    });
    return found == tables->itemData.end() ? tables->itemData[0] : *found;
}

std::vector<const ShopData*> StaticDataContainer::GetShopData(Def::ShopContentType type) const {
    return FilterRows(tables->shopData, [&](const ShopData& offer) {
        return offer.id > 0 && offer.itemType == type;
    });
}

std::vector<const ShopData*> StaticDataContainer::GetShopData(Def::CurrencyType type) const {
    return FilterRows(tables->shopData, [&](const ShopData& offer) {
        return offer.id > 0 && offer.costType == type;
    });
}

const DungeonLevelData* StaticDataContainer::GetDungeonLevelDataByID(int32_t id) const {
    return FindValue(dungeonLevels, id);
}

bool StaticDataContainer::DungeonFilter(const DungeonChapterData& data) const {
    const int64_t now = Service<ServerTime>().NowTicks();
    return data.startTime <= now && now < data.endTime;
}

bool StaticDataContainer::HasEventData(int32_t chapter) const {
    return GetDungeonEventData(chapter) != nullptr;
}

int32_t StaticDataContainer::GetEventGroupByChapter(int32_t chapter) const {
    const auto& rows = tables->dungeonEventData;
    const auto found = std::ranges::find(rows, chapter, &DungeonEventData::chapter);
    return found == rows.end() ? -1 : found->eventgroup;
}

const DungeonEventData* StaticDataContainer::GetDungeonEventData(int32_t chapter) const {
    const auto rows = DungeonEventDataList();
    return rows.FindLast([&](const DungeonEventData& row) { return row.chapter == chapter; });
}

const DungeonEventData* StaticDataContainer::GetDungeonEventDataByEventGroup(
    int32_t eventGroupId) const {
    const auto rows = DungeonEventDataList();
    return rows.FindLast(
        [&](const DungeonEventData& row) { return row.eventgroup == eventGroupId; });
}

std::vector<const DungeonChapterData*> StaticDataContainer::getEventDungeonDataByEventId(
    int32_t eventId) const {
    std::vector<const DungeonChapterData*> found;
    for (const DungeonEventData& row : tables->dungeonEventData) {
        if (row.eventgroup != eventId) continue;
        if (const auto* chapter = chapters.Find(row.chapter)) found.push_back(*chapter);
    }
    return found;
}

int32_t StaticDataContainer::GetActiveEventId() const {
    constexpr int32_t nonEventChapterId = 1000;
    for (const auto& [id, chapter] : chapters) {
        if (id != nonEventChapterId && DungeonFilter(*chapter)) return GetEventGroupByChapter(id);
    }
    return -1;
}

}  // namespace ruvo
