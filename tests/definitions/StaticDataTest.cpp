#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Json.h"
#include "base/Log.h"
#include "core/DateTimeHelper.h"
#include "definitions/CoupleCostCalculator.h"
#include "definitions/Formulas.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Items.h"
#include "definitions/rows/Skills.h"
#include "definitions/rows/Social.h"
#include "host/Application.h"
#include "host/time/Clock.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

/// A fixture that loads the application's static data from JSON.
class StaticData : public testing::Test {
protected:
    const StaticDataContainer& Load(std::string_view text) {
        auto& data = Service<StaticDataContainer>();
        EXPECT_TRUE(data.Load(ParseJson(text, "test"), "test"));
        return data;
    }

    host::Application application;
};

TEST_F(StaticData, AttributesDependOnLevelAndShift) {
    const auto& data = Load(R"({
        "exp1": [0, 10, 20, 30, 40, 50, 60, 70, 80, 90],
        "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 37, "baseAd": 50}]
    })");
    const RuvoData& species = data.GetRuvoData()[1];
    using enum Def::RuvoAttributeType;
    constexpr int32_t expForLevel3 = 20, expForLevel10 = 90;
    EXPECT_EQ(species.GetHP(expForLevel3, 31), 22)
        << "3 * (31 + 2 * 37) / 50 * 3 + 3 * 35 / 50 is 21.000002 in single precision";
    EXPECT_EQ(species.GetAD(expForLevel10, 20), 17) << "10 * (20 + 2 * 50) / 100 + 5";
    EXPECT_EQ(species.GetMaxAttr(AD, 20), 17) << "10 is the highest level";
    EXPECT_EQ(species.GetAttr(AD, expForLevel10, INT32_MAX), 10'000'000)
        << "attributes are limited";
}

TEST_F(StaticData, SpeciesWithoutLevelTableStaysAtLevelZero) {
    // "exp": 4 stands for alliance skills, which have no level table.
    const auto& data = Load(R"({"exp1": [0, 10], "ruvoDatas": [{}, {"id": 1, "exp": 4}]})");
    const RuvoData& species = data.GetRuvoData()[1];
    EXPECT_EQ(species.GetLevel(1000), 0);
    EXPECT_EQ(species.GetHP(1000, 31), 0);
    EXPECT_EQ(species.GetAD(1000, 31), 5);
}

TEST_F(StaticData, SpeciesHasMaximumShiftForEachAttribute) {
    const auto& data = Load(R"({"ruvoDatas": [{}, {"id": 1, "rankAp": 4, "rankPr": 3}]})");
    const RuvoData& species = data.GetRuvoData()[1];
    constexpr auto unknownAttribute = Def::RuvoAttributeType{5};
    EXPECT_EQ(species.GetRankAttr(Def::RuvoAttributeType::AP), 4);
    EXPECT_EQ(species.GetRankAttr(unknownAttribute), 0);
}

TEST_F(StaticData, LevelsDependOnExperience) {
    const auto& data = Load(R"({"exp1": [0, 100, 300]})");
    const auto getLevel = [&](int32_t exp) { return data.GetLevel(exp, Def::ExpType::Ruvo1); };
    EXPECT_EQ(getLevel(-1), 0);
    EXPECT_EQ(getLevel(0), 1);
    EXPECT_EQ(getLevel(99), 1);
    EXPECT_EQ(getLevel(100), 2);
    EXPECT_EQ(getLevel(300), 3);
    EXPECT_EQ(getLevel(5000), 3) << "this is the highest level";
}

TEST_F(StaticData, LevelsRequireExperience) {
    const auto& data = Load(R"({"exp1": [0, 100, 300]})");
    const auto getExp = [&](int32_t level) {
        return data.GetRequiredExp(level, Def::ExpType::Ruvo1);
    };
    EXPECT_EQ(getExp(0), 0);
    EXPECT_EQ(getExp(1), 0);
    EXPECT_EQ(getExp(2), 100);
    EXPECT_EQ(getExp(9), 300) << "the highest level is 3";
}

