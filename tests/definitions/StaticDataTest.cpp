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

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;

/// A fixture that loads the application's static data from JSON.
class StaticData : public testing::Test {
protected:
    static void Load(std::string_view json) {
        EXPECT_TRUE(Service<StaticDataContainer>().Load(ParseJson(json, "test"), "test"));
    }
    static void LoadSettings(const std::vector<std::pair<std::string, float>>& settings) {
        Json tables;
        for (const auto& [key, value] : settings) {
            tables["gmSettings"].push_back({{"key", key}, {"value", value}});
        }
        Load(tables.dump());
    }
    /// Returns the species with the ID 1.
    const RuvoData& GetSpecies() const { return data.GetRuvoData()[1]; }
    std::vector<int32_t> GetChaptersOfEvent(int32_t event) const {
        std::vector<int32_t> chapters;
        for (const auto* chapter : data.getEventDungeonDataByEventId(event))
            chapters.push_back(chapter->chapterId);
        return chapters;
    }

    host::Application application;
    const StaticDataContainer& data = Service<StaticDataContainer>();
};

/// Returns the row's ID, or 0 if the pointer is null.
int32_t GetRowId(const auto* row) {
    return row ? row->id : 0;
}

/// A fixture with a species whose highest level is 10.
struct SpeciesAttributes : StaticData {
    SpeciesAttributes() {
        Load(R"({
            "exp1": [0, 10, 20, 30, 40, 50, 60, 70, 80, 90],
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 37, "baseAd": 50}]
        })");
    }
    static constexpr int32_t expForLevel3 = 20, expForLevel10 = 90;
};

TEST_F(SpeciesAttributes, DependOnLevelAndShift) {
    constexpr int32_t shift = 20;
    EXPECT_EQ(GetSpecies().GetAD(expForLevel10, shift), 17) << "10 * (20 + 2 * 50) / 100 + 5";
}

TEST_F(SpeciesAttributes, HaveMaximumAtHighestLevel) {
    constexpr int32_t shift = 20;
    EXPECT_EQ(GetSpecies().GetMaxAttr(Def::RuvoAttributeType::AD, shift),
              GetSpecies().GetAD(expForLevel10, shift));
}

TEST_F(SpeciesAttributes, UseSinglePrecision) {
    constexpr int32_t shift = 31;
    EXPECT_EQ(GetSpecies().GetHP(expForLevel3, shift), 22)
        << "3 * (31 + 2 * 37) / 50 * 3 + 3 * 35 / 50 is 21.000002, which is rounded up";
}

TEST_F(SpeciesAttributes, AreLimited) {
    EXPECT_EQ(GetSpecies().GetAD(expForLevel10, INT32_MAX), 10'000'000);
}

TEST_F(StaticData, SpeciesWithoutLevelTableStaysAtLevelZero) {
    // "exp": 4 stands for alliance skills, which have no level table.
    Load(R"({"exp1": [0, 10], "ruvoDatas": [{}, {"id": 1, "exp": 4}]})");
    EXPECT_EQ(GetSpecies().GetLevel(1000), 0);
}

TEST_F(StaticData, AttributesOtherThanHPStartAtFive) {
    Load(R"({"ruvoDatas": [{}, {"id": 1, "baseHp": 37, "baseAd": 50}]})");
    const RuvoData& speciesAtLevelZero = GetSpecies();
    constexpr int32_t exp = 0, shift = 31;
    EXPECT_EQ(speciesAtLevelZero.GetHP(exp, shift), 0);
    EXPECT_EQ(speciesAtLevelZero.GetAD(exp, shift), 5);
}

TEST_F(StaticData, SpeciesHasMaximumShiftForEachAttribute) {
    // The "rank" of an attribute is its maximum shift.
    Load(R"({"ruvoDatas": [{}, {"id": 1, "rankHp": 1, "rankAd": 2, "rankAp": 3, "rankPr": 4,
                                "rankMr": 5}]})");
    const RuvoData& species = GetSpecies();
    using enum Def::RuvoAttributeType;
    EXPECT_EQ(species.GetRankAttr(HP), 1);
    EXPECT_EQ(species.GetRankAttr(AD), 2);
    EXPECT_EQ(species.GetRankAttr(AP), 3);
    EXPECT_EQ(species.GetRankAttr(PR), 4);
    EXPECT_EQ(species.GetRankAttr(MR), 5);
}

TEST(Species, UnknownAttributeHasNoShift) {
    RuvoData species;
    species.rankHp = species.rankMr = 1;
    EXPECT_EQ(species.GetRankAttr(Def::RuvoAttributeType{-1}), 0);
}

