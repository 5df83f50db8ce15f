#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <functional>
#include <map>
#include <set>

#include "base/Json.h"
#include "definitions/Def.h"
#include "definitions/StaticTables.h"
#include "definitions/UIExtraData.h"
#include "host/device/Files.h"
#include "tests/definitions/GameTables.h"

namespace ruvo {
namespace {

using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

/// Fails if a JSON file has members that are missing from the data parsed from it, for example
/// because their names are misspelt.
void ExpectKnownMembers(const Json& source, const Json& parsed, const std::string& place) {
    if (source.is_array()) {
        for (std::size_t i = 0; i < source.size(); ++i) {
            ExpectKnownMembers(source[i], parsed[i], place + "[" + std::to_string(i) + "]");
        }
    } else if (source.is_object()) {
        for (const auto& [name, value] : source.items()) {
            if (!parsed.contains(name)) {
                ADD_FAILURE() << place << " has the unknown member " << name;
            } else {
                ExpectKnownMembers(value, parsed[name], place + "." + name);
            }
        }
    }
}

TEST_F(GameData, HasOnlyKnownMembers) {
    ExpectKnownMembers(GetStaticData(), WriteJson(Tables()), "data");
}

TEST_F(GameData, HasEveryTable) {
    ForEachField<StaticTables>([](const auto& table) {
        EXPECT_TRUE(GetStaticData().contains(table.name))
            << "the table " << table.name << " is missing";
    });
}

TEST_F(GameData, RowIdsMatchTheirIndex) {
    constexpr std::pair<const char*, const char*> tables[] = {
        {"ruvoDatas", "id"},           {"skillDatas", "id"},     {"commandDatas", "commandId"},
        {"cameraDatas", "id"},         {"effectDatas", "id"},    {"skillTypeData", "id"},
        {"itemData", "_id"},           {"allianceData", "lv"},   {"allianceSkillData", "type"},
        {"soundData", "id"},           {"battleQTEData", "id"},  {"quests", "Id"},
        {"battleQTEResultData", "id"}, {"dungeonQTEData", "id"}, {"rewards", "id"}};
    for (const auto& [table, idMember] : tables) {
        const Json& rows = GetStaticData()[table];
        for (std::size_t index = 0; index < rows.size(); ++index) {
            if (IsPlaceholder(rows[index])) continue;
            EXPECT_EQ(rows[index].value(idMember, 0), index) << "in " << table;
        }
    }
}

bool HasRow(const char* table, const Json& id) {
    const Json& rows = GetStaticData()[table];
    return id >= 1 && id < rows.size() && !IsPlaceholder(rows[id.get<std::size_t>()]);
}

TEST_F(GameData, ReferencedRowsExist) {
    enum Requirement { Required, Optional };
    struct Reference {
        const char* from;
        const char* table;
        Requirement requirement;
    };
    constexpr Reference references[] = {
        {"ruvoDatas.skillList", "skillDatas", Required},
        {"skillDatas.skillType", "skillTypeData", Required},
        {"skillDatas.commandId", "commandDatas", Required},
        {"skillDatas.ultraSE.soundID", "soundData", Optional},
        {"skillTypeData.effectID", "effectDatas", Optional},
        {"ruvoAnimData.ruvoId", "ruvoDatas", Required},
        {"ruvoAnimData.curveId", "motionPaths", Optional},
        {"ruvoAnimData.soundEffect.soundID", "soundData", Optional},
        {"ruvoAnimData.effectList.objectPair.objectId", "effectDatas", Optional},
        {"ruvoAnimData.effectList.objectPair.shakeCamType", "shakeCamData", Optional},
        {"battleCamData.camIDs", "cameraDatas", Required},
        {"battleQTEResultData.skillid", "skillDatas", Required},
        {"dungeonQTEData.enforceQTEid", "battleQTEData", Optional},
        {"dungeonQTEData.enforeQTEResultid", "battleQTEResultData", Optional},
        {"dungeonQTEData.randomQTE", "battleQTEData", Optional},
        {"dungeonQTEData.randomQTEResultID", "battleQTEResultData", Optional},
        {"dungeonChapterData.Levels.firstReward", "rewards", Optional},
        {"dungeonChapterData.Levels.rewardItems", "rewards", Optional},
        {"dungeonChapterData.Levels.QTEs", "dungeonQTEData", Optional},
        {"dungeonChapterData.Levels.enemies", "ruvoDatas", Required},
        {"quests.rewardId", "rewards", Required},
        {"quests.criteriaTarget", "ruvoDatas", Optional},
        {"spRankingSchedules.rewardsList.reward.id", "itemData", Required},
        {"rewards.items._id", "itemData", Required},
        {"rewards.skillIds", "skillDatas", Optional},
        {"shopData.items.id", "itemData", Required},
        {"dailyRewardData.itemid", "itemData", Required},
        {"playerAIJson.enforceSkills", "skillDatas", Optional}};
    for (const auto& [from, table, requirement] : references) {
        for (const auto& [place, id] : FindValues(from)) {
            const bool isNone = id < 1;
            if (isNone && requirement == Optional) continue;
            EXPECT_TRUE(HasRow(table, id))
                << place << " is " << id << ", which doesn't exist in " << table;
        }
    }
}

TEST_F(GameData, EnumerationValuesAreKnown) {
    constexpr std::pair<const char*, const char*> members[] = {
        {"ruvoDatas.nature", "Nature"},
        {"ruvoDatas.bodySize", "Bodysize"},
        {"skillDatas.nature", "Nature"},
        {"skillTypeData.type", "SkillType"},
        {"skillTypeData.group", "SkillTypeGroup"},
        {"skillTypeData.targetSide", "SkillBuffTarget"},
        {"skillTypeData.triggerTime", "SkillAddTime"},
        {"skillTypeData.executeTime", "SkillExecuteTime"},
        {"skillTypeData.decreaseTime", "SkillDecreaseTime"},
        {"itemData._category", "ItemCategory"},
        {"shopData.itemType", "ShopContentType"},
        {"shopData.costType", "CurrencyType"},
        {"spRankingSchedules.type", "SPRankingType"},
        {"ruvoAnimData.charAnim", "AnimatType"},
        {"ruvoAnimData.skillAnimType", "SkillAnimType"},
        {"dungeonChapterData.Levels.dungeonMissions.type", "DungeonStarRewardType"},
        {"dungeonChapterData.Levels.enterDungeonSettings.type", "EnterDungeonConditionType"},
        {"dungeonEventData.type", "DungeonEventType"},
        {"tutorialData.type", "TutorialType"},
        {"popupTutorialData.type", "TutorialType"}};
    for (const auto& [path, enumeration] : members) {
        const auto enumerators = GetEnumerators(enumeration);
        for (const auto& [place, value] : FindValues(path)) {
            EXPECT_TRUE(enumerators.contains(value))
                << place << " is " << value << ", which isn't a " << enumeration;
        }
    }
}

TEST_F(GameData, NumbersAreWithinValidRange) {
    constexpr int plausibleMax = 1'000'000;  // More is probably a typing error.
    struct Range {
        const char* path;
        int min, max;
    };
    constexpr Range ranges[] = {{"ruvoDatas.exp", 1, 2},
                                {"commandDatas.command", 1, 6},
                                {"shopData.cost", 0, plausibleMax},
                                {"shopData.items.amount", 1, plausibleMax},
                                {"dailyRewardData.quantity", 1, plausibleMax},
                                {"rewards.items._amount", 1, plausibleMax},
                                {"spRankingSchedules.rewardsList.reward.amount", 1, plausibleMax},
                                {"battleCamData.ruvoCount", 0, 6},
                                {"dungeonChapterData.Levels.enemyLevel", 1, 60},
                                {"dungeonChapterData.Levels.qteRate", 0, 1},
                                {"pvpMapLoc.loc.x", -1, 1},
                                {"pvpMapLoc.loc.y", -1, 1},
                                {"quests.type", 0, 10},
                                {"quests.criteriaValue", 1, plausibleMax}};
    for (const auto& [path, min, max] : ranges) {
        for (const auto& [place, value] : FindValues(path)) {
            EXPECT_TRUE(min <= value && value <= max)
                << place << " is " << value << ", but must be from " << min << " to " << max;
        }
    }
}

TEST_F(GameData, IdentifiersAreUnique) {
    for (const char* path :
         {"ruvoDatas.src", "ruvoDatas.album_no", "gmSettings.key", "dungeonChapterData.ChapterID",
          "dungeonChapterData.Levels.id", "shopData.id", "ruvoAnimData.id", "dungeonEventData.id",
          "spRankingSchedules.id"}) {
        std::set<Json> knownValues;
        for (const auto& [place, value] : FindValues(path)) {
            EXPECT_TRUE(knownValues.insert(value).second) << place << " repeats " << value;
        }
    }
}

MATCHER(IsAscending, "is in ascending order") {
    const auto last = std::ranges::adjacent_find(arg, std::greater_equal());
    if (last == arg.end()) return true;
    *result_listener << "where " << last[0] << " is followed by " << last[1];
    return false;
}

/// Returns the level tables of creatures, players and alliances, keyed by name.
std::map<std::string, LevelTable> GetLevelTables() {
    return {{"exp1", Tables().exp1},
            {"exp2", Tables().exp2},
            {"kxp", Tables().playerLevelTable},
            {"axp", Tables().allianceLevelTable}};
}

TEST_F(GameData, HigherLevelsRequireMoreExperience) {
    for (const auto& [name, levels] : GetLevelTables()) EXPECT_THAT(levels, IsAscending()) << name;
}

TEST_F(GameData, LevelTablesHaveAtLeastSixtyLevels) {
    for (const auto& [name, levels] : GetLevelTables()) EXPECT_GE(levels.size(), 60u) << name;
}

std::string GetName(const AllianceSkillData& skill) {
    return "alliance skill " + std::to_string(static_cast<int32_t>(skill.type));
}

TEST_F(GameData, HigherLevelsOfAllianceSkillsRequireMoreExperience) {
    for (const AllianceSkillData& skill : Tables().allianceSkillData) {
        EXPECT_THAT(skill.xp, IsAscending()) << GetName(skill);
    }
}

TEST_F(GameData, AllianceSkillsHaveMultiplierForEachLevel) {
    for (const AllianceSkillData& skill : Tables().allianceSkillData) {
        EXPECT_THAT(skill.multiplier, SizeIs(skill.xp.size())) << GetName(skill);
    }
}

/// Alliances gain experience only from donations to their skills, which stop at the highest level.
TEST_F(GameData, DonationsSufficeForLastAllianceLevel) {
    int32_t maxDonations = 0;
    for (const AllianceSkillData& skill : Tables().allianceSkillData) {
        if (!skill.xp.empty()) maxDonations += skill.xp.back();
    }
    EXPECT_LE(Tables().allianceLevelTable.back(), maxDonations);
}

TEST_F(GameData, CaptureRatesAreSortedByLevelDifference) {
    std::vector<int32_t> differences;
    for (const PvpKidnapRate& row : Rows(Tables().pvpKidnapRate)) {
        differences.push_back(row.difference);
    }
    EXPECT_THAT(differences, IsAscending());
}

TEST_F(GameData, EverySkillGroupHasSkill) {
    std::set<int32_t> groups;
    for (const RuvoSkillData& skill : Tables().skillDatas) {
        groups.insert(static_cast<int32_t>(Tables().skillTypeData[skill.skillType].group));
    }
    for (const auto& [group, name] : GetEnumerators("SkillTypeGroup")) {
        EXPECT_TRUE(groups.contains(group)) << "skillDatas has no skill in the group " << name;
    }
}

TEST_F(GameData, ChainAttacksIncreaseDamage) {
    for (const SkillTypeData& type : Tables().skillTypeData) {
        if (type.group != Def::SkillTypeGroup::ComboHitATK) continue;
        // This parameter is both the strength of the hit and the combo multiplier.
        EXPECT_GT(type.param.at(0), 1) << "skillTypeData " << type.id;
    }
}

TEST_F(GameData, EffectsRemovedWithTheirBuffAreNotShared) {
    for (const SkillTypeData& type : Tables().skillTypeData) {
        const bool isRemovedWithBuff = type.isFollow;
        if (!isRemovedWithBuff) continue;
        EXPECT_EQ(
            std::ranges::count(Tables().skillTypeData, type.effectID, &SkillTypeData::effectID), 1)
            << "skillTypeData " << type.id << " shares the effect " << type.effectID;
    }
}

TEST_F(GameData, EverySpeciesHasAnimation) {
    const std::set animatedSpecies = GetValues(Tables().ruvoAnimData, &RuvoAnimStaticData::ruvoId);
    for (const RuvoData& species : Rows(Tables().ruvoDatas)) {
        EXPECT_TRUE(animatedSpecies.contains(species.id))
            << "ruvoAnimData has no row for the species " << species.id;
    }
}

TEST_F(GameData, IslandsHaveOnlyOneBattlefield) {
    std::map<int32_t, std::set<int32_t>> battlefieldsByIsland;
    for (const PvpMapLocData& place : Tables().pvpMapLoc) {
        battlefieldsByIsland[place.group].insert(place.battleBg);
    }
    for (const auto& [island, battlefields] : battlefieldsByIsland) {
        EXPECT_THAT(battlefields, SizeIs(1)) << "pvpMapLoc, group " << island;
    }
}

TEST_F(GameData, SoundsHaveFiles) {
    // Some sounds are in downloadable bundles.
    std::set<std::string> files;
    for (const auto& file : std::filesystem::recursive_directory_iterator("assets")) {
        const std::string type = file.path().extension();
        if (type == ".wav" || type == ".ogg") files.insert(file.path().stem());
    }
    for (const SoundData& sound : Rows(Tables().soundData)) {
        EXPECT_TRUE(files.contains(sound.fileName))
            << "soundData[" << sound.id << "]: can't find the sound \"" << sound.fileName << '"';
    }
}

TEST_F(GameData, SoundsInCodeExist) {
    for (const char* enumeration : {"BgmID", "SoundID"}) {
        for (const auto& [id, name] : GetEnumerators(enumeration)) {
            EXPECT_TRUE(Tables().soundData.Find(id))
                << "soundData has no row " << id << ", which is the sound " << name;
        }
    }
}

TEST_F(GameData, EffectsInCodeExist) {
    for (const int32_t effect : {Def::SpawnParticleID, Def::DeadParticleID, Def::GuardParticleID}) {
        EXPECT_NE(Tables().effectDatas[effect].effectName, "") << "effectDatas " << effect;
    }
}

TEST_F(GameData, MotionPathsInCodeExist) {
    for (const int32_t path :
         {Def::BattleBackwardJumpCurveId, Def::BattleRushThroughBackwardCurveId}) {
        EXPECT_THAT(Tables().motionPaths[path].data, Not(IsEmpty())) << "motionPaths " << path;
    }
}

TEST_F(GameData, SettingsInCodeExist) {
    constexpr const char* functionsForSettings[] = {"Setting", "setting", "GetFee",
                                                    "reachesThreshold", "CreateRuvo"};
    const std::set keys = GetValues(Tables().gmSettings, &GMSetting::key);
    for (const char* function : functionsForSettings) {
        for (const auto& [key, file] : FindArguments(function)) {
            EXPECT_TRUE(keys.contains(key)) << "gmSettings has no " << key << ", used by " << file;
        }
    }
}

TEST_F(GameData, SettingsWithKeysSelectedAtRunTimeExist) {
    const std::set keys = GetValues(Tables().gmSettings, &GMSetting::key);
    for (const char* key :
         {"Fever_group1", "Fever_group2", "Fever_group3", "FeverDamageGoodCommand",
          "FeverDamageBadCommand", "CoupleGemFee_skillkeep_sum1", "CoupleGemFee_skillkeep_sum2",
          "CoupleGemFee_skillkeep_sum3", "CoupleGemFee_skillkeep_sum4", "CoupleGemFee_statkeep1",
          "CoupleGemFee_statkeep2", "CoupleGemFee_statkeep3", "CoupleGemFee_statkeep4",
          "CoupleGemFee_statkeep5"}) {
        EXPECT_TRUE(keys.contains(key)) << "gmSettings has no " << key;
    }
}

/// A fixture with the game's UI data. It adds the name of the file to each failure.
class GameUiData : public testing::Test {
protected:
    GameUiData() { data.Load(ParseJson(host::ReadFile(path).value(), path)); }

    static constexpr const char* path = "assets/bundles/staticdata/UIExtraData.json~";
    const testing::ScopedTrace file{__FILE__, __LINE__, path};
    UIExtraData data;
};

TEST_F(GameUiData, HasEveryColour) {
    // Missing and invalid colours are grey.
    constexpr host::Color grey{0.5f, 0.5f, 0.5f};
    for (const auto& [code, name] : GetEnumerators("UiColorCode")) {
        EXPECT_FALSE(data.GetUiColorCode(Def::UiColorCode{code}) == grey)
            << "uiColorCode has no valid colour for " << name;
    }
}

TEST_F(GameUiData, HasValidColoursForCoatsOfArms) {
    for (const std::string& color : data.GetCoatData().colorHEX) {
        EXPECT_TRUE(host::ParseColor(color)) << "coatData.colorHEX contains " << color;
    }
}

TEST_F(GameUiData, HasScreenForEachBuilding) {
    for (const std::string_view building : Def::HomeBuildingName) {
        EXPECT_NE(data.GetUiNameByScene3D(building, 0), "")
            << "uiScene3DPair has no screen for " << building;
    }
}

}  // namespace
}  // namespace ruvo
