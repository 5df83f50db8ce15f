/*
 * Plays through the life of creatures on a practice server: transfer, levelling up, healing,
 * release, hatching and breeding. The fixtures wrap the requests that their tests repeat, and edit
 * Ada's account on the server with ChangeAccount where playing up to a situation would take too
 * long. The tests then compare the server's response, or a newly requested profile, with values
 * that were read before the action or computed by the shared price and grade functions.
 */
#include <gmock/gmock.h>

#include "base/Numbers.h"
#include "definitions/CoupleCostCalculator.h"
#include "tests/practice/Actions.h"

namespace ruvo {
namespace {

using namespace std::chrono_literals;
using enum practice::RequestError;
using testing::Pair;
using testing::UnorderedElementsAre;

struct PracticeCreatures : OnePlayerTest {
    /// Transfers a creature from the previous game, in which it was identified by `number`.
    void Transfer(int32_t number) {
        constexpr int32_t species = 1;
        ada.Request(C2STransferPet::Build(1, 1, 1, 1, number, species));
    }
    /// Adds an egg to Ada's account, and returns it.
    MPRuvoStruct AddEgg() {
        constexpr int32_t species = 7;
        const MPRuvoStruct egg = practice::MakeRuvo(species, "ada", RuvoStatus::kLocateEgg);
        ChangeAccount(ada,
                      [&](practice::Account& account) { account.profile.ruvos->push_back(egg); });
        // The account got a copy, so this egg has the same uid and can be used in requests.
        return egg;
    }
    /// Gives one of Ada's creatures a potion. The response contains the number of potions left.
    MPItemUsedStruct UsePotion(std::size_t creature) {
        const NullableText uid = ada.GetProfile().ruvos->at(creature)->uid;
        return ada.Request<MPItemUsedStruct>(C2SPetUsePotionRequest::Build(*uid, Def::LpPotion));
    }
};

TEST_F(PracticeCreatures, LevelUpCostsDisplayedPrice) {
    const MPProfile me = ada.GetProfile();
    const MPRuvoStruct& ruvo = *me.ruvos->at(0);
    // The price depends on the species and the experience before the level-up. If there is no
    // price, value() throws and the test fails.
    const int32_t displayedPrice = Def::FindLevelUpCost(GetSpecies(ruvo), ruvo.exp).value();
    EXPECT_EQ(LevelUp(ada, ruvo).money, me.money - displayedPrice);
}

TEST_F(PracticeCreatures, LevelUpReachesStartOfNextLevel) {
    constexpr int32_t starterLevel = 5;
    const MPRuvoStruct ruvo = *ada.GetProfile().ruvos->at(0);
    // The creature moves from level 5 to exactly the experience at which level 6 starts.
    EXPECT_EQ(LevelUp(ada, ruvo).exp, GetSpecies(ruvo).GetRequiredExp(starterLevel + 1));
}

TEST_F(PracticeCreatures, ReleasedEggIsExchangedForCoins) {
    constexpr int32_t coins = 100;
    const MPProfile me = ada.GetProfile();
    const auto result = ada.Request<MPRuvoSellStruct>(C2SRuvoSellRequest::Build({GetEgg(me).uid}));
    EXPECT_EQ(result.money, me.money + coins);
    EXPECT_EQ(ada.GetProfile().ruvos->size(), me.ruvos->size() - 1);
}

TEST_F(PracticeCreatures, SeveralCreaturesArriveFromPreviousGame) {
    const std::size_t initialCount = ada.GetProfile().ruvos->size();
    Transfer(1);
    Transfer(2);
    EXPECT_EQ(ada.GetProfile().ruvos->size(), initialCount + 2);
}

TEST_F(PracticeCreatures, SameCreatureIsNotTransferredTwice) {
    Transfer(1);
    EXPECT_EQ(CatchError([&] { Transfer(1); }), Refused(InvalidState));
}

TEST_F(PracticeCreatures, OnlyFirstPotionForExhaustedCreatureIsFree) {
    constexpr std::size_t tired = 0, exhausted = 1, alsoExhausted = 2;
    ChangeAccount(ada, [](practice::Account& account) {
        // Of three potions, the tired creature uses one, which leaves 2. It still has a life
        // point, so it neither gets a free potion nor uses up the offer. The first exhausted
        // creature leaves the count at 2, and the second one pays again, which leaves 1.
        account.AddItem({Def::LpPotion, 3, {}, {}});
        account.profile.ruvos->at(tired)->lifePoint = 1;
        account.profile.ruvos->at(exhausted)->lifePoint = 0;
        account.profile.ruvos->at(alsoExhausted)->lifePoint = 0;
    });
    EXPECT_EQ(UsePotion(tired).item->itemquantity, 2);
    EXPECT_EQ(UsePotion(exhausted).item->itemquantity, 2) << "this one should be free";
    EXPECT_EQ(UsePotion(alsoExhausted).item->itemquantity, 1);
}

TEST_F(PracticeCreatures, NestsHoldFourEggs) {
    constexpr auto ownNest = Def::HatchNestType::Self;
    for (int i = 0; i < 4; ++i) PlaceInNest(ada, AddEgg(), ownNest);
    const MPRuvoStruct fifthEgg = AddEgg();
    EXPECT_EQ(CatchError([&] { PlaceInNest(ada, fifthEgg, ownNest); }), Refused(CapacityReached));
}

/// A fixture in which one of Ada's eggs is in her nest. It hatches after an hour.
struct PracticeHatching : OnePlayerTest {
    MPRuvoHatchBoostStruct Boost(Def::HatchBoostType type) {
        return ada.Request<MPRuvoHatchBoostStruct>(C2SHatchBoost::Build(*egg.uid, type));
    }
    MPRuvoStruct Hatch() {
        ada.Send(C2SRuvoStatusUpdate::Build(*egg.uid));
        return AwaitRuvo(ada);
    }