TEST_F(StaticData, LevelsDependOnExperience) {
    Load(R"({"exp1": [0, 100, 300]})");
    const auto getLevel = [&](int32_t exp) { return data.GetLevel(exp, Def::ExpType::Ruvo1); };
    EXPECT_EQ(getLevel(-1), 0);
    EXPECT_EQ(getLevel(0), 1);
    EXPECT_EQ(getLevel(99), 1);
    EXPECT_EQ(getLevel(100), 2);
    EXPECT_EQ(getLevel(300), 3);
    EXPECT_EQ(getLevel(5000), 3) << "this is the highest level";
}

TEST_F(StaticData, LevelsRequireExperience) {
    Load(R"({"exp1": [0, 100, 300]})");
    const auto getExp = [&](int32_t level) {
        return data.GetRequiredExp(level, Def::ExpType::Ruvo1);
    };
    EXPECT_EQ(getExp(0), 0);
    EXPECT_EQ(getExp(1), 0);
    EXPECT_EQ(getExp(2), 100);
    EXPECT_EQ(getExp(9), 300) << "the highest level is 3";
}

TEST_F(StaticData, MissingLevelTablesAreTreatedAsEmpty) {
    Load(R"({"exp1": [0, 100, 300]})");
    EXPECT_EQ(data.GetLevel(100, Def::ExpType::AllianceSkill), 0);
    EXPECT_EQ(data.GetRequiredExp(2, Def::ExpType::Player), 0);
}

/// A fixture with an alliance skill whose highest level is 2.
struct AllianceSkills : StaticData {
    AllianceSkills() {
        Load(R"({
            "allianceSkillData": [{}, {"type": 1, "xp": [10, 50, 90], "multiplier": [0, 0.5]}]
        })");
    }
    static constexpr auto skill = Def::AllianceSkillType::Exp;
};

TEST_F(AllianceSkills, StartAtLevelZero) {
    const auto getLevel = [&](int32_t exp) { return data.GetAllianceSkillLevel(exp, skill); };
    EXPECT_EQ(getLevel(0), 0);
    EXPECT_EQ(getLevel(10), 0);
    EXPECT_EQ(getLevel(50), 1);
    EXPECT_EQ(getLevel(999), 2);
}

TEST_F(AllianceSkills, LevelsWithoutMultiplierUseLastOne) {
    constexpr int32_t expForLevel2 = 90;
    EXPECT_EQ(data.GetAllianceSkillMultiFromExp(expForLevel2, skill), 0.5f);
}

TEST_F(AllianceSkills, HaveHighestLevel) {
    EXPECT_EQ(data.GetAllianceSkillMaxLevel(skill), 2);
    EXPECT_EQ(data.GetAllianceSkillMaxLevelExp(skill), 90);
}

TEST_F(AllianceSkills, HaveNoLevelsIfMissing) {
    constexpr auto missingSkill = Def::AllianceSkillType::MR;
    EXPECT_EQ(data.GetAllianceSkillMaxLevel(missingSkill), 0);
}

TEST_F(StaticData, LastValueOfSettingCounts) {
    LoadSettings({{"CriticalPower", 1.5f}, {"CriticalPower", 2}});
    EXPECT_EQ(data.GetGMSetting("CriticalPower"), 2);
    EXPECT_EQ(data.FindPositiveGMSetting("CriticalPower"), 2);
}

TEST_F(StaticData, MissingSettingHasNoValue) {
    EXPECT_EQ(data.FindGMSetting("absent"), std::nullopt);
    EXPECT_EQ(data.GetGMSetting("absent"), 0);
}

TEST_F(StaticData, SettingWithoutValueIsNotPositive) {
    Load(R"({"gmSettings": [{"key": "HatchGemPerTime"}]})");
    EXPECT_EQ(data.FindGMSetting("HatchGemPerTime"), 0);
    EXPECT_EQ(data.FindPositiveGMSetting("HatchGemPerTime"), std::nullopt);
}

TEST_F(StaticData, NatureDamageDependsOnBothNatures) {
    Load(R"({"natureDamageTable": {"entries": [{"values": [1, 1.5]}, {"values": [0.5, 1]}]}})");
    using enum Def::Nature;
    EXPECT_EQ(data.GetNatureDamage(Fire, Wood), 1.5f);
    EXPECT_EQ(data.GetNatureDamage(Wood, Fire), 0.5f);
}

TEST_F(StaticData, MissingNatureDoesNotAffectDamage) {
    Load(R"({"natureDamageTable": {"entries": [{"values": [2, 2]}, {"values": [2, 2]}]}})");
    constexpr auto noNature = Def::Nature{0};
    EXPECT_EQ(data.GetNatureDamage(noNature, Def::Nature::Wood), 1);
}

