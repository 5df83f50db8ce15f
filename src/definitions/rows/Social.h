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

/// Static data for alliances, invasions, news, rankings and the tutorial.
namespace ruvo {

/// The limits for an alliance level.
struct AllianceData {
    int32_t lv = 0, member = 0, skillLevel = 0, hatch = 0;

    static constexpr auto fields = Fields(
        Field("lv", &AllianceData::lv), Field("member", &AllianceData::member),
        Field("skillLevel", &AllianceData::skillLevel), Field("hatch", &AllianceData::hatch));
};

struct AllianceSkillData {
    Def::AllianceSkillType type{};
    /// The bonus for each level, starting with level 0. For example, 0.1 means +10%.
    std::vector<float> multiplier;
    /// The total experience required for each level, starting with level 0.
    std::vector<int32_t> xp;

    static constexpr auto fields = Fields(Field("type", &AllianceSkillData::type),
                                          Field("multiplier", &AllianceSkillData::multiplier),
                                          Field("xp", &AllianceSkillData::xp));
};

/// A location on the invasion map.
struct PvpMapLocData {
    int32_t id = 0;
    /// The 1-based index of the opponent that can appear at this location.
    int32_t group = 0;
    /// The position in normalised map coordinates: (0, 0) is the centre, (1, 1) the bottom-right
    /// corner.
    Vector2 position{};
    int32_t battleBg = 0;

    static constexpr auto fields =
        Fields(Field("id", &PvpMapLocData::id), Field("group", &PvpMapLocData::group),
               Field("loc", &PvpMapLocData::position), Field("battleBg", &PvpMapLocData::battleBg));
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
    /// The period during which the news is shown, as Unix timestamps in seconds. Both bounds are
    /// inclusive.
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
    /// The species ID for creatures, otherwise -1.
    int32_t ruvoPID = -1;

    static constexpr auto fields =
        Fields(Field("id", &SPRankingRewardItem::id), Field("amount", &SPRankingRewardItem::amount),
               Field("ruvoPID", &SPRankingRewardItem::ruvoPID));
};

/// The rewards for all ranks from `minRange` to `maxRange`.
struct SPRankingRewardStaticData {
    int32_t id = 0, minRange = 0, maxRange = 0;
    /// The reward tier. 0 is the best.
    int32_t rewardOrder = 0;
    /// The name of the reward sprite. Empty if there is none.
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

/// The schedule of a monthly ranking. Dates are Unix timestamps in seconds. Rewards can be claimed
/// from `endDate` to `rewardEndDate`.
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

/// Key-value pairs, stored as two parallel arrays.
struct TutorialExtraData {
    std::vector<std::string> key, value;

    /// Returns the value for a key, or an empty string if the key is missing.
    std::string GetValue(std::string_view searchKey) const {
        const auto index =
            static_cast<std::size_t>(std::ranges::find(key, searchKey) - key.begin());
        return index < std::min(key.size(), value.size()) ? value[index] : "";
    }

    static constexpr auto fields =
        Fields(Field("key", &TutorialExtraData::key), Field("value", &TutorialExtraData::value));
};

struct TutorialData {
    int32_t id = 0, chapter = 0;
    /// Whether to skip the step if the tutorial would resume there.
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
