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
        "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 37, "baseAd": 50, "rankAp": 4, "rankPr": 3},
                      {"id": 2, "exp": 4}]
    })");
    const RuvoData& species = data.GetRuvoData()[1];
    using enum Def::RuvoAttributeType;
    EXPECT_EQ(species.GetHP(20, 31), 22);
    EXPECT_EQ(species.GetAD(90, 20), 17);
    EXPECT_EQ(species.GetMaxAttr(AD, 20), 17);
    EXPECT_EQ(species.GetAttr(AD, 90, INT32_MAX), 10'000'000);
    EXPECT_EQ(species.GetRankAttr(AP), 4);
    EXPECT_EQ(species.GetRankAttr(Def::RuvoAttributeType{5}), 0);

    const RuvoData& withoutLevels = data.GetRuvoData()[2];
    EXPECT_EQ(withoutLevels.GetLevel(1000), 0);
    EXPECT_EQ(withoutLevels.GetHP(1000, 31), 0);
    EXPECT_EQ(withoutLevels.GetAD(1000, 31), 5);
}

TEST_F(StaticData, LevelsDependOnExperience) {
    const auto& data = Load(R"({
        "exp1": [0, 100, 300],
        "allianceSkillData": [{}, {"type": 1, "xp": [10, 50, 90], "multiplier": [0, 0.5]}]
    })");
    for (const auto& [exp, level] :
         {std::pair(-1, 0), {0, 1}, {99, 1}, {100, 2}, {300, 3}, {5000, 3}}) {
        EXPECT_EQ(data.GetLevel(exp, Def::ExpType::Ruvo1), level) << exp;
    }
    EXPECT_EQ(data.GetLevel(100, Def::ExpType::AllianceSkill), 0);
    for (const auto& [level, exp] : {std::pair(0, 0), {1, 0}, {2, 100}, {9, 300}}) {
        EXPECT_EQ(data.GetRequiredExp(level, Def::ExpType::Ruvo1), exp) << level;
    }
    EXPECT_EQ(data.GetRequiredExp(1, Def::ExpType::Player), 0);

    constexpr auto skill = Def::AllianceSkillType::Exp;
    for (const auto& [exp, level] : {std::pair(0, 0), {10, 0}, {50, 1}, {999, 2}}) {
        EXPECT_EQ(data.GetAllianceSkillLevel(exp, skill), level) << exp;
    }
    EXPECT_EQ(data.GetAllianceSkillMultiFromExp(999, skill), 0.5f);
    EXPECT_EQ(data.GetAllianceSkillMaxLevel(skill), 2);
    EXPECT_EQ(data.GetAllianceSkillMaxLevelExp(skill), 90);
    EXPECT_EQ(data.GetAllianceSkillMaxLevel(Def::AllianceSkillType::MR), 0);
}

TEST_F(StaticData, MissingSettingsAreReportedAsNullopt) {
    const auto& data = Load(R"({"gmSettings": [{"key": "CriticalPower", "value": 1.5},
        {"key": "CriticalPower", "value": 2}, {"key": "HatchGemPerTime"}]})");
    EXPECT_EQ(data.GetGMSetting("CriticalPower"), 2);
    EXPECT_EQ(data.GetGMSetting("absent"), 0);
    EXPECT_EQ(data.FindGMSetting("absent"), std::nullopt);
    EXPECT_EQ(data.FindPositiveGMSetting("CriticalPower"), 2);
    EXPECT_EQ(data.FindPositiveGMSetting("HatchGemPerTime"), std::nullopt);
}

TEST_F(StaticData, OutOfRangeBattleFactorsAreClamped) {
    const auto& data = Load(R"({
        "natureDamageTable": {"entries": [{"values": [1, 1.5]}, {"values": [0.5, 1]}]},
        "buffLvValuePair": {"entries": [{"values": [0.5, 0.75, 1, 1.25, 1.5]}]},
        "pvpKidnapRate": [{}, {"difference": -10, "rate": 0.1}, {"difference": 0, "rate": 0.2},
                          {"difference": 10, "rate": 0.3}]
    })");
    EXPECT_EQ(data.GetNatureDamage(Def::Nature::Fire, Def::Nature::Wood), 1.5f);
    EXPECT_EQ(data.GetNatureDamage(Def::Nature{0}, Def::Nature::Wood), 1);
    using enum Def::SkillBuffAttribute;
    for (const auto& [level, value] :
         {std::pair(-9, 0.5f), {-2, 0.5f}, {0, 1.0f}, {2, 1.5f}, {3, 1.5f}}) {
        EXPECT_EQ(data.GetBuffValue(AD, level), value) << level;
    }
    EXPECT_EQ(data.GetBuffValue(MR, 2), 1);
    for (const auto& [difference, rate] :
         {std::pair(-99, 0.1f), {-1, 0.1f}, {0, 0.2f}, {99, 0.3f}}) {
        EXPECT_EQ(data.GetPvpKidnapRate(difference, 0), rate) << difference;
    }
    EXPECT_EQ(StaticDataContainer().GetPvpKidnapRate(1, 0), 0);
}

