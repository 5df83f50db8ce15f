#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/Fields.h"
#include "base/Vectors.h"
#include "definitions/def/Battles.h"
#include "definitions/def/Social.h"

/// Alliances, invasions, news and the tutorial.
namespace ruvo {

/// What an alliance of a level has.
struct AllianceData {
    int32_t lv = 0, member = 0, skillLevel = 0, hatch = 0;

    static constexpr auto fields = Fields(
        Field("lv", &AllianceData::lv), Field("member", &AllianceData::member),
        Field("skillLevel", &AllianceData::skillLevel), Field("hatch", &AllianceData::hatch));
};

struct AllianceSkillData {
    Def::AllianceSkillType type{};
    /// By level, from 0: the strength, and the experience that the level takes.
    std::vector<float> multiplier;
    std::vector<int32_t> xp;

    static constexpr auto fields = Fields(Field("type", &AllianceSkillData::type),
                                          Field("multiplier", &AllianceSkillData::multiplier),
                                          Field("xp", &AllianceSkillData::xp));
};

/// A place on the invasion map.
struct PvpMapLocData {
    int32_t id = 0;
    /// The rival, counted from 1, who may stand here.
    int32_t group = 0;
    /// A fraction of half the map, from its centre.
    Vector2 loc{};
    int32_t battleBg = 0;

    static constexpr auto fields =
        Fields(Field("id", &PvpMapLocData::id), Field("group", &PvpMapLocData::group),
               Field("loc", &PvpMapLocData::loc), Field("battleBg", &PvpMapLocData::battleBg));
};

struct PvpKidnapRate {
    int32_t id = 0, difference = 0;
    float rate = 0.0f;

    static constexpr auto fields =
        Fields(Field("id", &PvpKidnapRate::id), Field("difference", &PvpKidnapRate::difference),
               Field("rate", &PvpKidnapRate::rate));
};

struct ExecutorEvent {
    std::string func;
    std::vector<std::string> extras;

    static constexpr auto fields =
        Fields(Field("func", &ExecutorEvent::func), Field("extras", &ExecutorEvent::extras));
};

struct NewsStaticData {
    int32_t id = 0;
    /// Unix seconds, both part of the time.
    int64_t startDate = 0, endDate = 0;
    std::string fileName;
    ExecutorEvent executeEvent;

    static constexpr auto fields = Fields(
        Field("id", &NewsStaticData::id), Field("startDate", &NewsStaticData::startDate),
        Field("endDate", &NewsStaticData::endDate), Field("fileName", &NewsStaticData::fileName),
        Field("executeEvent", &NewsStaticData::executeEvent));
};

struct SPRankingRewardItem {
    int32_t id = 0, amount = 0;
    /// The species of a creature, else -1.
    int32_t ruvoPID = -1;

    static constexpr auto fields =
        Fields(Field("id", &SPRankingRewardItem::id), Field("amount", &SPRankingRewardItem::amount),
               Field("ruvoPID", &SPRankingRewardItem::ruvoPID));
};

/// What the ranks from the first to the last one get.
struct SPRankingRewardStaticData {
    int32_t id = 0, minRange = 0, maxRange = 0;
    /// The best tiers, 0 to 3, have a medal.
    int32_t rewardOrder = 0;
    /// A picture that shows it, or none.
    std::string rewardImage;
    std::vector<SPRankingRewardItem> reward;

    static constexpr auto fields =
        Fields(Field("id", &SPRankingRewardStaticData::id),
               Field("minRange", &SPRankingRewardStaticData::minRange),
               Field("maxRange", &SPRankingRewardStaticData::maxRange),
               Field("rewardOrder", &SPRankingRewardStaticData::rewardOrder),
               Field("rewardImage", &SPRankingRewardStaticData::rewardImage),
               Field("reward", &SPRankingRewardStaticData::reward));
};

/// A contest of a month. Times are Unix seconds; after its end the rewards can be claimed.
struct SPRankingScheduleData {
    int32_t id = 0;
    Def::SPRankingType type{};
    std::string title;
    int64_t startDate = 0, endDate = 0, rewardEndDate = 0;
    std::vector<SPRankingRewardStaticData> rewardsList;

    static constexpr auto fields =
        Fields(Field("id", &SPRankingScheduleData::id), Field("type", &SPRankingScheduleData::type),
               Field("title", &SPRankingScheduleData::title),
               Field("startDate", &SPRankingScheduleData::startDate),
               Field("endDate", &SPRankingScheduleData::endDate),
               Field("rewardEndDate", &SPRankingScheduleData::rewardEndDate),
               Field("rewardsList", &SPRankingScheduleData::rewardsList));
};

/// Keys and their values, side by side.
struct TutorialExtraData {
    std::vector<std::string> key, value;

    /// Empty when there is no such key.
    std::string GetValue(std::string_view wanted) const {
        const auto place = static_cast<std::size_t>(std::ranges::find(key, wanted) - key.begin());
        return place < std::min(key.size(), value.size()) ? value[place] : "";
    }

    static constexpr auto fields =
        Fields(Field("key", &TutorialExtraData::key), Field("value", &TutorialExtraData::value));
};

struct TutorialData {
    int32_t id = 0, chapter = 0;
    /// Left out when the tutorial skips ahead.
    bool skipChapter = false;
    Def::TutorialType type{};
    Vector2 position{};
    std::string objectPath;
    TutorialExtraData extraData;

    static constexpr auto fields = Fields(
        Field("id", &TutorialData::id), Field("chapter", &TutorialData::chapter),
        Field("skipChapter", &TutorialData::skipChapter), Field("type", &TutorialData::type),
        Field("position", &TutorialData::position), Field("objectPath", &TutorialData::objectPath),
        Field("extra_data", &TutorialData::extraData));
};

}  // namespace ruvo