TEST_F(StaticData, BuffLevelsAreClamped) {
    Load(R"({"buffLvValuePair": {"entries": [{"values": [0.5, 0.75, 1, 1.25, 1.5]}]}})");
    using enum Def::SkillBuffAttribute;
    EXPECT_EQ(data.GetBuffValue(AD, -9), 0.5f);
    EXPECT_EQ(data.GetBuffValue(AD, -2), 0.5f);
    EXPECT_EQ(data.GetBuffValue(AD, 0), 1);
    EXPECT_EQ(data.GetBuffValue(AD, 2), 1.5f);
    EXPECT_EQ(data.GetBuffValue(AD, 3), 1.5f);
}

TEST_F(StaticData, BuffsHaveNoEffectOnAttributeWithoutTable) {
    Load(R"({"buffLvValuePair": {"entries": [{"values": [0.5, 1, 1.5]}]}})");
    EXPECT_EQ(data.GetBuffValue(Def::SkillBuffAttribute::AD, 1), 1.5f);
    EXPECT_EQ(data.GetBuffValue(Def::SkillBuffAttribute::MR, 1), 1);
}

TEST_F(StaticData, CaptureRateDependsOnLevelDifference) {
    Load(R"({
        "pvpKidnapRate": [{}, {"difference": -10, "rate": 0.1}, {"difference": 0, "rate": 0.2},
                          {"difference": 10, "rate": 0.3}]
    })");
    const auto getRate = [&](int32_t difference) {
        constexpr int32_t loserLevel = 100;
        return data.GetPvpKidnapRate(loserLevel + difference, loserLevel);
    };
    EXPECT_EQ(getRate(-99), 0.1f);
    EXPECT_EQ(getRate(-1), 0.1f);
    EXPECT_EQ(getRate(0), 0.2f);
    EXPECT_EQ(getRate(99), 0.3f);
}

TEST_F(StaticData, CaptureRateIsZeroWithoutTable) {
    EXPECT_EQ(data.GetPvpKidnapRate(1, 0), 0);
}

TEST_F(StaticData, AnimationDependsOnSkillCount) {
    Load(R"({"ruvoAnimData": [{"id": 10, "ruvoId": 1},
                              {"id": 20, "ruvoId": 1, "triggerSkillCount": 2},
                              {"id": 40, "ruvoId": 1, "triggerSkillCount": 4}]})");
    const auto getAnimation = [&](int32_t skillCount) {
        return GetRowId(data.GetRuvoAnimDataBySkillCount(1, skillCount));
    };
    EXPECT_EQ(getAnimation(1), 10);
    EXPECT_EQ(getAnimation(2), 20);
    EXPECT_EQ(getAnimation(3), 20);
    EXPECT_EQ(getAnimation(4), 40);
}

TEST_F(StaticData, FirstAnimationForSkillCountIsUsed) {
    Load(R"({"ruvoAnimData": [{"id": 10, "ruvoId": 1, "triggerSkillCount": 2},
                              {"id": 20, "ruvoId": 1, "triggerSkillCount": 2}]})");
    EXPECT_EQ(GetRowId(data.GetRuvoAnimDataBySkillCount(1, 2)), 10);
}

TEST_F(StaticData, AnimationsAreFoundByType) {
    Load(R"({"ruvoAnimData": [{"id": 10, "ruvoId": 1, "skillAnimType": 1},
                              {"id": 20, "ruvoId": 1, "skillAnimType": 2}]})");
    EXPECT_EQ(GetRowId(data.GetRuvoAnimDataAnimType(1, Def::SkillAnimType::Rush)), 20);
}

TEST_F(StaticData, AnimationsBelongToTheirSpecies) {
    Load(R"({"ruvoAnimData": [{"id": 10, "ruvoId": 1}, {"id": 20}]})");
    constexpr int32_t speciesWithoutAnimation = 2, noSpecies = 0;
    EXPECT_EQ(data.GetRuvoAnimDataBySkillCount(speciesWithoutAnimation, 1), nullptr);
    EXPECT_EQ(data.GetRuvoAnimDataBySkillCount(noSpecies, 1), nullptr);
}

TEST_F(StaticData, CameraDependsOnAttackerCount) {
    Load(R"({"battleCamData": [{"id": 10, "ruvoCount": 1}, {"id": 20, "ruvoCount": 2}]})");
    EXPECT_EQ(GetRowId(data.GetBattleCameraData(1)), 10);
    EXPECT_EQ(GetRowId(data.GetBattleCameraData(2)), 20);
}

TEST_F(StaticData, FirstCameraForAttackerCountIsUsed) {
    Load(R"({"battleCamData": [{"id": 10, "ruvoCount": 1}, {"id": 20, "ruvoCount": 1}]})");
    EXPECT_EQ(GetRowId(data.GetBattleCameraData(1)), 10);
}