    // Initialised after the base class, so Ada already exists. This is the egg as the server
    // returned it from the nest, with the original hatching time that later boosts are compared
    // with.
    const MPRuvoStruct egg = PlaceInNest(ada, GetEgg(ada.GetProfile()), Def::HatchNestType::Self);
};

TEST_F(PracticeHatching, TakesOneHour) {
    AdvanceClock(59min);
    EXPECT_EQ(CatchError([&] { Hatch(); }), Refused(InvalidState));
    // The refused attempt must leave the egg in the nest. After 59 + 1 minutes the hour is over,
    // and the boundary itself already counts as ready.
    AdvanceClock(1min);
    EXPECT_EQ(Hatch().lastStatus, RuvoStatus::kLocateUnknown) << "the creature should be at home";
}

TEST_F(PracticeHatching, VideoShortensTime) {
    // The setting is a float, but hatching times are whole numbers, so the fraction is dropped
    // before the subtraction.
    const float skippedTime = Service<StaticDataContainer>().GetGMSetting("HatchVideoSkipTime");
    EXPECT_EQ(Boost(Def::HatchBoostType::Video).egg->hatchTime,
              egg.hatchTime - Truncate(skippedTime));
}

TEST_F(PracticeHatching, GemsReplaceRemainingTime) {
    const int32_t initialGems = ada.GetProfile().gems;
    AdvanceClock(30min);
    // Half of the hour has passed, so only the other half has to be paid for. The price is looked
    // up by the remaining seconds.
    const int32_t priceForHalfHour = Def::FindBoostCost(practice::secondsPerHour / 2).value();
    EXPECT_EQ(Boost(Def::HatchBoostType::Gem).gems, initialGems - priceForHalfHour);
    // The clock hasn't been advanced since the boost, so the egg is ready because of the gems.
    EXPECT_EQ(Hatch().lastStatus, RuvoStatus::kLocateUnknown) << "the creature should be at home";
}

TEST_F(PracticeHatching, ReadyEggCostsNoGems) {
    const int32_t initialGems = ada.GetProfile().gems;
    AdvanceClock(2h);
    EXPECT_EQ(Boost(Def::HatchBoostType::Gem).gems, initialGems);
}

/// A fixture in which Ada has two parents and everything that breeding costs.
struct PracticeBreeding : OnePlayerTest {
    // If locks were free, a price that forgets them would pass the tests, so the constructor sets
    // fees. It reads the parents back only after its changes, so left and right contain the new
    // attributes.
    PracticeBreeding() {
        // In the real data, locks cost no gems.
        ReplaceStaticData(
            ReadStaticData({{"CoupleGemFee_skillkeep_sum2", 8}, {"CoupleGemFee_statkeep1", 5}}));
        ChangeAccount(ada, [](practice::Account& account) {
            auto& ruvos = *account.profile.ruvos;
            // The left parent has the best HP, and the right one the best ability defence.
            practice::SetAttributeShifts(*ruvos.at(0), {bestHp, 3, 2, 1, 0});
            practice::SetAttributeShifts(*ruvos.at(1), {1, 2, 3, 4, bestAbilityDefence});
            for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone}) {
                account.AddItem({stone, initialStones, {}, {}});
            }
            account.profile.money = account.profile.gems = 10'000;
            // Eggs don't require room for partners.
            account.profile.coupleRuvoCapacity = 0;
        });
        const MPProfile me = ada.GetProfile();
        left = *me.ruvos->at(0);
        right = *me.ruvos->at(1);
        // The last two skills of the species. The braces select the vector's range constructor,
        // and the species needs at least two skills for the range to be valid.
        lockedSkills = {GetSpecies(left).skillList.end() - lockedSkillCount,
                        GetSpecies(left).skillList.end()};
    }

