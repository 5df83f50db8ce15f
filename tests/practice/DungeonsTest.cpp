/*
 * Plays battles against a practice server and checks what they leave behind: results and stars,
 * rewards and bonuses, interrupted battles, and the progress of quests. A battle consists of
 * entering a level and then reporting its result. Until it is finished, the account keeps it in
 * resumedungeonid, where later logins and entries find it. The fixtures for stars, rewards,
 * interruptions and quests build on PracticeDungeons, which sends these requests and can edit the
 * account or the static data. Some tests advance the clock by fourYears so that the event of
 * gamesLevel ends.
 */
#include <gmock/gmock.h>

#include "definitions/Quests.h"
#include "definitions/rows/Dungeons.h"
#include "tests/practice/Actions.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;
using enum practice::RequestError;
using testing::ElementsAre;
using testing::Pair;

// Dungeons

constexpr int32_t firstLevel = 101, secondLevel = 102, thirdLevel = 103;
/// An event that consists of three levels.
constexpr int32_t huntChapter = 1001;
constexpr std::array huntLevels = {901, 902, 903};
/// A level of an event that ends within four years.
constexpr int32_t gamesLevel = 921;
constexpr auto fourYears = std::chrono::days(4 * 365);

/// The result of a level, as bits. The client reports only the stars, each of which is earned with
/// a mission.
constexpr int32_t victoryBit = 1, firstStar = 2, secondStar = 4, thirdStar = 8;
// 2 + 4 + 8 = 14. The server adds the victory bit itself, so a perfect result is stored as 15.
constexpr int32_t allStars = firstStar + secondStar + thirdStar;

/// The result of a battle, as reported by the client.
struct Victory {
    // The remaining HP of each team member, where 0 means defeated. By default the second creature
    // falls, so even a plain victory costs it a life point.
    std::vector<int32_t> hp = {9, 0, 9};
    int32_t stars = allStars;
    int32_t combo = 3;
    /// The bonuses of skills that were used in the battle.
    float coinRate = 0, expRate = 0;
};

struct PracticeDungeons : OnePlayerTest {
    MPEnterDungeonStruct EnterLevel(int32_t level, const std::vector<int32_t>& boosts = {},
                                    int32_t team = 0) {
        return ada.Request<MPEnterDungeonStruct>(
            C2SEnterDungeonRequest::Build(level, boosts, team));
    }
    MPFinishDungeonStruct FinishLevel(const Victory& victory = {}) {
        // The names are bound in the order of Victory's fields, so a new or moved field must be
        // changed here as well.
        const auto& [hp, stars, combo, coinRate, expRate] = victory;
        return ada.Request<MPFinishDungeonStruct>(C2SFinishDungeonRequest::Build(
            NetFinishStatus::Win, hp, stars, combo, coinRate, expRate));
    }
    MPFinishDungeonStruct WinLevel(int32_t level, const Victory& victory = {}) {
        EnterLevel(level);
        return FinishLevel(victory);
    }

    /// Gives Ada another team, which consists of one creature.
    void AddSecondTeam(int32_t species) {
        ChangeAccount(ada, [&](practice::Account& account) {
            const auto ruvo = practice::MakeRuvo(species, "ada", RuvoStatus::kLocateUnknown);
            account.profile.ruvos->push_back(ruvo);
            // The team refers to the new creature by its uid. It is appended, so it becomes team 1
            // behind the starting team 0.
            account.profile.teams->push_back({"", {{ruvo.uid}}});
        });
    }
    /// Changes the first level in the static data.
    void ChangeFirstLevel(const Json& values) {
        Json tables = GetStaticData();
        for (Json& chapter : tables["dungeonChapterData"]) {
            // A chapter without an ID yields 0 and is skipped. The update overwrites the given
            // values of the level and keeps its others.
            if (chapter.value("ChapterID", 0) == 1) chapter["Levels"][0].update(values);
        }
        ReplaceStaticData(tables);
    }

    /// A boost that doubles the rewards of one battle.
    static constexpr int32_t boost = Def::DoubleExpMoney;
    void AddBoost() {
        ChangeAccount(ada, [](practice::Account& account) { account.AddItem({boost, 1, {}, {}}); });
    }
};