TEST_F(StaticData, MissingLevelTablesAreTreatedAsEmpty) {
    const auto& data = Load(R"({"exp1": [0, 100, 300]})");
    EXPECT_EQ(data.GetLevel(100, Def::ExpType::AllianceSkill), 0);
    EXPECT_EQ(data.GetRequiredExp(1, Def::ExpType::Player), 0);
}

TEST_F(StaticData, AllianceSkillsStartAtLevelZero) {
    const auto& data = Load(R"({
        "allianceSkillData": [{}, {"type": 1, "xp": [10, 50, 90], "multiplier": [0, 0.5]}]
    })");
    constexpr auto skill = Def::AllianceSkillType::Exp;
    const auto getLevel = [&](int32_t exp) { return data.GetAllianceSkillLevel(exp, skill); };
    EXPECT_EQ(getLevel(0), 0);
    EXPECT_EQ(getLevel(10), 0);
    EXPECT_EQ(getLevel(50), 1);
    EXPECT_EQ(getLevel(999), 2);
    EXPECT_EQ(data.GetAllianceSkillMultiFromExp(999, skill), 0.5f)
        << "levels without their own multiplier have the last one";

    EXPECT_EQ(data.GetAllianceSkillMaxLevel(skill), 2);
    EXPECT_EQ(data.GetAllianceSkillMaxLevelExp(skill), 90);
    constexpr auto missingSkill = Def::AllianceSkillType::MR;
    EXPECT_EQ(data.GetAllianceSkillMaxLevel(missingSkill), 0);
}

TEST_F(StaticData, LastValueOfSettingCounts) {
    const auto& data = Load(R"({"gmSettings": [{"key": "CriticalPower", "value": 1.5},
                                               {"key": "CriticalPower", "value": 2}]})");
    EXPECT_EQ(data.GetGMSetting("CriticalPower"), 2);
    EXPECT_EQ(data.FindPositiveGMSetting("CriticalPower"), 2);
}

TEST_F(StaticData, MissingSettingsAreZeroOrNullopt) {
    const auto& data = Load(R"({"gmSettings": [{"key": "HatchGemPerTime"}]})");
    EXPECT_EQ(data.GetGMSetting("absent"), 0);
    EXPECT_EQ(data.FindGMSetting("absent"), std::nullopt);
    EXPECT_EQ(data.FindPositiveGMSetting("HatchGemPerTime"), std::nullopt) << "it has no value";
}

TEST_F(StaticData, NatureDamageDependsOnBothNatures) {
    const auto& data = Load(R"({
        "natureDamageTable": {"entries": [{"values": [1, 1.5]}, {"values": [0.5, 1]}]}
    })");
    constexpr auto noNature = Def::Nature{0};
    EXPECT_EQ(data.GetNatureDamage(Def::Nature::Fire, Def::Nature::Wood), 1.5f);
    EXPECT_EQ(data.GetNatureDamage(noNature, Def::Nature::Wood), 1);
}

TEST_F(StaticData, BuffLevelsAreClamped) {
    const auto& data = Load(R"({
        "buffLvValuePair": {"entries": [{"values": [0.5, 0.75, 1, 1.25, 1.5]}]}
    })");
    using enum Def::SkillBuffAttribute;
    EXPECT_EQ(data.GetBuffValue(AD, -9), 0.5f);
    EXPECT_EQ(data.GetBuffValue(AD, -2), 0.5f);
    EXPECT_EQ(data.GetBuffValue(AD, 0), 1);
    EXPECT_EQ(data.GetBuffValue(AD, 2), 1.5f);
    EXPECT_EQ(data.GetBuffValue(AD, 3), 1.5f);
    EXPECT_EQ(data.GetBuffValue(MR, 2), 1) << "the table only has values for AD";
}

