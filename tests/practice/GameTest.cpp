#include <gmock/gmock.h>

#include <map>
#include <set>

#include "base/Numbers.h"
#include "definitions/CoupleCostCalculator.h"
#include "definitions/Formulas.h"
#include "definitions/Quests.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Social.h"
#include "host/time/Clock.h"
#include "practice-server/Fighters.h"
#include "practice-server/Residents.h"
#include "tests/practice/PracticeServerTest.h"
#include "wire/messages/AllianceRequests.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/CreatureRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/messages/MarketRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;
using enum practice::RequestError;
using enum AllianceRole;
using testing::ElementsAre;

constexpr double minute = 60, hour = 60 * minute, day = 24 * hour;

void FinishTutorial(practice::Account& account) {
    account.profile.tutorialStep = Service<StaticDataContainer>().GetTutorialData().Count();
}

/// Returns the egg that every new player has, or the creature that has hatched from it.
const MPRuvoStruct& GetEgg(const MPProfile& profile) {
    return *profile.ruvos->at(3);
}

const RuvoData& GetSpecies(const MPRuvoStruct& ruvo) {
    return Service<StaticDataContainer>().GetRuvoData()[ruvo.id];
}

/// Waits until the server sends a player's changed creature, and returns it.
MPRuvoStruct AwaitRuvo(Peer& peer) {
    return *peer.Await<MPRuvoStatusUpdateStruct>(kPetStatusUpdateResponse).data->at(0);
}

/// Places an egg in a nest, and returns it.
MPRuvoStruct PlaceInNest(Peer& peer, const MPRuvoStruct& egg, Def::HatchNestType nest) {
    peer.Send(C2SHatchEgg::Build(*egg.uid, nest));
    return AwaitRuvo(peer);
}

// Creatures

using PracticeCreatures = OnePlayerTest;

MPRuvoLevelUpStruct LevelUp(Peer& peer, const MPRuvoStruct& ruvo) {
    const int32_t price = Def::FindLevelUpCost(GetSpecies(ruvo), ruvo.exp).value();
    return peer.Request<MPRuvoLevelUpStruct>(C2SRuvoLevelUp::Build(price, *ruvo.uid));
}

TEST_F(PracticeCreatures, LevelUpCostsDisplayedPrice) {
    const MPProfile me = GetProfile();
    const MPRuvoStruct& ruvo = *me.ruvos->at(0);
    const RuvoData& species = GetSpecies(ruvo);
    const auto result = LevelUp(*ada, ruvo);
    EXPECT_EQ(result.exp, species.GetRequiredExp(species.GetLevel(ruvo.exp) + 1));
    EXPECT_EQ(result.money, me.money - Def::FindLevelUpCost(species, ruvo.exp).value());
}

TEST_F(PracticeCreatures, ReleasedEggEarnsCoins) {
    constexpr int32_t coins = 100;
    const MPProfile me = GetProfile();
    const auto result = ada->Request<MPRuvoSellStruct>(C2SRuvoSellRequest::Build({GetEgg(me).uid}));
    EXPECT_EQ(result.money, me.money + coins);
    EXPECT_EQ(GetProfile().ruvos->size(), me.ruvos->size() - 1);
}

TEST_F(PracticeCreatures, CreaturesFromPreviousGameArriveOnce) {
    const std::size_t initialCount = GetProfile().ruvos->size();
    // The numbers identify the creature in the previous game.
    const auto transfer = [&](int32_t number) {
        constexpr int32_t species = 1;
        ada->Request<MPPetStatusUpdate>(C2STransferPet::Build(1, 1, 1, 1, number, species));
    };
    transfer(1);
    EXPECT_EQ(CatchError([&] { transfer(1); }), Refused(InvalidState));
    transfer(2);
    EXPECT_EQ(GetProfile().ruvos->size(), initialCount + 2);
}

TEST_F(PracticeCreatures, FirstPotionForExhaustedCreatureIsFree) {
    constexpr std::size_t tired = 0, exhausted = 1;
    ChangeAccount(adaId, [](practice::Account& account) {
        account.AddItem({Def::LpPotion, 3, {}, {}});
        account.profile.ruvos->at(tired)->lifePoint = 1;
        account.profile.ruvos->at(exhausted)->lifePoint = 0;
    });
    const MPProfile me = GetProfile();
    // Returns the number of potions left.
    const auto usePotion = [&](std::size_t creature) {
        const NullableText uid = me.ruvos->at(creature)->uid;
        const auto request = C2SPetUsePotionRequest::Build(*uid, Def::LpPotion);
        return ada->Request<MPItemUsedStruct>(request).item->itemquantity;
    };
    EXPECT_EQ(usePotion(tired), 2);
    EXPECT_EQ(usePotion(exhausted), 2) << "this one is free";
    EXPECT_EQ(usePotion(exhausted), 1);
}

TEST_F(PracticeCreatures, NestsHoldFourEggs) {
    ChangeAccount(adaId, [](practice::Account& account) {
        constexpr int32_t species = 7;
        for (int i = 1; i < Def::nestCount; ++i) {
            account.profile.ruvos->push_back(
                practice::MakeRuvo(species, "ada", RuvoStatus::kLocateHatch));
        }
        account.profile.ruvos->push_back(
            practice::MakeRuvo(species, "ada", RuvoStatus::kLocateEgg));
    });
    const MPProfile me = GetProfile();
    const auto placeInNest = [&](const MPRuvoStruct& egg) {
        return PlaceInNest(*ada, egg, Def::HatchNestType::Self);
    };
    EXPECT_EQ(placeInNest(GetEgg(me)).lastStatus, RuvoStatus::kLocateHatch);
    EXPECT_EQ(CatchError([&] { placeInNest(*me.ruvos->back()); }), Refused(CapacityReached));
}

/// A fixture in which one of Ada's eggs is in her nest.
struct PracticeHatching : OnePlayerTest {
    MPRuvoHatchBoostStruct Boost(Def::HatchBoostType type) const {
        return ada->Request<MPRuvoHatchBoostStruct>(C2SHatchBoost::Build(*egg.uid, type));
    }
    MPRuvoStruct Hatch() const {
        ada->Send(C2SRuvoStatusUpdate::Build(*egg.uid));
        return AwaitRuvo(*ada);
    }

    const MPRuvoStruct egg = PlaceInNest(*ada, GetEgg(GetProfile()), Def::HatchNestType::Self);
};

TEST_F(PracticeHatching, VideoShortensTime) {
    const float skippedTime = Service<StaticDataContainer>().GetGMSetting("HatchVideoSkipTime");
    EXPECT_EQ(Boost(Def::HatchBoostType::Video).egg->hatchTime,
              egg.hatchTime - Truncate(skippedTime));
}

TEST_F(PracticeHatching, GemsReplaceRemainingTime) {
    const int32_t initialGems = GetProfile().gems;
    Service<host::Clock>().Advance(hour / 2);
    const auto price = Def::FindBoostCost(egg.hatchTime - practice::Now());
    EXPECT_EQ(CatchError([&] { Hatch(); }), Refused(InvalidState)) << "the egg isn't ready";

    EXPECT_EQ(Boost(Def::HatchBoostType::Gem).gems, initialGems - price.value());
    EXPECT_EQ(Boost(Def::HatchBoostType::Gem).gems, initialGems - price.value())
        << "the egg is ready already";
    EXPECT_EQ(Hatch().lastStatus, RuvoStatus::kLocateUnknown);
}

/// A fixture in which Ada has parents with different strengths, and everything that breeding costs.
struct PracticeBreeding : OnePlayerTest {
    PracticeBreeding() {
        ReplaceStaticData(ReadStaticDataWithLockCosts());
        ChangeAccount(adaId, [](practice::Account& account) {
            auto& ruvos = *account.profile.ruvos;
            // The left parent has the best HP, and the right one the best ability defence.
            practice::SetAttributeShifts(*ruvos.at(0), {20, 3, 2, 1, 0});
            practice::SetAttributeShifts(*ruvos.at(1), {1, 2, 3, 4, 19});
            for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone}) {
                account.AddItem({stone, initialStones, {}, {}});
            }
            account.profile.money = account.profile.gems = 10'000;
            // Eggs don't require room for partners.
            account.profile.coupleRuvoCapacity = 0;
        });
        const MPProfile me = GetProfile();
        left = *me.ruvos->at(0);
        right = *me.ruvos->at(1);
    }

    /// Breeds an egg that takes after the left parent. Locks one of its skills and its attack.
    MPCoupleStruct Breed() const {
        constexpr int32_t ownCreature = 0, leftTrend = -50;
        return ada->Request<MPCoupleStruct>(
            C2SCouple::Build(*left.uid, ownCreature, *right.uid, ownCreature, leftTrend,
                             {GetSpecies(left).skillList.back()},
                             {Def::ConvertToServerAttr(Def::RuvoAttributeType::AD)}));
    }
    MPRerollStruct Reroll(const MPRuvoStruct& egg) const {
        return ada->Request<MPRerollStruct>(C2SCoupleRegenerateAttributeRequest::Build(*egg.uid));
    }
    /// Checks the egg's inherited and locked traits. All others are random.
    void CheckTraits(const MPRuvoStruct& egg) const {
        const RuvoData& species = GetSpecies(left);
        EXPECT_EQ(egg.id, species.id);
        EXPECT_EQ(egg.hpShift, left.hpShift) << "the left parent's best attribute";
        EXPECT_EQ(Def::GetAttributeCrownLv(egg.abilityDefenseShift, species.rankMr),
                  Def::GetAttributeCrownLv(right.abilityDefenseShift, GetSpecies(right).rankMr))
            << "the right parent's best attribute, with the grade that the player has seen";
        EXPECT_EQ(Def::GetAttributeCrownLv(egg.attackShift, species.rankAd), Def::RuvoCrownLv::Gold)
            << "the locked attribute";
        EXPECT_THAT(*egg.skillIds, testing::Contains(species.skillList.back()));
        EXPECT_THAT(*egg.skillIds, testing::IsSubsetOf(species.skillList));
    }

    static constexpr int32_t initialStones = 5;
    /// The number of choices made by `Breed`, which determine the price.
    static constexpr int32_t trends = 1, skills = 1, attributes = 1;
    MPRuvoStruct left, right;
};

TEST_F(PracticeBreeding, ParentKeepsLastLifePoint) {
    ChangeAccount(
        adaId, [](practice::Account& account) { account.profile.ruvos->at(1)->maxLifePoint = 1; });
    EXPECT_EQ(CatchError([&] { Breed(); }), Refused(InvalidState));
}

TEST_F(PracticeBreeding, CostsDisplayedPrice) {
    using namespace CoupleCostCalculator;
    const MPProfile me = GetProfile();
    const auto result = Breed();
    EXPECT_EQ(result.money, me.money - GetCoupleCostCoin(trends, skills, attributes));
    EXPECT_EQ(result.gems, me.gems - GetCoupleCostGem(trends, skills, attributes));
    ASSERT_EQ(result.items->size(), 3u);
    for (const auto& stone : *result.items) EXPECT_EQ(stone->itemquantity, initialStones - 1);
}

TEST_F(PracticeBreeding, RerollsKeepInheritedAndLockedTraits) {
    const MPRuvoStruct egg = *Breed().egg;
    CheckTraits(egg);
    // Each reroll is random, so this test needs more than are usually allowed.
    constexpr int32_t rerolls = 50;
    ChangeAccount(adaId, [](practice::Account& account) {
        account.profile.lastCoupleRecord->rerollCount = rerolls;
    });
    for (int32_t i = 0; i < rerolls; ++i) {
        Reroll(egg);
        const MPRuvoStruct rerolledEgg = AwaitRuvo(*ada);
        CheckTraits(rerolledEgg);
        EXPECT_EQ(rerolledEgg.attackShift, egg.attackShift) << "this attribute is locked";
    }
}