TEST_F(StaticData, CameraWithoutIdIsIgnored) {
    Load(R"({"battleCamData": [{"ruvoCount": 1}]})");
    EXPECT_EQ(data.GetBattleCameraData(1), nullptr);
}

TEST_F(StaticData, DuplicateChapterIsRejected) {
    const Log::Capture log;
    Load(R"({"dungeonChapterData": [{"ChapterID": 5, "startTime": 1000},
                                    {"ChapterID": 5, "startTime": 2000}]})");
    EXPECT_EQ(log.Count("chapter 5 exists twice"), 1);
    const auto* const chapter = data.GetDungeonChapterData().Find(5);
    ASSERT_TRUE(chapter);
    EXPECT_EQ((*chapter)->startTime, 1000);
}

TEST_F(StaticData, DungeonLevelsAreFoundById) {
    Load(R"({"dungeonChapterData": [{"ChapterID": 6, "Levels": [{"id": 61}]},
                                    {"ChapterID": 5, "Levels": [{"id": 51}]}]})");
    EXPECT_EQ(GetRowId(data.GetDungeonLevelDataByID(51)), 51);
    EXPECT_EQ(data.GetDungeonLevelDataByID(52), nullptr);
}

TEST_F(StaticData, FirstRowOfChapterDeterminesItsEvent) {
    Load(R"({"dungeonEventData": [{"eventgroup": 1, "chapter": 5},
                                  {"eventgroup": 2, "chapter": 5}]})");
    EXPECT_EQ(data.GetEventGroupByChapter(5), 1);
}

TEST_F(StaticData, LastRowOfChapterDeterminesItsRewards) {
    Load(R"({"dungeonEventData": [{"id": 1, "chapter": 5}, {"id": 2, "chapter": 5}]})");
    EXPECT_EQ(GetRowId(data.GetDungeonEventData(5)), 2);
}

TEST_F(StaticData, LastRowOfEventDeterminesItsRewards) {
    Load(R"({"dungeonEventData": [{"id": 1, "eventgroup": 3}, {"id": 2, "eventgroup": 3}]})");
    EXPECT_EQ(GetRowId(data.GetDungeonEventDataByEventGroup(3)), 2);
}

TEST_F(StaticData, ChaptersOfEventAreInOrderOfItsRows) {
    Load(R"({"dungeonChapterData": [{"ChapterID": 6}, {"ChapterID": 5}],
             "dungeonEventData": [{"eventgroup": 1, "chapter": 5},
                                  {"eventgroup": 1, "chapter": 6}]})");
    EXPECT_THAT(GetChaptersOfEvent(1), ElementsAre(5, 6));
}

TEST_F(StaticData, UnknownChapterOfEventIsIgnored) {
    Load(R"({"dungeonChapterData": [{"ChapterID": 5}],
             "dungeonEventData": [{"eventgroup": 1, "chapter": 77},
                                  {"eventgroup": 1, "chapter": 5}]})");
    EXPECT_THAT(GetChaptersOfEvent(1), ElementsAre(5));
}

/// A fixture with an event that has one chapter.
struct ActiveEvent : StaticData {
    ActiveEvent() {
        Load(R"({"dungeonChapterData": [{"ChapterID": 5, "startTime": 1000, "endTime": 2000}],
                 "dungeonEventData": [{"eventgroup": 1, "chapter": 5}]})");
    }
    static constexpr int64_t chapterStart = 1000, chapterEnd = 2000;
    static constexpr int32_t event = 1, noEvent = -1;
};

TEST_F(ActiveEvent, StartsAndEndsWithItsChapter) {
    const auto getEventAt = [&](int64_t time) {
        Service<ServerTime>().UpdateServerTime(time);
        return data.GetActiveEventId();
    };
    EXPECT_EQ(getEventAt(chapterStart - 1), noEvent);
    EXPECT_EQ(getEventAt(chapterStart), event);
    EXPECT_EQ(getEventAt(chapterEnd - 1), event);
    EXPECT_EQ(getEventAt(chapterEnd), noEvent);
}

TEST_F(ActiveEvent, EndsAsTimePasses) {
    Service<ServerTime>().UpdateServerTime(chapterEnd - 1);
    application.AdvanceFrame(0.5);
    EXPECT_EQ(data.GetActiveEventId(), event);
    application.AdvanceFrame(0.5);
    EXPECT_EQ(data.GetActiveEventId(), noEvent);
}

TEST_F(StaticData, Chapter1000IsNotAnEvent) {
    Load(R"({"dungeonChapterData": [{"ChapterID": 1000, "endTime": 2000},
                                    {"ChapterID": 5, "endTime": 2000}],
             "dungeonEventData": [{"eventgroup": 1, "chapter": 5}]})");
    Service<ServerTime>().UpdateServerTime(1000);
    EXPECT_EQ(data.GetActiveEventId(), 1);
}