TEST_F(StaticData, CaptureRateDependsOnLevelDifference) {
    const auto& data = Load(R"({
        "pvpKidnapRate": [{}, {"difference": -10, "rate": 0.1}, {"difference": 0, "rate": 0.2},
                          {"difference": 10, "rate": 0.3}]
    })");
    constexpr int32_t loserLevel = 100;
    const auto getRate = [&](int32_t winnerLevel) {
        return data.GetPvpKidnapRate(winnerLevel, loserLevel);
    };
    EXPECT_EQ(getRate(1), 0.1f);
    EXPECT_EQ(getRate(99), 0.1f);
    EXPECT_EQ(getRate(100), 0.2f);
    EXPECT_EQ(getRate(199), 0.3f);
}

TEST_F(StaticData, CaptureRateIsZeroWithoutTable) {
    EXPECT_EQ(StaticDataContainer().GetPvpKidnapRate(1, 0), 0);
}

TEST_F(StaticData, AnimationsDependOnSkillCount) {
    const auto& data = Load(R"({
        "ruvoAnimData": [{"id": 1, "ruvoId": 7}, {"id": 2, "ruvoId": 7, "triggerSkillCount": 2},
            {"id": 3, "ruvoId": 7, "triggerSkillCount": 2, "skillAnimType": 2},
            {"id": 4, "ruvoId": 7, "triggerSkillCount": 3}, {"id": 5}]
    })");
    constexpr int32_t species = 7, speciesWithoutAnimations = 8;
    EXPECT_EQ(data.GetRuvoAnimDataBySkillCount(species, 1)->id, 1);
    EXPECT_EQ(data.GetRuvoAnimDataBySkillCount(species, 2)->id, 2);
    EXPECT_EQ(data.GetRuvoAnimDataBySkillCount(speciesWithoutAnimations, 1), nullptr);
    EXPECT_EQ(data.GetRuvoAnimDataAnimType(species, Def::SkillAnimType::Rush)->id, 3);
}

TEST_F(StaticData, CamerasDependOnAttackerCount) {
    const auto& data = Load(R"({
        "battleCamData": [{"id": 1, "ruvoCount": 2}, {"id": 2, "ruvoCount": 2}, {"ruvoCount": 3}]
    })");
    EXPECT_EQ(data.GetBattleCameraData(2)->id, 1);
    EXPECT_EQ(data.GetBattleCameraData(3), nullptr) << "rows without an ID are unused";
}

TEST_F(StaticData, DuplicateChapterIsReportedAndIgnored) {
    const Log::Capture log;
    const auto& data = Load(R"({
        "dungeonChapterData": [{"ChapterID": 5, "startTime": 1000}, {"ChapterID": 5, "startTime": 1}]
    })");
    EXPECT_EQ(log.Count("chapter 5 exists twice"), 1);
    EXPECT_EQ((*data.GetDungeonChapterData().Find(5))->startTime, 1000);
}

TEST_F(StaticData, DungeonLevelsAreFoundById) {
    const auto& data = Load(R"({
        "dungeonChapterData": [{"ChapterID": 6, "Levels": [{"id": 61}]},
                               {"ChapterID": 5, "Levels": [{"id": 51}]}]
    })");
    EXPECT_EQ(data.GetDungeonLevelDataByID(51)->id, 51);
    EXPECT_EQ(data.GetDungeonLevelDataByID(52), nullptr);
}

TEST_F(StaticData, ChaptersCanBelongToSeveralEvents) {
    const auto& data = Load(R"({
        "dungeonChapterData": [{"ChapterID": 6}, {"ChapterID": 5}],
        "dungeonEventData": [{"id": 1, "eventgroup": 1, "chapter": 5},
                             {"id": 2, "eventgroup": 2, "chapter": 5},
                             {"id": 3, "eventgroup": 2, "chapter": 77},
                             {"id": 4, "eventgroup": 2, "chapter": 6}]
    })");
    EXPECT_EQ(data.GetEventGroupByChapter(5), 1) << "the chapter's first row counts";
    EXPECT_EQ(data.GetDungeonEventData(5)->id, 2) << "the chapter's last row counts";
    EXPECT_EQ(data.GetDungeonEventDataByEventGroup(2)->id, 4) << "the event's last row counts";

    std::vector<int32_t> chapterIds;
    for (const auto* chapter : data.getEventDungeonDataByEventId(2)) {
        chapterIds.push_back(chapter->chapterId);
    }
    EXPECT_THAT(chapterIds, ElementsAre(5, 6))
        << "in the order of the event's rows (chapter 77 doesn't exist)";
}

