#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "definitions/RowTable.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Items.h"
#include "definitions/rows/Levels.h"
#include "definitions/rows/Skills.h"
#include "definitions/rows/Social.h"

namespace ruvo {

/// A game setting that can be tuned without a new release.
struct GMSetting {
    std::string key;
    float value = 0.0f;

    static constexpr auto fields =
        Fields(Field("key", &GMSetting::key), Field("value", &GMSetting::value));
};

struct SkillTableEntry {
    std::vector<float> values;

    static constexpr auto fields = Fields(Field("values", &SkillTableEntry::values));
};

/// A 2D table of multipliers.
struct SkillTable {
    std::vector<SkillTableEntry> entries;

    /// Returns the multiplier at the given position, or 1 if it is outside the table.
    float GetMultiplier(int32_t row, int32_t column) const;

    static constexpr auto fields = Fields(Field("entries", &SkillTable::entries));
};

/// All static tables, as stored in "data.json~".
struct StaticTables {
    RowTable<RuvoData> ruvoDatas;
    RowTable<RuvoSkillData> skillDatas;
    RowTable<CommandData> commandDatas;
    RowTable<SkillMotionPath> motionPaths;
    RowTable<CameraSettingData> cameraDatas;
    RowTable<EffectData> effectDatas;
    RowTable<SkillTypeData> skillTypeData;
    std::vector<GMSetting> gmSettings;
    LevelTable exp1;
    LevelTable exp2;
    LevelTable playerLevelTable;
    LevelTable allianceLevelTable;
    SkillTable bodySizeDamageTableMag;
    SkillTable buffLvValuePair;
    SkillTable bodySizeDamageTablePhy;
    SkillTable natureDamageTable;
    RowTable<ShakeCameraData> shakeCamData;
    RowTable<ItemData> itemData;
    RowTable<AllianceData> allianceData;
    RowTable<AllianceSkillData> allianceSkillData;
    std::vector<DungeonChapterData> dungeonChapterData;
    std::vector<DungeonChapterData> spDungeonChapterData;
    std::vector<ShopData> shopData;
    std::vector<int32_t> pvpBonus;
    std::vector<PvpMapLocData> pvpMapLoc;
    std::vector<PvpKidnapRate> pvpKidnapRate;
    RowTable<SoundData> soundData;
    std::vector<float> comboData;
    std::vector<TutorialData> tutorialData;
    std::vector<DailyRewardData> dailyRewardData;
    std::vector<NewsStaticData> newsData;
    std::vector<SPRankingScheduleData> spRankingSchedules;
    std::vector<TutorialData> popupTutorialData;
    RowTable<BattleQTEData> battleQTEData;
    RowTable<BattleQTEResultData> battleQTEResultData;
    RowTable<QuestData> quests;
    RowTable<RewardData> rewards;
    std::vector<RuvoAnimStaticData> ruvoAnimData;
    std::vector<BattleCameraStaticData> battleCamData;
    std::vector<EnterDungeonConditionSetting> enterDungeonSettings;
    std::vector<DungeonEventData> dungeonEventData;
    RowTable<DungeonQTEData> dungeonQTEData;
    AIStageSetting playerAIJson;

    static constexpr auto fields = Fields(
        Field("ruvoDatas", &StaticTables::ruvoDatas),
        Field("skillDatas", &StaticTables::skillDatas),
        Field("commandDatas", &StaticTables::commandDatas),
        Field("motionPaths", &StaticTables::motionPaths),
        Field("cameraDatas", &StaticTables::cameraDatas),
        Field("effectDatas", &StaticTables::effectDatas),
        Field("skillTypeData", &StaticTables::skillTypeData),
        Field("gmSettings", &StaticTables::gmSettings), Field("exp1", &StaticTables::exp1),
        Field("exp2", &StaticTables::exp2), Field("kxp", &StaticTables::playerLevelTable),
        Field("axp", &StaticTables::allianceLevelTable),
        Field("bodySizeDamageTableMag", &StaticTables::bodySizeDamageTableMag),
        Field("buffLvValuePair", &StaticTables::buffLvValuePair),
        Field("bodySizeDamageTablePhy", &StaticTables::bodySizeDamageTablePhy),
        Field("natureDamageTable", &StaticTables::natureDamageTable),
        Field("shakeCamData", &StaticTables::shakeCamData),
        Field("itemData", &StaticTables::itemData),
        Field("allianceData", &StaticTables::allianceData),
        Field("allianceSkillData", &StaticTables::allianceSkillData),
        Field("dungeonChapterData", &StaticTables::dungeonChapterData),
        Field("spDungeonChapterData", &StaticTables::spDungeonChapterData),
        Field("shopData", &StaticTables::shopData), Field("pvpBonus", &StaticTables::pvpBonus),
        Field("pvpMapLoc", &StaticTables::pvpMapLoc),
        Field("pvpKidnapRate", &StaticTables::pvpKidnapRate),
        Field("soundData", &StaticTables::soundData), Field("comboData", &StaticTables::comboData),
        Field("tutorialData", &StaticTables::tutorialData),
        Field("dailyRewardData", &StaticTables::dailyRewardData),
        Field("newsData", &StaticTables::newsData),
        Field("spRankingSchedules", &StaticTables::spRankingSchedules),
        Field("popupTutorialData", &StaticTables::popupTutorialData),
        Field("battleQTEData", &StaticTables::battleQTEData),
        Field("battleQTEResultData", &StaticTables::battleQTEResultData),
        Field("quests", &StaticTables::quests), Field("rewards", &StaticTables::rewards),
        Field("ruvoAnimData", &StaticTables::ruvoAnimData),
        Field("battleCamData", &StaticTables::battleCamData),
        Field("enterDungeonSettings", &StaticTables::enterDungeonSettings),
        Field("dungeonEventData", &StaticTables::dungeonEventData),
        Field("dungeonQTEData", &StaticTables::dungeonQTEData),
        Field("playerAIJson", &StaticTables::playerAIJson));
};

}  // namespace ruvo