TEST_F(PracticeBreeding, RerollsArePaidAndLimited) {
    const auto breedingResult = Breed();
    const MPRuvoStruct& egg = *breedingResult.egg;
    const auto price = CoupleCostCalculator::GetRerollCostGem(trends, skills, attributes);
    EXPECT_EQ(Reroll(egg).gems, breedingResult.gems - price.value());
    for (int i = 1; i < Def::maxRerolls; ++i) Reroll(egg);
    EXPECT_EQ(CatchError([&] { Reroll(egg); }), Refused(InvalidState));
    // The player can only keep the egg as it is.
    ada->Request(C2SCoupleAttributeConfirmRequest::Build(*egg.uid));
}

// Dungeons

constexpr int32_t firstLevel = 101;
/// The stars of a level, as bits. Each is earned with a mission.
constexpr int32_t firstStar = 2, secondStar = 4, thirdStar = 8;
constexpr int32_t allStars = firstStar + secondStar + thirdStar;

/// The result of a battle, as reported by the client.
struct Victory {
    std::vector<int32_t> hp = {9, 0, 9};
    int32_t stars = allStars;
    int32_t combo = 3;
    /// The bonuses of skills that were used in the battle.
    float coinRate = 0, expRate = 0;
};

struct PracticeDungeons : OnePlayerTest {
    MPEnterDungeonStruct EnterLevel(int32_t level, const std::vector<int32_t>& boosts = {},
                                    int32_t team = 0) const {
        return ada->Request<MPEnterDungeonStruct>(
            C2SEnterDungeonRequest::Build(level, boosts, team));
    }
    MPFinishDungeonStruct FinishLevel(const Victory& victory = {}) const {
        const auto& [hp, stars, combo, coinRate, expRate] = victory;
        return ada->Request<MPFinishDungeonStruct>(C2SFinishDungeonRequest::Build(
            NetFinishStatus::Win, hp, stars, combo, coinRate, expRate));
    }
    MPFinishDungeonStruct WinLevel(int32_t level, const Victory& victory = {}) const {
        EnterLevel(level);
        return FinishLevel(victory);
    }
    /// Gives Ada a boost that doubles the rewards of one battle.
    void AddBoost() {
        ChangeAccount(adaId, [](practice::Account& account) {
            account.AddItem({Def::DoubleExpMoney, 1, {}, {}});
        });
    }
};

TEST_F(PracticeDungeons, VictoryEarnsCoinsAndExperience) {
    const MPProfile me = GetProfile();
    const auto result = WinLevel(firstLevel);
    EXPECT_GT(result.money, me.money);
    EXPECT_GT(result.ruvoexps->at(0).exp, me.ruvos->at(0)->exp);
}

TEST_F(PracticeDungeons, OnlyFirstVictoryBringsFirstReward) {
    // Uses its own rewards, since the real ones may change.
    constexpr int32_t firstReward = 1, reward = 2;
    Json tables = ReadStaticData();
    tables["rewards"][firstReward]["items"] = {{"_id", Def::GemItemId}, {"_amount", 5}};
    tables["rewards"][reward]["items"] = {{"_id", Def::LpPotion}, {"_amount", 1}};
    for (Json& chapter : tables["dungeonChapterData"]) {
        for (Json& level : chapter["Levels"]) {
            level["firstReward"] = {firstReward};
            level["rewardItems"] = {reward};
        }
    }
    ReplaceStaticData(tables);

    EXPECT_EQ(WinLevel(firstLevel).firstReward->size(), 1u);
    EXPECT_TRUE(WinLevel(firstLevel).firstReward->empty());
    EXPECT_EQ(GetProfile().inventory->at(0)->itemquantity, 2) << "each victory brings a potion";
}

TEST_F(PracticeDungeons, VictoryNeedsSurvivor) {
    EXPECT_EQ(CatchError([&] { WinLevel(firstLevel, {.hp = {0, 0, 0}}); }), Refused(InvalidState));
}

TEST_F(PracticeDungeons, DefeatedCreaturesLoseLifePoint) {
    constexpr std::size_t exhausted = 2;
    ChangeAccount(adaId, [](practice::Account& account) {
        account.profile.ruvos->at(exhausted)->lifePoint = 0;
    });
    const auto ruvos = *WinLevel(firstLevel, {.hp = {9, 0, 0}}).ruvoexps;
    EXPECT_EQ(ruvos.at(0).lp, 10);
    EXPECT_EQ(ruvos.at(1).lp, 9);
    EXPECT_EQ(ruvos.at(exhausted).lp, 0);
}

TEST_F(PracticeDungeons, LevelsKeepTheirStars) {
    for (const int32_t level : {firstLevel, 102, 103}) WinLevel(level, {.stars = allStars});
    WinLevel(firstLevel, {.stars = 0});

    const MPProfile me = GetProfile();
    ASSERT_EQ(me.completedDungeons->size(), 3u) << "one entry for each level";
    constexpr int32_t victoryBit = 1;
    EXPECT_THAT(*me.completedDungeons->at(0).dungeons, ElementsAre(victoryBit + allStars));
    EXPECT_EQ(me.resumedungeonid, 0) << "no battle is left to resume";
}

TEST_F(PracticeDungeons, BoostLastsForOneBattle) {
    AddBoost();
    EnterLevel(firstLevel, {Def::DoubleExpMoney});
    EXPECT_EQ(EnterLevel(firstLevel).items->size(), 1u) << "the battle is resumed";
    FinishLevel();
    EXPECT_TRUE(EnterLevel(firstLevel).items->empty());
}