TEST_F(StaticData, EventsFollowServerTime) {
    // Chapter 1000 doesn't belong to an event. Chapter 6 belongs to two, and the first one counts.
    const auto& data = Load(R"({
        "dungeonChapterData": [{"ChapterID": 1000, "startTime": 0, "endTime": 9000},
                               {"ChapterID": 5, "startTime": 0, "endTime": 1000},
                               {"ChapterID": 6, "startTime": 1000, "endTime": 2000}],
        "dungeonEventData": [{"eventgroup": 1, "chapter": 5}, {"eventgroup": 2, "chapter": 6},
                             {"eventgroup": 3, "chapter": 6}]
    })");
    constexpr int32_t noEvent = -1;
    Service<ServerTime>().UpdateServerTime(1000);
    EXPECT_EQ(data.GetActiveEventId(), 2) << "event 1 has just ended";
    application.AdvanceFrame(999.5);
    EXPECT_EQ(data.GetActiveEventId(), 2);
    application.AdvanceFrame(0.5);
    EXPECT_EQ(data.GetActiveEventId(), noEvent);
}

TEST_F(StaticData, ServerTimeMatchesLatestUpdate) {
    constexpr int64_t serverTime = 1'800'000'000;
    // The device's clock isn't at a full second.
    application.AdvanceFrame(0.9);
    Service<ServerTime>().UpdateServerTime(serverTime);
    EXPECT_EQ(Service<ServerTime>().Now().ticks, DateTimeHelper::FromUnixTime(serverTime).ticks);
}

TEST_F(StaticData, UnknownIdsResolveToDefaultRow) {
    const auto& data = Load(R"({
        "ruvoDatas": [{}, {"id": 1, "skillList": [1, 50]}],
        "skillDatas": [{}, {"id": 1, "skillType": 9, "commandId": -4}],
        "skillTypeData": [{}, {"id": 1, "group": 1}],
        "commandDatas": [{}, {"commandId": 1, "command": [1, 2]}]
    })");
    const auto skills = data.GetRuvoData()[1].SkillData();
    EXPECT_EQ(&skills[0], &data.SkillData()[1]);
    EXPECT_EQ(skills[0].SkillType().id, 0) << "there is no skill type 9";
    EXPECT_THAT(skills[0].Command(), ElementsAre()) << "there is no command -4";
    EXPECT_EQ(skills[1].id, 0) << "there is no skill 50";
}

TEST_F(StaticData, MissingRowIsReportedOnce) {
    const Log::Capture log;
    const auto& data = Load(R"({"skillTypeData": [{}, {"id": 1, "group": 1}, {}]})");
    for (const int32_t missingId : {0, 2, 2, 3, INT32_MIN}) {
        EXPECT_EQ(data.GetSkillTypeData(missingId), nullptr) << missingId;
    }
    EXPECT_EQ(log.Count("skillTypeData has no row 2"), 1);
}

TEST_F(StaticData, RowIdIsItsIndex) {
    const Log::Capture log;
    const auto& data = Load(R"({"skillDatas": [{}, {"id": 999}]})");
    EXPECT_EQ(data.SkillData()[1].id, 1);
    EXPECT_EQ(log.Count("skillDatas[1].id is 999"), 1);
}