TEST_F(PracticeDungeons, VictoryNeedsSurvivor) {
    EXPECT_EQ(CatchError([&] { WinLevel(firstLevel, {.hp = {0, 0, 0}}); }), Refused(InvalidState));
}

TEST_F(PracticeDungeons, DefeatedCreatureLosesLifePoint) {
    const auto ruvos = *WinLevel(firstLevel, {.hp = {9, 0, 9}}).ruvoexps;
    ASSERT_EQ(ruvos.size(), 3u);
    // Creatures start with 10 life points, and the one that ended the battle with 0 HP loses one.
    EXPECT_EQ(ruvos[0].lp, 10);
    EXPECT_EQ(ruvos[1].lp, 9);
    EXPECT_EQ(ruvos[2].lp, 10);
}

TEST_F(PracticeDungeons, ExhaustedCreatureKeepsZeroLifePoints) {
    ChangeAccount(ada,
                  [](practice::Account& account) { account.profile.ruvos->at(1)->lifePoint = 0; });
    // The creature is defeated again, which would take it from 0 to -1 without a lower limit.
    EXPECT_EQ(WinLevel(firstLevel, {.hp = {9, 0, 9}}).ruvoexps->at(1).lp, 0);
}

TEST_F(PracticeDungeons, FinishedBattleCannotBeResumed) {
    EnterLevel(firstLevel);
    // The profile names the open battle by its level, and 0 means that there is none.
    EXPECT_EQ(ada.GetProfile().resumedungeonid, firstLevel);
    FinishLevel();
    EXPECT_EQ(ada.GetProfile().resumedungeonid, 0);
}

TEST_F(PracticeDungeons, EventsOpenAfterTutorial) {
    EXPECT_TRUE(ada.GetProfile().conditionalDungeons->empty());
    const int32_t lastStep = Service<StaticDataContainer>().GetTutorialData().Count();
    ada.Send(C2STutorialUpdateRequest::Build(lastStep));
    const auto events = ada.Await<MPConditionalDungeonUpdateData>(kConditionalDungeonUpdate);
    EXPECT_FALSE(events.update->empty());
}

TEST_F(PracticeDungeons, EventAcceptsOnlySmallCreatures) {
    constexpr int32_t smallTeam = 0, mediumTeam = 1, mediumSpecies = 2;
    AddSecondTeam(mediumSpecies);
    EXPECT_NO_THROW(EnterLevel(gamesLevel, {}, smallTeam));
    // The team is checked even though a battle in this level is still open from the line above.
    EXPECT_EQ(CatchError([&] { EnterLevel(gamesLevel, {}, mediumTeam); }), Refused(InvalidTeam));
}

TEST_F(PracticeDungeons, RepeatableEventStaysOpen) {
    ChangeAccount(ada, FinishTutorial);
    for (const int32_t level : huntLevels) WinLevel(level);
    const auto events =
        *ada.Await<MPConditionalDungeonUpdateData>(kConditionalDungeonUpdate).update;
    // The chapter is listed as cleared once and as open at the same time, which is what makes it
    // repeatable.
    EXPECT_THAT(*events.at(0).onceClearedChapterID, ElementsAre(huntChapter));
    EXPECT_THAT(*events.at(0).openChapterIds, ElementsAre(huntChapter));
}

// Stars

struct PracticeStars : PracticeDungeons {
    /// Returns the IDs and results of all levels that Ada has won.
    std::vector<std::pair<int32_t, int32_t>> GetResults() {
        const MPProfile me = ada.GetProfile();
        std::vector<std::pair<int32_t, int32_t>> results;
        for (const auto& [level, result] : *me.completedDungeons)
            results.emplace_back(level, result->at(0));
        return results;
    }
    std::ptrdiff_t CountRewardMails() {
        return std::ranges::count(*ada.GetProfile().mails, "mail/star_reward_title",
                                  &MPMail::title);
    }
};

TEST_F(PracticeStars, AreStoredForEachLevel) {
    WinLevel(firstLevel, {.stars = firstStar});
    WinLevel(secondLevel, {.stars = secondStar});
    WinLevel(thirdLevel, {.stars = 0});
    // The stored values are 1 + 2 = 3, 1 + 4 = 5, and 1 for a victory without stars.
    EXPECT_THAT(GetResults(), ElementsAre(Pair(firstLevel, victoryBit + firstStar),
                                          Pair(secondLevel, victoryBit + secondStar),
                                          Pair(thirdLevel, victoryBit)));
}