TEST(ServerTime, IgnoresFractionOfDeviceTime) {
    host::Application application;
    constexpr int64_t serverTime = 1'800'000'000;
    application.AdvanceFrame(0.9);
    Service<ServerTime>().UpdateServerTime(serverTime);
    EXPECT_EQ(Service<ServerTime>().Now().ticks, DateTimeHelper::FromUnixTime(serverTime).ticks);
}

TEST_F(StaticData, SpeciesRefersToItsSkills) {
    Load(R"({"ruvoDatas": [{}, {"id": 1, "skillList": [2]}], "skillDatas": [{}, {}, {"id": 2}]})");
    EXPECT_EQ(&GetSpecies().SkillData()[0], &data.SkillData()[2]);
}

TEST_F(StaticData, UnknownSkillOfSpeciesIsDefaultRow) {
    Load(R"({"ruvoDatas": [{}, {"id": 1, "skillList": [50]}], "skillDatas": [{}, {"id": 1}]})");
    EXPECT_EQ(GetSpecies().SkillData()[0].id, 0);
}

TEST_F(StaticData, UnknownTypeOfSkillIsDefaultRow) {
    Load(R"({"skillDatas": [{}, {"id": 1, "skillType": 9}],
             "skillTypeData": [{"duration": 3}, {"id": 1}]})");
    EXPECT_EQ(data.SkillData()[1].SkillType().duration, 3);
}

TEST_F(StaticData, UnknownCommandOfSkillIsEmpty) {
    Load(R"({"skillDatas": [{}, {"id": 1, "commandId": -4}],
             "commandDatas": [{}, {"commandId": 1, "command": [1, 2]}]})");
    EXPECT_THAT(data.SkillData()[1].Command(), IsEmpty());
}

TEST_F(StaticData, MissingRowsAreNotFound) {
    // Row 0 is the default row, and row 2 is the placeholder for an unused ID.
    Load(R"({"skillTypeData": [{"duration": 3}, {"id": 1}, {}]})");
    EXPECT_EQ(GetRowId(data.GetSkillTypeData(1)), 1);
    for (const int32_t missingId : {INT32_MIN, 0, 2, 3}) {
        EXPECT_EQ(data.GetSkillTypeData(missingId), nullptr) << missingId;
    }
}

TEST_F(StaticData, MissingRowIsReportedOnce) {
    const Log::Capture log;
    Load(R"({"skillTypeData": [{}, {"id": 1}]})");
    data.GetSkillTypeData(2);
    data.GetSkillTypeData(2);
    EXPECT_EQ(log.Count("skillTypeData has no row 2"), 1);
}

TEST_F(StaticData, WrongRowIdIsCorrected) {
    const Log::Capture log;
    Load(R"({"skillDatas": [{}, {"id": 999}]})");
    EXPECT_EQ(data.SkillData()[1].id, 1);
    EXPECT_EQ(log.Count("skillDatas[1].id is 999"), 1);
}

TEST_F(StaticData, SkillParametersOverrideThoseOfItsType) {
    Load(R"({
        "skillDatas": [{}, {"id": 1, "skillType": 1, "overrideSkillTypeParam": [0.4]}],
        "skillTypeData": [{}, {"id": 1, "param": [0.2, 3]}]
    })");
    const RuvoSkillData& skill = data.SkillData()[1];
    EXPECT_EQ(skill.GetSkillTypeParam(0), 0.4f);
    EXPECT_EQ(skill.GetSkillTypeParam(1), 3);
}

TEST_F(StaticData, MissingSkillParameterIsZero) {
    Load(R"({"skillDatas": [{}, {"id": 1, "skillType": 1}],
             "skillTypeData": [{}, {"id": 1, "param": [5]}]})");
    EXPECT_EQ(data.SkillData()[1].GetSkillTypeParam(0), 5);
    EXPECT_EQ(data.SkillData()[1].GetSkillTypeParam(1), 0);
}

TEST_F(StaticData, SkillRefersToItsCommand) {
    Load(R"({"skillDatas": [{}, {"id": 1, "commandId": 2}],
             "commandDatas": [{}, {}, {"commandId": 2, "command": [3, 4]}]})");
    EXPECT_THAT(data.SkillData()[1].Command(), ElementsAre(3, 4));
}

TEST_F(StaticData, ItemsAreFoundByCategoryAndReference) {
    Load(R"({"itemData": [{}, {"_id": 1, "_category": 1, "_refId": 7},
                          {"_id": 2, "_category": 2, "_refId": 7},
                          {"_id": 3, "_category": 2, "_refId": 8}]})");
    EXPECT_EQ(data.GetItemData(Def::ItemCategory::Gems, 7).id, 2);
    EXPECT_EQ(data.GetItemData(Def::ItemCategory::Gems, 8).id, 3);
}