TEST_F(StaticData, SkillParametersOverrideThoseOfItsType) {
    const auto& data = Load(R"({
        "skillDatas": [{}, {"id": 1, "skillType": 1, "commandId": 1, "overrideSkillTypeParam": [0.4]}],
        "skillTypeData": [{}, {"id": 1, "group": 1, "param": [0.2, 3]}],
        "commandDatas": [{}, {"commandId": 1, "command": [1, 2]}]
    })");
    const RuvoSkillData& skill = data.SkillData()[1];
    EXPECT_EQ(skill.GetSkillTypeParam(0), 0.4f);
    EXPECT_EQ(skill.GetSkillTypeParam(1), 3);
    EXPECT_EQ(skill.GetSkillTypeParam(2), 0) << "there is no such parameter";
    EXPECT_THAT(skill.Command(), ElementsAre(1, 2));
}

TEST_F(StaticData, ItemsAreFoundByCategoryAndReference) {
    const auto& data = Load(R"({"itemData": [{"_amount": 5}, {"_id": 1, "_category": 1}]})");
    constexpr int32_t unknownReference = 8;
    EXPECT_EQ(data.GetItemData(Def::ItemCategory::Coins, 0).id, 1);
    EXPECT_EQ(data.GetItemData(Def::ItemCategory::Coins, unknownReference).amount, 5)
        << "this is the default row";
}

TEST_F(StaticData, MapLocationsAreGroupedByOpponent) {
    const Log::Capture log;
    const auto& data = Load(R"({
        "pvpMapLoc": [{"group": 2}, {"group": 0}, {"group": 2}, {"group": 50000000}]
    })");
    ASSERT_EQ(data.PvpMapLocGroup().size(), 2u) << "groups with invalid numbers are ignored";
    EXPECT_EQ(data.PvpMapLocGroup()[1].size(), 2u);
}

TEST_F(StaticData, SecondLoadIsIgnored) {
    const auto& data = Load(R"({"kxp": [0, 10]})");
    EXPECT_FALSE(Service<StaticDataContainer>().Load(Json::object()));
    EXPECT_EQ(data.GetLevel(10, Def::ExpType::Player), 2);
}

TEST_F(StaticData, MalformedTablesLeaveDataUnchanged) {
    auto& data = Service<StaticDataContainer>();
    EXPECT_THROW(data.Load(ParseJson(R"({"kxp": [0, "x"]})", "test")), MalformedDataError);
    EXPECT_FALSE(data.IsLoaded());
    EXPECT_EQ(data.GetLevel(0, Def::ExpType::Player), 0);
}

/// Returns the crown for an attribute as a word.
std::string_view GetCrown(int32_t shift, int32_t maxShift) {
    constexpr std::string_view names[] = {"none", "bronze", "silver", "gold"};
    return names[static_cast<std::size_t>(Def::GetAttributeCrownLv(shift, maxShift))];
}

/// A fixture with a species whose maximum shift is 31 for each attribute.
class Crowns : public StaticData {
protected:
    Crowns() {
        Load(R"({
            "gmSettings": [{"key": "UVGrade_2", "value": 0.5}, {"key": "UVGrade_3", "value": 0.7},
                           {"key": "UVGrade_4", "value": 0.9}],
            "ruvoDatas": [{}, {"id": 1, "rankHp": 31, "rankAd": 31, "rankPr": 31, "rankAp": 31, "rankMr": 31}]
        })");
    }

    static constexpr int32_t species = 1, maxShift = 31;
    /// The lowest shifts for each crown: 50%, 70% and 90% of the maximum, rounded up.
    static constexpr int32_t bronze = 16, silver = 22, gold = 28;
};

TEST_F(Crowns, DependOnShift) {
    EXPECT_EQ(GetCrown(bronze - 1, maxShift), "none");
    EXPECT_EQ(GetCrown(bronze, maxShift), "bronze");
    EXPECT_EQ(GetCrown(silver, maxShift), "silver");
    EXPECT_EQ(GetCrown(gold - 1, maxShift), "silver");
    EXPECT_EQ(GetCrown(gold, maxShift), "gold");
}