TEST_F(PracticeStars, AreCollectedInSeveralBattles) {
    WinLevel(firstLevel, {.stars = firstStar + thirdStar});
    // The first battle leaves 1 + 2 + 8 = 11. The second has only the missing 4, and its bits are
    // added to the old ones, which gives 15 instead of replacing them with 5.
    WinLevel(firstLevel, {.stars = secondStar});
    EXPECT_THAT(GetResults(), ElementsAre(Pair(firstLevel, victoryBit + allStars)));
}

TEST_F(PracticeStars, LastStarOfChapterBringsReward) {
    const auto [first, second, last] = huntLevels;
    WinLevel(first, {.stars = allStars});
    WinLevel(second, {.stars = allStars});
    // Only the second star is missing now, so there is no reward yet. The next battle brings just
    // that star, and the reward counts the stars of all battles.
    WinLevel(last, {.stars = firstStar + thirdStar});
    EXPECT_EQ(CountRewardMails(), 0);
    WinLevel(last, {.stars = secondStar});
    EXPECT_EQ(CountRewardMails(), 1);
}

TEST_F(PracticeStars, ChapterBringsRewardOnlyOnce) {
    for (const int32_t level : huntLevels) WinLevel(level, {.stars = allStars});
    WinLevel(huntLevels.back(), {.stars = allStars});
    EXPECT_EQ(CountRewardMails(), 1);
}

// Rewards

/// A fixture in which a victory in the first level earns 100 coins and 100 experience.
struct PracticeRewards : PracticeDungeons {
    PracticeRewards() {
        // Amounts of 100 turn a bonus in percent directly into the expected number of coins or
        // experience. The two reward lists contain one reward each, so the tests can count them.
        ChangeFirstLevel({{"rewardCoin", 100},
                          {"rewardExp", 100},
                          {"firstReward", {gemReward}},
                          {"rewardItems", {potionReward}}});
    }

    struct Earnings {
        int32_t coins = 0, exp = 0;
    };
    /// Wins the first level, and returns the coins and experience that Ada has earned.
    Earnings Win(const Victory& victory = {}, const std::vector<int32_t>& boosts = {}) {
        const MPProfile me = ada.GetProfile();
        EnterLevel(firstLevel, boosts);
        const auto result = FinishLevel(victory);
        // The response contains Ada's new totals, so the earnings are the difference from the
        // profile read before the battle.
        return {result.money - me.money, result.playerExp - me.exp};
    }
    /// Adds Ada to an alliance whose skills earn 5% more experience and 50% more coins.
    void JoinSkilledAlliance() {
        using enum Def::AllianceSkillType;
        constexpr int32_t donationsForFivePercent = 1600, donationsForFiftyPercent = 70'000;
        // The bonus of a skill follows from the donations to it: 1600 give 5% and 70,000 give 50%.
        AddAlliance({{ada.id, AllianceRole::kAMember}},
                    {{static_cast<int32_t>(Exp), donationsForFivePercent},
                     {static_cast<int32_t>(Coins), donationsForFiftyPercent}});
    }

    static constexpr int32_t gemReward = 12, potionReward = 15;
};

TEST_F(PracticeRewards, AreDefinedByLevel) {
    const auto [coins, exp] = Win();
    EXPECT_EQ(coins, 100);
    EXPECT_EQ(exp, 100);
}

TEST_F(PracticeRewards, IncludeExperienceForCreatures) {
    const int32_t initialExp = ada.GetProfile().ruvos->at(0)->exp;
    EXPECT_EQ(WinLevel(firstLevel).ruvoexps->at(0).exp, initialExp + 100);
}

TEST_F(PracticeRewards, AllianceSkillsAddBonus) {
    JoinSkilledAlliance();
    const auto [coins, exp] = Win();
    EXPECT_EQ(coins, 150);
    EXPECT_EQ(exp, 105);
}

