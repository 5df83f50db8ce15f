#include <gtest/gtest.h>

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

// Checks that the game's static data is consistent. Each failure names the file, row and member.

Json ReadData(const std::string& name) {
    const std::string path = "assets/" + name;
    return ParseJson(host::ReadFile(path).value(), path);
}

const std::string dataFile = "bundles/staticdata/data.json~";

const Json& Data() {
    static const Json data = ReadData(dataFile);
    return data;
}

using Visitor = std::function<void(const Json& value, const std::string& place)>;

/// Whether a row is the placeholder for an unused ID.
bool IsGap(const Json& row) {
    return row.is_object() && row.empty();
}

/// Calls `visit` for each value at a path such as "ruvoDatas.skillList", including array elements.
/// Missing members are treated as 0.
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
    StaticTables tables;
    ReadJson(Data(), tables, JsonPath(dataFile));
    ExpectKnownMembers(Data(), WriteJson(tables), dataFile);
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
    for (const auto& [from, table, need] : references) {
        ForEach(from, [&](const Json& id, const std::string& place) {
            if (id < 1 && need == Optional) return;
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
    for (const auto& [path, least, most] : ranges) {
        ForEach(path, [&](const Json& value, const std::string& place) {
            if (value < least || value > most) {
                ADD_FAILURE() << dataFile << " " << place << " is " << value
                              << ", but must be from " << least << " to " << most;
            }
        });
    }
}

void ExpectAscending(const Json& list, std::string_view member, const std::string& place) {
    for (std::size_t i = 1; i < list.size(); ++i) {
        const auto getValue = [&](std::size_t index) {
            return member.empty() ? list[index] : list[index].value(std::string(member), Json(0));
        };
        // In tables of objects, row 0 is a placeholder.
        if (i > 1 || member.empty()) {
            EXPECT_LT(getValue(i - 1), getValue(i))
                << dataFile << " " << place << "[" << i << "]." << member;
        }
    }
}

TEST(GameData, LevelTablesAreInAscendingOrder) {
    for (const char* levels : {"exp1", "exp2", "kxp", "axp"}) {
        EXPECT_GE(Data()[levels].size(), 60) << dataFile << " " << levels;
        ExpectAscending(Data()[levels], "", levels);
    }
    ExpectAscending(Data()["pvpKidnapRate"], "difference", "pvpKidnapRate");
    for (std::size_t i = 1; i < Data()["allianceSkillData"].size(); ++i) {
        const Json& skill = Data()["allianceSkillData"][i];
        const std::string place = "allianceSkillData[" + std::to_string(i) + "]";
        ExpectAscending(skill["xp"], "", place + ".xp");
        EXPECT_EQ(skill["xp"].size(), skill["multiplier"].size()) << dataFile << " " << place;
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

TEST(GameData, RelatedRowsAreConsistent) {
    StaticTables tables;
    ReadJson(Data(), tables, JsonPath(dataFile));

    std::set<int32_t> groups, levels, chapters, effects;
    for (const RuvoSkillData& skill : tables.skillDatas) {
        groups.insert(static_cast<int32_t>(tables.skillTypeData[skill.skillType].group));
    }
    for (int32_t group = 1; group <= 40; ++group) {
        EXPECT_TRUE(groups.contains(group))
            << dataFile << " skillDatas has no skill in the group " << group;
    }
    for (const SkillTypeData& type : tables.skillTypeData) {
        // The first parameter is both the strength of the hit and the combo multiplier.
        EXPECT_TRUE(type.group != Def::SkillTypeGroup::ComboHitATK || type.param.at(0) > 1)
            << dataFile << " skillTypeData " << type.id << " deals less damage in a chain";
        // The effect is removed with its buff, even if another buff shares it.
        EXPECT_TRUE(!type.isFollow || effects.insert(type.effectID).second)
            << dataFile << " skillTypeData " << type.id
            << " shares a removable effect: " << type.effectID;
    }
    for (const auto& chapter : tables.dungeonChapterData) {
        EXPECT_TRUE(chapters.empty() || !Def::IsEventChapter(chapter.chapterId) ||
                    Def::IsEventChapter(*chapters.begin()))
            << dataFile << " chapter " << chapter.chapterId
            << " comes after the story chapters, so the town doesn't announce it";
        chapters.insert(chapter.chapterId);
        EXPECT_TRUE(!Def::IsEventChapter(chapter.chapterId) ||
                    std::ranges::count(tables.dungeonEventData, chapter.chapterId,
                                       &DungeonEventData::chapter) == 1)
            << dataFile << " chapter " << chapter.chapterId
            << " needs exactly one row in dungeonEventData for the town to announce it";
        EXPECT_LT(chapter.startTime, chapter.endTime)
            << dataFile << " chapter " << chapter.chapterId;
        for (const auto& level : chapter.levels) {
            levels.insert(level.id);
            EXPECT_EQ(level.chapter, chapter.chapterId) << dataFile << " level " << level.id;
            EXPECT_EQ(level.ballRates.size(), 6u) << dataFile << " level " << level.id;
            for (const int32_t id : level.rewardItems) {
                const ItemData& item = tables.rewards[id].items;
                EXPECT_TRUE(item.category != Def::ItemCategory::Coins ||
                            item.amount == level.rewardCoin)
                    << dataFile << " level " << level.id
                    << " displays a different number of coins than it gives";
                // Otherwise the result screen would show the item twice.
                const auto isSame = [&](int32_t first) {
                    return tables.rewards[first].items.id == item.id;
                };
                EXPECT_TRUE(item.category == Def::ItemCategory::Coins ||
                            std::ranges::none_of(level.firstReward, isSame))
                    << dataFile << " level " << level.id << " gives item " << item.id << " twice";
            }
        }
    }
    for (const auto& event : tables.dungeonEventData) {
        if (event.id < 1) continue;
        EXPECT_TRUE(chapters.contains(event.chapter))
            << dataFile << " dungeonEventData id " << event.id;
        // If a chapter closes once it is won, its missions can't be finished.
        EXPECT_TRUE(event.repeatable ||
                    std::ranges::count(tables.quests, event.eventgroup, &QuestData::catagroy) == 0)
            << dataFile << " dungeonEventData id " << event.id;
        const bool isChallenge = event.type == Def::DungeonEventType::Challenge;
        constexpr auto last = static_cast<int32_t>(Def::SkillBuffAttribute::HP);
        for (const auto& reward : event.rewards) {
            EXPECT_TRUE(isChallenge ? tables.ruvoDatas.Find(reward.dungeonId) != nullptr
                                    : levels.contains(reward.dungeonId))
                << dataFile << " dungeonEventData id " << event.id << " rewards "
                << reward.dungeonId;
            for (const int32_t id : reward.rewardIds) {
                EXPECT_TRUE(isChallenge ? id >= 0 && id <= last
                                        : tables.rewards.Find(id) != nullptr)
                    << dataFile << " dungeonEventData id " << event.id << " has " << id;
            }
        }
    }
    for (const auto& qte : tables.dungeonQTEData) {
        EXPECT_EQ(qte.randomQTE.size(), qte.randomQTERate.size())
            << dataFile << " dungeonQTEData id " << qte.id;
    }
    for (const auto& species : tables.ruvoDatas) {
        const auto isOfSpecies = [&](const auto& row) { return row.ruvoId == species.id; };
        EXPECT_TRUE(species.id == 0 || std::ranges::any_of(tables.ruvoAnimData, isOfSpecies))
            << dataFile << " ruvoAnimData has no row for the species " << species.id;
    }
    std::map<int32_t, int32_t> islands;
    for (const auto& place : tables.pvpMapLoc) {
        const auto island = islands.try_emplace(place.group, place.battleBg).first;
        EXPECT_EQ(place.battleBg, island->second)
            << dataFile << " pvpMapLoc id " << place.id
            << " has a different battlefield than the rest of its island";
    }
    for (const auto& item : tables.itemData) {
        const bool isCreature = item.category == Def::ItemCategory::Ruvo ||
                                item.category == Def::ItemCategory::RuvoSnapshot;
        EXPECT_TRUE(!isCreature || tables.ruvoDatas.Find(item.refId))
            << dataFile << " itemData[" << item.id << "]._refId";
    }
}

TEST(GameData, OffersAndRewardsHaveOnlyUsableItems) {
    StaticTables tables;
    ReadJson(Data(), tables, JsonPath(dataFile));
    using enum Def::ItemCategory;
    const auto check = [&](int32_t item, bool canBeStored, const std::string& place) {
        const Def::ItemCategory category = tables.itemData[item].category;
        constexpr std::array unusedCategories = {SpeedUpItem, ItemExpx2, ItemCoinsx2,
                                                 AuctionCapacity};
        EXPECT_EQ(std::ranges::count(unusedCategories, category), 0)
            << dataFile << " " << place << " gives the item " << item << ", which has no use";
        EXPECT_TRUE(canBeStored || category != RecoverPvP)
            << dataFile << " " << place
            << " gives a battle horn, which would be wasted on most players";
    };
    for (const ShopData& offer : tables.shopData) {
        const std::string place = "shopData " + std::to_string(offer.id);
        EXPECT_TRUE(offer.id < 1 || !offer.items.empty())
            << dataFile << " " << place << " is empty";
        for (const ShopItem& item : offer.items) check(item.id, true, place);
    }
    for (const auto& quest : tables.quests) {
        for (const int32_t id : quest.rewardId) {
            check(tables.rewards[id].items.id, true, "quests " + std::to_string(quest.id));
        }
    }
    EXPECT_EQ(tables.dailyRewardData.size(), 7u)
        << "The popup with the daily rewards shows seven days.";
    for (const auto& gift : tables.dailyRewardData) {
        check(gift.itemid, false, "dailyRewardData " + std::to_string(gift.id));
    }
    for (const auto& contest : tables.spRankingSchedules) {
        const std::string place = "spRankingSchedules " + std::to_string(contest.id);
        EXPECT_LT(contest.startDate, contest.endDate) << dataFile << " " << place;
        EXPECT_LT(contest.endDate, contest.rewardEndDate) << dataFile << " " << place;
        for (const auto& tier : contest.rewardsList) {
            for (const auto& item : tier.reward) check(item.id, false, place);
        }
    }
    for (const auto& chapter : tables.dungeonChapterData) {
        for (const auto& level : chapter.levels) {
            for (const auto* const list : {&level.firstReward, &level.rewardItems}) {
                for (const int32_t id : *list) {
                    check(tables.rewards[id].items.id, false, "level " + std::to_string(level.id));
                }
            }
        }
    }
}

TEST(GameData, EverySpeciesIsObtainable) {
    StaticTables tables;
    ReadJson(Data(), tables, JsonPath(dataFile));
    // The creatures in a new player's team.
    std::set<int32_t> obtainable = {1, 4, 10};
    const auto add = [&](const std::vector<int32_t>& rewards) {
        for (const int32_t id : rewards) {
            const ItemData& item = tables.rewards[id].items;
            const bool isCreature =
                item.category == Def::ItemCategory::Ruvo || item.category == Def::ItemCategory::Egg;
            if (isCreature) obtainable.insert(item.refId);
        }
    };
    for (const auto& chapter : tables.dungeonChapterData) {
        for (const auto& level : chapter.levels) {
            add(level.firstReward);
            add(level.rewardItems);
        }
    }
    for (const auto& quest : tables.quests) add(quest.rewardId);
    for (const auto& species : tables.ruvoDatas) {
        EXPECT_TRUE(species.id == 0 || obtainable.contains(species.id)) << species.modelName;
    }
}

TEST(GameData, QtesRequireOnlyBallsAvailableInLevel) {
    StaticTables tables;
    ReadJson(Data(), tables, JsonPath(dataFile));
    constexpr int32_t colours = 1, commands = 2;
    const auto getRequiredBalls = [&](const BattleQTEData& qte) {
        std::vector<int32_t> balls;
        for (const auto& [key, amount] : qte.condition) {
            if (qte.type == colours) balls.push_back(key);
            if (qte.type == commands) balls = tables.commandDatas[key].command;
        }
        return balls;
    };
    for (const BattleQTEData& qte : tables.battleQTEData) {
        // Commands are counted after every fourth ball.
        EXPECT_TRUE(qte.type != commands || getRequiredBalls(qte).size() == 4)
            << dataFile << " battleQTEData id " << qte.id;
    }
    for (const auto& chapter : tables.dungeonChapterData) {
        for (const auto& level : chapter.levels) {
            for (const int32_t id : level.qteIds) {
                std::vector<int32_t> qteIds = tables.dungeonQTEData[id].randomQTE;
                qteIds.push_back(tables.dungeonQTEData[id].enforceQTEid);
                for (const int32_t qteId : qteIds) {
                    for (const int32_t ball : getRequiredBalls(tables.battleQTEData[qteId])) {
                        EXPECT_GT(level.ballRates.at(static_cast<std::size_t>(ball - 1)), 0.1f)
                            << dataFile << " level " << level.id
                            << " has too few balls for the race " << qteId;
                    }
                }
            }
        }
    }
}

TEST(GameData, RowsReferencedByCodeExist) {
    StaticTables tables;
    ReadJson(Data(), tables, JsonPath(dataFile));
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
        EXPECT_EQ(tables.itemData[id].category, category)
            << dataFile << " itemData[" << id << "]._category";
    }
    for (const int32_t sound :
         {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 43, 45, 46, 47, 48, 49, 50}) {
        EXPECT_FALSE(tables.soundData[sound].fileName.empty())
            << dataFile << " soundData[" << sound << "].fileName";
    }
    for (const int32_t effect : {Def::SpawnParticleID, Def::DeadParticleID, Def::GuardParticleID}) {
        EXPECT_FALSE(tables.effectDatas[effect].effectName.empty())
            << dataFile << " effectDatas[" << effect << "].effectName";
    }
    for (const int32_t path :
         {Def::BattleBackwardJumpCurveId, Def::BattleRushThroughBackwardCurveId}) {
        EXPECT_FALSE(tables.motionPaths[path].data.empty())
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

TEST(GameData, UiColoursAndBuildingsAreComplete) {
    const std::string file = "bundles/staticdata/UIExtraData.json~";
    const Json json = ReadData(file);
    std::set<Def::UiColorCode> colors;
    for (const Json& color : json["uiColorCode"]) {
        const std::string key = color["key"], value = color["color"];
        colors.insert(UIExtraData::ParseStringToUiColorCode(key));
        EXPECT_TRUE(host::ParseColor(value)) << file << " uiColorCode " << key << " is " << value;
    }
    EXPECT_EQ(colors.size(), 17u) << file << " uiColorCode";
    for (const std::string color : json["coatData"]["colorHEX"]) {
        EXPECT_TRUE(host::ParseColor(color)) << file << " coatData.colorHEX " << color;
    }
    UIExtraData data;
    data.Load(json);
    for (const std::string_view building : Def::HomeBuildingName) {
        EXPECT_NE(data.GetUiNameByScene3D(building, 0), "")
            << file << " uiScene3DPair has no " << building;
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

TEST(GameData, EveryItemHasNameAndIcon) {
    const host::Application application;
    AddTexts(Service<LangaugePack>());
    auto& data = Service<StaticDataContainer>();
    data.Load(Data(), dataFile);
    const std::string iconFolder = "assets/bundles/packedtexture";
    for (const auto& file : std::filesystem::directory_iterator(iconFolder)) {
        Service<CCSpriteController>().addSprite(
            std::make_shared<host::Sprite>(file.path().stem(), file.path()));
    }
    for (const ItemData& item : data.GetItemData()) {
        if (item.id < 1) continue;
        EXPECT_TRUE(Def::GetItemIcon(item.id))
            << iconFolder << " has no icon for itemData[" << item.id << "] in " << dataFile
            << " (see Def::GetItemIcon)";
        const std::string name = Def::GetItemName(item.id);
        // If a text is missing, its key is shown instead.
        EXPECT_TRUE(!name.empty() && name.find('/') == name.npos)
            << dataFile << " itemData[" << item.id << "] is called \"" << name << '"';
        const std::string descriptionKey = "common/item_desc/" + std::to_string(item.id);
        EXPECT_TRUE(!IsListedInInventory(item.category) ||
                    LanguageMgr::getText(descriptionKey) != descriptionKey)
            << "Can't find the text " << descriptionKey;
    }
}

/// Checks that item texts state the correct amounts. Shield amounts are in hours, but texts may use
/// days.
TEST(GameData, ItemTextsMatchTheirAmounts) {
    LangaugePack pack;
    AddTexts(pack);
    StaticTables tables;
    ReadJson(Data(), tables, JsonPath(dataFile));
    const std::regex number("[0-9]+");
    const auto check = [&](const std::string& key, int32_t item) {
        const int32_t amount = tables.itemData[item].amount;
        for (const auto& [language, texts] : pack.GetAllLangData()) {
            const std::string text = Format(texts.at(key), amount);
            for (std::sregex_iterator found(text.begin(), text.end(), number), end; found != end;
                 ++found) {
                const int32_t statedNumber = std::stoi(found->str());
                EXPECT_TRUE(statedNumber == amount || statedNumber * 24 == amount)
                    << key << " in " << language << " says " << statedNumber
                    << ", but the amount of itemData[" << item << "] in " << dataFile << " is "
                    << amount;
            }
        }
    };
    for (const ShopData& offer : tables.shopData) {
        if (offer.itemType != Def::ShopContentType::Item) continue;
        check("common/shopitem/" + std::to_string(offer.id), offer.items.front().id);
    }
    for (const QuestData& quest : tables.quests) {
        if (quest.id < 1) continue;
        check("quest/reward_desc/" + std::to_string(quest.id),
              tables.rewards[quest.rewardId.front()].items.id);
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
    constexpr const char* screens[] = {"Pieces/versus",
                                       "Prefab/Battle",
                                       "Prefab/HUD/BattleResultPopup",
                                       "Prefab/HUD/BattleResultPopupCharHUD",
                                       "Prefab/HUD/BattleSettingHUD",
                                       "Prefab/HUD/GameStartAnimation",
                                       "UILayer/BattleHUD",
                                       "UILayer/GameStartUILayer"};
    for (const std::string screen : screens) {
        const std::filesystem::path path = "assets/builtin/" + screen;
        if (!std::filesystem::is_directory(path)) {
            ExpectNoUntranslatedText(ReadData("builtin/" + screen + ".json"), screen);
            continue;
        }
        for (const auto& file : std::filesystem::directory_iterator(path)) {
            const std::string name = screen + "/" + file.path().filename().string();
            ExpectNoUntranslatedText(ReadData("builtin/" + name), name);
        }
    }
}

TEST(GameData, EveryLanguageHasEveryText) {
    LangaugePack pack;
    AddTexts(pack);
    const auto& languages = pack.GetAllLangData();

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
    for (const auto& [key, text] : languages.at("en")) keys.insert(key);

    for (const auto& [code, font] : ruvo::languages) {
        const auto& texts = languages.at(std::string(code));
        for (const std::string& key : keys) {
            const auto found = texts.find(key);
            if (found == texts.end() || found->second.empty()) {
                ADD_FAILURE() << "lang.json~ has no text for " << key << " in " << code;
            } else if (const auto english = languages.at("en").find(key);
                       english != languages.at("en").end()) {
                EXPECT_EQ(Placeholders(found->second), Placeholders(english->second))
                    << "lang.json~ " << code << " " << key;
            }
        }
        for (const auto& [key, text] : texts) {
            EXPECT_TRUE(keys.contains(key))
                << "lang.json~ has " << key << " in " << code << " but not in en";
        }
    }
}

}  // namespace
}  // namespace ruvo