TEST_F(Crowns, DetermineGradeOfEgg) {
    const auto getGrade = [](const std::vector<int32_t>& shifts) {
        return Def::FindEggRate(shifts, species);
    };
    EXPECT_EQ(getGrade({gold, gold, gold, gold, gold}), 5);
    EXPECT_EQ(getGrade({gold, gold, gold, silver, silver}), 4);
    EXPECT_EQ(getGrade({gold, 0, 0, 0, 0}), 3);
    EXPECT_EQ(getGrade({silver, silver, 0, 0, 0}), 2);
    EXPECT_EQ(getGrade({silver, 0, 0, 0, 0}), 1);
    EXPECT_EQ(getGrade({gold, gold, gold, gold}), 1) << "a shift is missing";
}

TEST_F(StaticData, ServerOrdersAttributesDifferently) {
    using enum Def::RuvoAttributeType;
    constexpr int32_t unknownAttribute = -1;
    EXPECT_EQ(Def::ConvertToServerAttr(AP), 3);
    EXPECT_EQ(Def::ConvertToClientAttr(2), PR);
    EXPECT_EQ(Def::ConvertToClientAttr(unknownAttribute), HP);
}

TEST_F(StaticData, PricesAreUnavailableWithoutSettings) {
    EXPECT_EQ(Def::FindBoostCost(7200), std::nullopt);
    EXPECT_EQ(CoupleCostCalculator::GetRerollCostGem(0, 0, 0), std::nullopt);
}

TEST_F(StaticData, LevelUpCostDependsOnMissingExperience) {
    const auto& data = Load(R"({
        "exp1": [0, 100, 200],
        "gmSettings": [{"key": "exp_coin_ratio", "value": 1.5}],
        "ruvoDatas": [{}, {"id": 1, "exp": 1}]
    })");
    const RuvoData& species = data.GetRuvoData()[1];
    EXPECT_EQ(Def::FindLevelUpCost(species, 40), 90) << "1.5 * (100 - 40)";
    EXPECT_EQ(Def::FindLevelUpCost(species, 200), std::nullopt) << "this is the highest level";
}

TEST_F(StaticData, BoostCostIsRoundedDown) {
    Load(R"({"gmSettings": [{"key": "HatchGemPerTime", "value": 60}]})");
    // The argument is the remaining time in seconds.
    EXPECT_EQ(Def::FindBoostCost(3600), 60);
    EXPECT_EQ(Def::FindBoostCost(3599), 59);
    EXPECT_EQ(Def::FindBoostCost(59), 0);
}

TEST_F(StaticData, BreedingCostDependsOnLockedTraits) {
    using namespace CoupleCostCalculator;
    Load(R"({"gmSettings": [
        {"key": "CoupleCoinFee", "value": 100.9}, {"key": "CoupleCoinFee_everykeep", "value": 50},
        {"key": "CoupleGemFee_skillkeep_sum2", "value": 30},
        {"key": "CoupleGemFee_statkeep1", "value": 20}, {"key": "CoupleGemFee_ruvokeep", "value": 11},
        {"key": "CoupleGemFee_skillkeep_each", "value": 5},
        {"key": "CoupleGemFee_statkeep_each", "value": 7},
        {"key": "RerollGemFee_min", "value": 10}, {"key": "RerollGemFee_factor", "value": 3}
    ]})");
    // Whether the player has chosen the dominant parent.
    constexpr int32_t chosenParent = 1, noChosenParent = 0;
    // The numbers of locked traits.
    constexpr int32_t skills = 2, attributes = 1;
    EXPECT_EQ(GetCoupleCostCoin(chosenParent, skills, attributes), 300)
        << "100 + 4 * 50 (fees are rounded down)";
    EXPECT_EQ(GetCoupleCostGem(chosenParent, skills, attributes), 50) << "30 + 20";
    EXPECT_EQ(GetRerollCostGem(chosenParent, skills, attributes), 26)
        << "(50 + 11 + 2 * 5 + 7) / 3";
    constexpr int32_t threeSkills = 3;
    EXPECT_EQ(GetCoupleCostGem(chosenParent, threeSkills, 0), 0) << "this has no fee";

    // Without a chosen parent, breeding costs the same gems, but a reroll is cheaper.
    EXPECT_EQ(GetCoupleCostGem(noChosenParent, skills, attributes), 50);
    EXPECT_EQ(GetRerollCostGem(noChosenParent, skills, attributes), 23)
        << "(50 + 2 * 5 + 7) / 3 is 22.3, which is rounded up";

    // The player has chosen and locked nothing.
    EXPECT_EQ(GetCoupleCostCoin(noChosenParent, 0, 0), 100);
    EXPECT_EQ(GetCoupleCostGem(noChosenParent, 0, 0), 0);
    EXPECT_EQ(GetRerollCostGem(noChosenParent, 0, 0), 10) << "the minimum price";
}