TEST_F(PracticeRewards, BattleSkillsAddAtMostHundredPercent) {
    // A rate is a fraction of the base reward. 9 would add 900% but is cut to 100%, so 100 coins
    // become 200. 0.5 is below the limit and turns 100 experience into 150.
    const auto [coins, exp] = Win({.coinRate = 9, .expRate = 0.5f});
    EXPECT_EQ(coins, 200);
    EXPECT_EQ(exp, 150);
}

TEST_F(PracticeRewards, BoostDoublesSumOfBonuses) {
    JoinSkilledAlliance();
    AddBoost();
    const auto [coins, exp] = Win({.coinRate = 1, .expRate = 0.5f}, {boost});
    // The bonuses are added to each other, not multiplied: 2 * (100 + 50 + 100) is 500 coins,
    // while 100 * 1.5 * 2 * 2 would be 600. The experience is 310.
    EXPECT_EQ(coins, 2 * (100 + 50 + 100));
    EXPECT_EQ(exp, 2 * (100 + 5 + 50));
}

TEST_F(PracticeRewards, BoostLastsUntilBattleEnds) {
    AddBoost();
    EnterLevel(firstLevel, {boost});
    // No boost is requested here, so the one in the response can only come from the open battle.
    EXPECT_EQ(EnterLevel(firstLevel).items->size(), 1u) << "the same battle should be resumed";
    FinishLevel();
    EXPECT_EQ(EnterLevel(firstLevel).items->size(), 0u);
}

TEST_F(PracticeRewards, OnlyFirstVictoryBringsFirstReward) {
    EXPECT_EQ(WinLevel(firstLevel).firstReward->size(), 1u);
    EXPECT_EQ(WinLevel(firstLevel).firstReward->size(), 0u);
}

TEST_F(PracticeRewards, EachVictoryBringsFixedReward) {
    WinLevel(firstLevel);
    WinLevel(firstLevel);
    const auto inventory = *ada.GetProfile().inventory;
    // The potions of both victories form a single stack. The first reward, gems, doesn't appear in
    // the inventory.
    ASSERT_EQ(inventory.size(), 1u);
    EXPECT_EQ(inventory[0]->itemType, Def::LpPotion);
    EXPECT_EQ(inventory[0]->itemquantity, 2);
}

// Interrupted battles

struct InterruptedBattles : PracticeDungeons {
    InterruptedBattles() { AddBoost(); }

    /// Interrupts a level, or the invasion or rescue of somebody who no longer exists. Ada has no
    /// invasions left.
    void InterruptBattle(int32_t id) {
        ChangeAccount(ada, [&](practice::Account& account) {
            // This field holds either the ID of a level or one of the mode numbers below, so the
            // same function can interrupt all three kinds of battles.
            account.profile.resumedungeonid = id;
            account.opponentId = "gone";
            account.profile.aggressionCount = 0;
        });
    }
    static constexpr auto invasion = static_cast<int32_t>(Def::ResumeDungeonMode::Aggression),
                          rescue = static_cast<int32_t>(Def::ResumeDungeonMode::Resque);
    static int32_t CountBoosts(const MPProfile& profile) {
        // Expects the boosts in the first stack, which stays in the inventory with quantity 0
        // after the last one is used.
        return profile.inventory->at(0)->itemquantity;
    }
};

TEST_F(InterruptedBattles, CanBeResumedAfterLogin) {
    EnterLevel(firstLevel, {boost});
    const MPProfile me = ada.Reconnect();
    EXPECT_EQ(me.resumedungeonid, firstLevel);
    EXPECT_EQ(CountBoosts(me), 0) << "the boost should stay active";
}

TEST_F(InterruptedBattles, CanBeResumedAfterDisconnect) {
    EnterLevel(firstLevel);
    const MPProfile me = LogInAgain(*Connect(), ada.name, ada.id, practice::Now());
    EXPECT_EQ(me.resumedungeonid, firstLevel);
}

TEST_F(InterruptedBattles, EndIfFighterIsCaptured) {
    EnterLevel(firstLevel);
    ChangeAccount(ada, [](practice::Account& account) {
        // The captured creature belongs to the team that is fighting, so the battle can't go on.
        account.profile.ruvos->at(0)->lastStatus = RuvoStatus::kKidnapped;
    });
    const MPProfile me = LogInAgain(*Connect(), ada.name, ada.id, practice::Now());
    EXPECT_EQ(me.resumedungeonid, 0);
}