TEST_F(StaticData, UnknownItemIsDefaultRow) {
    Load(R"({"itemData": [{"_amount": 5}, {"_id": 1, "_category": 1}]})");
    EXPECT_EQ(data.GetItemData(Def::ItemCategory::Gems, 0).amount, 5);
}

TEST_F(StaticData, MapLocationsAreGroupedByOpponent) {
    Load(R"({"pvpMapLoc": [{"group": 2}, {"group": 1}, {"group": 2}]})");
    EXPECT_THAT(data.PvpMapLocGroup(), ElementsAre(SizeIs(1), SizeIs(2)));
}

TEST_F(StaticData, MapLocationsWithInvalidGroupAreIgnored) {
    const Log::Capture log;
    Load(R"({"pvpMapLoc": [{"group": 0}, {"group": 1}, {"group": 50000000}]})");
    EXPECT_THAT(data.PvpMapLocGroup(), ElementsAre(SizeIs(1)));
    EXPECT_EQ(log.Count("invalid group: 50000000"), 1);
}

TEST_F(StaticData, SecondLoadIsIgnored) {
    Load(R"({"kxp": [0, 10]})");
    EXPECT_FALSE(Service<StaticDataContainer>().Load(Json::object()));
    EXPECT_EQ(data.GetLevel(10, Def::ExpType::Player), 2);
}

TEST_F(StaticData, MalformedTablesLeaveDataUnchanged) {
    const Json malformedTable = {{"kxp", {0, "x"}}};
    EXPECT_THROW(Service<StaticDataContainer>().Load(malformedTable), MalformedDataError);
    EXPECT_FALSE(data.IsLoaded());
    EXPECT_EQ(data.GetLevel(0, Def::ExpType::Player), 0) << "the table should still be empty";
}

/// Returns the crown for an attribute as a word.
std::string_view GetCrown(int32_t shift, int32_t maxShift) {
    constexpr std::string_view names[] = {"none", "bronze", "silver", "gold"};
    return names[static_cast<std::size_t>(Def::GetAttributeCrownLv(shift, maxShift))];
}

TEST_F(StaticData, CrownsDependOnShift) {
    LoadSettings({{"UVGrade_2", 0.5f}, {"UVGrade_3", 0.75f}, {"UVGrade_4", 1}});
    const auto getCrown = [](int32_t shift) { return GetCrown(shift, /*maxShift=*/40); };
    EXPECT_EQ(getCrown(19), "none");
    EXPECT_EQ(getCrown(20), "bronze");
    EXPECT_EQ(getCrown(29), "bronze");
    EXPECT_EQ(getCrown(30), "silver");
    EXPECT_EQ(getCrown(39), "silver");
    EXPECT_EQ(getCrown(40), "gold");
}

TEST_F(StaticData, MinimumShiftForCrownIsRoundedUp) {
    LoadSettings({{"UVGrade_2", 0.5f}, {"UVGrade_3", 1}, {"UVGrade_4", 1}});
    EXPECT_EQ(GetCrown(15, 31), "none") << "50% of 31 is 15.5";
}

TEST_F(StaticData, MinimumShiftForCrownHasSinglePrecision) {
    LoadSettings({{"UVGrade_2", 0.6f}, {"UVGrade_3", 1}, {"UVGrade_4", 1}});
    EXPECT_EQ(GetCrown(21, 35), "bronze") << "in double precision, 0.6f * 35 is more than 21";
}

/// A fixture for eggs of a species whose maximum shift is 40 for each attribute.
class EggGrade : public StaticData {
protected:
    EggGrade() {
        Load(R"({
            "gmSettings": [{"key": "UVGrade_2", "value": 0.5}, {"key": "UVGrade_3", "value": 0.75},
                           {"key": "UVGrade_4", "value": 1}],
            "ruvoDatas": [{}, {"id": 1, "rankHp": 40, "rankAd": 40, "rankPr": 40, "rankAp": 40,
                               "rankMr": 40}]
        })");
    }
    static int32_t GetGrade(const std::vector<int32_t>& shifts) {
        return Def::FindEggRate(shifts, /*species=*/1);
    }

    /// The lowest shifts with these crowns.
    static constexpr int32_t bronze = 20, silver = 30, gold = 40;
};

TEST_F(EggGrade, DependsOnNumberOfGoldCrowns) {
    EXPECT_EQ(GetGrade({gold, gold, gold, gold, gold}), 5);
    EXPECT_EQ(GetGrade({gold, gold, gold, gold, silver}), 4);
    EXPECT_EQ(GetGrade({gold, gold, gold, silver, silver}), 4);
    EXPECT_EQ(GetGrade({gold, gold, silver, silver, silver}), 3);
    EXPECT_EQ(GetGrade({gold, 0, 0, 0, 0}), 3);
}