TEST_F(StaticData, SettingFractionsUseSinglePrecision) {
    const auto& data = Load(R"({
        "exp1": [0, 100],
        "gmSettings": [{"key": "UVGrade_2", "value": 0.6}, {"key": "UVGrade_3", "value": 0.8},
                       {"key": "UVGrade_4", "value": 1.0}, {"key": "exp_coin_ratio", "value": 0.7}],
        "ruvoDatas": [{}, {"id": 1, "exp": 1}]
    })");
    // In double precision, 30 * 0.6f is more than 18, and 100 * 0.7f is less than 70.
    EXPECT_EQ(GetCrown(17, 30), "none");
    EXPECT_EQ(GetCrown(18, 30), "bronze");
    EXPECT_EQ(GetCrown(24, 30), "silver");
    EXPECT_EQ(GetCrown(30, 30), "gold");
    EXPECT_EQ(GetCrown(20, 35), "none");
    EXPECT_EQ(GetCrown(21, 35), "bronze");
    EXPECT_EQ(Def::FindLevelUpCost(data.GetRuvoData()[1], 0), 70);
}

TEST_F(StaticData, ParentsPassOnDifferentAttributes) {
    using Shifts = std::array<int32_t, 5>;
    const struct {
        const char* reason;
        /// In the order HP, AD, AP, PR, MR.
        Shifts left, right;
        std::string_view fromLeft, fromRight;
    } cases[] = {
        {"each parent's best", {9, 1, 2, 3, 4}, {1, 9, 2, 3, 4}, "HP", "AD"},
        {"the left HP is better", {9, 1, 2, 3, 4}, {8, 1, 2, 3, 4}, "HP", "MR"},
        {"the right HP is better", {8, 1, 2, 3, 4}, {9, 1, 2, 3, 4}, "MR", "HP"},
        {"the parents are equal", {5, 5, 5, 5, 5}, {5, 5, 5, 5, 5}, "AD", "AP"},
        {"the left second best is better", {9, 1, 7, 3, 4}, {9, 6, 2, 3, 4}, "AP", "HP"},
        {"the right second best is better", {9, 1, 5, 3, 4}, {9, 6, 2, 3, 4}, "HP", "AD"},
        {"both second best are equal", {30, 10, 30, 5, 5}, {30, 12, 30, 5, 5}, "HP", "AP"},
        {"the left second best is better by 1", {30, 25, 9, 8, 7}, {30, 10, 24, 8, 7}, "AD", "HP"},
        {"PR is the first of equal attributes", {5, 5, 5, 5, 5}, {9, 0, 0, 0, 0}, "PR", "HP"},
        {"MR is the second of equal attributes", {12, 3, 12, 12, 4}, {1, 9, 9, 2, 9}, "PR", "MR"},
    };
    constexpr std::string_view names[] = {"HP", "AD", "AP", "PR", "MR"};
    for (const auto& [reason, left, right, fromLeft, fromRight] : cases) {
        const auto inherited = Def::FindInheritedAttributes(left, right);
        EXPECT_EQ(names[static_cast<std::size_t>(inherited.left)], fromLeft) << reason;
        EXPECT_EQ(names[static_cast<std::size_t>(inherited.right)], fromRight) << reason;
    }
}

}  // namespace
}  // namespace ruvo