TEST_F(InterruptedBattles, InvasionIsRefundedIfOpponentHasLeft) {
    InterruptBattle(invasion);
    const MPProfile me = ada.Reconnect();
    EXPECT_EQ(me.resumedungeonid, 0);
    EXPECT_EQ(me.aggressionCount, 1);
}

TEST_F(InterruptedBattles, RescueIsRefundedIfCreatureIsFree) {
    InterruptBattle(rescue);
    const MPProfile me = ada.Reconnect();
    EXPECT_EQ(me.resumedungeonid, 0);
    EXPECT_EQ(me.aggressionCount, 1);
}

TEST_F(InterruptedBattles, EndedEventRefundsNoInvasion) {
    // The event ends. The first login of the new day refills the invasions, so it must come before
    // the interrupted battle.
    AdvanceClock(fourYears);
    ada.Reconnect();
    InterruptBattle(gamesLevel);
    const MPProfile me = ada.Reconnect();
    EXPECT_EQ(me.resumedungeonid, 0);
    EXPECT_EQ(me.aggressionCount, 0) << "levels don't cost invasions";
}

TEST_F(InterruptedBattles, BoostIsRefundedOnceIfEventEnds) {
    EnterLevel(gamesLevel, {boost});
    AdvanceClock(fourYears);
    // The first login ends the battle and gives the boost back. The second finds no open battle,
    // so the count must not rise to 2.
    EXPECT_EQ(CountBoosts(ada.Reconnect()), 1);
    EXPECT_EQ(CountBoosts(ada.Reconnect()), 1);
}

TEST_F(InterruptedBattles, BoostIsRefundedIfEventEndsAfterLogin) {
    EnterLevel(gamesLevel, {boost});
    AdvanceClock(fourYears);
    // Here no login ends the old battle. Entering another level does, and because it is entered
    // without a boost, the refunded one stays in the inventory.
    EnterLevel(firstLevel);
    EXPECT_EQ(CountBoosts(ada.GetProfile()), 1);
}

// Quests

/// The group of the daily quests. Each event has its own group.
constexpr int32_t dailyQuests = 0, gamesQuests = 3;

/// The IDs of quests, named after what they count.
enum Quest : int32_t {
    dailyVictories = 1,
    dailyLevelsWithAllStars = 2,
    huntVictories = 6,
    huntPrey = 7,
    huntLevelCount = 8,
    longestCombo = 11,
    gamesVictories = 12,
    gamesLevelUps = 13,
    gamesLevelsWithAllStars = 14
};

/// Returns one of a player's quests. Throws if the player doesn't have it.
MPQuestData& FindQuest(MPProfile& profile, Quest id) {
    // The result points into the given profile, so the profile must outlive it. To change a quest
    // on the server, pass the profile inside ChangeAccount.
    for (MPQuestGroupData& group : *profile.questEvent) {
        const auto quest = std::ranges::find(*group.detail, id, &MPQuestData::id);
        if (quest != group.detail->end()) return *quest;
    }
    throw std::runtime_error("The player doesn't have quest " + std::to_string(id));
}