TEST_F(StaticData, AnimationsAndCamerasDependOnAttackerCount) {
    const auto& data = Load(R"({
        "ruvoAnimData": [{"id": 1, "ruvoId": 7}, {"id": 2, "ruvoId": 7, "triggerSkillCount": 2},
            {"id": 3, "ruvoId": 7, "triggerSkillCount": 2, "skillAnimType": 2},
            {"id": 4, "ruvoId": 7, "triggerSkillCount": 3}, {"id": 5}],
        "battleCamData": [{"id": 1, "ruvoCount": 2}, {"id": 2, "ruvoCount": 2}, {"ruvoCount": 3}]
    })");
    EXPECT_EQ(data.GetRuvoAnimDataBySkillCount(7, 2)->id, 2);
    EXPECT_EQ(data.GetRuvoAnimDataBySkillCount(7, 1)->id, 1);
    EXPECT_EQ(data.GetRuvoAnimDataBySkillCount(8, 1), nullptr);
    EXPECT_EQ(data.GetRuvoAnimDataAnimType(7, Def::SkillAnimType::Rush)->id, 3);
    EXPECT_EQ(data.GetBattleCameraData(2)->id, 1);
    EXPECT_EQ(data.GetBattleCameraData(3), nullptr);
}

TEST_F(StaticData, EventsFollowServerTime) {
    const Log::Capture log;
    const auto& data = Load(R"({
        "dungeonChapterData": [
            {"ChapterID": 1000, "startTime": 0, "endTime": 9000},
            {"ChapterID": 6, "startTime": 0, "endTime": 1000, "Levels": [{"id": 61}]},
            {"ChapterID": 5, "startTime": 1000, "endTime": 2000, "Levels": [{"id": 51}]},
            {"ChapterID": 5, "startTime": 1}],
        "dungeonEventData": [{"id": 1, "chapter": 5, "eventgroup": 1}, {"id": 2, "chapter": 5, "eventgroup": 2},
            {"id": 3, "chapter": 77, "eventgroup": 2}, {"id": 4, "chapter": 6, "eventgroup": 2}]
    })");
    EXPECT_EQ(log.Count("chapter 5 exists twice"), 1);
    EXPECT_EQ(data.GetDungeonLevelDataByID(51)->id, 51);
    EXPECT_EQ(data.GetDungeonLevelDataByID(52), nullptr);
    EXPECT_EQ(data.GetDungeonEventData(5)->id, 2);
    EXPECT_EQ(data.GetDungeonEventDataByEventGroup(2)->id, 4);
    const auto chapters = data.getEventDungeonDataByEventId(2);
    ASSERT_EQ(chapters.size(), 2u);
    EXPECT_EQ(chapters[0]->startTime, 1000);

    Service<ServerTime>().UpdateServerTime(1000);
    EXPECT_EQ(data.GetActiveEventId(), 1);
    application.AdvanceFrame(999.5);
    EXPECT_EQ(data.GetActiveEventId(), 1);
    application.AdvanceFrame(0.5);
    EXPECT_EQ(data.GetActiveEventId(), -1);
}

TEST_F(StaticData, ServerTimeMatchesLatestUpdate) {
    constexpr int64_t serverTime = 1'800'000'000;
    application.AdvanceFrame(0.9);
    Service<ServerTime>().UpdateServerTime(serverTime);
    EXPECT_EQ(Service<ServerTime>().Now().ticks, DateTimeHelper::FromUnixTime(serverTime).ticks);
}

