#pragma once

#include <cstdint>
#include <vector>

#include "base/Fields.h"
#include "definitions/def/Battles.h"

/// Static data for dungeons, dungeon events, missions and quests.
namespace ruvo {

/// A dungeon mission that earns a star.
struct DungeonMission {
    Def::DungeonStarRewardType type{};
    std::vector<int32_t> filter;

    static constexpr auto fields =
        Fields(Field("type", &DungeonMission::type), Field("filter", &DungeonMission::filter));
};

struct EnterDungeonConditionSetting {
    int32_t id = 0;
    Def::EnterDungeonConditionType type{};
    int32_t param = 0;

    static constexpr auto fields = Fields(Field("id", &EnterDungeonConditionSetting::id),
                                          Field("type", &EnterDungeonConditionSetting::type),
                                          Field("param", &EnterDungeonConditionSetting::param));
};

struct DungeonLevelData {
    int32_t id = 0, chapter = 0;
    int32_t backgroundId = 0, rewardExp = 0, rewardCoin = 0, rewardGem = 0;
    int32_t recommendPower = 0, bossStage = 0;
    /// The maximum total cost of the enemies on the battlefield at any one time.
    int32_t maxCost = 0;
    int32_t qteMax = 0;
    int32_t nameType = 0, bgImgIdx = 1;
    /// Reward IDs: `firstReward` for the first victory, `rewardItems` for every victory.
    std::vector<int32_t> firstReward, rewardItems;
    int32_t enemyLevel = 0;
    std::vector<int32_t> enemies;
    std::vector<int32_t> winCondition;
    /// IDs of `DungeonQTEData` rows. One of them is picked at random.
    std::vector<int32_t> qteIds;
    std::vector<DungeonMission> dungeonMissions;
    /// The dungeon's entry conditions, all of which must be met.
    std::vector<EnterDungeonConditionSetting> enterDungeonSettings;
    std::vector<float> ballRates;
    float qteRate = 0.0f;

    static constexpr auto fields = Fields(
        Field("id", &DungeonLevelData::id), Field("chapter", &DungeonLevelData::chapter),
        Field("backgroundId", &DungeonLevelData::backgroundId),
        Field("rewardExp", &DungeonLevelData::rewardExp),
        Field("rewardCoin", &DungeonLevelData::rewardCoin),
        Field("rewardGem", &DungeonLevelData::rewardGem),
        Field("recommendPower", &DungeonLevelData::recommendPower),
        Field("bossStage", &DungeonLevelData::bossStage),
        Field("maxCost", &DungeonLevelData::maxCost), Field("qteMax", &DungeonLevelData::qteMax),
        Field("nameType", &DungeonLevelData::nameType),
        Field("bgImgIdx", &DungeonLevelData::bgImgIdx),
        Field("firstReward", &DungeonLevelData::firstReward),
        Field("rewardItems", &DungeonLevelData::rewardItems),
        Field("enemyLevel", &DungeonLevelData::enemyLevel),
        Field("enemies", &DungeonLevelData::enemies),
        Field("winCondition", &DungeonLevelData::winCondition),
        Field("QTEs", &DungeonLevelData::qteIds),
        Field("dungeonMissions", &DungeonLevelData::dungeonMissions),
        Field("enterDungeonSettings", &DungeonLevelData::enterDungeonSettings),
        Field("ballRates", &DungeonLevelData::ballRates),
        Field("qteRate", &DungeonLevelData::qteRate));
};

struct DungeonChapterData {
    int32_t chapterId = 0;
    std::vector<DungeonLevelData> levels;
    /// The period during which the chapter is open, as Unix timestamps in seconds. `endTime` is
    /// exclusive.
    int64_t startTime = 0, endTime = 0;
    bool uiShowTime = false;

    static constexpr auto fields = Fields(Field("ChapterID", &DungeonChapterData::chapterId),
                                          Field("Levels", &DungeonChapterData::levels),
                                          Field("startTime", &DungeonChapterData::startTime),
                                          Field("endTime", &DungeonChapterData::endTime),
                                          Field("uiShowTime", &DungeonChapterData::uiShowTime));
};

/// Additional rewards for an event level. In challenge events, the fields define a creature bonus
/// instead: `dungeonId` is a species ID, and `rewardIds` contains the attributes to boost, as
/// `Def::SkillBuffAttribute` values.
struct DungeonEventRewardData {
    int32_t dungeonId = 0;
    std::vector<int32_t> rewardIds;

    static constexpr auto fields = Fields(Field("dungeonId", &DungeonEventRewardData::dungeonId),
                                          Field("rewardIds", &DungeonEventRewardData::rewardIds));
};

/// An event chapter and its rewards.
struct DungeonEventData {
    int32_t id = 0, eventgroup = 0, chapter = 0;
    Def::DungeonEventType type{};
    bool repeatable = false;
    std::vector<DungeonEventRewardData> rewards;

    static constexpr auto fields = Fields(
        Field("id", &DungeonEventData::id), Field("eventgroup", &DungeonEventData::eventgroup),
        Field("chapter", &DungeonEventData::chapter), Field("type", &DungeonEventData::type),
        Field("repeatable", &DungeonEventData::repeatable),
        Field("rewards", &DungeonEventData::rewards));
};

/// The quick-time events of a dungeon level: either a fixed event, or one picked at random using
/// the probabilities in `randomQTERate`.
struct DungeonQTEData {
    int32_t id = 0, enforceQTEid = 0, enforeQTEResultid = 0;
    std::vector<int32_t> randomQTE;
    std::vector<float> randomQTERate;
    std::vector<int32_t> randomQTEResultID;

    static constexpr auto fields = Fields(
        Field("id", &DungeonQTEData::id), Field("enforceQTEid", &DungeonQTEData::enforceQTEid),
        Field("enforeQTEResultid", &DungeonQTEData::enforeQTEResultid),
        Field("randomQTE", &DungeonQTEData::randomQTE),
        Field("randomQTERate", &DungeonQTEData::randomQTERate),
        Field("randomQTEResultID", &DungeonQTEData::randomQTEResultID));
};

struct QuestData {
    int32_t id = 0;
    /// The ID of the quest's event group, or 0 for daily quests.
    int32_t catagroy = 0;
    int32_t type = 0, criteriaTarget = 0, criteriaValue = 0;
    std::vector<int32_t> rewardId;

    static constexpr auto fields = Fields(
        Field("Id", &QuestData::id), Field("catagroy", &QuestData::catagroy),
        Field("type", &QuestData::type), Field("criteriaTarget", &QuestData::criteriaTarget),
        Field("criteriaValue", &QuestData::criteriaValue), Field("rewardId", &QuestData::rewardId));
};

}  // namespace ruvo