    /// Breeds an egg that takes after the left parent. Locks two of its skills and its attack.
    MPCoupleStruct Breed() {
        // A negative trend favours the left parent. The trend, the two skills and the attribute
        // given here must match trendCount, lockedSkillCount and lockedAttributeCount, from which
        // the tests compute prices.
        constexpr int32_t ownCreature = 0, leftTrend = -50;
        return ada.Request<MPCoupleStruct>(
            C2SCouple::Build(*left.uid, ownCreature, *right.uid, ownCreature, leftTrend,
                             lockedSkills, {Def::ConvertToServerAttr(Def::RuvoAttributeType::AD)}));
    }
    MPRerollStruct Reroll(const MPRuvoStruct& egg) {
        return ada.Request<MPRerollStruct>(C2SCoupleRegenerateAttributeRequest::Build(*egg.uid));
    }
    /// Breeds an egg and rerolls it more often than usually allowed, because each roll is random.
    /// Returns the egg after each roll.
    std::vector<MPRuvoStruct> BreedAndReroll() {
        constexpr int32_t rerolls = 50;
        std::vector<MPRuvoStruct> eggs = {*Breed().egg};
        ChangeAccount(ada, [](practice::Account& account) {
            // This is the number of rerolls left, stored with the last breeding, so it has to be
            // raised after Breed.
            account.profile.lastCoupleRecord->rerollCount = rerolls;
        });
        for (int32_t i = 0; i < rerolls; ++i) {
            // All rolls change the same egg, so the uid of the first result stays valid. The
            // vector ends up with 51 eggs: the bred one and 50 rerolled ones.
            Reroll(eggs.front());
            eggs.push_back(AwaitRuvo(ada));
        }
        return eggs;
    }

    static constexpr int32_t bestHp = 20, bestAbilityDefence = 19, initialStones = 5;
    /// The choices made by `Breed`, which determine the price.
    static constexpr int32_t trendCount = 1, lockedSkillCount = 2, lockedAttributeCount = 1;
    MPRuvoStruct left, right;
    std::vector<int32_t> lockedSkills;
};

TEST_F(PracticeBreeding, ParentKeepsLastLifePoint) {
    // Breeding would cost the right parent its last point of maxLifePoint, so the server has to
    // refuse.
    ChangeAccount(
        ada, [](practice::Account& account) { account.profile.ruvos->at(1)->maxLifePoint = 1; });
    EXPECT_EQ(CatchError([&] { Breed(); }), Refused(InvalidState));
}

TEST_F(PracticeBreeding, CostsDisplayedPrice) {
    using namespace CoupleCostCalculator;
    const MPProfile me = ada.GetProfile();
    const auto result = Breed();
    EXPECT_EQ(result.money,
              me.money - GetCoupleCostCoin(trendCount, lockedSkillCount, lockedAttributeCount));
    EXPECT_EQ(result.gems,
              me.gems - GetCoupleCostGem(trendCount, lockedSkillCount, lockedAttributeCount));
}

