/*
 * Checks that items, shop offers, rewards and contests in the game's tables agree with each other
 * and with the code, icons and texts. Tests that need only the tables use typed rows from Tables()
 * or raw values from FindValues(), while tests of icons, names and descriptions use a fixture that
 * first fills the services. Rewards lead to items in steps: a reward ID selects a row of rewards,
 * and its item has a category and, for creatures and eggs, a species in refId. The loops use
 * EXPECT macros, so a run continues after a bad row and reports later ones too.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <set>

#include "definitions/CCSpriteController.h"
#include "definitions/Def.h"
#include "definitions/Icons.h"
#include "definitions/LangaugePack.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/StaticTables.h"
#include "host/Application.h"
#include "host/device/Files.h"
#include "tests/definitions/GameTables.h"

namespace ruvo {
namespace {

using Def::ItemCategory;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

using ItemTables = GameData;

TEST_F(ItemTables, CreatureItemsHaveExistingSpecies) {
    for (const ItemData& item : Tables().itemData) {
        if (item.category != ItemCategory::Ruvo && item.category != ItemCategory::RuvoSnapshot)
            continue;
        EXPECT_TRUE(Tables().ruvoDatas.Find(item.refId))
            << "itemData[" << item.id << "]._refId is " << item.refId;
    }
}

// The code refers to these items by constant IDs, so renumbering rows of itemData without changing
// the constants fails here. Both sizes of LpPotion share one category.
TEST_F(ItemTables, ItemsInCodeHaveExpectedCategory) {
    constexpr std::pair<int32_t, ItemCategory> items[] = {
        {Def::CoinItemId, ItemCategory::Coins},
        {Def::GemItemId, ItemCategory::Gems},
        {Def::TrophyItemId, ItemCategory::Trophy},
        {Def::DoubleExp, ItemCategory::ItemExpx2},
        {Def::DoubleMoney, ItemCategory::ItemCoinsx2},
        {Def::LpPotion, ItemCategory::LpPotion},
        {Def::LpPotionLarge, ItemCategory::LpPotion},
        {Def::DoubleExpMoney, ItemCategory::DoubleExpMoney},
        {Def::DoubleFever, ItemCategory::DoubleFever},
        {Def::FriendlyCommand, ItemCategory::FriendlyCommand},
        {Def::DNAStone, ItemCategory::DNAStone},
        {Def::SkillStone, ItemCategory::SkillStone},
        {Def::AttrStone, ItemCategory::AttrStone}};
    for (const auto& [id, category] : items) {
        EXPECT_EQ(Tables().itemData[id].category, category) << "itemData[" << id << "]._category";
    }
}

// Other code may read the first item of an offer without a check, as the test of shop texts does
// with items.at(0), which throws if there is none.
TEST_F(ItemTables, ShopOffersHaveItems) {
    for (const ShopData& offer : Rows(Tables().shopData)) {
        EXPECT_THAT(offer.items, Not(IsEmpty())) << "shopData " << offer.id;
    }
}

TEST_F(ItemTables, ItemsWithoutUseCannotBeObtained) {
    using enum ItemCategory;
    const std::set uselessCategories = {SpeedUpItem, ItemExpx2, ItemCoinsx2, AuctionCapacity};
    // These paths use the member names of the JSON file, which differ between tables: "id", "_id"
    // and "itemid". A misspelled last member doesn't fail by itself, but yields 0 for each row, so
    // that only itemData[0] would be checked.
    for (const char* path : {"shopData.items.id", "rewards.items._id", "dailyRewardData.itemid",
                             "spRankingSchedules.rewardsList.reward.id"}) {
        for (const auto& [place, item] : FindValues(path)) {
            EXPECT_FALSE(uselessCategories.contains(Tables().itemData[item].category))
                << place << " is " << item << ", which has no use";
        }
    }
}

TEST_F(ItemTables, DailyAndMonthlyRewardsContainNoBattleHorns) {
    // Battle horns can't be kept for later, so most players would waste them.
    for (const char* path :
         {"dailyRewardData.itemid", "spRankingSchedules.rewardsList.reward.id"}) {
        // The values are item IDs already, unlike in dungeon levels, whose reward IDs must first
        // be looked up in rewards.
        for (const auto& [place, item] : FindValues(path)) {
            EXPECT_NE(Tables().itemData[item].category, ItemCategory::RecoverPvP) << place;
        }
    }
}

TEST_F(ItemTables, DungeonRewardsContainNoBattleHorns) {
    // Battle horns can't be kept for later, so most players would waste them.
    for (const DungeonLevelData& level : AllLevels()) {
        // Both lists hold reward IDs, so GetRewardItems turns {3, 5} into the items of rewards[3]
        // and rewards[5].
        for (const auto& rewards : {level.firstReward, level.rewardItems}) {
            for (const ItemData& item : GetRewardItems(rewards)) {
                EXPECT_NE(item.category, ItemCategory::RecoverPvP) << "level " << level.id;
            }
        }
    }
}

TEST_F(ItemTables, DailyRewardsLastForOneWeek) {
    // Counts the whole table without the filter of Rows(), so a row without a valid ID would count
    // as a day too.
    EXPECT_THAT(Tables().dailyRewardData, SizeIs(7))
        << "the popup with the daily rewards shows seven days";
}

// Both comparisons are strict, so a contest also fails if it ends when it starts, or if its
// rewards end together with it.
TEST_F(ItemTables, ContestDatesAreInOrder) {
    for (const SPRankingScheduleData& contest : Tables().spRankingSchedules) {
        EXPECT_LT(contest.startDate, contest.endDate) << "spRankingSchedules " << contest.id;
        EXPECT_LT(contest.endDate, contest.rewardEndDate) << "spRankingSchedules " << contest.id;
    }
}

/// Returns the species of all creatures and eggs that players start with or can win.
std::set<int32_t> FindObtainableSpecies() {
    // These species are written out here instead of read from the tables, so a change of the
    // starting team must be repeated here.
    const std::set<int32_t> newPlayersTeam = {1, 4, 10};
    std::set<int32_t> species = newPlayersTeam;
    for (const char* path : {"dungeonChapterData.Levels.firstReward",
                             "dungeonChapterData.Levels.rewardItems", "quests.rewardId"}) {
        // FindValues flattens the lists of rewards, so each value is a single reward ID, whether
        // the member is a list or a number.
        for (const auto& [place, reward] : FindValues(path)) {
            const ItemData& item = Tables().rewards[reward].items;
            // Only for these categories is refId taken as a species. Without the check, the refId
            // of another item could make a species look obtainable.
            if (item.category == ItemCategory::Ruvo || item.category == ItemCategory::Egg) {
                species.insert(item.refId);
            }
        }
    }
    return species;
}

TEST_F(ItemTables, EverySpeciesIsObtainable) {
    // Collected once before the loop, since each call walks all dungeon levels and quests again.
    const std::set obtainableSpecies = FindObtainableSpecies();
    for (const RuvoData& species : Rows(Tables().ruvoDatas)) {
        EXPECT_TRUE(obtainableSpecies.contains(species.id))
            << "no dungeon or mission has a reward with the species " << species.modelName;
    }
}

/// A fixture with the game's tables, texts and icons.
class GameItems : public GameData {
protected:
    // GoogleTest creates a new fixture for each test, so this runs before each test that uses
    // GameItems.
    GameItems() {
        Service<StaticDataContainer>().Load(GetStaticData());
        const std::string texts = "assets/bundles/staticdata/lang.json~";
        Service<LangaugePack>().AddLanguageData(
            LangaugePack(ParseJson(host::ReadFile(texts).value(), texts), texts));
        // A sprite's name is its file name without the extension, so "coin.png" is added as
        // "coin". Files in subfolders aren't visited.
        for (const auto& icon : std::filesystem::directory_iterator(iconFolder)) {
            Service<CCSpriteController>().addSprite(
                std::make_shared<host::Sprite>(icon.path().stem(), icon.path()));
        }
    }

    static constexpr const char* iconFolder = "assets/bundles/packedtexture";
    // Members are constructed before the constructor's body runs, so the application exists by the
    // time the services are filled.
    host::Application application;
};

TEST_F(GameItems, HaveIcons) {
    for (const ItemData& item : Rows(Tables().itemData)) {
        EXPECT_TRUE(Def::GetItemIcon(item.id))
            << iconFolder << " has no icon for itemData[" << item.id << "] (see Def::GetItemIcon)";
    }
}

/// Missing texts are replaced by their keys, which contain slashes.
MATCHER(IsText, "") {
    // A missing description appears as "common/item_desc/7" and fails. The same rule means that a
    // real name or description must not contain a slash, so "HP/MP" would fail too.
    return !arg.empty() && arg.find('/') == arg.npos;
}

TEST_F(GameItems, HaveNames) {
    for (const ItemData& item : Rows(Tables().itemData)) {
        EXPECT_THAT(Def::GetItemName(item.id), IsText()) << "itemData[" << item.id << "]";
    }
}

TEST_F(GameItems, InBagHaveDescriptions) {
    using enum ItemCategory;
    // Balances, capacities and creatures.
    const std::set categoriesOutsideBag = {
        Coins,           Gems, Trophy, RuvoCapacity, RuvoSnapshotCapacity,
        AuctionCapacity, Ruvo, Egg,    RuvoSnapshot};
    for (const ItemData& item : Rows(Tables().itemData)) {
        // The set lists exceptions, so items of a newly added category need a description unless
        // the category is added there.
        if (categoriesOutsideBag.contains(item.category)) continue;
        EXPECT_THAT(LanguageMgr::getText("common/item_desc/" + std::to_string(item.id)), IsText())
            << "itemData[" << item.id << "]";
    }
}

}  // namespace
}  // namespace ruvo
