#include <gmock/gmock.h>

#include <filesystem>
#include <functional>
#include <map>
#include <regex>
#include <set>

#include "base/Json.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Def.h"
#include "definitions/Formulas.h"
#include "definitions/Icons.h"
#include "definitions/LangaugePack.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Languages.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/StaticTables.h"
#include "definitions/UIExtraData.h"
#include "definitions/rows/Items.h"
#include "definitions/rows/Skills.h"
#include "host/Application.h"
#include "host/device/Files.h"

namespace ruvo {
namespace {

using testing::AllOf;
using testing::AnyOf;
using testing::Ge;
using testing::Le;

// Checks that the game's static data is consistent. Most failures name the file, row and member.

Json ReadData(const std::string& name) {
    const std::string path = "assets/" + name;
    return ParseJson(host::ReadFile(path).value(), path);
}

const std::string dataFile = "bundles/staticdata/data.json~";

const Json& Data() {
    static const Json data = ReadData(dataFile);
    return data;
}

const StaticTables& Tables() {
    static const StaticTables tables = [] {
        StaticTables parsed;
        ReadJson(Data(), parsed, JsonPath(dataFile));
        return parsed;
    }();
    return tables;
}

/// Returns the dungeon levels of all chapters.
auto AllLevels() {
    return Tables().dungeonChapterData | std::views::transform(&DungeonChapterData::levels) |
           std::views::join;
}

std::vector<ItemData> GetRewardItems(const std::vector<int32_t>& rewardIds) {
    std::vector<ItemData> items;
    for (const int32_t id : rewardIds) items.push_back(Tables().rewards[id].items);
    return items;
}

using Visitor = std::function<void(const Json& value, const std::string& place)>;

/// Whether a row is the placeholder for an unused ID.
bool IsGap(const Json& row) {
    return row.is_object() && row.empty();
}

/// Calls `visit` for each value at a path such as "ruvoDatas.skillList". Arrays are visited element
/// by element. If only the path's last member is missing, its value is treated as 0.
void ForEach(const Json& json, std::string_view path, const std::string& place,
             const Visitor& visit) {
    if (json.is_array()) {
        for (std::size_t i = 0; i < json.size(); ++i) {
            if (IsGap(json[i])) continue;
            ForEach(json[i], path, place + "[" + std::to_string(i) + "]", visit);
        }
    } else if (path.empty()) {
        visit(json, place);
    } else {
        const std::string_view member = path.substr(0, path.find('.'));
        const std::string_view rest = path.substr(std::min(member.size() + 1, path.size()));
        const auto found = json.find(member);
        const std::string memberPlace = place + (place.empty() ? "" : ".") + std::string(member);
        if (found != json.end()) {
            ForEach(*found, rest, memberPlace, visit);
        } else if (rest.empty()) {
            visit(0, memberPlace);
        }
    }
}

void ForEach(std::string_view path, const Visitor& visit) {
    ForEach(Data(), path, "", visit);
}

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

TEST(GameData, HasOnlyKnownMembers) {
    ExpectKnownMembers(Data(), WriteJson(Tables()), dataFile);
    EXPECT_EQ(Data().size(), fieldCount<StaticTables>)
        << dataFile << " doesn't have exactly the expected tables";
}

TEST(GameData, RowIdsMatchTheirIndex) {
    constexpr std::pair<const char*, const char*> tables[] = {
        {"ruvoDatas", "id"},           {"skillDatas", "id"},     {"commandDatas", "commandId"},
        {"cameraDatas", "id"},         {"effectDatas", "id"},    {"skillTypeData", "id"},
        {"itemData", "_id"},           {"allianceData", "lv"},   {"allianceSkillData", "type"},
        {"soundData", "id"},           {"battleQTEData", "id"},  {"quests", "Id"},
        {"battleQTEResultData", "id"}, {"dungeonQTEData", "id"}, {"rewards", "id"}};
    for (const auto& [table, id] : tables) {
        const Json& rows = Data()[table];
        for (std::size_t i = 0; i < rows.size(); ++i) {
            if (IsGap(rows[i])) continue;
            EXPECT_EQ(rows[i].value(id, 0), i)
                << dataFile << " " << table << "[" << i << "]." << id;
        }
    }
}

TEST(GameData, ReferencedRowsExist) {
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
        ForEach(from, [&](const Json& id, const std::string& place) {
            if (id < 1 && requirement == Optional) return;
            const Json& rows = Data()[table];
            if (id < 1 || id >= rows.size() || IsGap(rows[id.get<std::size_t>()])) {
                ADD_FAILURE() << dataFile << " " << place << " is " << id
                              << ", which doesn't exist in " << table;
            }
        });
    }
}

TEST(GameData, EverySoundHasAFile) {
    // Some sounds are in downloadable bundles.
    std::set<std::string> sounds;
    for (const auto& file : std::filesystem::recursive_directory_iterator("assets")) {
        const std::string type = file.path().extension();
        if (type == ".wav" || type == ".ogg") sounds.insert(file.path().stem());
    }
    ForEach("soundData.fileName", [&](const Json& name, const std::string& place) {
        EXPECT_TRUE(sounds.contains(name))
            << dataFile << " " << place << ": can't find the sound " << name;
    });
}

TEST(GameData, NumbersAreWithinValidRange) {
    struct Range {
        const char* path;
        int min, max;
    };
    constexpr Range ranges[] = {{"ruvoDatas.exp", 1, 2},
                                {"ruvoDatas.nature", 1, 4},
                                {"ruvoDatas.bodySize", 0, 3},
                                {"skillDatas.nature", 1, 4},
                                {"commandDatas.command", 1, 6},
                                {"skillTypeData.type", 1, 5},
                                {"skillTypeData.group", 1, 40},
                                {"skillTypeData.targetSide", 0, 3},
                                {"skillTypeData.triggerTime", 0, 3},
                                {"skillTypeData.executeTime", 0, 5},
                                {"skillTypeData.decreaseTime", 0, 5},
                                {"itemData._category", 0, 21},
                                {"shopData.itemType", 0, 3},
                                {"shopData.costType", 1, 2},
                                {"shopData.cost", 0, 1'000'000},
                                {"shopData.items.amount", 1, 1'000'000},
                                {"dailyRewardData.quantity", 1, 1'000'000},
                                {"rewards.items._amount", 1, 1'000'000},
                                {"spRankingSchedules.type", 1, 5},
                                {"spRankingSchedules.rewardsList.reward.amount", 1, 1'000'000},
                                {"ruvoAnimData.charAnim", 1, 21},
                                {"ruvoAnimData.skillAnimType", 0, 5},
                                {"battleCamData.ruvoCount", 0, 6},
                                {"dungeonChapterData.Levels.enemyLevel", 1, 60},
                                {"dungeonChapterData.Levels.dungeonMissions.type", 1, 9},
                                {"dungeonChapterData.Levels.enterDungeonSettings.type", 1, 6},
                                {"dungeonChapterData.Levels.qteRate", 0, 1},
                                {"dungeonEventData.type", 0, 2},
                                {"pvpMapLoc.loc.x", -1, 1},
                                {"pvpMapLoc.loc.y", -1, 1},
                                {"tutorialData.type", 0, 5},
                                {"popupTutorialData.type", 0, 5},
                                {"quests.type", 0, 10},
                                {"quests.criteriaValue", 1, 1'000'000}};
    for (const auto& [path, min, max] : ranges) {
        ForEach(path, [&](const Json& value, const std::string& place) {
            if (value < min || value > max) {
                ADD_FAILURE() << dataFile << " " << place << " is " << value
                              << ", but must be from " << min << " to " << max;
            }
        });
    }
}

void ExpectAscending(const std::vector<int32_t>& numbers, const std::string& place) {
    for (std::size_t i = 1; i < numbers.size(); ++i) {
        EXPECT_LT(numbers[i - 1], numbers[i]) << dataFile << " " << place << "[" << i << "]";
    }
}

TEST(GameData, LevelTablesAreInAscendingOrder) {
    const std::pair<const char*, const LevelTable&> levelTables[] = {
        {"exp1", Tables().exp1},
        {"exp2", Tables().exp2},
        {"kxp", Tables().playerLevelTable},
        {"axp", Tables().allianceLevelTable}};
    for (const auto& [name, levels] : levelTables) {
        EXPECT_GE(levels.size(), 60u) << dataFile << " " << name;
        ExpectAscending(levels, name);
    }
    for (const AllianceSkillData& skill : Tables().allianceSkillData) {
        const std::string place =
            "allianceSkillData[" + std::to_string(static_cast<int32_t>(skill.type)) + "]";
        ExpectAscending(skill.xp, place + ".xp");
        EXPECT_EQ(skill.xp.size(), skill.multiplier.size()) << dataFile << " " << place;
    }
}

TEST(GameData, CaptureRatesAreInAscendingOrder) {
    const auto& rates = Tables().pvpKidnapRate;
    // Row 0 is a placeholder.
    for (std::size_t i = 2; i < rates.size(); ++i) {
        EXPECT_LT(rates[i - 1].difference, rates[i].difference)
            << dataFile << " pvpKidnapRate[" << i << "]";
    }
}

TEST(GameData, DonationsSufficeForLastAllianceLevel) {
    int32_t donations = 0;
    for (const Json& skill : Data()["allianceSkillData"]) {
        if (skill.contains("xp")) donations += skill["xp"].back().get<int32_t>();
    }
    EXPECT_LE(Data()["axp"].back().get<int32_t>(), donations) << dataFile << " axp";
}

TEST(GameData, NamesAndIdsAreUnique) {
    for (const char* path :
         {"ruvoDatas.src", "ruvoDatas.album_no", "gmSettings.key", "dungeonChapterData.ChapterID",
          "dungeonChapterData.Levels.id", "shopData.id", "ruvoAnimData.id", "dungeonEventData.id",
          "spRankingSchedules.id"}) {
        std::set<Json> knownValues;
        ForEach(path, [&](const Json& value, const std::string& place) {
            EXPECT_TRUE(knownValues.insert(value).second)
                << dataFile << " " << place << " repeats " << value;
        });
    }
}

TEST(GameData, EverySkillGroupHasSkill) {
    std::set<int32_t> groups;
    for (const RuvoSkillData& skill : Tables().skillDatas) {
        groups.insert(static_cast<int32_t>(Tables().skillTypeData[skill.skillType].group));
    }
    constexpr auto lastGroup = static_cast<int32_t>(Def::SkillTypeGroup::Resurrect);
    for (int32_t group = 1; group <= lastGroup; ++group) {
        EXPECT_TRUE(groups.contains(group))
            << dataFile << " skillDatas has no skill in the group " << group;
    }
}

TEST(GameData, ChainAttacksIncreaseDamage) {
    for (const SkillTypeData& type : Tables().skillTypeData) {
        if (type.group != Def::SkillTypeGroup::ComboHitATK) continue;
        // This parameter is both the strength of the hit and the combo multiplier.
        EXPECT_GT(type.param.at(0), 1) << dataFile << " skillTypeData " << type.id;
    }
}

TEST(GameData, RemovableEffectsAreNotShared) {
    // The effect is removed with its buff, even if another buff shares it.
    std::set<int32_t> effects;
    for (const SkillTypeData& type : Tables().skillTypeData) {
        if (!type.isFollow) continue;
        EXPECT_TRUE(effects.insert(type.effectID).second)
            << dataFile << " skillTypeData " << type.id << " shares the effect " << type.effectID;
    }
}

TEST(GameData, EventChaptersComeBeforeStoryChapters) {
    EXPECT_TRUE(std::ranges::is_partitioned(Tables().dungeonChapterData, Def::IsEventChapter,
                                            &DungeonChapterData::chapterId))
        << dataFile << " dungeonChapterData";
}

TEST(GameData, EventChaptersBelongToOneEvent) {
    for (const DungeonChapterData& chapter : Tables().dungeonChapterData) {
        if (!Def::IsEventChapter(chapter.chapterId)) continue;
        EXPECT_EQ(std::ranges::count(Tables().dungeonEventData, chapter.chapterId,
                                     &DungeonEventData::chapter),
                  1)
            << dataFile << " chapter " << chapter.chapterId
            << " needs exactly one row in dungeonEventData";
    }
}

TEST(GameData, ChaptersOpenBeforeTheyClose) {
    for (const DungeonChapterData& chapter : Tables().dungeonChapterData) {
        EXPECT_LT(chapter.startTime, chapter.endTime)
            << dataFile << " chapter " << chapter.chapterId;
    }
}

TEST(GameData, DungeonLevelsNameTheirChapter) {
    for (const DungeonChapterData& chapter : Tables().dungeonChapterData) {
        for (const DungeonLevelData& level : chapter.levels) {
            EXPECT_EQ(level.chapter, chapter.chapterId) << dataFile << " level " << level.id;
        }
    }
}

TEST(GameData, DungeonLevelsHaveRateForEachBall) {
    for (const DungeonLevelData& level : AllLevels()) {
        EXPECT_EQ(level.ballRates.size(), 6u) << dataFile << " level " << level.id;
    }
}

TEST(GameData, DungeonLevelsDisplayTheCoinsTheyGive) {
    for (const DungeonLevelData& level : AllLevels()) {
        for (const ItemData& item : GetRewardItems(level.rewardItems)) {
            if (item.category != Def::ItemCategory::Coins) continue;
            EXPECT_EQ(item.amount, level.rewardCoin) << dataFile << " level " << level.id;
        }
    }
}

TEST(GameData, FirstVictoryGivesNoItemTwice) {
    // The result screen would show the item twice.
    for (const DungeonLevelData& level : AllLevels()) {
        const std::vector<ItemData> firstItems = GetRewardItems(level.firstReward);
        for (const ItemData& item : GetRewardItems(level.rewardItems)) {
            if (item.category == Def::ItemCategory::Coins) continue;
            EXPECT_EQ(std::ranges::count(firstItems, item.id, &ItemData::id), 0)
                << dataFile << " level " << level.id << " item " << item.id;
        }
    }
}

std::string DescribePlace(const DungeonEventData& event) {
    return dataFile + " dungeonEventData id " + std::to_string(event.id);
}

TEST(GameData, EventsHaveChapter) {
    for (const DungeonEventData& event : Tables().dungeonEventData) {
        if (event.id < 1) continue;
        EXPECT_GT(std::ranges::count(Tables().dungeonChapterData, event.chapter,
                                     &DungeonChapterData::chapterId),
                  0)
            << DescribePlace(event) << " has the chapter " << event.chapter;
    }
}

TEST(GameData, ChallengesBoostAttributesOfSpecies) {
    constexpr auto lastAttribute = static_cast<int32_t>(Def::SkillBuffAttribute::HP);
    for (const DungeonEventData& event : Tables().dungeonEventData) {
        if (event.type != Def::DungeonEventType::Challenge) continue;
        for (const auto& [species, attributes] : event.rewards) {
            EXPECT_TRUE(Tables().ruvoDatas.Find(species))
                << DescribePlace(event) << " has the species " << species;
            for (const int32_t attribute : attributes) {
                EXPECT_THAT(attribute, AllOf(Ge(0), Le(lastAttribute))) << DescribePlace(event);
            }
        }
    }
}

TEST(GameData, OtherEventsHaveRewardsForLevels) {
    std::set<int32_t> levels;
    for (const DungeonLevelData& level : AllLevels()) levels.insert(level.id);
    for (const DungeonEventData& event : Tables().dungeonEventData) {
        if (event.type == Def::DungeonEventType::Challenge) continue;
        for (const auto& [level, rewards] : event.rewards) {
            EXPECT_TRUE(levels.contains(level))
                << DescribePlace(event) << " has the level " << level;
            for (const int32_t reward : rewards) {
                EXPECT_TRUE(Tables().rewards.Find(reward))
                    << DescribePlace(event) << " has the reward " << reward;
            }
        }
    }
}

TEST(GameData, EventsWithMissionsAreRepeatable) {
    // If a chapter closes once it is won, its missions can't be finished.
    for (const DungeonEventData& event : Tables().dungeonEventData) {
        if (event.id < 1 || event.repeatable) continue;
        EXPECT_EQ(std::ranges::count(Tables().quests, event.eventgroup, &QuestData::catagroy), 0)
            << DescribePlace(event);
    }
}

TEST(GameData, RandomQtesHaveRates) {
    for (const DungeonQTEData& qte : Tables().dungeonQTEData) {
        EXPECT_EQ(qte.randomQTE.size(), qte.randomQTERate.size())
            << dataFile << " dungeonQTEData id " << qte.id;
    }
}

TEST(GameData, EverySpeciesHasAnimation) {
    for (const RuvoData& species : Tables().ruvoDatas) {
        if (species.id == 0) continue;
        EXPECT_GT(
            std::ranges::count(Tables().ruvoAnimData, species.id, &RuvoAnimStaticData::ruvoId), 0)
            << dataFile << " ruvoAnimData has no row for the species " << species.id;
    }
}

TEST(GameData, IslandsHaveOnlyOneBattlefield) {
    std::map<int32_t, int32_t> battlefields;
    for (const PvpMapLocData& place : Tables().pvpMapLoc) {
        const auto island = battlefields.try_emplace(place.group, place.battleBg).first;
        EXPECT_EQ(place.battleBg, island->second)
            << dataFile << " pvpMapLoc id " << place.id
            << " has a different battlefield than the rest of its island";
    }
}

TEST(GameData, CreatureItemsHaveSpecies) {
    for (const ItemData& item : Tables().itemData) {
        if (item.category != Def::ItemCategory::Ruvo &&
            item.category != Def::ItemCategory::RuvoSnapshot) {
            continue;
        }
        EXPECT_TRUE(Tables().ruvoDatas.Find(item.refId))
            << dataFile << " itemData[" << item.id << "]._refId";
    }
}

TEST(GameData, ShopOffersHaveItems) {
    for (const ShopData& offer : Tables().shopData) {
        EXPECT_TRUE(offer.id < 1 || !offer.items.empty()) << dataFile << " shopData " << offer.id;
    }
}

/// An item that players can buy or win, and where the static data says so.
struct ObtainableItem {
    int32_t id;
    std::string place;