TEST_F(EggGrade, WithoutGoldDependsOnNumberOfSilverCrowns) {
    EXPECT_EQ(GetGrade({silver, silver, 0, 0, 0}), 2);
    EXPECT_EQ(GetGrade({silver, bronze, bronze, bronze, bronze}), 1);
}

TEST_F(EggGrade, IsLowestIfShiftIsMissing) {
    EXPECT_EQ(GetGrade({gold, gold, gold, gold}), 1);
}

TEST(Formulas, ServerOrdersAttributesDifferently) {
    using enum Def::RuvoAttributeType;
    // The server's order is HP, AD, PR, AP, MR.
    EXPECT_EQ(Def::ConvertToServerAttr(AP), 3);
    EXPECT_EQ(Def::ConvertToClientAttr(2), PR);
}

TEST(Formulas, UnknownAttributeOfServerIsTreatedAsHP) {
    EXPECT_EQ(Def::ConvertToClientAttr(-1), Def::RuvoAttributeType::HP);
}

TEST_F(StaticData, PricesAreUnavailableWithoutSettings) {
    EXPECT_EQ(Def::FindBoostCost(7200), std::nullopt);
    EXPECT_EQ(CoupleCostCalculator::GetRerollCostGem(0, 0, 0), std::nullopt);
}

/// A fixture with a species whose second and highest level requires 100 experience. Each costs half
/// a coin.
struct LevelUpCost : StaticData {
    LevelUpCost() {
        Load(R"({"exp1": [0, 100], "gmSettings": [{"key": "exp_coin_ratio", "value": 0.5}],
                 "ruvoDatas": [{}, {"id": 1, "exp": 1}]})");
    }
};

TEST_F(LevelUpCost, DependsOnMissingExperience) {
    EXPECT_EQ(Def::FindLevelUpCost(GetSpecies(), 40), 30) << "0.5 * (100 - 40)";
}

TEST_F(LevelUpCost, IsUnavailableAtHighestLevel) {
    EXPECT_EQ(Def::FindLevelUpCost(GetSpecies(), 100), std::nullopt);
}

TEST_F(StaticData, LevelUpCostHasSinglePrecision) {
    Load(R"({"exp1": [0, 100], "gmSettings": [{"key": "exp_coin_ratio", "value": 0.7}],
             "ruvoDatas": [{}, {"id": 1, "exp": 1}]})");
    EXPECT_EQ(Def::FindLevelUpCost(GetSpecies(), 0), 70)
        << "in double precision, 0.7f * 100 is less than 70";
}

TEST_F(StaticData, BoostCostIsRoundedDown) {
    constexpr int secondsPerGem = 60;
    LoadSettings({{"HatchGemPerTime", secondsPerGem}});
    EXPECT_EQ(Def::FindBoostCost(10 * secondsPerGem), 10);
    EXPECT_EQ(Def::FindBoostCost(10 * secondsPerGem - 1), 9);
    EXPECT_EQ(Def::FindBoostCost(secondsPerGem - 1), 0);
}

TEST_F(StaticData, BreedingFeesAreRoundedDown) {
    LoadSettings({{"CoupleCoinFee", 100.9f}});
    EXPECT_EQ(CoupleCostCalculator::GetCoupleCostCoin(0, 0, 0), 100);
}

/// A fixture for the costs of breeding and of rerolling an egg.
struct BreedingCost : StaticData {
    BreedingCost() {
        LoadSettings({{"CoupleCoinFee", 100},
                      {"CoupleCoinFee_everykeep", 50},
                      {"CoupleGemFee_skillkeep_sum2", 30},
                      {"CoupleGemFee_statkeep1", 20},
                      {"CoupleGemFee_ruvokeep", 6},
                      {"CoupleGemFee_skillkeep_each", 5},
                      {"CoupleGemFee_statkeep_each", 14},
                      {"RerollGemFee_min", 7},
                      {"RerollGemFee_factor", 4}});
    }

    /// The dominant parent, if the player has chosen it, and the numbers of locked traits.
    struct Choices {
        bool parent = false;
        int32_t skills = 0, attributes = 0;
    };
    static int32_t GetCoins(const Choices& choices) {
        return CoupleCostCalculator::GetCoupleCostCoin(choices.parent, choices.skills,
                                                       choices.attributes);
    }
    static int32_t GetGems(const Choices& choices) {
        return CoupleCostCalculator::GetCoupleCostGem(choices.parent, choices.skills,
                                                      choices.attributes);
    }
    static std::optional<int32_t> FindGemsForReroll(const Choices& choices) {
        return CoupleCostCalculator::GetRerollCostGem(choices.parent, choices.skills,
                                                      choices.attributes);
    }
};