struct PracticeQuests : PracticeDungeons {
    /// Completes a quest, so that its reward can be claimed.
    void CompleteQuest(Quest id) {
        ChangeAccount(ada, [&](practice::Account& account) {
            // The progress stays as it was; the state alone makes the reward claimable.
            FindQuest(account.profile, id).state = static_cast<int32_t>(QuestState::kClear);
        });
    }
    MPClaimQuestData ClaimReward(Quest id, int32_t group = dailyQuests) {
        return ada.Request<MPClaimQuestData>(C2SQuestClaimRewardRequest::Build(id, group));
    }
    /// Waits for the next change of quests, and returns the changed quests of a group.
    std::vector<MPQuestData> AwaitChangedQuests(int32_t groupId) {
        const auto update = ada.Await<MPQuestStatusUpdateData>(kQuestStatusUpdate);
        const auto group = std::ranges::find(*update.open, groupId, &MPQuestGroupData::groupId);
        // A group without changes isn't part of the message, which yields an empty list.
        return group == update.open->end() ? std::vector<MPQuestData>() : *group->detail;
    }
    MPQuestData GetQuest(Quest id) {
        MPProfile me = ada.GetProfile();
        return FindQuest(me, id);
    }
    bool HasQuest(Quest id) {
        MPProfile me = ada.GetProfile();
        // FindQuest throws if the quest is missing, so an empty error means that the player has
        // it.
        return CatchError([&] { FindQuest(me, id); }).empty();
    }
    int32_t GetProgress(Quest id) { return GetQuest(id).current; }
    QuestState GetState(Quest id) { return QuestState{GetQuest(id).state}; }
    void SetInvasions(int32_t count) {
        ChangeAccount(ada,
                      [&](practice::Account& account) { account.profile.aggressionCount = count; });
    }
    /// Completes a quest whose reward is an invasion.
    void EarnInvasion(Quest id) {
        constexpr int32_t oneInvasion = 23;
        SetReward(id, oneInvasion);
        CompleteQuest(id);
    }
    void SetReward(Quest id, int32_t reward) {
        Json tables = GetStaticData();
        // The quest's number selects its entry in the table, and its rewards are replaced by this
        // single one.
        tables["quests"][id]["rewardId"] = {reward};
        ReplaceStaticData(tables);
    }
};

TEST_F(PracticeQuests, LevelsCountOnlyWithAllStars) {
    WinLevel(firstLevel, {.stars = firstStar + secondStar});
    EXPECT_EQ(GetProgress(dailyLevelsWithAllStars), 0);
    WinLevel(firstLevel, {.stars = allStars});
    EXPECT_EQ(GetProgress(dailyLevelsWithAllStars), 1);
}

TEST_F(PracticeQuests, OnlyWantedSpeciesCountsAsPrey) {
    // Two enemies are of the wanted species, and one isn't.
    constexpr int32_t levelWithMixedEnemies = 902;
    WinLevel(huntLevels[0]);
    // The victory before this already counted prey, so only the difference is checked. Three
    // enemies are defeated, and two of them count.
    const int32_t initialPrey = GetProgress(huntPrey);
    WinLevel(levelWithMixedEnemies);
    EXPECT_EQ(GetProgress(huntPrey), initialPrey + 2);
}

TEST_F(PracticeQuests, LongestComboCounts) {
    constexpr int32_t levelOfComboEvent = 911;
    WinLevel(levelOfComboEvent, {.combo = 3});
    WinLevel(levelOfComboEvent, {.combo = 4});
    WinLevel(levelOfComboEvent, {.combo = 2});
    // The best combo is kept: 3, then 4, and the later 2 changes nothing. A sum would be 9.
    EXPECT_EQ(GetProgress(longestCombo), 4);
}

/// Quests that count victories in the levels of their event.
constexpr Quest eventQuests[] = {huntVictories, huntLevelCount, gamesVictories,
                                 gamesLevelsWithAllStars};

TEST_F(PracticeQuests, EventsIgnoreOtherLevels) {
    constexpr int32_t levelOfOtherEvent = 911;
    WinLevel(firstLevel);
    WinLevel(levelOfOtherEvent);
    for (const Quest quest : eventQuests) EXPECT_EQ(GetProgress(quest), 0) << "quest " << quest;
}

TEST_F(PracticeQuests, EventsCountTheirOwnLevels) {
    // This level advances the two quests of the hunt, and the next one those of the games. The
    // default victory has all stars, which gamesLevelsWithAllStars requires.
    WinLevel(huntLevels[0]);
    WinLevel(gamesLevel);
    for (const Quest quest : eventQuests) EXPECT_EQ(GetProgress(quest), 1) << "quest " << quest;
}

TEST_F(PracticeQuests, PreyOutsideEventDoesNotCount) {
    // Both levels contain two enemies of the wanted species.
    WinLevel(firstLevel);
    EXPECT_EQ(GetProgress(huntPrey), 0);
    WinLevel(huntLevels[0]);
    EXPECT_EQ(GetProgress(huntPrey), 2);
}

TEST_F(PracticeQuests, LevelUpsInBattleCount) {
    // All three creatures gain enough experience here, including the second one, which is defeated
    // by default.
    WinLevel(firstLevel);
    EXPECT_EQ(GetProgress(gamesLevelUps), 3) << "each team member gains a level";
}

