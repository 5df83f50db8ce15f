#include <gmock/gmock.h>

#include <algorithm>
#include <set>

#include "definitions/Def.h"
#include "definitions/Formulas.h"
#include "definitions/StaticTables.h"
#include "tests/definitions/GameTables.h"

namespace ruvo {
namespace {

using testing::SizeIs;

using DungeonData = GameData;

TEST_F(DungeonData, EventChaptersComeBeforeStoryChapters) {
    // The town announces an event only if it is the first open chapter.
    EXPECT_TRUE(std::ranges::is_partitioned(Tables().dungeonChapterData, Def::IsEventChapter,
                                            &DungeonChapterData::chapterId));
}

TEST_F(DungeonData, EventChaptersBelongToOneEvent) {
    for (const DungeonChapterData& chapter : Tables().dungeonChapterData) {
        if (!Def::IsEventChapter(chapter.chapterId)) continue;
        EXPECT_EQ(std::ranges::count(Tables().dungeonEventData, chapter.chapterId,
                                     &DungeonEventData::chapter),
                  1)
            << "dungeonEventData needs exactly one row for the chapter " << chapter.chapterId;
    }
}

TEST_F(DungeonData, ChaptersOpenBeforeTheyClose) {
    for (const DungeonChapterData& chapter : Tables().dungeonChapterData) {
        EXPECT_LT(chapter.startTime, chapter.endTime) << "chapter " << chapter.chapterId;
    }
}

TEST_F(DungeonData, LevelsNameTheirChapter) {
    for (const DungeonChapterData& chapter : Tables().dungeonChapterData) {
        for (const DungeonLevelData& level : chapter.levels) {
            EXPECT_EQ(level.chapter, chapter.chapterId) << "level " << level.id;
        }
    }
}

TEST_F(DungeonData, LevelsHaveRateForEachBall) {
    // Fire, wood, ground, water, attack and magic.
    constexpr std::size_t ballTypes = 6;
    for (const DungeonLevelData& level : AllLevels()) {
        EXPECT_THAT(level.ballRates, SizeIs(ballTypes)) << "level " << level.id;
    }
}

TEST_F(DungeonData, LevelsDisplayTheCoinsTheyGive) {
    for (const DungeonLevelData& level : AllLevels()) {
        for (const ItemData& displayedItem : GetRewardItems(level.rewardItems)) {
            if (displayedItem.category != Def::ItemCategory::Coins) continue;
            EXPECT_EQ(displayedItem.amount, level.rewardCoin) << "level " << level.id;
        }
    }
}

TEST_F(DungeonData, FirstVictoryGivesNoItemTwice) {
    // The result screen lists both kinds of rewards. Coins may be in both, as each victory gives
    // some.
    for (const DungeonLevelData& level : AllLevels()) {
        const std::set firstItems = GetValues(GetRewardItems(level.firstReward), &ItemData::id);
        for (const ItemData& item : GetRewardItems(level.rewardItems)) {
            if (item.category == Def::ItemCategory::Coins) continue;
            EXPECT_FALSE(firstItems.contains(item.id))
                << "level " << level.id << " gives the item " << item.id << " twice";
        }
    }
}

TEST_F(DungeonData, EventsHaveExistingChapter) {
    const std::set chapters =
        GetValues(Tables().dungeonChapterData, &DungeonChapterData::chapterId);
    for (const DungeonEventData& event : Rows(Tables().dungeonEventData)) {
        EXPECT_TRUE(chapters.contains(event.chapter))
            << "event " << event.id << " has the unknown chapter " << event.chapter;
    }
}

TEST_F(DungeonData, ChallengesBoostKnownAttributesOfKnownSpecies) {
    const auto attributeNames = GetEnumerators("SkillBuffAttribute");
    for (const DungeonEventData& event : Tables().dungeonEventData) {
        if (event.type != Def::DungeonEventType::Challenge) continue;
        // Challenges have no rewards of their own. Instead, these members define the boosts.
        for (const auto& [species, attributes] : event.rewards) {
            EXPECT_TRUE(Tables().ruvoDatas.Find(species))
                << "event " << event.id << " boosts the unknown species " << species;
            for (const int32_t attribute : attributes) {
                EXPECT_TRUE(attributeNames.contains(attribute))
                    << "event " << event.id << " boosts the unknown attribute " << attribute;
            }
        }
    }
}

TEST_F(DungeonData, EventRewardsReferToExistingLevelsAndRewards) {
    const std::set levels = GetValues(AllLevels(), &DungeonLevelData::id);
    for (const DungeonEventData& event : Tables().dungeonEventData) {
        if (event.type == Def::DungeonEventType::Challenge) continue;
        for (const auto& [level, rewards] : event.rewards) {
            EXPECT_TRUE(levels.contains(level))
                << "event " << event.id << " has rewards for the unknown level " << level;
            for (const int32_t reward : rewards) {
                EXPECT_TRUE(Tables().rewards.Find(reward))
                    << "event " << event.id << " has the unknown reward " << reward;
            }
        }
    }
}

TEST_F(DungeonData, EventsWithMissionsAreRepeatable) {
    // If a chapter closes once it is won, its missions can't be finished.
    const std::set eventsWithMissions = GetValues(Tables().quests, &QuestData::catagroy);
    for (const DungeonEventData& event : Rows(Tables().dungeonEventData)) {
        if (event.repeatable) continue;
        EXPECT_FALSE(eventsWithMissions.contains(event.eventgroup)) << "event " << event.id;
    }
}

TEST_F(DungeonData, RandomQtesHaveRates) {
    for (const DungeonQTEData& selection : Tables().dungeonQTEData) {
        EXPECT_THAT(selection.randomQTERate, SizeIs(selection.randomQTE.size()))
            << "dungeonQTEData " << selection.id;
    }
}

/// Values of `BattleQTEData::type`.
constexpr int32_t qteWithBalls = 1, qteWithCommands = 2;

std::vector<int32_t> GetRequiredBalls(const BattleQTEData& qte) {
    std::vector<int32_t> balls;
    for (const auto& [key, amount] : qte.condition) {
        if (qte.type == qteWithBalls) balls.push_back(key);
        if (qte.type == qteWithCommands) balls = Tables().commandDatas[key].command;
    }
    return balls;
}

TEST_F(DungeonData, QteCommandsHaveFourBalls) {
    // Commands are counted after every fourth ball.
    for (const BattleQTEData& qte : Tables().battleQTEData) {
        if (qte.type != qteWithCommands) continue;
        EXPECT_THAT(GetRequiredBalls(qte), SizeIs(4)) << "battleQTEData " << qte.id;
    }
}

/// Returns the QTEs that can occur in a level.
std::vector<BattleQTEData> GetQtes(const DungeonLevelData& level) {
    std::vector<BattleQTEData> qtes;
    for (const int32_t id : level.qteIds) {
        const DungeonQTEData& selection = Tables().dungeonQTEData[id];
        qtes.push_back(Tables().battleQTEData[selection.enforceQTEid]);
        for (const int32_t qte : selection.randomQTE) qtes.push_back(Tables().battleQTEData[qte]);
    }
    return qtes;
}

float GetBallRate(const DungeonLevelData& level, int32_t ball) {
    return level.ballRates.at(static_cast<std::size_t>(ball - 1));
}

TEST_F(DungeonData, QtesRequireOnlyCommonBalls) {
    constexpr float tooRare = 0.1f;  // Players would seldom get such a ball in time.
    for (const DungeonLevelData& level : AllLevels()) {
        for (const BattleQTEData& qte : GetQtes(level)) {
            for (const int32_t ball : GetRequiredBalls(qte)) {
                EXPECT_GT(GetBallRate(level, ball), tooRare)
                    << "level " << level.id << ": QTE " << qte.id << " requires the rare ball "
                    << ball;
            }
        }
    }
}

}  // namespace
}  // namespace ruvo