TEST_F(PracticeBreeding, EachChoiceCostsStone) {
    const auto stones = *Breed().items;
    std::map<int32_t, int32_t> stonesLeft;
    for (const auto& stone : stones) stonesLeft[stone->itemType] = stone->itemquantity;
    // With five stones of each kind, 4 DNA stones, 3 skill stones and 4 attribute stones are left.
    EXPECT_THAT(stonesLeft,
                UnorderedElementsAre(Pair(Def::DNAStone, initialStones - trendCount),
                                     Pair(Def::SkillStone, initialStones - lockedSkillCount),
                                     Pair(Def::AttrStone, initialStones - lockedAttributeCount)));
}

TEST_F(PracticeBreeding, EggInheritsBestAttributeOfEachParent) {
    ChangeAccount(ada, [&](practice::Account& account) {
        account.GetRuvo(right.uid).id = left.id;  // Other species have other limits.
    });
    for (const MPRuvoStruct& egg : BreedAndReroll()) {
        EXPECT_EQ(egg.hpShift, bestHp) << "from the left parent";
        EXPECT_EQ(egg.abilityDefenseShift, bestAbilityDefence) << "from the right parent";
    }
}

TEST_F(PracticeBreeding, EggOfOtherSpeciesInheritsGradeInsteadOfValue) {
    using enum Def::RuvoCrownLv;
    const auto getGrade = [](int32_t abilityDefence, const MPRuvoStruct& ruvo) {
        return Def::GetAttributeCrownLv(abilityDefence, GetSpecies(ruvo).rankMr);
    };
    const MPRuvoStruct egg = *Breed().egg;
    // These two checks guard the premise: 19 is Bronze for the right parent's species but Silver
    // for the egg's. If the data changes, the test stops here instead of passing without meaning.
    ASSERT_EQ(getGrade(bestAbilityDefence, right), Bronze);
    ASSERT_EQ(getGrade(bestAbilityDefence, egg), Silver) << "the same value should be better";
    EXPECT_EQ(getGrade(egg.abilityDefenseShift, egg), Bronze) << "the player has seen this grade";
}

TEST_F(PracticeBreeding, EggTakesAfterPreferredParent) {
    const RuvoData& species = GetSpecies(left);
    for (const MPRuvoStruct& egg : BreedAndReroll()) {
        EXPECT_EQ(egg.id, species.id);
        EXPECT_THAT(*egg.skillIds, testing::IsSubsetOf(species.skillList));
    }
}

TEST_F(PracticeBreeding, EggInheritsLockedSkills) {
    for (const MPRuvoStruct& egg : BreedAndReroll())
        EXPECT_THAT(*egg.skillIds, testing::IsSupersetOf(lockedSkills));
}

TEST_F(PracticeBreeding, LockedAttributeStaysGold) {
    const std::vector<MPRuvoStruct> eggs = BreedAndReroll();
    // The first egg sets the value. A reroll must repeat it exactly, not just stay within the same
    // grade.
    const int32_t attack = eggs.front().attackShift;
    EXPECT_EQ(Def::GetAttributeCrownLv(attack, GetSpecies(left).rankAd), Def::RuvoCrownLv::Gold);
    EXPECT_THAT(eggs, testing::Each(testing::Field(&MPRuvoStruct::attackShift, attack)));
}

TEST_F(PracticeBreeding, RerollCostsDisplayedPrice) {
    const auto breedingResult = Breed();
    const auto displayedPrice =
        CoupleCostCalculator::GetRerollCostGem(trendCount, lockedSkillCount, lockedAttributeCount);
    EXPECT_EQ(Reroll(*breedingResult.egg).gems, breedingResult.gems - displayedPrice.value());
}

TEST_F(PracticeBreeding, EggCanBeRerolledThreeTimes) {
    const MPRuvoStruct egg = *Breed().egg;
    for (int i = 0; i < 3; ++i) Reroll(egg);
    EXPECT_EQ(CatchError([&] { Reroll(egg); }), Refused(InvalidState));
}

TEST_F(PracticeBreeding, EggCanBeKeptAfterLastReroll) {
    const MPRuvoStruct egg = *Breed().egg;
    // Uses up all rerolls. Confirming must still work then, although a fourth reroll would be
    // refused.
    for (int i = 0; i < 3; ++i) Reroll(egg);
    EXPECT_NO_THROW(ada.Request(C2SCoupleAttributeConfirmRequest::Build(*egg.uid)));
}

}  // namespace
}  // namespace ruvo