TEST_F(PracticeQuests, PurchasedLevelUpsCount) {
    LevelUp(ada, *ada.GetProfile().ruvos->at(0));
    EXPECT_EQ(GetProgress(gamesLevelUps), 1);
}

TEST_F(PracticeQuests, ThirdVictoryOfDayEarnsReward) {
    WinLevel(firstLevel);
    WinLevel(firstLevel);
    EXPECT_EQ(CatchError([&] { ClaimReward(dailyVictories); }), Refused(InvalidState));
    WinLevel(firstLevel);
    EXPECT_EQ(ClaimReward(dailyVictories).items->size(), 1u);
}

TEST_F(PracticeQuests, RewardIsClaimedOnce) {
    CompleteQuest(dailyVictories);
    ClaimReward(dailyVictories);
    EXPECT_EQ(CatchError([&] { ClaimReward(dailyVictories); }), Refused(InvalidState));
}

TEST_F(PracticeQuests, RewardCannotExceedInvasionLimit) {
    EarnInvasion(dailyVictories);
    // The reward is one invasion, so a claim at the maximum would go one beyond it.
    SetInvasions(practice::GetMaxInvasions());
    EXPECT_EQ(CatchError([&] { ClaimReward(dailyVictories); }), Refused(InvasionLimitReached));
}

TEST_F(PracticeQuests, RewardCanReachInvasionLimit) {
    EarnInvasion(dailyVictories);
    SetInvasions(practice::GetMaxInvasions() - 1);
    ClaimReward(dailyVictories);
    EXPECT_EQ(ada.GetProfile().aggressionCount, practice::GetMaxInvasions());
}

TEST_F(PracticeQuests, NewDayBringsDailyQuests) {
    StartNewDay();
    const std::vector<MPQuestData> quests = AwaitChangedQuests(dailyQuests);
    ASSERT_EQ(quests.size(), 5u);
    // A quest that ends in the future must belong to the new day, not to the old one.
    EXPECT_GT(quests[0].endTime, practice::Now());
}

TEST_F(PracticeQuests, CompletedQuestsStayAfterTheirEnd) {
    CompleteQuest(dailyVictories);
    CompleteQuest(gamesVictories);
    // Completed quests wait for their reward to be claimed, while unfinished ones of an ended
    // event disappear.
    AdvanceClock(fourYears);
    EXPECT_EQ(GetState(dailyVictories), QuestState::kClear);
    EXPECT_EQ(GetState(gamesVictories), QuestState::kClear);
    EXPECT_FALSE(HasQuest(gamesLevelUps)) << "it wasn't completed";
}

TEST_F(PracticeQuests, TodaysQuestReplacesClaimedOne) {
    CompleteQuest(dailyVictories);
    AdvanceClock(day);
    // Yesterday's quest is still waiting for its claim, so today's isn't visible yet. The server
    // has to count this victory for it all the same.
    WinLevel(firstLevel);

    ClaimReward(dailyVictories);
    const MPQuestData todaysQuest = AwaitChangedQuests(dailyQuests).at(0);
    EXPECT_EQ(QuestState{todaysQuest.state}, QuestState::kPending);
    EXPECT_EQ(todaysQuest.current, 1) << "today's victory should count";
}

TEST_F(PracticeQuests, NothingReplacesQuestOfEndedEvent) {
    CompleteQuest(gamesVictories);
    AdvanceClock(fourYears);
    // The group must be given, because the default is the daily quests.
    ClaimReward(gamesVictories, gamesQuests);
    // The event is over, so the quest stays in the list as rewarded.
    EXPECT_EQ(QuestState{AwaitChangedQuests(gamesQuests).at(0).state}, QuestState::kRewarded);
}

TEST_F(PracticeQuests, RewardOfEndedEventIsClaimedOnce) {
    CompleteQuest(gamesVictories);
    AdvanceClock(fourYears);
    ClaimReward(gamesVictories, gamesQuests);
    EXPECT_EQ(CatchError([&] { ClaimReward(gamesVictories, gamesQuests); }), Refused(InvalidState));
}

}  // namespace
}  // namespace ruvo