TEST_F(StaticData, InvalidIdsResolveToPlaceholderRows) {
    const Log::Capture log;
    const auto& data = Load(R"({
        "skillDatas": [{}, {"id": 1, "skillType": 9, "commandId": -4, "overrideSkillTypeParam": [0.4]},
                       {"id": 999, "skillType": 1, "commandId": 1, "overrideSkillTypeParam": [0.4]}],
        "skillTypeData": [{}, {"id": 1, "group": 1, "param": [0.2, 3]}, {}],
        "commandDatas": [{}, {"commandId": 1, "command": [1, 2]}],
        "ruvoDatas": [{}, {"id": 1, "skillList": [2, 50]}],
        "itemData": [{"_amount": 5}, {"_id": 1, "_category": 1}],
        "pvpMapLoc": [{"group": 2}, {"group": 0}, {"group": 2}, {"group": 50000000}]
    })");
    const RuvoSkillData& brokenSkill = data.SkillData()[1];
    EXPECT_EQ(brokenSkill.SkillType().id, 0);
    EXPECT_TRUE(brokenSkill.Command().empty());

    const RuvoSkillData& skill = data.SkillData()[2];
    EXPECT_EQ(skill.id, 2) << "a row's ID is its index";
    EXPECT_EQ(log.Count("skillDatas[2].id is 999"), 1);
    EXPECT_THAT(skill.Command(), ElementsAre(1, 2));
    EXPECT_EQ(skill.GetSkillTypeParam(0), 0.4f);
    EXPECT_EQ(skill.GetSkillTypeParam(1), 3);
    EXPECT_EQ(skill.GetSkillTypeParam(2), 0);

    const auto skills = data.GetRuvoData()[1].SkillData();
    EXPECT_EQ(&skills[0], &skill);
    EXPECT_EQ(skills[1].id, 0);

    EXPECT_EQ(data.GetItemData(Def::ItemCategory::Coins, 0).id, 1);
    EXPECT_EQ(data.GetItemData(Def::ItemCategory::Coins, 8).amount, 5);
    for (const int32_t id : {0, 2, 2, 3, INT32_MIN}) EXPECT_EQ(data.GetSkillTypeData(id), nullptr);
    EXPECT_EQ(log.Count("skillTypeData has no row 2"), 1);

    ASSERT_EQ(data.PvpMapLocGroup().size(), 2u);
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

TEST_F(StaticData, CrownsAndEggGradesDependOnShifts) {
    Load(R"({
        "gmSettings": [{"key": "UVGrade_2", "value": 0.5}, {"key": "UVGrade_3", "value": 0.7},
                       {"key": "UVGrade_4", "value": 0.9}],
        "ruvoDatas": [{}, {"id": 1, "rankHp": 31, "rankAd": 31, "rankPr": 31, "rankAp": 31, "rankMr": 31}]
    })");
    using enum Def::RuvoCrownLv;
    for (const auto& [shift, crown] :
         {std::pair(15, None), {16, Bronze}, {22, Silver}, {27, Silver}, {28, Gold}}) {
        EXPECT_EQ(Def::GetAttributeCrownLv(shift, 31), crown) << shift;
    }
    struct Case {
        std::vector<int32_t> shifts;
        int grade;
    };
    for (const auto& [shifts, grade] :
         {Case{{28, 28, 28, 28, 28}, 5}, Case{{28, 28, 28, 22, 22}, 4}, Case{{28, 0, 0, 0, 0}, 3},
          Case{{22, 22, 0, 0, 0}, 2}, Case{{22, 0, 0, 0, 0}, 1}, Case{{28, 28, 28, 28}, 1}}) {
        EXPECT_EQ(Def::FindEggRate(shifts, 1), grade);
    }
    using enum Def::RuvoAttributeType;
    EXPECT_EQ(Def::ConvertToServerAttr(AP), 3);
    EXPECT_EQ(Def::ConvertToClientAttr(2), PR);
    EXPECT_EQ(Def::ConvertToClientAttr(-1), HP);
}

TEST_F(StaticData, PricesAreComputedFromSettings) {
    EXPECT_EQ(Def::FindBoostCost(7200), std::nullopt);
    EXPECT_EQ(CoupleCostCalculator::GetRerollCostGem(0, 0, 0), std::nullopt);
    const auto& data = Load(R"({
        "exp1": [0, 100, 200],
        "gmSettings": [{"key": "exp_coin_ratio", "value": 1.5}, {"key": "HatchGemPerTime", "value": 600},
                       {"key": "CoupleCoinFee", "value": 500.9},
                       {"key": "CoupleCoinFee_everykeep", "value": 250},
                       {"key": "CoupleGemFee_skillkeep_sum2", "value": 12},
                       {"key": "CoupleGemFee_statkeep1", "value": 5},
                       {"key": "CoupleGemFee_ruvokeep", "value": 10},
                       {"key": "CoupleGemFee_skillkeep_each", "value": 3},
                       {"key": "CoupleGemFee_statkeep_each", "value": 3},
                       {"key": "RerollGemFee_min", "value": 5}, {"key": "RerollGemFee_factor", "value": 4}],
        "ruvoDatas": [{}, {"id": 1, "exp": 1}]
    })");
    const RuvoData& species = data.GetRuvoData()[1];
    EXPECT_EQ(Def::FindLevelUpCost(species, 40), 90);
    EXPECT_EQ(Def::FindLevelUpCost(species, 200), std::nullopt);
    EXPECT_EQ(Def::FindBoostCost(1199), 1);
    EXPECT_EQ(CoupleCostCalculator::GetCoupleCostCoin(1, 2, 1), 1500);
    EXPECT_EQ(CoupleCostCalculator::GetCoupleCostGem(1, 2, 1), 17);
    EXPECT_EQ(CoupleCostCalculator::GetRerollCostGem(1, 2, 1), 9);
    EXPECT_EQ(CoupleCostCalculator::GetRerollCostGem(0, 0, 0), 5);
    EXPECT_EQ(CoupleCostCalculator::GetCoupleCostGem(1, 3, 0), 0);
}