    Def::ItemCategory Category() const { return Tables().itemData[id].category; }
};

/// Returns the items that players buy or claim when they need them.
std::vector<ObtainableItem> FindItemsOnDemand() {
    std::vector<ObtainableItem> items;
    for (const ShopData& offer : Tables().shopData) {
        for (const ShopItem& item : offer.items) {
            items.push_back({item.id, "shopData " + std::to_string(offer.id)});
        }
    }
    for (const QuestData& quest : Tables().quests) {
        for (const ItemData& item : GetRewardItems(quest.rewardId)) {
            items.push_back({item.id, "quests " + std::to_string(quest.id)});
        }
    }
    return items;
}

/// Returns the items that players can't leave for later.
std::vector<ObtainableItem> FindImmediateItems() {
    std::vector<ObtainableItem> items;
    for (const DailyRewardData& gift : Tables().dailyRewardData) {
        items.push_back({gift.itemid, "dailyRewardData " + std::to_string(gift.id)});
    }
    for (const SPRankingScheduleData& contest : Tables().spRankingSchedules) {
        for (const auto& tier : contest.rewardsList) {
            for (const auto& item : tier.reward) {
                items.push_back({item.id, "spRankingSchedules " + std::to_string(contest.id)});
            }
        }
    }
    for (const DungeonLevelData& level : AllLevels()) {
        for (const auto& rewards : {level.firstReward, level.rewardItems}) {
            for (const ItemData& item : GetRewardItems(rewards)) {
                items.push_back({item.id, "level " + std::to_string(level.id)});
            }
        }
    }
    return items;
}

TEST(GameData, ItemsWithoutUseCannotBeObtained) {
    using enum Def::ItemCategory;
    constexpr std::array unusedCategories = {SpeedUpItem, ItemExpx2, ItemCoinsx2, AuctionCapacity};
    for (const auto& items : {FindItemsOnDemand(), FindImmediateItems()}) {
        for (const ObtainableItem& item : items) {
            EXPECT_EQ(std::ranges::count(unusedCategories, item.Category()), 0)
                << dataFile << " " << item.place << " gives the item " << item.id;
        }
    }
}

TEST(GameData, BattleHornsAreOnlyAvailableOnDemand) {
    // At any other time, they would be wasted on most players.
    for (const ObtainableItem& item : FindImmediateItems()) {
        EXPECT_NE(item.Category(), Def::ItemCategory::RecoverPvP) << dataFile << " " << item.place;
    }
}

TEST(GameData, DailyRewardsLastForOneWeek) {
    EXPECT_EQ(Tables().dailyRewardData.size(), 7u)
        << "The popup with the daily rewards shows seven days.";
}

TEST(GameData, ContestRewardsAreAvailableAfterItsEnd) {
    for (const SPRankingScheduleData& contest : Tables().spRankingSchedules) {
        const std::string place = dataFile + " spRankingSchedules " + std::to_string(contest.id);
        EXPECT_LT(contest.startDate, contest.endDate) << place;
        EXPECT_LT(contest.endDate, contest.rewardEndDate) << place;
    }
}

TEST(GameData, EverySpeciesIsObtainable) {
    const std::set<int32_t> newPlayersTeam = {1, 4, 10};
    std::set<int32_t> obtainable = newPlayersTeam;
    const auto addCreatures = [&](const std::vector<int32_t>& rewards) {
        for (const ItemData& item : GetRewardItems(rewards)) {
            const bool isCreature =
                item.category == Def::ItemCategory::Ruvo || item.category == Def::ItemCategory::Egg;
            if (isCreature) obtainable.insert(item.refId);
        }
    };
    for (const DungeonLevelData& level : AllLevels()) {
        addCreatures(level.firstReward);
        addCreatures(level.rewardItems);
    }
    for (const QuestData& quest : Tables().quests) addCreatures(quest.rewardId);

    for (const RuvoData& species : Tables().ruvoDatas) {
        EXPECT_TRUE(species.id == 0 || obtainable.contains(species.id)) << species.modelName;
    }
}

/// Values of `BattleQTEData::type`.
constexpr int32_t qteWithBalls = 1, qteWithCommands = 2;

/// Returns the colours of the balls that the player needs for a QTE.
std::vector<int32_t> GetRequiredBalls(const BattleQTEData& qte) {
    std::vector<int32_t> balls;
    for (const auto& [key, amount] : qte.condition) {
        if (qte.type == qteWithBalls) balls.push_back(key);
        if (qte.type == qteWithCommands) balls = Tables().commandDatas[key].command;
    }
    return balls;
}

TEST(GameData, QteCommandsHaveFourBalls) {
    for (const BattleQTEData& qte : Tables().battleQTEData) {
        if (qte.type != qteWithCommands) continue;
        EXPECT_EQ(GetRequiredBalls(qte).size(), 4u)
            << dataFile << " battleQTEData id " << qte.id
            << ": commands are counted after every fourth ball";
    }
}

/// Returns the QTEs that can occur in a level.
std::vector<BattleQTEData> GetQtes(const DungeonLevelData& level) {
    std::vector<BattleQTEData> qtes;
    for (const int32_t id : level.qteIds) {
        const DungeonQTEData& choices = Tables().dungeonQTEData[id];
        qtes.push_back(Tables().battleQTEData[choices.enforceQTEid]);
        for (const int32_t qte : choices.randomQTE) qtes.push_back(Tables().battleQTEData[qte]);
    }
    return qtes;
}

TEST(GameData, QtesRequireOnlyBallsAvailableInLevel) {
    constexpr float tooRare = 0.1f;
    for (const DungeonLevelData& level : AllLevels()) {
        for (const BattleQTEData& qte : GetQtes(level)) {
            for (const int32_t ball : GetRequiredBalls(qte)) {
                EXPECT_GT(level.ballRates.at(static_cast<std::size_t>(ball - 1)), tooRare)
                    << dataFile << " level " << level.id << " has too few balls for the race "
                    << qte.id;
            }
        }
    }
}

TEST(GameData, ItemsInCodeHaveExpectedCategory) {
    using enum Def::ItemCategory;
    constexpr std::pair<int32_t, Def::ItemCategory> items[] = {
        {Def::CoinItemId, Coins},        {Def::GemItemId, Gems},
        {Def::DoubleExp, ItemExpx2},     {Def::DoubleMoney, ItemCoinsx2},
        {Def::TrophyItemId, Trophy},     {Def::LpPotion, LpPotion},
        {Def::LpPotionLarge, LpPotion},  {Def::DoubleExpMoney, DoubleExpMoney},
        {Def::DoubleFever, DoubleFever}, {Def::FriendlyCommand, FriendlyCommand},
        {Def::DNAStone, DNAStone},       {Def::SkillStone, SkillStone},
        {Def::AttrStone, AttrStone}};
    for (const auto& [id, category] : items) {
        EXPECT_EQ(Tables().itemData[id].category, category)
            << dataFile << " itemData[" << id << "]._category";
    }
}

TEST(GameData, SoundsInCodeExist) {
    // The values of `Def::BgmID` and `Def::SoundID`.
    for (const int32_t sound :
         {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 43, 45, 46, 47, 48, 49, 50}) {
        EXPECT_FALSE(Tables().soundData[sound].fileName.empty())
            << dataFile << " soundData[" << sound << "].fileName";
    }
}

TEST(GameData, EffectsAndPathsInCodeExist) {
    for (const int32_t effect : {Def::SpawnParticleID, Def::DeadParticleID, Def::GuardParticleID}) {
        EXPECT_FALSE(Tables().effectDatas[effect].effectName.empty())
            << dataFile << " effectDatas[" << effect << "].effectName";
    }
    for (const int32_t path :
         {Def::BattleBackwardJumpCurveId, Def::BattleRushThroughBackwardCurveId}) {
        EXPECT_FALSE(Tables().motionPaths[path].data.empty())
            << dataFile << " motionPaths[" << path << "].data";
    }
}

TEST(GameData, HasEverySetting) {
    constexpr const char* keys[] = {"UVGrade_2",
                                    "UVGrade_3",
                                    "UVGrade_4",
                                    "max_attr_value_hp",
                                    "max_attr_value_ad",
                                    "max_attr_value_ap",
                                    "max_attr_value_pr",
                                    "max_attr_value_mr",
                                    "exp_coin_ratio",
                                    "RuvoSellMax",
                                    "RuvoMaxCapacity",
                                    "PrisonMaxCapacity",
                                    "AggressionDailyLimit",
                                    "FindAgainGemCost",
                                    "KidnapVideoSkipTime",
                                    "HatchVideoSkipTime",
                                    "HatchGemPerTime",
                                    "TradePostingDuration",
                                    "TradePostingFee",
                                    "TradeCapacity",
                                    "AllianceCreateCost",
                                    "AllianceRankRefreshInterval",
                                    "DefaultCriticalRate",
                                    "CriticalPower",
                                    "CommandEntryTime",
                                    "PvPMaxRound",
                                    "PvpFightPrepareTime",
                                    "Fever_group1",
                                    "Fever_group2",
                                    "Fever_group3",
                                    "FeverActiveDuration",
                                    "FeverDamageFourCommand",
                                    "FeverDamageGoodCommand",
                                    "FeverDamageBadCommand",
                                    "FeverDamageCtrlValue",
                                    "CoupleCoinFee",
                                    "CoupleCoinFee_everykeep",
                                    "CoupleGemFee_skillkeep_sum1",
                                    "CoupleGemFee_skillkeep_sum2",
                                    "CoupleGemFee_skillkeep_sum3",
                                    "CoupleGemFee_skillkeep_sum4",
                                    "CoupleGemFee_statkeep1",
                                    "CoupleGemFee_statkeep2",
                                    "CoupleGemFee_statkeep3",
                                    "CoupleGemFee_statkeep4",
                                    "CoupleGemFee_statkeep5",
                                    "CoupleGemFee_ruvokeep",
                                    "CoupleGemFee_skillkeep_each",
                                    "CoupleGemFee_statkeep_each",
                                    "RerollGemFee_min",
                                    "RerollGemFee_factor",
                                    "TutorialCoupleRuvoL",
                                    "TutorialCoupleRuvoR"};
    std::set<std::string> definedKeys;
    ForEach("gmSettings.key",
            [&](const Json& key, const std::string&) { definedKeys.insert(key); });
    for (const char* key : keys) {
        EXPECT_TRUE(definedKeys.contains(key)) << dataFile << " gmSettings has no " << key;
    }
}

const std::string uiDataFile = "bundles/staticdata/UIExtraData.json~";

TEST(GameData, UiColoursAreValid) {
    const Json data = ReadData(uiDataFile);
    for (const Json& color : data["uiColorCode"]) {
        EXPECT_TRUE(host::ParseColor(color["color"].get<std::string>()))
            << uiDataFile << " uiColorCode " << color;
    }
    for (const std::string color : data["coatData"]["colorHEX"]) {
        EXPECT_TRUE(host::ParseColor(color)) << uiDataFile << " coatData.colorHEX " << color;
    }
}

TEST(GameData, HasEveryUiColour) {
    const Json data = ReadData(uiDataFile);
    std::set<Def::UiColorCode> colors;
    for (const Json& color : data["uiColorCode"]) {
        colors.insert(UIExtraData::ParseStringToUiColorCode(color["key"].get<std::string>()));
    }
    constexpr auto lastColor = static_cast<std::size_t>(Def::UiColorCode::com_nature_unknown_1);
    EXPECT_EQ(colors.size(), lastColor + 1) << uiDataFile << " uiColorCode";
}

TEST(GameData, EveryBuildingHasScreen) {
    UIExtraData data;
    data.Load(ReadData(uiDataFile));
    for (const std::string_view building : Def::HomeBuildingName) {
        EXPECT_NE(data.GetUiNameByScene3D(building, 0), "")
            << uiDataFile << " uiScene3DPair has no " << building;
    }
}

/// Returns the placeholders in a text, such as "{0}" and "$P$".
std::multiset<std::string> Placeholders(const std::string& text) {
    std::multiset<std::string> places;
    for (std::size_t i = 0; (i = text.find_first_of("{$", i)) != text.npos;) {
        const std::size_t end = text.find_first_of("}$", i + 1);
        places.insert(text.substr(i, end - i + 1));
        i = end == text.npos ? end : end + 1;
    }
    return places;
}

void AddTexts(LangaugePack& pack) {
    for (const char* file : {"builtin/preloadLang.json~", "bundles/staticdata/lang.json~"}) {
        pack.AddLanguageData(LangaugePack(ReadData(file), file));
    }
}

/// Whether the inventory lists items of this category, each with a description.
bool IsListedInInventory(Def::ItemCategory category) {
    using enum Def::ItemCategory;
    constexpr std::array excludedCategories = {
        Coins, Gems, RuvoCapacity, RuvoSnapshotCapacity, AuctionCapacity, Trophy, RecoverPvP};
    return std::ranges::count(excludedCategories, category) == 0 &&
           !Def::FindInventoryType(category);
}

TEST(GameData, EveryItemHasIconNameAndDescription) {
    const host::Application application;
    AddTexts(Service<LangaugePack>());
    Service<StaticDataContainer>().Load(Data(), dataFile);
    const std::string iconFolder = "assets/bundles/packedtexture";
    for (const auto& file : std::filesystem::directory_iterator(iconFolder)) {
        Service<CCSpriteController>().addSprite(
            std::make_shared<host::Sprite>(file.path().stem(), file.path()));
    }
    for (const ItemData& item : Tables().itemData) {
        if (item.id < 1) continue;
        EXPECT_TRUE(Def::GetItemIcon(item.id))
            << iconFolder << " has no icon for itemData[" << item.id << "] in " << dataFile
            << " (see Def::GetItemIcon)";
        const std::string name = Def::GetItemName(item.id);
        // If a text is missing, its key is shown instead.
        EXPECT_TRUE(!name.empty() && name.find('/') == name.npos)
            << dataFile << " itemData[" << item.id << "] is called \"" << name << '"';
        if (!IsListedInInventory(item.category)) continue;
        const std::string descriptionKey = "common/item_desc/" + std::to_string(item.id);
        EXPECT_NE(LanguageMgr::getText(descriptionKey), descriptionKey) << "the text is missing";
    }
}

/// Fails if the text states another number than the item's amount, in any language.
void ExpectStatesAmount(const LangaugePack& pack, const std::string& key, const ItemData& item) {
    static const std::regex number("[0-9]+");
    for (const auto& [language, texts] : pack.GetAllLangData()) {
        const std::string text = Format(texts.at(key), item.amount);
        for (std::sregex_iterator found(text.begin(), text.end(), number), end; found != end;
             ++found) {
            const int32_t statedNumber = std::stoi(found->str());
            // The amounts of shields are in hours, but their texts may use days.
            EXPECT_THAT(item.amount, AnyOf(statedNumber, 24 * statedNumber))
                << "itemData[" << item.id << "] in " << dataFile << " doesn't match " << key
                << " in " << language;
        }
    }
}

TEST(GameData, ItemTextsMatchTheirAmounts) {
    LangaugePack pack;
    AddTexts(pack);
    for (const ShopData& offer : Tables().shopData) {
        if (offer.itemType != Def::ShopContentType::Item) continue;
        ExpectStatesAmount(pack, "common/shopitem/" + std::to_string(offer.id),
                           Tables().itemData[offer.items.front().id]);
    }
    for (const QuestData& quest : Tables().quests) {
        if (quest.id < 1) continue;
        const int32_t reward = Tables().rewards[quest.rewardId.front()].items.id;
        ExpectStatesAmount(pack, "quest/reward_desc/" + std::to_string(quest.id),
                           Tables().itemData[reward]);
    }
}

/// Fails for each hard-coded text in a template that should be a language key.
void ExpectNoUntranslatedText(const Json& json, const std::string& place) {
    static const std::regex word("[A-Za-z]{3}");
    for (const auto& [name, value] : json.items()) {
        if (value.is_structured()) ExpectNoUntranslatedText(value, place + " " + name);
        if (name != "text" || !value.is_string()) continue;
        const auto& text = value.get_ref<const std::string&>();
        EXPECT_TRUE(text.starts_with('$') || !std::regex_search(text, word))
            << place << " has the text \"" << text << "\", but no key";
    }
}

/// Templates may use literal `text` only for placeholders, symbols and numbers.
TEST(GameData, TemplateTextsUseLanguageKeys) {
    for (const char* const screen :
         {"Pieces/versus", "Prefab/HUD/BattleResultPopup", "Prefab/HUD/BattleResultPopupCharHUD",
          "Prefab/HUD/BattleSettingHUD", "Prefab/HUD/GameStartAnimation", "UILayer/BattleHUD",
          "UILayer/GameStartUILayer"}) {
        ExpectNoUntranslatedText(ReadData(Format("builtin/{0}.json", screen)), screen);
    }
    for (const auto& file : std::filesystem::directory_iterator("assets/builtin/Prefab/Battle")) {
        const std::string name = file.path().filename();
        ExpectNoUntranslatedText(ReadData("builtin/Prefab/Battle/" + name), name);
    }
}

/// Returns the keys that the static data refers to, and some that the code uses.
std::set<std::string> GetRequiredKeys() {
    std::set<std::string> keys = {"alliance/create/applyonly",
                                  "alliance/create/private",
                                  "alliance/create/public",
                                  "alliance/job/elite",
                                  "alliance/job/leader",
                                  "alliance/job/member",
                                  "alliance/skill/nameAD",
                                  "alliance/skill/nameAP",
                                  "alliance/skill/nameCoin",
                                  "alliance/skill/nameExp",
                                  "alliance/skill/nameHP",
                                  "alliance/skill/nameMR",
                                  "alliance/skill/namePR",
                                  "common/ap",
                                  "common/ar",
                                  "common/atk",
                                  "common/cancel",
                                  "common/hp",
                                  "common/inventoryFull",
                                  "common/lastlogin/now",
                                  "common/lastlogin/unit",
                                  "common/lessThan",
                                  "common/mr",
                                  "common/notEnough/gem",
                                  "common/notEnough/item",
                                  "common/notEnough/money",
                                  "common/notEnough/pvpPoint",
                                  "common/time/day",
                                  "common/time/hour",
                                  "common/time/minute",
                                  "common/time/second",
                                  "common/warning",
                                  "hatch/timeup",
                                  "popup/currency_now",
                                  "pvp/coupleCamp/full",
                                  "setting/button/shop",
                                  "shop/buyPopup/disc",
                                  "shop/buyPopup/title",
                                  "shop/castle_alreadymax",
                                  "shop/house_alreadymax",
                                  "shop/invasion_alreadymax",
                                  "teamedit/title"};
    constexpr std::pair<const char*, const char*> numbered[] = {
        {"common/ruvo/", "ruvoDatas.id"},
        {"common/shopitem/", "shopData.id"},
        {"common/nature/", "ruvoDatas.nature"},
        {"common/bodysize/", "ruvoDatas.bodySize"},
        {"alliance/skill/description", "allianceSkillData.type"},
        {"skill/", "skillDatas.skillType"},
        {"dungeon/mission/", "dungeonChapterData.Levels.dungeonMissions.type"},
        {"dungeon/chapter/", "dungeonChapterData.ChapterID"},
        {"dungeon/level/type/", "dungeonChapterData.Levels.nameType"},
        {"mission/title/", "quests.catagroy"},
        {"mission/type/", "quests.type"},
        {"qte/qteresult/type/", "battleQTEResultData.type"}};
    for (const auto& [stem, path] : numbered) {
        ForEach(path,
                [&](const Json& number, const std::string&) { keys.insert(stem + number.dump()); });
    }
    return keys;
}

TEST(GameData, EveryLanguageHasEveryText) {
    LangaugePack pack;
    AddTexts(pack);
    std::set<std::string> keys = GetRequiredKeys();
    for (const auto& [language, texts] : pack.GetAllLangData()) {
        for (const auto& [key, text] : texts) keys.insert(key);
    }
    for (const auto& [code, font] : languages) {
        pack.SetLanguage(code);
        for (const std::string& key : keys) {
            const std::string text = pack.GetLangData(key);
            // If a text is missing, its key is returned instead.
            EXPECT_TRUE(!text.empty() && text != key)
                << "lang.json~ has no text for " << key << " in " << code;
        }
    }
}

TEST(GameData, TranslationsHaveSamePlaceholders) {
    LangaugePack pack;
    AddTexts(pack);
    for (const auto& [code, font] : languages) {
        pack.SetLanguage(code);
        for (const auto& [key, english] : pack.GetAllLangData().at("en")) {
            EXPECT_EQ(Placeholders(pack.GetLangData(key)), Placeholders(english))
                << "lang.json~ " << code << " " << key;
        }
    }
}

}  // namespace
}  // namespace ruvo