TEST_F(PracticeDungeons, BoostDoublesRewardsAndBonuses) {
    // The alliance adds 5 % experience and 50 % coins.
    AddAlliance({{adaId, kAMember}},
                {{static_cast<int32_t>(Def::AllianceSkillType::Exp), 1600},
                 {static_cast<int32_t>(Def::AllianceSkillType::Coins), 70'000}});
    AddBoost();
    const int32_t initialExp = GetProfile().exp;
    const DungeonLevelData& level =
        *Service<StaticDataContainer>().GetDungeonLevelDataByID(firstLevel);

    const auto normal = WinLevel(firstLevel);
    EXPECT_EQ(normal.playerExp - initialExp, level.rewardExp * (100 + 5) / 100);

    // Skills can add 100 % at most.
    EnterLevel(firstLevel, {Def::DoubleExpMoney});
    const auto boosted = FinishLevel({.coinRate = 9, .expRate = 0.5f});
    EXPECT_EQ(boosted.playerExp - normal.playerExp, 2 * level.rewardExp * (100 + 5 + 50) / 100);
    EXPECT_EQ(boosted.money - normal.money, 2 * level.rewardCoin * (100 + 50 + 100) / 100);
}

// Events and quests

/// The group of the daily quests. Each event has its own group.
constexpr int32_t dailyQuests = 0;
/// An event that consists of three levels.
constexpr int32_t huntChapter = 1001;
constexpr std::array huntLevels = {901, 902, 903};
/// An event that ends within four years.
constexpr int32_t games = 3, gamesLevel = 921;
/// Quests that count victories.
constexpr int32_t dailyVictories = 1, gamesVictories = 12;
constexpr double fourYears = 4 * 365 * day;

/// Returns one of a player's quests. Throws if the player doesn't have it.
MPQuestData& FindQuest(MPProfile& profile, int32_t id) {
    for (MPQuestGroupData& group : *profile.questEvent) {
        const auto quest = std::ranges::find(*group.detail, id, &MPQuestData::id);
        if (quest != group.detail->end()) return *quest;
    }
    throw std::runtime_error("The player doesn't have quest " + std::to_string(id));
}

struct PracticeQuests : PracticeDungeons {
    /// Completes a quest, so that its reward can be claimed.
    void CompleteQuest(int32_t id) {
        ChangeAccount(adaId, [&](practice::Account& account) {
            FindQuest(account.profile, id).state = static_cast<int32_t>(QuestState::kClear);
        });
    }
    MPClaimQuestData ClaimReward(int32_t quest, int32_t group = dailyQuests) const {
        return ada->Request<MPClaimQuestData>(C2SQuestClaimRewardRequest::Build(quest, group));
    }
    /// Claims a reward, and returns the quest that the player sees afterwards.
    MPQuestData ClaimAndAwaitQuest(int32_t quest, int32_t group = dailyQuests) const {
        ClaimReward(quest, group);
        const auto update = ada->Await<MPQuestStatusUpdateData>(kQuestStatusUpdate);
        return update.open->at(0).detail->at(0);
    }
    int32_t GetProgress(int32_t quest) const {
        MPProfile me = GetProfile();
        return FindQuest(me, quest).current;
    }
};

TEST_F(PracticeDungeons, EventOnlyAcceptsSmallCreatures) {
    ChangeAccount(adaId, [](practice::Account& account) {
        constexpr int32_t mediumSpecies = 2;
        const auto ruvo = practice::MakeRuvo(mediumSpecies, "ada", RuvoStatus::kLocateUnknown);
        account.profile.ruvos->push_back(ruvo);
        account.profile.teams->push_back({"", {{ruvo.uid}}});
    });
    constexpr int32_t newTeam = 1;
    EXPECT_EQ(CatchError([&] { EnterLevel(gamesLevel, {}, newTeam); }), Refused(InvalidTeam));
}

TEST_F(PracticeDungeons, RepeatableEventStaysOpen) {
    ChangeAccount(adaId, FinishTutorial);
    for (const int32_t level : huntLevels) WinLevel(level);
    const auto events =
        *ada->Await<MPConditionalDungeonUpdateData>(kConditionalDungeonUpdate).update;
    EXPECT_THAT(*events.at(0).onceClearedChapterID, ElementsAre(huntChapter));
    EXPECT_THAT(*events.at(0).openChapterIds, ElementsAre(huntChapter));
}

TEST_F(PracticeDungeons, EarningAllChapterStarsSendsOneRewardMail) {
    const auto countRewardMails = [&] {
        return std::ranges::count(*GetProfile().mails, "mail/star_reward_title", &MPMail::title);
    };
    const auto [first, second, last] = huntLevels;
    for (const int32_t level : huntLevels) WinLevel(level, {.stars = firstStar + thirdStar});
    for (const int32_t level : {first, second}) WinLevel(level, {.stars = secondStar});
    EXPECT_EQ(countRewardMails(), 0) << "a star is missing";
    for (int i = 0; i < 2; ++i) WinLevel(last, {.stars = secondStar});
    EXPECT_EQ(countRewardMails(), 1);
}

TEST_F(PracticeQuests, CountOnlyMatchingActions) {
    constexpr int32_t otherEventLevel = 911;
    for (int i = 0; i < 2; ++i) WinLevel(otherEventLevel, {.stars = 0, .combo = 3});
    for (const int32_t level : huntLevels) WinLevel(level, {.stars = 0, .combo = 3});

    const struct {
        int32_t quest, progress;
        std::string_view description;
    } cases[] = {
        {2, 0, "levels with three stars"},
        {7, 6, "prey of one species, which others accompany"},
        {8, 3, "levels of the hunt"},
        {11, 3, "the longest combo in one battle"},
    };
    for (const auto& [quest, progress, description] : cases) {
        EXPECT_EQ(GetProgress(quest), progress) << description;
    }
}

TEST_F(PracticeQuests, EventQuestsIgnoreOtherLevels) {
    constexpr int32_t huntVictories = 6, huntPrey = 7, huntLevelCount = 8, gamesStars = 14;
    WinLevel(firstLevel);
    WinLevel(huntLevels[0]);

    EXPECT_EQ(GetProgress(huntVictories), 1);
    EXPECT_EQ(GetProgress(huntPrey), 2) << "prey also lives in the first level of the story";
    EXPECT_EQ(GetProgress(huntLevelCount), 1);
    EXPECT_EQ(GetProgress(gamesVictories), 0);
    EXPECT_EQ(GetProgress(gamesStars), 0);
}

TEST_F(PracticeQuests, EventQuestsCountAllLevelUps) {
    constexpr int32_t gamesLevelUps = 13;
    WinLevel(firstLevel);
    EXPECT_EQ(GetProgress(gamesLevelUps), 3) << "each team member gains a level";
    LevelUp(*ada, *GetProfile().ruvos->at(0));
    EXPECT_EQ(GetProgress(gamesLevelUps), 4);
}

TEST_F(PracticeQuests, DailyRewardIsClaimedOnce) {
    for (int i = 0; i < 3; ++i) WinLevel(firstLevel);
    EXPECT_EQ(ClaimReward(dailyVictories).items->size(), 1u);
    EXPECT_EQ(CatchError([&] { ClaimReward(dailyVictories); }), Refused(InvalidState));
}

TEST_F(PracticeQuests, StayClaimableAfterTheyEnd) {
    CompleteQuest(dailyVictories);
    CompleteQuest(gamesVictories);
    Service<host::Clock>().Advance(fourYears);
    WinLevel(firstLevel);

    std::vector<int32_t> claimableQuests;
    const MPProfile me = GetProfile();
    for (const auto& group : *me.questEvent) {
        for (const MPQuestData& quest : *group.detail) {
            if (quest.state == static_cast<int32_t>(QuestState::kClear))
                claimableQuests.push_back(quest.id);
        }
    }
    EXPECT_THAT(claimableQuests, testing::UnorderedElementsAre(dailyVictories, gamesVictories));
}

TEST_F(PracticeQuests, TodaysQuestReplacesClaimedOne) {
    CompleteQuest(dailyVictories);
    Service<host::Clock>().Advance(day);
    WinLevel(firstLevel);

    const MPQuestData todaysQuest = ClaimAndAwaitQuest(dailyVictories);
    EXPECT_EQ(todaysQuest.state, static_cast<int32_t>(QuestState::kPending));
    EXPECT_EQ(todaysQuest.current, 1) << "today's victory counts";
    EXPECT_EQ(CatchError([&] { ClaimReward(dailyVictories); }), Refused(InvalidState));
}

TEST_F(PracticeQuests, NothingReplacesQuestOfEndedEvent) {
    CompleteQuest(gamesVictories);
    Service<host::Clock>().Advance(fourYears);
    EXPECT_EQ(ClaimAndAwaitQuest(gamesVictories, games).state,
              static_cast<int32_t>(QuestState::kRewarded));
    EXPECT_EQ(CatchError([&] { ClaimReward(gamesVictories, games); }), Refused(InvalidState));
}

TEST_F(PracticeQuests, RewardCannotExceedInvasionLimit) {
    constexpr int32_t quest = 4, battleHorn = 23;
    Json tables = ReadStaticData();
    tables["quests"][quest]["rewardId"] = {battleHorn};
    ReplaceStaticData(tables);
    CompleteQuest(quest);
    const int32_t maxInvasions = GetProfile().aggressionCount;

    EXPECT_EQ(CatchError([&] { ClaimReward(quest); }), Refused(InvasionLimitReached));

    ChangeAccount(adaId, [](practice::Account& account) { --account.profile.aggressionCount; });
    ClaimReward(quest);
    EXPECT_EQ(GetProfile().aggressionCount, maxInvasions);
}

TEST_F(PracticeQuests, AreReplacedEachDay) {
    for (const int days : {1, 8, 31}) {
        Service<host::Clock>().Advance(days * day);
        // Any request starts the new day.
        ada->Send(C2SChangeName::Build("Ada"));
        const auto update = ada->Await<MPQuestStatusUpdateData>(kQuestStatusUpdate);
        const auto group = std::ranges::find(*update.open, dailyQuests, &MPQuestGroupData::groupId);
        ASSERT_NE(group, update.open->end()) << days;
        EXPECT_EQ(group->detail->size(), 5u) << days;
    }
}

// Interrupted battles

TEST_F(PracticeDungeons, InterruptedBattleCanBeResumed) {
    ChangeAccount(adaId, [](practice::Account& account) {
        account.activeBoostIds = {Def::DoubleExpMoney};
        account.profile.resumedungeonid = firstLevel;
    });
    const MPProfile me = GetProfile();
    EXPECT_EQ(me.resumedungeonid, firstLevel);
    EXPECT_TRUE(me.inventory->empty()) << "the boost is still active";
    EXPECT_EQ(Return(*Connect(), "ada", adaId, practice::Now()).resumedungeonid, firstLevel);
}

TEST_F(PracticeDungeons, CaptureOfFighterEndsInterruptedBattle) {
    ChangeAccount(adaId, [](practice::Account& account) {
        account.profile.resumedungeonid = firstLevel;
        account.profile.ruvos->front()->lastStatus = RuvoStatus::kKidnapped;
    });
    EXPECT_EQ(Return(*Connect(), "ada", adaId, practice::Now()).resumedungeonid, 0);
}

TEST_F(PracticeDungeons, UnresumableBattleIsRefundedOnce) {
    // The games end. The first login of the day restores the invasions.
    Service<host::Clock>().Advance(fourYears);
    GetProfile();
    ChangeAccount(
        adaId, [](practice::Account& account) { account.activeBoostIds = {Def::DoubleExpMoney}; });
    const struct {
        std::string_view description;
        int32_t battle, refundedInvasions;
    } cases[] = {
        {"a level of an event that has ended", gamesLevel, 0},
        {"an invasion of a player who has left",
         static_cast<int32_t>(Def::ResumeDungeonMode::Aggression), 1},
        {"the rescue of a free creature", static_cast<int32_t>(Def::ResumeDungeonMode::Resque), 1},
    };
    for (const auto& [description, battle, refundedInvasions] : cases) {
        SCOPED_TRACE(description);
        ChangeAccount(adaId, [&](practice::Account& account) {
            account.profile.resumedungeonid = battle;
            account.opponentId = "gone";
            account.profile.aggressionCount = 0;
        });
        RestartServer();
        const MPProfile me = Reconnect();
        EXPECT_EQ(me.resumedungeonid, 0);
        EXPECT_EQ(me.aggressionCount, refundedInvasions);
        // Only the first battle had a boost.
        ASSERT_EQ(me.inventory->size(), 1u);
        EXPECT_EQ(me.inventory->at(0)->itemquantity, 1);
    }
}

TEST_F(PracticeDungeons, BoostIsRefundedIfEventEndsAfterLogin) {
    AddBoost();
    EnterLevel(gamesLevel, {Def::DoubleExpMoney});
    Service<host::Clock>().Advance(fourYears);
    EnterLevel(firstLevel);
    EXPECT_EQ(GetProfile().inventory->at(0)->itemquantity, 1);
}

// Shop and gifts

/// Items whose effects are tested.
constexpr int32_t plainEgg = 3, castle = 43, shield = 55;

struct PracticeShop : OnePlayerTest {
    static constexpr int32_t castleOffer = 13, shieldOffer = 15;
    MPShopBuyStruct Buy(int32_t offer, int32_t amount = 1) const {
        return ada->Request<MPShopBuyStruct>(C2SBuyItem::Build(offer, amount));
    }

    static constexpr int32_t specialOffer = 1, specialPrice = 7;
    struct SpecialOffer {
        int32_t item = 0, amount = 1;
        /// The number of creatures that Ada has room for.
        int32_t room = 1;
    };
    /// Offers some items for all of Ada's gems.
    void AddSpecialOffer(const SpecialOffer& offer) {
        constexpr auto gems = static_cast<int32_t>(Def::CurrencyType::Gem);
        Json tables = ReadStaticData();
        tables["shopData"] = {{{"id", specialOffer},
                               {"items", {{{"id", offer.item}, {"amount", offer.amount}}}},
                               {"cost", specialPrice},
                               {"costType", gems}}};
        ReplaceStaticData(tables);
        ChangeAccount(adaId, [&](practice::Account& account) {
            account.profile.gems = specialPrice;
            account.profile.ruvoCapacity =
                static_cast<int32_t>(account.profile.ruvos->size()) + offer.room;
        });
    }
};

TEST_F(PracticeShop, PurchaseCostsPriceOfEachItem) {
    const auto offers = Service<StaticDataContainer>().GetShopData();
    const auto price = Truncate(std::ranges::find(offers, castleOffer, &ShopData::id)->cost);
    const int32_t gems = GetProfile().gems;
    EXPECT_EQ(Buy(castleOffer, 2).gems, gems - 2 * price);
}

TEST_F(PracticeShop, CapacityIsSoldUpToMaximum) {
    const int32_t maxCapacity = *Def::FindMaxAmount(Def::ItemCategory::RuvoCapacity);
    const int32_t increase = Service<StaticDataContainer>().GetItemData()[castle].amount;
    ChangeAccount(adaId, [&](practice::Account& account) {
        account.profile.ruvoCapacity = maxCapacity - 2 * increase;
    });
    EXPECT_EQ(Buy(castleOffer, 2).items->at(0)->itemquantity, maxCapacity);
    EXPECT_EQ(CatchError([&] { Buy(castleOffer); }), Refused(CapacityReached));
}

TEST_F(PracticeShop, SecondShieldExtendsFirst) {
    Buy(shieldOffer, 2);
    const int64_t start = practice::Now();
    const int64_t duration =
        Service<StaticDataContainer>().GetItemData()[shield].amount * practice::secondsPerHour;
    for (const int number : {1, 2}) {
        const auto used = ada->Request<MPItemUsedStruct>(C2SUseItem::Build(shield));
        EXPECT_EQ(used.item->itemquantity, 2 - number);
        EXPECT_EQ(used.shieldTimeStamp, start + number * duration);
    }
}

TEST_F(PracticeShop, EggsAreSoldInAllGrades) {
    for (int32_t grade = 1; grade <= 5; ++grade) {
        AddSpecialOffer({.item = plainEgg + grade - 1, .amount = 2, .room = 2});
        const std::size_t initialCount = GetProfile().ruvos->size();
        const auto eggs = *Buy(specialOffer).items;
        ASSERT_EQ(eggs.size(), 2u);
        for (const auto& boughtItem : eggs) {
            const MPRuvoStruct& egg = *boughtItem->eggData2;
            EXPECT_EQ(egg.lastStatus, RuvoStatus::kLocateEgg);
            const int32_t shifts[] = {egg.hpShift, egg.attackShift, egg.abilityAttackShift,
                                      egg.defenseShift, egg.abilityDefenseShift};
            EXPECT_EQ(Def::FindEggRate(shifts, egg.id), grade);
        }
        const MPProfile me = GetProfile();
        EXPECT_EQ(me.ruvos->size(), initialCount + 2);
        EXPECT_EQ(me.gems, 0);
    }
}

TEST_F(PracticeShop, EggsAreNotSoldWithoutRoomForAll) {
    AddSpecialOffer({.item = plainEgg, .amount = 2, .room = 1});
    const std::size_t initialCount = GetProfile().ruvos->size();
    EXPECT_EQ(CatchError([&] { Buy(specialOffer); }), Refused(CapacityReached));
    const MPProfile me = GetProfile();
    EXPECT_EQ(me.ruvos->size(), initialCount);
    EXPECT_EQ(me.gems, specialPrice);
}

TEST_F(PracticeShop, PartnersNeedNoRoomForCreatures) {
    constexpr int32_t partner = 33, species = 3;
    AddSpecialOffer({.item = partner, .room = 0});
    EXPECT_EQ(Buy(specialOffer).items->at(0)->eggData->id, species);
    EXPECT_EQ(GetProfile().onceRuvos->size(), 1u);
}

TEST_F(PracticeShop, CreaturesHaveSpeciesOfItem) {
    constexpr int32_t creature = 12, species = 2;
    AddSpecialOffer({.item = creature});
    EXPECT_EQ(Buy(specialOffer).items->at(0)->eggData2->id, species);
}

struct PracticeGifts : OnePlayerTest {
    /// Gives Ada some items as the reward of the next day, and opens it. Returns the items.
    auto OpenDailyReward(int32_t item, int32_t amount) {
        Json tables = ReadStaticData();
        tables["dailyRewardData"] = {{{"id", 1}, {"itemid", item}, {"quantity", amount}}};
        ReplaceStaticData(tables);
        Service<host::Clock>().Advance(day);
        return OpenMails({GetProfile().mails->back().uid});
    }
    std::vector<std::optional<MPItemInstance>> OpenMails(
        const std::vector<NullableText>& mails) const {
        return *ada->Request<MPMailClaimStruct>(C2SMailClaimRequest::Build(mails)).claimeditems;
    }
};

TEST_F(PracticeGifts, NeedNoRoom) {
    const std::size_t initialCount = GetProfile().ruvos->size();
    ChangeAccount(adaId, [&](practice::Account& account) {
        account.profile.ruvoCapacity = static_cast<int32_t>(initialCount);
    });
    EXPECT_EQ(OpenDailyReward(plainEgg, 2).size(), 2u);
    EXPECT_EQ(GetProfile().ruvos->size(), initialCount + 2);
}

TEST_F(PracticeGifts, CanIncreaseCapacity) {
    const int32_t initialCapacity = GetProfile().ruvoCapacity;
    OpenDailyReward(castle, 1);
    EXPECT_EQ(GetProfile().ruvoCapacity,
              initialCapacity + Service<StaticDataContainer>().GetItemData()[castle].amount);
}

TEST_F(PracticeGifts, NeverExpire) {
    // Earlier versions set an expiry date. It is removed when the server starts.
    ChangeAccount(adaId, [](practice::Account& account) {
        account.profile.mails->at(0).expiredate = practice::Now();
    });
    RestartServer();
    Service<host::Clock>().Advance(60 * day);
    const MPProfile me = Reconnect();
    ASSERT_EQ(me.mails->size(), 2u) << "the rewards of the first and the last day";
    EXPECT_EQ(OpenMails({me.mails->at(0).uid, me.mails->at(1).uid}).size(), 2u);
}

// Market

std::vector<MPAuctionSellerStruct> SearchMarket(
    Peer& peer, const std::vector<AuctionFilterCondition>& filters = {}, int32_t offset = 0) {
    const auto request = C2SAuctionSearchItem::Build(filters, offset);
    return *peer.Request<MPAuctionSearchItemStruct>(request).auctionSellers;
}

/// Returns the amounts that a player has received for sold creatures.
std::vector<int32_t> GetProceeds(const MPProfile& profile) {
    std::vector<int32_t> proceeds;
    for (const MPMail& mail : *profile.mails) {
        if (mail.title == "mail/sold/title") proceeds.push_back(mail.items->front()->itemquantity);
    }
    return proceeds;
}

/// A fixture in which both players can sell their creatures.
struct PracticeMarket : TwoPlayersTest {
    PracticeMarket() {
        // Members of a team can't be sold.
        for (Peer* player : {ada.get(), bob.get()}) player->Request(C2STeamEdit::Build({}));
        for (const auto& ruvo : *adasProfile.ruvos) adasRuvos.push_back(*ruvo->uid);
    }

    static MPAuctionSellItemStruct Offer(Peer& seller, const std::string& ruvo,
                                         int32_t price = defaultPrice) {
        return seller.Request<MPAuctionSellItemStruct>(C2SAuctionSellItem::Build({ruvo, price}));
    }
    MPAuctionSellItemStruct Withdraw(const std::string& ruvo) const {
        return ada->Request<MPAuctionSellItemStruct>(C2SAuctionCancelSellItem::Build(ruvo));
    }
    /// Lets Bob buy a creature.
    MPAuctionBuyItemStruct Buy(const std::string& ruvo) const {
        return bob->Request<MPAuctionBuyItemStruct>(C2SAuctionBuyItem::Build(ruvo));
    }
    /// Offers last for one day.
    static void WaitForEndOfOffers() { Service<host::Clock>().Advance(25 * hour); }

    static constexpr int32_t defaultPrice = 700;
    const MPProfile adasProfile = GetProfile();
    std::vector<std::string> adasRuvos;
};

TEST_F(PracticeMarket, OfferCostsPostingFee) {
    // In the real data, offers are free.
    ReplaceStaticData(ReadStaticData({{"TradePostingFee", 200}}));
    EXPECT_EQ(Offer(*ada, adasRuvos[0]).money, adasProfile.money - 200);
}

TEST_F(PracticeMarket, OwnOffersAreHidden) {
    Offer(*ada, adasRuvos[0]);
    EXPECT_TRUE(SearchMarket(*ada).empty());
    EXPECT_EQ(SearchMarket(*bob).size(), 1u);
}

TEST_F(PracticeMarket, WithdrawnCreatureMustRest) {
    Offer(*ada, adasRuvos[0]);
    Withdraw(adasRuvos[0]);
    EXPECT_EQ(CatchError([&] { Offer(*ada, adasRuvos[0]); }), Refused(InvalidState));
}

TEST_F(PracticeMarket, TiredCreatureIsFoundByRestedAttributes) {
    const MPCharacterStruct restedRuvo = practice::MakeFighter(*adasProfile.ruvos->at(0));
    Offer(*ada, adasRuvos[0]);
    ChangeAccount(adaId,
                  [](practice::Account& account) { account.profile.ruvos->at(0)->lifePoint = 0; });
    using enum AuctionFilterType;
    const struct {
        std::string_view attribute;
        AuctionFilterType filter;
        int32_t value;
    } cases[] = {
        {"HP", kAuctionFilterPetHPRange, restedRuvo.hp},
        {"attack", kAuctionFilterPetATKRange, restedRuvo.attack},
        {"defence", kAuctionFilterPetDEFRange, restedRuvo.defense},
        {"ability attack", kAuctionFilterPetAPRange, restedRuvo.abilityAttack},
        {"ability defence", kAuctionFilterPetMRRange, restedRuvo.abilityDefense},
    };
    for (const auto& [attribute, filter, value] : cases) {
        EXPECT_EQ(SearchMarket(*bob, {{filter, value, value}}).size(), 1u) << attribute;
    }
}

TEST_F(PracticeMarket, BuyerPaysForPartner) {
    // Partners require no room for creatures.
    ChangeAccount(bobId, [](practice::Account& account) { account.profile.ruvoCapacity = 0; });
    const int32_t initialMoney = GetBobsProfile().money;
    Offer(*ada, adasRuvos[0]);
    EXPECT_EQ(Buy(adasRuvos[0]).money, initialMoney - defaultPrice);
    EXPECT_EQ(GetBobsProfile().onceRuvos->size(), 1u);
    EXPECT_EQ(CatchError([&] { Buy(adasRuvos[0]); }), Refused(Sold));
}

TEST_F(PracticeMarket, SellerIsPaidAfterLongAbsence) {
    // A contest begins in which sales count.
    const auto contests = Service<StaticDataContainer>().SPRankingSchedules();
    const auto contest = std::ranges::find_if(contests, [](const SPRankingScheduleData& schedule) {
        return schedule.type == Def::SPRankingType::MarketSoldRuvo &&
               schedule.startDate > practice::Now();
    });
    AdvanceTo(contest->startDate);

    Offer(*ada, adasRuvos[0]);
    ada.reset();
    Buy(adasRuvos[0]);
    Service<host::Clock>().Advance(60 * day);

    const MPProfile seller = Reconnect();
    EXPECT_THAT(GetProceeds(seller), ElementsAre(defaultPrice));
    EXPECT_TRUE(seller.myAuctionItems->empty());
    EXPECT_EQ(seller.ruvos->at(0)->lastStatus, RuvoStatus::kLocateUnknown);
    // The result of the contest, which has ended in the meantime.
    ASSERT_EQ(seller.rankingHistory->size(), 1u);
    EXPECT_EQ(seller.rankingHistory->front().value, 1);
}

TEST_F(PracticeMarket, OfferEndsAfterOneDay) {
    Offer(*ada, adasRuvos[0]);
    SearchMarket(*bob);
    WaitForEndOfOffers();
    EXPECT_EQ(CatchError([&] { Buy(adasRuvos[0]); }), Refused(Sold));
    EXPECT_TRUE(Withdraw(adasRuvos[0]).isCancel) << "Ada may not know yet that it has ended";
}

TEST_F(PracticeMarket, BuyerMustHaveSeenCurrentPrice) {
    Offer(*ada, adasRuvos[0], 1);
    SearchMarket(*bob);
    WaitForEndOfOffers();
    Offer(*ada, adasRuvos[0], 2);
    EXPECT_EQ(CatchError([&] { Buy(adasRuvos[0]); }), Refused(Sold));

    SearchMarket(*bob);
    EXPECT_EQ(CatchError([&] { Buy(adasRuvos[0]); }), "");
}

TEST_F(PracticeMarket, NewOffersAppearAfterKnownOnes) {
    std::string cleoId;
    const auto cleo = CreatePlayer("cleo", cleoId);
    const auto findRuvos = [&](int32_t knownOffers) {
        std::vector<std::string> ruvos;
        for (const auto& offer : SearchMarket(*cleo, {}, knownOffers))
            ruvos.push_back(*offer.snapshot->uid);
        return ruvos;
    };
    const std::string bobsRuvo = *GetBobsProfile().ruvos->at(0)->uid;
    Offer(*ada, adasRuvos[0]);
    Service<host::Clock>().Advance(1);
    Offer(*bob, bobsRuvo);
    Service<host::Clock>().Advance(1);
    Offer(*ada, adasRuvos[1]);

    EXPECT_THAT(findRuvos(0), ElementsAre(adasRuvos[0], bobsRuvo, adasRuvos[1]));
    EXPECT_THAT(findRuvos(2), ElementsAre(adasRuvos[1]));
}

// Invasions

/// Returns the players who can be invaded.
std::vector<MPAggressionStruct> FindTargets(Peer& peer, bool isPaid = false) {
    constexpr int32_t region = 1;
    const auto request = C2SLobbySearchAggressionRequest::Build(region, isPaid);
    return *peer.Request<MPLobbySearchAggressionStruct>(request).rival;
}

/// Like `FindTargets`, but pays for a search that also finds other players.
std::vector<MPAggressionStruct> FindNewTargets(Peer& peer) {
    return FindTargets(peer, true);
}

/// Starts an invasion with the first team. Resumes the interrupted one if `target` is empty.
MPLobbyEnterAggressionStruct Invade(Peer& peer, const std::string& target) {
    constexpr int32_t team = 0;
    return peer.Request<MPLobbyEnterAggressionStruct>(
        C2SLobbyEnterAggressionRequest::Build(target, team));
}

MPFinishAggressionStruct FinishInvasion(Peer& peer, NetFinishStatus result) {
    return peer.Request<MPFinishAggressionStruct>(
        C2SFinishAggressionRequest::Build(result, {5, 5, 5}));
}

/// A fixture in which Ada can invade Bob.
struct PracticeInvasions : TwoPlayersTest {
    PracticeInvasions() {
        ChangeAccount(bobId, [](practice::Account& account) {
            FinishTutorial(account);
            account.profile.trophies = 50;
        });
        // Only players who have been found can be invaded.
        EXPECT_EQ(FindTargets(*ada).size(), 1u);
    }

    static constexpr int32_t shieldSeconds = 60;
    void ActivateBobsShield() {
        ChangeAccount(bobId, [](practice::Account& account) {
            account.profile.shieldTimeStamp = static_cast<int32_t>(practice::Now()) + shieldSeconds;
        });
    }
    /// Waits until Bob is told about an invasion, and returns the change of his trophies.
    NullableText AwaitReportedTrophies() const {
        return bob->Await<MPMail>(kMailListResponse).parameters->at(0);
    }

    const int32_t maxInvasions = practice::GetMaxInvasions();
};

TEST_F(TwoPlayersTest, TutorialProtectsFromInvasion) {
    EXPECT_TRUE(FindTargets(*ada).empty());
    bob->Send(
        C2STutorialUpdateRequest::Build(Service<StaticDataContainer>().GetTutorialData().Count()));
    bob->Await(kConditionalDungeonUpdate);
    EXPECT_EQ(FindTargets(*ada).size(), 1u);
}

TEST_F(PracticeInvasions, ShieldHidesPlayerUntilItEnds) {
    ActivateBobsShield();
    EXPECT_TRUE(FindTargets(*ada).empty());
    Service<host::Clock>().Advance(shieldSeconds + 1);
    EXPECT_EQ(FindTargets(*ada).size(), 1u);
}

TEST_F(PracticeInvasions, PaidSearchFindsNewTargets) {
    std::string cleoId;
    const auto cleo = CreatePlayer("cleo", cleoId);
    ChangeAccount(cleoId, FinishTutorial);
    const int32_t gems = GetProfile().gems;
    EXPECT_EQ(FindTargets(*ada).size(), 1u);
    EXPECT_EQ(FindNewTargets(*ada).size(), 2u);
    EXPECT_EQ(GetProfile().gems, gems - Def::GetInvasionSearchCost());
    EXPECT_EQ(CatchError([&] { FindNewTargets(*ada); }), Refused(NoNewTargets));
}

TEST_F(PracticeInvasions, ShieldedPlayerCannotBeInvaded) {
    ActivateBobsShield();
    EXPECT_EQ(CatchError([&] { Invade(*ada, bobId); }), Refused(TargetShielded));
}

TEST_F(PracticeInvasions, ShieldEndsInterruptedInvasion) {
    Invade(*ada, bobId);
    ActivateBobsShield();
    EXPECT_EQ(CatchError([&] { Invade(*ada, ""); }), Refused(TargetShielded));
    const MPProfile me = GetProfile();
    EXPECT_EQ(me.resumedungeonid, 0);
    EXPECT_EQ(me.aggressionCount, maxInvasions) << "the invasion is refunded";
}

TEST_F(PracticeInvasions, ResumingIsFree) {
    EXPECT_EQ(Invade(*ada, bobId).aggressionCount, maxInvasions - 1);
    EXPECT_EQ(Invade(*ada, "").aggressionCount, maxInvasions - 1);
}

TEST_F(PracticeInvasions, RequireRemainingInvasion) {
    ChangeAccount(adaId, [](practice::Account& account) { account.profile.aggressionCount = 0; });
    EXPECT_EQ(CatchError([&] { Invade(*ada, bobId); }), Refused(InsufficientFunds));
}

TEST_F(PracticeInvasions, VictoryWinsTrophies) {
    Invade(*ada, bobId);
    const auto victory = FinishInvasion(*ada, NetFinishStatus::Win);
    EXPECT_EQ(victory.trophies, 2);
    EXPECT_EQ(victory.winCombos, 1);
    EXPECT_EQ(AwaitReportedTrophies(), "-2");
}

TEST_F(PracticeInvasions, AllianceSeesLostTrophies) {
    std::string cleoId;
    const auto cleo = CreatePlayer("cleo", cleoId);
    AddAlliance({{bobId, kAMember}, {cleoId, kAMember}});
    Invade(*ada, bobId);
    FinishInvasion(*ada, NetFinishStatus::Win);
    const auto update = cleo->Await<MPAllianceInfoUpdateStruct>(kAllianceInfoUpdate);
    EXPECT_EQ(update.allianceInfoUpdate.trophies, 50 - 2);
}

TEST_F(PracticeInvasions, DefeatedPlayerMustBeFoundAgain) {
    Invade(*ada, bobId);
    FinishInvasion(*ada, NetFinishStatus::Win);
    EXPECT_EQ(CatchError([&] { Invade(*ada, bobId); }), Refused(InvalidState));
    FindNewTargets(*ada);
    EXPECT_EQ(CatchError([&] { Invade(*ada, bobId); }), "");
}

TEST_F(PracticeInvasions, DefeatEndsWinningStreak) {
    ChangeAccount(adaId, [](practice::Account& account) {
        account.profile.trophies = 2;
        account.profile.pvpWinCombos = 1;
    });
    Invade(*ada, bobId);
    const auto defeat = FinishInvasion(*ada, NetFinishStatus::Lose);
    EXPECT_EQ(defeat.trophies, 0) << "players can't have less than 0 trophies";
    EXPECT_EQ(defeat.winCombos, 0);
    EXPECT_EQ(AwaitReportedTrophies(), "3");
}

/// A fixture in which Ada has captured Bob's first creature.
struct PracticeCaptives : TwoPlayersTest {
    PracticeCaptives() {
        ChangeAccount(bobId, [&](practice::Account& account) {
            MPRuvoStruct& ruvo = *account.profile.ruvos->at(0);
            captive = *ruvo.uid;
            ruvo.lastStatus = RuvoStatus::kKidnapped;
            account.captives[captive] = {adaId, practice::Now() + practice::secondsPerHour};
        });
    }

    void StartRescue() const {
        constexpr int32_t team = 0;
        bob->Request<MPLobbyEnterAggressionStruct>(C2SEnterResqueRequest::Build(captive, team));
    }

    std::string captive;
};

TEST_F(PracticeCaptives, AreListedWithTheirCaptor) {
    const auto captives =
        bob->Request<MPResqueRivalDataList>(C2SSearchResqueRequest::Build(0)).rival;
    ASSERT_EQ(captives->size(), 1u);
    EXPECT_EQ(captives->at(0).kidnapperalias, "ada");
}

TEST_F(PracticeCaptives, RansomIsPaidOnce) {
    const int32_t gems = GetBobsProfile().gems;
    const int32_t ransom = Def::FindBoostCost(practice::secondsPerHour).value();
    const auto payRansom = [&] {
        constexpr int32_t withGems = 1;
        const auto request = C2SRedeuceKidnapRequest::Build(captive, withGems);
        return bob->Request<MPKidnapReduceTimeStruct>(request).items->at(0)->itemquantity;
    };
    EXPECT_EQ(payRansom(), gems - ransom);
    EXPECT_EQ(payRansom(), gems - ransom) << "the creature is free already";
}

TEST_F(PracticeCaptives, MustBeReplacedInRescuingTeam) {
    EXPECT_EQ(CatchError([&] { StartRescue(); }), Refused(InvalidTeam));
}

TEST_F(PracticeCaptives, AreFreedOnlyByVictory) {
    const NullableText otherRuvo = GetBobsProfile().ruvos->at(1)->uid;
    bob->Request(C2STeamEdit::Build({{"", {{otherRuvo}}}}));

    StartRescue();
    bob->Request(C2SFinishResqueRequest::Build(NetFinishStatus::Lose, {0}));

    // The creature is still captive.
    StartRescue();
    bob->Send(C2SFinishResqueRequest::Build(NetFinishStatus::Win, {1}));
    EXPECT_EQ(AwaitRuvo(*bob).lastStatus, RuvoStatus::kLocateUnknown);
}

// Residents

TEST_F(PracticeMarket, ResidentSpendsSixHundredCoinsPerDay) {
    RestartWithResidents();
    Reconnect();
    Offer(*ada, adasRuvos[0], 1);
    Offer(*ada, adasRuvos[1], 600);
    Service<host::Clock>().Advance(hour);
    Offer(*ada, adasRuvos[2], 1);

    // A resident buys what nobody else has bought within a day, starting with the highest price.
    Service<host::Clock>().Advance(23 * hour);
    const MPProfile me = GetProfile();
    EXPECT_THAT(GetProceeds(me), ElementsAre(600));
    EXPECT_EQ(me.myAuctionItems->size(), 1u) << "the last offer is still open";

    // The last offer ends on the same day. A restart doesn't give the resident more coins.
    RestartWithResidents();
    Service<host::Clock>().Advance(hour);
    const MPProfile updatedProfile = Reconnect();
    EXPECT_THAT(GetProceeds(updatedProfile), ElementsAre(600));
    EXPECT_TRUE(updatedProfile.myAuctionItems->empty());
}

TEST_F(PracticeMarket, ResidentBuysOffersThatEndedOnDifferentDays) {
    RestartWithResidents();
    Reconnect();
    bob = Connect();
    const std::string bobsRuvo = *GetBobsProfile().ruvos->at(0)->uid;
    // No request arrives until both offers have ended, on different days.
    Offer(*ada, adasRuvos[0], 600);
    Service<host::Clock>().Advance(23 * hour);
    Offer(*bob, bobsRuvo, 600);
    Service<host::Clock>().Advance(25 * hour);
    EXPECT_THAT(GetProceeds(GetBobsProfile()), ElementsAre(600));
    EXPECT_THAT(GetProceeds(GetProfile()), ElementsAre(600));
}

/// A fixture with residents, whose creatures Ada can buy and whom she can invade.
struct PracticeResidents : OnePlayerTest {
    PracticeResidents() {
        RestartWithResidents();
        Reconnect();
    }

    void ForEachResident(const std::function<void(practice::Account&)>& function) {
        RunOnServer([&] {
            for (const practice::Account& account : server->accounts.All()) {
                if (account.IsNpc()) function(server->accounts.Change(account.Id()));
            }
        });
    }
    /// Buys the cheapest creature on the market, and returns its offer.
    MPAuctionSellerStruct BuyCheapestRuvo() const {
        const auto offers = SearchMarket(*ada);
        const auto cheapest = std::ranges::min_element(offers, {}, &MPAuctionSellerStruct::price);
        ada->Request<MPAuctionBuyItemStruct>(C2SAuctionBuyItem::Build(*cheapest->snapshot->uid));
        return *cheapest;
    }
    /// Wins an invasion, and returns the number of defenders.
    std::size_t DefeatResident() const {
        const std::string resident = *FindTargets(*ada).at(0).uuid;
        const std::size_t defenderCount = Invade(*ada, resident).rivalteam->size();
        FinishInvasion(*ada, NetFinishStatus::Win);
        return defenderCount;
    }
};

TEST_F(PracticeResidents, ChangeOffersOnlyAfterExpiry) {
    // Residents change their offers only when the server starts.
    const auto restartAndGetSpecies = [&] {
        RestartWithResidents();
        Reconnect();
        std::set<int32_t> species;
        for (const auto& offer : SearchMarket(*ada)) species.insert(offer.snapshot->id);
        return species;
    };
    const int64_t expiry = SearchMarket(*ada).at(0).timeStamp;
    const auto initialSpecies = restartAndGetSpecies();
    AdvanceTo(expiry - 60);
    EXPECT_EQ(restartAndGetSpecies(), initialSpecies) << "before expiry";
    AdvanceTo(expiry + 60);
    EXPECT_NE(restartAndGetSpecies(), initialSpecies) << "after expiry";
}

TEST_F(PracticeResidents, AlwaysOfferTalentedCreatures) {
    ChangeAccount(adaId, [](practice::Account& account) { account.profile.money = 10'000; });
    for (const int days : {1, 8, 31}) {
        Service<host::Clock>().Advance(days * day);
        ASSERT_EQ(SearchMarket(*ada).size(), 3u) << days;
        EXPECT_GT(BuyCheapestRuvo().snapshot->hpShift, 0) << "the talent can be inherited";
    }
}

TEST_F(PracticeResidents, DefendThemselvesWithFullTeam) {
    // Only one creature of each resident's team is left. The others return after some hours.
    ForEachResident([](practice::Account& resident) {
        for (const std::size_t fighter : {0, 1}) {
            MPRuvoStruct& ruvo = *resident.profile.ruvos->at(fighter);
            ruvo.lastStatus = RuvoStatus::kKidnapped;
            resident.captives[*ruvo.uid] = {"", practice::Now() + 8 * practice::secondsPerHour};
        }
    });
    for (const int days : {1, 8, 31}) {
        Service<host::Clock>().Advance(days * day);
        EXPECT_EQ(DefeatResident(), 3u) << days;
    }
}

TEST_F(PracticeResidents, ReceiveNoMails) {
    BuyCheapestRuvo();
    DefeatResident();
    ForEachResident([](const practice::Account& resident) {
        EXPECT_TRUE(resident.profile.mails->empty()) << "nobody would read them";
    });
}

/// Reads the static data, but only two of the species.
Json ReadStaticDataWithTwoSpecies() {
    Json tables = ReadStaticData();
    for (std::size_t id = 3; id < tables["ruvoDatas"].size(); ++id) {
        tables["ruvoDatas"][id] = Json::object();
    }
    return tables;
}

TEST_F(PracticeServerTest, ResidentsOfferOnlyDefinedSpecies) {
    ReplaceStaticData(ReadStaticDataWithTwoSpecies());
    server.reset();
    practice::UpdateNpcAccounts(folder);

    const practice::Accounts accounts(folder);
    for (const practice::Account& resident : accounts.All()) {
        const NullableText offeredRuvo = resident.profile.myAuctionItems->at(0).uid;
        EXPECT_THAT(resident.FindRuvo(*offeredRuvo)->id, testing::AnyOf(1, 2));
    }
}

TEST_F(PracticeServerTest, EggsContainOnlyDefinedSpecies) {
    constexpr int32_t goldenEgg = 6;
    ReplaceStaticData(ReadStaticDataWithTwoSpecies());
    // The species are random.
    for (int i = 0; i < 20; ++i) {
        EXPECT_THAT(practice::MakeItem(goldenEgg, 1, "Ada").eggData2->id, testing::AnyOf(1, 2));
    }
}

// Rankings

struct PracticeRankings : TwoPlayersTest {
    void SetContestPoints(const std::string& player, int32_t contest, int32_t points) {
        ChangeAccount(player, [&](practice::Account& account) {
            account.profile.rankingHistory = {{{contest, 0, 0, points}}};
        });
    }
    static MPSPRankingStruct GetContestRanking(Peer& peer, int32_t contest) {
        return peer.Request<MPSPRankingStruct>(C2SSPRankingListRequest::Build(contest, 0));
    }
};

TEST_F(PracticeRankings, StartWithMostTrophies) {
    constexpr int32_t noTitle = 0, expert = 3;
    ChangeAccount(bobId, [](practice::Account& account) {
        account.profile.trophies = 50;
        account.profile.exp = 50'000;
    });
    const auto ranking =
        ada->Request<MPPlayerRankingStruct>(C2SPlayerRankingRequest::Build(false)).ranks;
    ASSERT_EQ(ranking->size(), 2u);
    EXPECT_EQ(ranking->at(0).info.uid, bobId);
    EXPECT_EQ(ranking->at(0).info.title, expert);
    EXPECT_EQ(ranking->at(1).info.title, noTitle);
    EXPECT_EQ(GetBobsProfile().playerTitle, expert);
}

TEST_F(PracticeRankings, ContestRewardIsClaimedOnceAfterEnd) {
    const auto contests = Service<StaticDataContainer>().SPRankingSchedules();
    const SPRankingScheduleData& contest = *std::ranges::find_if(
        contests, [](const auto& schedule) { return schedule.endDate > practice::Now(); });
    SetContestPoints(adaId, contest.id, 7);
    const auto claim = [&] {
        const auto request = C2SSPRankingClaimRequest::Build(contest.id);
        return *ada->Request<MPSPRankingClaimStruct>(request).items;
    };
    EXPECT_EQ(CatchError(claim), Refused(InvalidState)) << "the contest is still running";

    // The game keeps showing a contest for five months after it ends.
    constexpr int64_t threeMonths = 92 * practice::secondsPerDay;
    AdvanceTo(contest.endDate + threeMonths);
    const int32_t gems = GetProfile().gems;
    const auto rewards = claim();
    ASSERT_EQ(rewards.size(), contest.rewardsList[0].reward.size());
    ASSERT_EQ(rewards[0]->itemType, Def::GemItemId);
    EXPECT_EQ(GetProfile().gems, gems + rewards[0]->itemquantity);
    EXPECT_EQ(CatchError(claim), Refused(InvalidState));
}

TEST_F(PracticeRankings, TiedContestantsShareRank) {
    const int32_t contest = Service<StaticDataContainer>().SPRankingSchedules()[0].id;
    std::string cleoId;
    const auto cleo = CreatePlayer("cleo", cleoId);
    SetContestPoints(adaId, contest, 7);
    SetContestPoints(bobId, contest, 7);
    SetContestPoints(cleoId, contest, 3);

    const auto ranking = GetContestRanking(*cleo, contest);
    std::vector<int32_t> ranks;
    for (const MPSPRankingData& row : *ranking.rankData) ranks.push_back(row.rank);
    EXPECT_THAT(ranks, ElementsAre(1, 1, 3));
    EXPECT_EQ(ranking.selfRank.rank, 3);
}

TEST_F(PracticeRankings, ContestsExcludeResidents) {
    const int32_t contest = Service<StaticDataContainer>().SPRankingSchedules()[0].id;
    std::string residentId;
    CreatePlayer("resident", residentId);
    ChangeAccount(residentId, [](practice::Account& account) { account.deviceId.clear(); });
    SetContestPoints(residentId, contest, 9);
    SetContestPoints(adaId, contest, 7);

    const auto ranking = GetContestRanking(*ada, contest);
    EXPECT_EQ(ranking.rankData->size(), 1u);
    EXPECT_EQ(ranking.selfRank.rank, 1);
}

// Alliances

struct PracticeAlliances : TwoPlayersTest {
    static C2SAllianceUpdateMemberRoleRequest SetRole(const std::string& id, AllianceRole role) {
        return C2SAllianceUpdateMemberRoleRequest::Build(id, role);
    }
    static C2SAllianceUpdateMemberRoleRequest Remove(const std::string& id) {
        return SetRole(id, kAUnknown);
    }
    static void Donate(Peer& peer, int32_t coins) {
        constexpr int32_t skill = 1;
        peer.Request(C2SAllianceSkillDonateRequest::Build(skill, coins));
    }

    static constexpr auto afterReview = AllianceInviteMode::kInviteModeReview;
    static constexpr int32_t initialCoins = 20'000;
    /// Lets Ada found an alliance whose applicants she reviews.
    MPAllianceCreateStruct FoundAlliance(const std::string& name) {
        ChangeAccount(adaId,
                      [](practice::Account& account) { account.profile.money = initialCoins; });
        return ada->Request<MPAllianceCreateStruct>(
            C2SAllianceCreateRequest::Build(name, afterReview, {1, 2, 3, 4, 5, 6}, "Hello"));
    }
};

TEST_F(PracticeAlliances, FoundingCostsDisplayedPrice) {
    EXPECT_EQ(FoundAlliance("Friends").money, initialCoins - Def::GetAllianceFoundingCost());
}

TEST_F(PracticeAlliances, SearchFindsPartOfNameInAnyCase) {
    const auto founded = FoundAlliance("Rồng Đỏ");
    const auto search = [&](AllianceInviteMode mode) {
        const auto request = C2SAllianceListRequest::Build("đỏ", mode, 0);
        return *bob->Request<MPAllianceListStruct>(request).allianceInfos;
    };
    const auto matches = search(afterReview);
    ASSERT_EQ(matches.size(), 1u);
    EXPECT_EQ(std::get<MPSimpleAllianceInfoStruct>(*matches[0]).uid,
              std::get<MPAllianceInfo>(*founded.allianceInfo).uid);
    EXPECT_TRUE(search(AllianceInviteMode::kInviteModeAuto).empty())
        << "the alliance reviews applicants";
}

TEST_F(PracticeAlliances, ApplicantJoinsOnceAccepted) {
    const auto founded = FoundAlliance("Friends");
    const NullableText id = std::get<MPAllianceInfo>(*founded.allianceInfo).uid;

    const auto joined = bob->Request<MPAllianceJoinStruct>(C2SAllianceJoinRequest::Build(*id));
    EXPECT_EQ(joined.role, static_cast<int32_t>(kAInReivew));
    const auto application = ada->Await<MPAllianceUpdateMemberRoleStruct>(kAllianceMemberUpdate);
    EXPECT_EQ(application.allianceProfiles->at(0).uid, bobId);

    ada->Send(SetRole(bobId, kAMember));
    const auto update = bob->Await<MPAllianceUpdatePushStruct>(kAllianceUpdatePush);
    EXPECT_EQ(std::get<MPAllianceInfo>(*update.allianceInfo).members->size(), 2u);
}

TEST_F(PracticeAlliances, SurviveRestart) {
    constexpr int32_t donation = 500;
    AddAlliance({{adaId, kALeader}, {bobId, kAMember}});
    Donate(*bob, donation);
    RestartServer();
    bob = Connect();
    const MPProfile adasProfile = Reconnect();
    const MPProfile bobsProfile = GetBobsProfile();
    EXPECT_EQ(adasProfile.allianceRole, static_cast<int32_t>(kALeader));
    EXPECT_EQ(bobsProfile.allianceRole, static_cast<int32_t>(kAMember));
    for (const MPProfile& profile : {adasProfile, bobsProfile}) {
        const auto& alliance = std::get<MPAllianceInfo>(*profile.allianceInfo);
        EXPECT_EQ(alliance.members->size(), 2u);
        EXPECT_EQ(alliance.exp, donation);
    }
}

TEST_F(PracticeAlliances, DonationsImproveSkillUpToMaximum) {
    constexpr int32_t donation = 500, maxExp = 70'000;
    AddAlliance({{adaId, kALeader}, {bobId, kAMember}});
    Donate(*bob, donation);
    const auto update = ada->Await<MPAllianceDonateStruct>(kAllianceSkillDonateResponse);
    EXPECT_EQ(update.skill.exp, donation);
    for (const int32_t coins : {maxExp - donation + 1, -100}) {
        EXPECT_EQ(CatchError([&] { Donate(*bob, coins); }), Refused(InvalidState)) << coins;
    }
}

TEST_F(PracticeAlliances, MembersSeeLeadersNewName) {
    AddAlliance({{adaId, kALeader}, {bobId, kAMember}});
    ada->Send(C2SChangeName::Build("Adelaide"));
    const auto update = bob->Await<MPAllianceUpdatePushStruct>(kAllianceUpdatePush);
    EXPECT_EQ(std::get<MPAllianceInfo>(*update.allianceInfo).owner, "Adelaide");
}

TEST_F(PracticeAlliances, FormerLeaderMayLeave) {
    AddAlliance({{adaId, kALeader}, {bobId, kAMember}});
    ada->Send(SetRole(bobId, kALeader));
    bob->Await(kAllianceInfoUpdate);
    ada->Send(Remove(adaId));
    const auto update = bob->Await<MPAllianceUpdateMemberRoleStruct>(kAllianceMemberUpdate);
    EXPECT_EQ(update.allianceProfiles->at(0).uid, adaId);
    EXPECT_EQ(update.allianceProfiles->at(0).role, static_cast<int32_t>(kAUnknown));
}

TEST_F(PracticeAlliances, ConflictingRequestsGetSpecificErrors) {
    AddAlliance({{adaId, kALeader}});
    const auto getError = [](Peer& peer, const auto& request) {
        return CatchError([&] { peer.Request(request); });
    };
    EXPECT_EQ(getError(*ada, SetRole(bobId, kAMember)), Refused(PlayerHasLeft));
    EXPECT_EQ(getError(*ada, Remove(bobId)), "") << "Bob isn't a member, as requested";
    EXPECT_EQ(getError(*bob, Remove(bobId)), "") << "leaving twice isn't an error";
    EXPECT_EQ(getError(*bob, Remove(adaId)), Refused(NotInAlliance));
    EXPECT_EQ(getError(*ada, SetRole("nobody", kAMember)), Refused(UnknownPlayer));
    ada->Request(C2SAllianceDismissRequest::Build());
    EXPECT_EQ(getError(*bob, C2SAllianceJoinRequest::Build(allianceId)), Refused(AllianceClosed));
}

TEST_F(PracticeAlliances, NewestCommentReplacesOldest) {
    constexpr std::size_t maxComments = 50;
    AddAlliance({{adaId, kAMember}});
    RunOnServer([&] { server->alliances.Change(allianceId).comments.resize(maxComments); });
    ada->Request(C2SAllianceCommentRequest::Build("News"));
    const auto update = ada->Request<MPAllianceUpdatePushStruct>(C2SAllianceInfoRequest::Build());
    const auto& comments = *std::get<MPAllianceInfo>(*update.allianceInfo).comments;
    EXPECT_EQ(comments.size(), maxComments);
    EXPECT_EQ(comments.back().content, "News");
}

// Alliance chat

TEST_F(PracticeAlliances, ApplicantCannotWriteInChat) {
    AddAlliance({{adaId, kALeader}, {bobId, kAInReivew}});
    Say(*bob, "Let me in", allianceChat);
    EXPECT_TRUE(GetChatHistory(*bob).empty());
    Say(*ada, "Hello");
    EXPECT_EQ(ada->Await<MPChatStruct>(kChatReceived).message, "Hello")
        << "members don't read the applicant's message";
}

TEST_F(PracticeAlliances, ApplicantReadsChatOnceAccepted) {
    AddAlliance({{adaId, kALeader}, {bobId, kAInReivew}});
    Say(*ada, "Welcome", allianceChat);
    ada->Await(kChatReceived);
    // A restart changes nothing.
    RestartServer();
    Reconnect();
    bob = Connect();
    GetBobsProfile();
    EXPECT_TRUE(GetChatHistory(*bob).empty());

    ada->Send(SetRole(bobId, kAMember));
    bob->Await(kAllianceUpdatePush);
    EXPECT_EQ(GetChatHistory(*bob).size(), 1u);
    Say(*bob, "Thanks", allianceChat);
    EXPECT_EQ(ada->Await<MPChatStruct>(kChatReceived).message, "Thanks");
}

TEST_F(PracticeAlliances, BusyChatDoesNotReplacePublicMessages) {
    constexpr std::size_t maxMessages = 200;
    AddAlliance({{adaId, kALeader}});
    Say(*ada, "Hello");
    for (std::size_t i = 0; i < maxMessages; ++i) Say(*ada, "Welcome", allianceChat);
    EXPECT_EQ(GetChatHistory(*ada).size(), maxMessages + 1);
}

TEST_F(PracticeAlliances, ChatPageContainsLatestMessagesOfBothChats) {
    AddAlliance({{adaId, kALeader}});
    constexpr std::size_t pageSize = 30;
    for (const int32_t channel : {allianceChat, publicChat}) {
        for (std::size_t i = 0; i < pageSize; ++i) {
            Say(*ada, "Good evening", channel);
            ada->Await(kChatReceived);
        }
        Service<host::Clock>().Advance(2);
    }
    EXPECT_EQ(GetChatHistory(*ada).size(), 2 * pageSize);
}

// Shared nest

TEST_F(PracticeAlliances, NestShowsOwnersNewName) {
    AddAlliance({{adaId, kAMember}, {bobId, kALeader}});
    ada->Request(C2SChangeName::Build("Grace"));
    PlaceInNest(*ada, GetEgg(GetProfile()), Def::HatchNestType::Guild);
    const auto update = bob->Await<MPAllianceHatchUpdateStruct>(kAllianceHatchUpdate);
    EXPECT_EQ(update.eggs->at(0)->firstOwnerAlias, "Grace");
}

TEST_F(PracticeAlliances, ReadyEggHatchesWhenOwnerLeaves) {
    AddAlliance({{adaId, kAMember}, {bobId, kALeader}});
    const MPRuvoStruct egg = PlaceInNest(*ada, GetEgg(GetProfile()), Def::HatchNestType::Guild);
    Service<host::Clock>().Advance(6 * hour);
    ada->Send(Remove(adaId));
    EXPECT_EQ(bob->Await<MPAllianceHatchPopStruct>(kAllianceHatchPop).eggsid->at(0), egg.uid);
    EXPECT_EQ(GetEgg(GetProfile()).lastStatus, RuvoStatus::kLocateUnknown);
}

TEST_F(PracticeAlliances, ReadyEggLeavesNestAfterOneDay) {
    AddAlliance({{adaId, kAMember}, {bobId, kAMember}});
    PlaceInNest(*ada, GetEgg(GetProfile()), Def::HatchNestType::Guild);
    ada.reset();
    const auto countEggs = [&] {
        const auto update =
            bob->Request<MPAllianceUpdatePushStruct>(C2SAllianceInfoRequest::Build());
        return std::get<MPAllianceInfo>(*update.allianceInfo).eggs->size();
    };

    Service<host::Clock>().Advance(6 * hour);
    EXPECT_EQ(countEggs(), 1u);
    const auto placeBobsEgg = [&] {
        PlaceInNest(*bob, GetEgg(GetBobsProfile()), Def::HatchNestType::Guild);
    };
    EXPECT_EQ(CatchError(placeBobsEgg), Refused(CapacityReached));

    Service<host::Clock>().Advance(24 * hour);
    EXPECT_EQ(countEggs(), 0u);
    EXPECT_EQ(GetEgg(Reconnect()).lastStatus, RuvoStatus::kLocateUnknown) << "it has hatched";
}

TEST_F(PracticeAlliances, EggReturnsWhenAllianceIsDissolved) {
    AddAlliance({{adaId, kALeader}});
    const MPRuvoStruct egg = PlaceInNest(*ada, GetEgg(GetProfile()), Def::HatchNestType::Guild);
    EXPECT_EQ(egg.hatchTime, practice::Now() + practice::secondsPerHour);
    Service<host::Clock>().Advance(hour / 2);
    ada->Request(C2SAllianceDismissRequest::Build());
    EXPECT_EQ(GetEgg(GetProfile()).lastStatus, RuvoStatus::kLocateEgg);

    const MPRuvoStruct movedEgg = PlaceInNest(*ada, egg, Def::HatchNestType::Self);
    EXPECT_EQ(movedEgg.hatchTime, practice::Now() + practice::secondsPerHour / 2)
        << "only the remaining time is left";
}

// Invalid requests

/// A request that the server should reject, and the reason.
struct InvalidRequest {
    InvalidRequest(std::string_view description,
                   const std::derived_from<OutComeRequest> auto& request,
                   practice::RequestError error)
        : description(description), body(EncodeRequest(request)), error(error) {}

    std::string_view description;
    MessageBody body;
    practice::RequestError error;
};

/// Sends a request, and returns the error with which the server rejects it.
std::string SendInvalidRequest(Peer& peer, const InvalidRequest& request) {
    peer.Send({PacketType::kStreamPacket, request.body});
    return CatchError([&] { peer.Await(kAccountReceived); });
}

/// A fixture with an alliance that is full, and players with different roles in it.
struct PracticeAllianceRoles : PracticeServerTest {
    PracticeAllianceRoles() {
        practice::Alliance fullAlliance = MakeAlliance("full", AllianceInviteMode::kInviteModeAuto);
        const auto addMember = [&](const std::string& id, AllianceRole role) {
            fullAlliance.memberships[id].role = static_cast<int32_t>(role);
        };
        for (const char* const name : {"leader", "deputy", "member", "applicant", "stranger"}) {
            peers[name] = CreatePlayer(name, ids[name]);
        }
        addMember(ids["leader"], kALeader);
        addMember(ids["deputy"], kACoLeader);
        addMember(ids["member"], kAMember);
        addMember(ids["applicant"], kAInReivew);
        const int32_t maxMembers = Service<StaticDataContainer>().GetAllianceData()[1].member;
        for (int32_t i = 3; i < maxMembers; ++i) addMember(std::to_string(i), kAMember);
        RunOnServer([&] {
            server->alliances.Add(fullAlliance);
            server->alliances.Add(MakeAlliance("open", AllianceInviteMode::kInviteModeAuto));
            server->alliances.Add(MakeAlliance("private", AllianceInviteMode::kInviteModePrivate));
        });
    }

    static practice::Alliance MakeAlliance(const std::string& id, AllianceInviteMode mode) {
        practice::Alliance alliance;
        alliance.id = id;
        alliance.mode = mode;
        return alliance;
    }
    C2SAllianceUpdateMemberRoleRequest SetRole(const std::string& name, AllianceRole role) const {
        return C2SAllianceUpdateMemberRoleRequest::Build(ids.at(name), role);
    }

    /// The players' IDs and connections, keyed by name.
    std::map<std::string, std::string> ids;
    std::map<std::string, std::unique_ptr<Peer>> peers;
};

TEST_F(PracticeAllianceRoles, LimitAllowedActions) {
    const std::string tallComment = std::string(400, '\n') + "!";
    const MPProfile applicant = LogIn(*peers["applicant"], "applicant", ids["applicant"]);
    const std::pair<std::string, InvalidRequest> cases[] = {
        {"deputy", {"expels a member", SetRole("member", kAUnknown), PermissionDenied}},
        {"deputy", {"demotes the leader", SetRole("leader", kAMember), PermissionDenied}},
        {"deputy", {"appoints a leader", SetRole("member", kALeader), PermissionDenied}},
        {"deputy",
         {"accepts one member too many", SetRole("applicant", kAMember), CapacityReached}},
        {"member",
         {"dissolves the alliance", C2SAllianceDismissRequest::Build(), PermissionDenied}},
        {"member",
         {"edits the introduction",
          C2SAllianceInfoUpdateRequest::Build(
              {{Def::AllianceInfoUpdateFlags::intro, std::string("Mine!")}}),
          PermissionDenied}},
        {"member",
         {"writes a comment that fills the board", C2SAllianceCommentRequest::Build(tallComment),
          InvalidText}},
        {"applicant", {"accepts themselves", SetRole("applicant", kAMember), PermissionDenied}},
        {"applicant",
         {"uses the shared nest",
          C2SHatchEgg::Build(*GetEgg(applicant).uid, Def::HatchNestType::Guild), PermissionDenied}},
        {"leader", {"joins another alliance", C2SAllianceJoinRequest::Build("open"), InvalidState}},
        {"stranger",
         {"joins a full alliance", C2SAllianceJoinRequest::Build("full"), CapacityReached}},
        {"stranger",
         {"joins a private alliance", C2SAllianceJoinRequest::Build("private"), AllianceClosed}},
    };
    for (const auto& [actor, request] : cases) {
        EXPECT_EQ(SendInvalidRequest(*peers[actor], request), Refused(request.error))
            << "the " << actor << " " << request.description;
    }
}

std::map<std::string, std::string> ReadAllFiles(const std::filesystem::path& folder) {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file()) files[entry.path()] = *host::ReadFile(entry.path());
    }
    return files;
}

/// A fixture whose accounts are prepared so that each invalid request has exactly one fault.
struct PracticeValidation : TwoPlayersTest {
    PracticeValidation() {
        for (const std::string& id : {adaId, bobId}) {
            ChangeAccount(id, [](practice::Account& account) {
                FinishTutorial(account);
                MPRuvoStruct ruvo = practice::MakeRuvo(1, "", RuvoStatus::kLocateAuctions);
                ruvo.lastInteractionTime = practice::Now();
                account.profile.ruvos->push_back(ruvo);
                account.profile.myAuctionItems->push_back({ruvo.uid, 1});
            });
        }
        ChangeAccount(adaId, [](practice::Account& account) {
            MPProfile& profile = account.profile;
            profile.finishPopupTutorial = {{potionTutorial, breedingTutorial}};
            profile.lastCoupleRecord = {"another egg", Def::maxRerolls, false, {{}}, {{}}, {{}}};
            profile.coupleRuvoCapacity = 0;
            profile.ruvos->at(0)->lifePoint = 0;
            profile.ruvos->push_back(practice::MakeRuvo(1, "ada", RuvoStatus::kLocateHatch));
            profile.ruvos->back()->hatchTime = practice::Now() + practice::secondsPerHour;
        });
        const MPProfile me = GetProfile(), other = GetBobsProfile();
        const auto getUid = [](const MPProfile& profile, std::size_t index) {
            return *profile.ruvos->at(index)->uid;
        };
        tiredRuvo = getUid(me, 0);
        restedRuvo = getUid(me, 1);
        egg = getUid(me, 3);
        offeredRuvo = getUid(me, 4);
        hatchingEgg = getUid(me, 5);
        bobsRuvo = getUid(other, 0);
        bobsOfferedRuvo = getUid(other, 4);
    }

    /// Sends Ada's requests. Expects that the server rejects each one, and changes nothing.
    void ExpectRejection(std::initializer_list<InvalidRequest> requests) {
        const auto initialFiles = ReadAllFiles(folder);
        const std::string initialState = ServerState();
        for (const InvalidRequest& request : requests) {
            SCOPED_TRACE(request.description);
            EXPECT_EQ(SendInvalidRequest(*ada, request), Refused(request.error));
            EXPECT_EQ(ReadAllFiles(folder), initialFiles);
            EXPECT_EQ(ServerState(), initialState);
        }
    }

    static constexpr int32_t potionTutorial = 1, breedingTutorial = 2, firstTeam = 0,
                             unknownId = 99;
    std::string tiredRuvo, restedRuvo, egg, hatchingEgg, offeredRuvo, bobsRuvo, bobsOfferedRuvo;
};

TEST_F(PracticeValidation, InvalidCreatureRequestsHaveNoEffect) {
    ExpectRejection({
        {"level up for the wrong price", C2SRuvoLevelUp::Build(1, tiredRuvo), WrongPrice},
        {"level up Bob's creature", C2SRuvoLevelUp::Build(24, bobsRuvo), UnknownObject},
        {"level up an egg", C2SRuvoLevelUp::Build(24, egg), InvalidState},
        {"release Bob's creature", C2SRuvoSellRequest::Build({egg, bobsRuvo}), UnknownObject},
        {"release nothing", C2SRuvoSellRequest{{kPetSell}, {}}, InvalidState},
        {"release a member of a team", C2SRuvoSellRequest::Build({egg, tiredRuvo}), InvalidState},
        {"transfer an unknown species", C2STransferPet::Build(1, 1, 1, 1, 1, unknownId),
         UnknownObject},
    });
}

TEST_F(PracticeValidation, InvalidBreedingRequestsHaveNoEffect) {
    constexpr int32_t ownCreature = 0, singleUsePartner = 1, noTrend = 0, leftTrend = -50;
    constexpr int32_t otherSpeciesSkill = 40, unknownAttribute = -7;
    const auto breedWith = [&](const std::string& ruvo, int32_t trend = noTrend,
                               const std::vector<int32_t>& lockedSkills = {},
                               const std::vector<int32_t>& lockedAttributes = {}) {
        return C2SCouple::Build(tiredRuvo, ownCreature, ruvo, ownCreature, trend, lockedSkills,
                                lockedAttributes);
    };
    ExpectRejection({
        {"breed a creature with itself", breedWith(tiredRuvo), InvalidState},
        {"breed with Bob's creature", breedWith(bobsRuvo), UnknownObject},
        {"breed with an unknown partner",
         C2SCouple::Build(tiredRuvo, ownCreature, bobsRuvo, singleUsePartner, noTrend, {}, {}),
         UnknownObject},
        {"choose a trend without stones", breedWith(restedRuvo, leftTrend), InsufficientFunds},
        {"lock an attribute without a trend", breedWith(restedRuvo, noTrend, {}, {0}),
         InvalidState},
        {"lock a skill that no parent has", breedWith(restedRuvo, leftTrend, {otherSpeciesSkill}),
         InvalidState},
        {"lock an attribute that doesn't exist",
         breedWith(restedRuvo, leftTrend, {}, {unknownAttribute}), InvalidState},
        {"repeat the breeding tutorial", C2SPetAdvCoupleTutorialRequest::Build(breedingTutorial),
         InvalidState},
        {"reroll an old egg", C2SCoupleRegenerateAttributeRequest::Build(egg), InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidHatchingRequestsHaveNoEffect) {
    ExpectRejection({
        {"hatch an egg outside a nest", C2SRuvoStatusUpdate::Build(egg), InvalidState},
        {"use a shared nest without an alliance",
         C2SHatchEgg::Build(egg, Def::HatchNestType::Guild), NotInAlliance},
        {"use the tutorial's boost again",
         C2SHatchBoost::Build(hatchingEgg, Def::HatchBoostType::Tutorial), InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidItemRequestsHaveNoEffect) {
    ExpectRejection({
        {"use a missing potion", C2SPetUsePotionRequest::Build(tiredRuvo, Def::LpPotion),
         InsufficientFunds},
        {"give a rested creature a potion",
         C2SPetUsePotionRequest::Build(restedRuvo, Def::LpPotion), InvalidState},
        {"use coins as a potion", C2SPetUsePotionRequest::Build(tiredRuvo, Def::CoinItemId),
         InvalidState},
        {"use a missing shield", C2SUseItem::Build(shield), InsufficientFunds},
        {"use coins as a shield", C2SUseItem::Build(Def::CoinItemId), InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidTradesHaveNoEffect) {
    constexpr int32_t coinOffer = 4, unknownOffer = 0;
    ExpectRejection({
        {"sell for a negative price", C2SAuctionSellItem::Build({tiredRuvo, -5}), WrongPrice},
        {"sell an egg", C2SAuctionSellItem::Build({egg, 5}), InvalidState},
        {"sell a member of a team", C2SAuctionSellItem::Build({tiredRuvo, 5}), InvalidState},
        {"sell Bob's creature", C2SAuctionSellItem::Build({bobsRuvo, 5}), UnknownObject},
        {"buy a creature that isn't for sale", C2SAuctionBuyItem::Build(bobsRuvo), Sold},
        {"buy one's own creature", C2SAuctionBuyItem::Build(offeredRuvo), InvalidState},
        {"buy a creature without room", C2SAuctionBuyItem::Build(bobsOfferedRuvo), CapacityReached},
        {"withdraw an egg", C2SAuctionCancelSellItem::Build(egg), InvalidState},
        {"buy a negative amount", C2SBuyItem::Build(coinOffer, -3), InvalidState},
        {"buy more than one can afford", C2SBuyItem::Build(coinOffer, 99), InsufficientFunds},
        {"buy an unknown offer", C2SBuyItem::Build(unknownOffer, 1), InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidClaimsHaveNoEffect) {
    ExpectRejection({
        {"claim the reward of an open quest",
         C2SQuestClaimRewardRequest::Build(dailyVictories, dailyQuests), InvalidState},
        {"claim the reward of an unknown contest", C2SSPRankingClaimRequest::Build(unknownId),
         InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidBattleRequestsHaveNoEffect) {
    constexpr int32_t lockedLevel = 105, missingTeam = 4, withVideo = 0;
    ExpectRejection({
        {"enter a locked level", C2SEnterDungeonRequest::Build(lockedLevel, {}, firstTeam),
         InvalidState},
        {"enter a level without a team", C2SEnterDungeonRequest::Build(firstLevel, {}, missingTeam),
         InvalidTeam},
        {"use a missing boost",
         C2SEnterDungeonRequest::Build(firstLevel, {Def::DoubleExpMoney}, firstTeam),
         InsufficientFunds},
        {"use a boost twice",
         C2SEnterDungeonRequest::Build(firstLevel, {Def::DoubleExpMoney, Def::DoubleExpMoney},
                                       firstTeam),
         InvalidState},
        {"win without a battle",
         C2SFinishDungeonRequest::Build(NetFinishStatus::Win, {9}, allStars, 3, 9, 9),
         InvalidState},
        {"invade a player who hasn't been found",
         C2SLobbyEnterAggressionRequest::Build(bobId, firstTeam), InvalidState},
        {"win without an invasion", C2SFinishAggressionRequest::Build(NetFinishStatus::Win, {9}),
         InvalidState},
        {"rescue a free creature", C2SEnterResqueRequest::Build(bobsRuvo, firstTeam), AlreadyFree},
        {"shorten the captivity of an egg", C2SRedeuceKidnapRequest::Build(egg, withVideo),
         InvalidState},
    });
}

TEST_F(PracticeValidation, InvalidAllianceRequestsHaveNoEffect) {
    constexpr auto mode = AllianceInviteMode::kInviteModeAuto;
    ExpectRejection({
        {"found an alliance without enough coins",
         C2SAllianceCreateRequest::Build("A", mode, {1, 2, 3, 4, 5, 6}, ""), InsufficientFunds},
        {"dissolve no alliance", C2SAllianceDismissRequest::Build(), NotInAlliance},
        {"donate without an alliance", C2SAllianceSkillDonateRequest::Build(1, 100), NotInAlliance},
    });
}

}  // namespace
}  // namespace ruvo