TEST_F(BreedingCost, InCoinsDependsOnNumberOfChoices) {
    EXPECT_EQ(GetCoins({}), 100);
    EXPECT_EQ(GetCoins({.parent = true, .skills = 2, .attributes = 1}), 300)
        << "100 + 50 * (1 + 2 + 1)";
}

TEST_F(BreedingCost, InGemsDependsOnLockedTraits) {
    EXPECT_EQ(GetGems({}), 0);
    EXPECT_EQ(GetGems({.skills = 2, .attributes = 1}), 50) << "30 + 20";
}

TEST_F(BreedingCost, InGemsDoesNotDependOnChosenParent) {
    EXPECT_EQ(GetGems({.parent = true}), 0);
}

TEST_F(BreedingCost, InGemsIsZeroIfSettingIsMissing) {
    EXPECT_EQ(GetGems({.skills = 3}), 0);
}

TEST_F(BreedingCost, OfRerollDependsOnAllChoices) {
    EXPECT_EQ(FindGemsForReroll({.parent = true, .skills = 2, .attributes = 1}), 20)
        << "(30 + 20 + 6 + 2 * 5 + 14) / 4";
}

TEST_F(BreedingCost, OfRerollIsRoundedUp) {
    EXPECT_EQ(FindGemsForReroll({.skills = 2, .attributes = 1}), 19)
        << "(30 + 20 + 2 * 5 + 14) / 4 is 18.5";
}

TEST_F(BreedingCost, OfRerollHasMinimum) {
    EXPECT_EQ(FindGemsForReroll({}), 7);
}

/// The shifts of a parent.
struct Shifts {
    int32_t HP = 0, AD = 0, AP = 0, PR = 0, MR = 0;
};

/// Returns the names of the attributes that an egg inherits from its left and its right parent.
std::pair<std::string_view, std::string_view> Inherit(const Shifts& left, const Shifts& right) {
    const auto list = [](const Shifts& shifts) {
        return std::array{shifts.HP, shifts.AD, shifts.AP, shifts.PR, shifts.MR};
    };
    constexpr std::string_view names[] = {"HP", "AD", "AP", "PR", "MR"};
    const auto inherited = Def::FindInheritedAttributes(list(left), list(right));
    return {names[static_cast<std::size_t>(inherited.left)],
            names[static_cast<std::size_t>(inherited.right)]};
}

TEST(InheritedAttributes, AreBestOfEachParent) {
    EXPECT_THAT(Inherit({.HP = 9, .AP = 8}, {.AD = 9, .MR = 8}), Pair("HP", "AD"));
}

TEST(InheritedAttributes, IncludeSecondBestOfParentWithLowerBest) {
    EXPECT_THAT(Inherit({.HP = 9, .AP = 8}, {.HP = 8, .MR = 7}), Pair("HP", "MR"));
    EXPECT_THAT(Inherit({.HP = 8, .MR = 7}, {.HP = 9, .AP = 8}), Pair("MR", "HP"));
}

TEST(InheritedAttributes, IncludeHigherSecondBestIfBestIsEqual) {
    // The other parent has more shifts in total.
    EXPECT_THAT(Inherit({.HP = 9, .AP = 7}, {.HP = 9, .AD = 6, .PR = 5}), Pair("AP", "HP"));
    EXPECT_THAT(Inherit({.HP = 9, .AD = 6, .PR = 5}, {.HP = 9, .AP = 7}), Pair("HP", "AP"));
}

TEST(InheritedAttributes, IncludeSecondBestOfRightParentIfBothAreEqual) {
    // The parents differ only in their third best.
    EXPECT_THAT(Inherit({.HP = 9, .AD = 7, .PR = 1}, {.HP = 9, .AP = 7, .PR = 2}),
                Pair("HP", "AP"));
}

TEST(InheritedAttributes, AreAttackAndMagicOfEqualParents) {
    EXPECT_THAT(Inherit({.HP = 9, .PR = 7}, {.HP = 9, .PR = 7}), Pair("AD", "AP"));
}

TEST(InheritedAttributes, FollowFixedOrderIfShiftsAreEqual) {
    const auto getBest = [](const Shifts& shifts) { return Inherit(shifts, {.AD = 9}).first; };
    EXPECT_EQ(getBest({.HP = 5, .AD = 5, .AP = 5, .PR = 5, .MR = 5}), "PR");
    EXPECT_EQ(getBest({.HP = 5, .AD = 5, .AP = 5, .MR = 5}), "MR");
    EXPECT_EQ(getBest({.HP = 5, .AD = 5, .AP = 5}), "HP");
    EXPECT_EQ(getBest({.AD = 5, .AP = 5}), "AP");
}

}  // namespace
}  // namespace ruvo