TEST_F(StaticData, BreedingCostDependsOnKeptAttributes) {
    Load(R"({"gmSettings": [
        {"key": "CoupleCoinFee", "value": 100}, {"key": "CoupleCoinFee_everykeep", "value": 50},
        {"key": "CoupleGemFee_skillkeep_sum2", "value": 30},
        {"key": "CoupleGemFee_statkeep1", "value": 20}, {"key": "CoupleGemFee_ruvokeep", "value": 10},
        {"key": "CoupleGemFee_skillkeep_each", "value": 5},
        {"key": "CoupleGemFee_statkeep_each", "value": 7},
        {"key": "RerollGemFee_min", "value": 10}, {"key": "RerollGemFee_factor", "value": 3}
    ]})");
    const struct {
        int32_t trend, skills, attributes, coins, gems, reroll;
    } cases[] = {{1, 2, 1, 300, 50, 26}, {0, 0, 0, 100, 0, 10}};
    for (const auto& [trend, skills, attributes, coins, gems, reroll] : cases) {
        using namespace CoupleCostCalculator;
        EXPECT_EQ(GetCoupleCostCoin(trend, skills, attributes), coins);
        EXPECT_EQ(GetCoupleCostGem(0, skills, attributes), gems);
        EXPECT_EQ(GetRerollCostGem(trend, skills, attributes), reroll);
    }
}

TEST_F(StaticData, SettingFractionsUseSinglePrecision) {
    const auto& data = Load(R"({
        "exp1": [0, 100],
        "gmSettings": [{"key": "UVGrade_2", "value": 0.6}, {"key": "UVGrade_3", "value": 0.8},
                       {"key": "UVGrade_4", "value": 1.0}, {"key": "exp_coin_ratio", "value": 0.7},
                       {"key": "HatchGemPerTime", "value": 60}],
        "ruvoDatas": [{}, {"id": 1, "exp": 1}]
    })");
    using enum Def::RuvoCrownLv;
    const struct {
        int32_t shift, maxShift;
        Def::RuvoCrownLv crown;
    } cases[] = {{17, 30, None}, {18, 30, Bronze}, {24, 30, Silver},
                 {30, 30, Gold}, {20, 35, None},   {21, 35, Bronze}};
    for (const auto& [shift, largest, crown] : cases) {
        EXPECT_EQ(Def::GetAttributeCrownLv(shift, largest), crown) << shift << " of " << largest;
    }
    EXPECT_EQ(Def::FindLevelUpCost(data.GetRuvoData()[1], 0), 70);
    EXPECT_EQ(Def::FindBoostCost(3600), 60);
    EXPECT_EQ(Def::FindBoostCost(3599), 59);
    EXPECT_EQ(Def::FindBoostCost(59), 0);
}

TEST_F(StaticData, ParentsPassOnDifferentAttributes) {
    using enum Def::RuvoAttributeType;
    using Shifts = std::array<int32_t, 5>;
    // In the order HP, AD, AP, PR, MR.
    const struct {
        Shifts left, right;
        Def::RuvoAttributeType fromLeft, fromRight;
    } cases[] = {
        {{9, 1, 2, 3, 4}, {1, 9, 2, 3, 4}, HP, AD},
        {{9, 1, 2, 3, 4}, {8, 1, 2, 3, 4}, HP, MR},
        {{8, 1, 2, 3, 4}, {9, 1, 2, 3, 4}, MR, HP},
        {{5, 5, 5, 5, 5}, {5, 5, 5, 5, 5}, AD, AP},
        {{9, 1, 7, 3, 4}, {9, 6, 2, 3, 4}, AP, HP},
        {{9, 1, 5, 3, 4}, {9, 6, 2, 3, 4}, HP, AD},
        {{5, 5, 5, 5, 5}, {9, 0, 0, 0, 0}, PR, HP},
        {{30, 10, 30, 5, 5}, {30, 12, 30, 5, 5}, HP, AP},
        {{30, 25, 9, 8, 7}, {30, 10, 24, 8, 7}, AD, HP},
        {{12, 3, 12, 12, 4}, {1, 9, 9, 2, 9}, PR, MR},
    };
    for (const auto& [left, right, fromLeft, fromRight] : cases) {
        const auto inherited = Def::FindInheritedAttributes(left, right);
        EXPECT_EQ(inherited.left, fromLeft);
        EXPECT_EQ(inherited.right, fromRight);
    }
}

}  // namespace
}  // namespace ruvo
