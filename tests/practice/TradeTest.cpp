#include <gmock/gmock.h>

#include "definitions/rows/Items.h"
#include "definitions/rows/Social.h"
#include "practice-server/Fighters.h"
#include "tests/practice/Actions.h"

namespace ruvo {
namespace {

using namespace std::chrono_literals;
using enum practice::RequestError;
using testing::AllOf;
using testing::AnyOf;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// Shop

/// IDs of items.
constexpr int32_t plainEgg = 3, castle = 43, smallShield = 55;

struct PracticeShop : OnePlayerTest {
    static constexpr int32_t offer = 1, price = 7;
    /// Replaces all offers in the shop by one, which costs `price` gems.
    void OfferItem(int32_t item, int32_t amount = 1) {
        constexpr auto gems = static_cast<int32_t>(Def::CurrencyType::Gem);
        Json tables = GetStaticData();
        tables["shopData"] = {{{"id", offer},
                               {"items", {{{"id", item}, {"amount", amount}}}},
                               {"cost", price},
                               {"costType", gems}}};
        ReplaceStaticData(tables);
    }
    MPShopBuyStruct Buy(int32_t amount = 1) {
        return ada.Request<MPShopBuyStruct>(C2SBuyItem::Build(offer, amount));
    }
    MPItemUsedStruct UseShield() {
        return ada.Request<MPItemUsedStruct>(C2SUseItem::Build(smallShield));
    }
    /// Limits the number of creatures and eggs that Ada has room for.
    void LimitRoom(std::size_t count) {
        ChangeAccount(ada, [&](practice::Account& account) {
            account.profile.ruvoCapacity =
                static_cast<int32_t>(account.profile.ruvos->size() + count);
        });
    }
};

TEST_F(PracticeShop, PurchaseCostsPriceOfEachItem) {
    OfferItem(smallShield);
    const int32_t initialGems = ada.GetProfile().gems;
    EXPECT_EQ(Buy(2).gems, initialGems - 2 * price);
}

TEST_F(PracticeShop, CastleIncreasesCapacityUpToMaximum) {
    constexpr int32_t increase = 5, maxCapacity = 200;
    OfferItem(castle);
    ChangeAccount(ada, [](practice::Account& account) {
        account.profile.ruvoCapacity = maxCapacity - 2 * increase;
    });
    Buy(2);
    EXPECT_EQ(ada.GetProfile().ruvoCapacity, maxCapacity);
    EXPECT_EQ(CatchError([&] { Buy(); }), Refused(CapacityReached));
}

TEST_F(PracticeShop, ResponseContainsTotalAmountOfItem) {
    OfferItem(smallShield);
    EXPECT_EQ(Buy(2).items->at(0)->itemquantity, 2);
    EXPECT_EQ(Buy(1).items->at(0)->itemquantity, 3);
}

TEST_F(PracticeShop, SecondShieldExtendsFirst) {
    constexpr int64_t duration = 2 * practice::secondsPerHour;
    OfferItem(smallShield);
    Buy(2);
    EXPECT_EQ(UseShield().shieldTimeStamp, practice::Now() + duration);
    EXPECT_EQ(UseShield().shieldTimeStamp, practice::Now() + 2 * duration);
}

TEST_F(PracticeShop, ShieldIsUsedOnce) {
    OfferItem(smallShield);
    Buy();
    UseShield();
    EXPECT_EQ(CatchError([&] { UseShield(); }), Refused(InsufficientFunds));
}

/// Returns the ID of the item that contains an egg of this grade.
int32_t GetEggItem(int32_t grade) {
    return plainEgg + grade - 1;
}

int32_t GetGrade(const MPRuvoStruct& egg) {
    const int32_t shifts[] = {egg.hpShift, egg.attackShift, egg.abilityAttackShift,
                              egg.defenseShift, egg.abilityDefenseShift};
    return Def::FindEggRate(shifts, egg.id);
}

TEST_F(PracticeShop, EggsHaveGradeOfItem) {
    for (int32_t grade = 1; grade <= 5; ++grade) {
        OfferItem(GetEggItem(grade));
        EXPECT_EQ(GetGrade(*Buy().items->at(0)->eggData2), grade);
    }
}

TEST_F(PracticeShop, PackageContainsSeveralEggs) {
    OfferItem(plainEgg, 2);
    const std::size_t initialCount = ada.GetProfile().ruvos->size();
    const auto eggs = *Buy().items;
    ASSERT_EQ(eggs.size(), 2u);
    EXPECT_EQ(eggs[0]->eggData2->lastStatus, RuvoStatus::kLocateEgg);
    EXPECT_EQ(eggs[1]->eggData2->lastStatus, RuvoStatus::kLocateEgg);
    EXPECT_EQ(ada.GetProfile().ruvos->size(), initialCount + 2);
}

TEST_F(PracticeShop, EggsAreNotSoldWithoutRoomForAll) {
    OfferItem(plainEgg, 2);
    LimitRoom(1);
    const MPProfile me = ada.GetProfile();
    EXPECT_EQ(CatchError([&] { Buy(); }), Refused(CapacityReached));
    EXPECT_EQ(ada.GetProfile().ruvos->size(), me.ruvos->size());
    EXPECT_EQ(ada.GetProfile().gems, me.gems);
}

TEST_F(PracticeShop, PartnersNeedNoRoomForCreatures) {
    constexpr int32_t partner = 33;
    OfferItem(partner);
    LimitRoom(0);
    Buy();
    EXPECT_EQ(ada.GetProfile().onceRuvos->size(), 1u);
}

TEST_F(PracticeShop, CreaturesAndPartnersHaveSpeciesOfItem) {
    constexpr int32_t creatureOfSpecies2 = 12, partnerOfSpecies3 = 33;
    OfferItem(creatureOfSpecies2);
    EXPECT_EQ(Buy().items->at(0)->eggData2->id, 2);
    OfferItem(partnerOfSpecies3);
    EXPECT_EQ(Buy().items->at(0)->eggData->id, 3);
}

/// Returns the static data without most species, because other servers' tables have gaps.
Json GetStaticDataWithTwoSpecies() {
    Json tables = GetStaticData();
    Json& species = tables["ruvoDatas"];
    for (std::size_t id = 3; id < species.size(); ++id) species[id] = Json::object();
    return tables;
}

TEST_F(PracticeShop, EggsContainOnlyDefinedSpecies) {
    ReplaceStaticData(GetStaticDataWithTwoSpecies());
    // The species are random.
    for (int i = 0; i < 20; ++i) {
        EXPECT_THAT(practice::MakeItem(plainEgg, 1, "ada").eggData2->id, AnyOf(1, 2));
    }
}

// Gifts

struct PracticeGifts : OnePlayerTest {
    /// Gives Ada some items as the reward of the next day, and opens the mail that contains them.
    void ReceiveDailyReward(int32_t item, int32_t amount) {
        Json tables = GetStaticData();
        tables["dailyRewardData"] = {{{"id", 1}, {"itemid", item}, {"quantity", amount}}};
        ReplaceStaticData(tables);
        AdvanceClock(day);
        OpenMail(ada.GetProfile().mails->back());
    }
    /// Returns the items that the mail contained.
    std::vector<std::optional<MPItemInstance>> OpenMail(const MPMail& mail) {
        return *ada.Request<MPMailClaimStruct>(C2SMailClaimRequest::Build({mail.uid})).claimeditems;
    }
};

TEST_F(PracticeGifts, NeedNoRoom) {
    const std::size_t initialCount = ada.GetProfile().ruvos->size();
    ChangeAccount(ada, [](practice::Account& account) { account.profile.ruvoCapacity = 0; });
    ReceiveDailyReward(plainEgg, 2);
    EXPECT_EQ(ada.GetProfile().ruvos->size(), initialCount + 2);
}

TEST_F(PracticeGifts, CanIncreaseCapacity) {
    constexpr int32_t increase = 5;
    const int32_t initialCapacity = ada.GetProfile().ruvoCapacity;
    ReceiveDailyReward(castle, 1);
    EXPECT_EQ(ada.GetProfile().ruvoCapacity, initialCapacity + increase);
}

TEST_F(PracticeGifts, NeverExpire) {
    const MPMail firstReward = ada.GetProfile().mails->at(0);
    AdvanceClock(60 * day);
    ada.Reconnect();
    EXPECT_EQ(OpenMail(firstReward).size(), 1u);
}

TEST_F(PracticeGifts, LoseExpiryDateFromEarlierVersions) {
    const MPMail firstReward = ada.GetProfile().mails->at(0);
    ChangeAccount(ada, [](practice::Account& account) {
        account.profile.mails->at(0).expiredate = practice::Now() - practice::secondsPerHour;
    });
    RestartServer();
    ada.Reconnect();
    EXPECT_EQ(OpenMail(firstReward).size(), 1u);
}

TEST_F(PracticeGifts, CoinsAreAddedToBalance) {
    const int32_t initialMoney = ada.GetProfile().money;
    ReceiveDailyReward(Def::CoinItemId, 300);
    EXPECT_EQ(ada.GetProfile().money, initialMoney + 300);
}

TEST_F(PracticeGifts, AreClaimedOnce) {
    const MPMail firstReward = ada.GetProfile().mails->at(0);
    EXPECT_EQ(OpenMail(firstReward).size(), 1u);
    EXPECT_EQ(OpenMail(firstReward).size(), 0u);
    EXPECT_TRUE(ada.GetProfile().mails->empty());
}

// Market

/// Returns the amounts that a player has received for sold creatures.
std::vector<int32_t> GetProceeds(const MPProfile& profile) {
    std::vector<int32_t> proceeds;
    for (const MPMail& mail : *profile.mails) {
        if (mail.title == "mail/sold/title") proceeds.push_back(mail.items->front()->itemquantity);
    }
    return proceeds;
}

std::vector<std::string> GetUids(const std::vector<MPAuctionSellerStruct>& offers) {
    std::vector<std::string> uids;
    for (const MPAuctionSellerStruct& offer : offers) uids.push_back(*offer.snapshot->uid);
    return uids;
}

/// A fixture in which both players can sell their creatures.
struct PracticeMarket : TwoPlayersTest {
    PracticeMarket() {
        // Members of a team can't be sold.
        for (Player* player : {&ada, &bob}) player->Request(C2STeamEdit::Build({}));
        const MPProfile adasProfile = ada.GetProfile();
        adasRuvo = *adasProfile.ruvos->at(0)->uid;
        adasOtherRuvo = *adasProfile.ruvos->at(1)->uid;
        bobsRuvo = *bob.GetProfile().ruvos->at(0)->uid;
    }

    static MPAuctionSellItemStruct Offer(Player& seller, const std::string& ruvo,
                                         int32_t price = defaultPrice) {
        return seller.Request<MPAuctionSellItemStruct>(C2SAuctionSellItem::Build({ruvo, price}));
    }
    static MPAuctionSellItemStruct Withdraw(Player& seller, const std::string& ruvo) {
        return seller.Request<MPAuctionSellItemStruct>(C2SAuctionCancelSellItem::Build(ruvo));
    }
    static MPAuctionBuyItemStruct Buy(Player& buyer, const std::string& ruvo) {
        return buyer.Request<MPAuctionBuyItemStruct>(C2SAuctionBuyItem::Build(ruvo));
    }
    /// Makes the running contest count sold creatures.
    void StartSalesContest() {
        Json tables = GetStaticData();
        for (Json& contest : tables["spRankingSchedules"]) {
            contest["type"] = static_cast<int32_t>(Def::SPRankingType::MarketSoldRuvo);
        }
        ReplaceStaticData(tables);
    }
    /// Returns whether Bob finds the only offer by this value of an attribute, but not by the next.
    bool IsFoundOnlyBy(AuctionFilterType attribute, int32_t value) {
        return SearchMarket(bob, {{attribute, value, value}}).size() == 1 &&
               SearchMarket(bob, {{attribute, value + 1, value + 1}}).empty();
    }
    /// Offers last for one day.
    static void WaitForEndOfOffers() { AdvanceClock(day); }

    static constexpr int32_t defaultPrice = 700;
    std::string adasRuvo, adasOtherRuvo, bobsRuvo;
};

TEST_F(PracticeMarket, OfferCostsPostingFee) {
    // In the real data, offers are free.
    ReplaceStaticData(ReadStaticData({{"TradePostingFee", 200}}));
    const int32_t initialMoney = ada.GetProfile().money;
    EXPECT_EQ(Offer(ada, adasRuvo).money, initialMoney - 200);
}

TEST_F(PracticeMarket, OwnOffersAreHidden) {
    Offer(ada, adasRuvo);
    EXPECT_EQ(SearchMarket(ada).size(), 0u);
    EXPECT_EQ(SearchMarket(bob).size(), 1u);
}

TEST_F(PracticeMarket, WithdrawnCreatureMustRestForOneDay) {
    Offer(ada, adasRuvo);
    Withdraw(ada, adasRuvo);
    EXPECT_EQ(CatchError([&] { Offer(ada, adasRuvo); }), Refused(InvalidState));
    AdvanceClock(day);
    EXPECT_NO_THROW(Offer(ada, adasRuvo));
}

TEST_F(PracticeMarket, ExhaustedCreatureIsFoundByItsNormalAttributes) {
    Offer(ada, adasRuvo);
    MPCharacterStruct normal;
    ChangeAccount(ada, [&](practice::Account& account) {
        MPRuvoStruct& ruvo = account.GetRuvo(adasRuvo);
        normal = practice::MakeFighter(ruvo);
        ruvo.lifePoint = 0;
    });
    using enum AuctionFilterType;
    EXPECT_TRUE(IsFoundOnlyBy(kAuctionFilterPetHPRange, normal.hp));
    EXPECT_TRUE(IsFoundOnlyBy(kAuctionFilterPetATKRange, normal.attack));
    EXPECT_TRUE(IsFoundOnlyBy(kAuctionFilterPetDEFRange, normal.defense));
    EXPECT_TRUE(IsFoundOnlyBy(kAuctionFilterPetAPRange, normal.abilityAttack));
    EXPECT_TRUE(IsFoundOnlyBy(kAuctionFilterPetMRRange, normal.abilityDefense));
}

TEST_F(PracticeMarket, NewOffersAppearAfterKnownOnes) {
    Player cleo(server, "cleo");
    Offer(ada, adasRuvo);
    AdvanceClock(1s);
    Offer(bob, bobsRuvo);
    AdvanceClock(1s);
    Offer(ada, adasOtherRuvo);

    EXPECT_THAT(GetUids(SearchMarket(cleo)), ElementsAre(adasRuvo, bobsRuvo, adasOtherRuvo));
    constexpr int32_t knownOffers = 2;
    EXPECT_THAT(GetUids(SearchMarket(cleo, {}, knownOffers)), ElementsAre(adasOtherRuvo));
}

TEST_F(PracticeMarket, BuyerPaysForPartner) {
    const int32_t initialMoney = bob.GetProfile().money;
    Offer(ada, adasRuvo);
    EXPECT_EQ(Buy(bob, adasRuvo).money, initialMoney - defaultPrice);
    EXPECT_EQ(bob.GetProfile().onceRuvos->size(), 1u);
}

TEST_F(PracticeMarket, BuyerNeedsNoRoomForCreatures) {
    ChangeAccount(bob, [](practice::Account& account) { account.profile.ruvoCapacity = 0; });
    Offer(ada, adasRuvo);
    EXPECT_NO_THROW(Buy(bob, adasRuvo));
}

TEST_F(PracticeMarket, CreatureIsSoldOnce) {
    Offer(ada, adasRuvo);
    Buy(bob, adasRuvo);
    EXPECT_EQ(CatchError([&] { Buy(bob, adasRuvo); }), Refused(Sold));
}

TEST_F(PracticeMarket, SoldCreatureReturnsHome) {
    Offer(ada, adasRuvo);
    Buy(bob, adasRuvo);
    const MPProfile seller = ada.GetProfile();
    EXPECT_EQ(seller.ruvos->at(0)->lastStatus, RuvoStatus::kLocateUnknown);
    EXPECT_TRUE(seller.myAuctionItems->empty());
}

TEST_F(PracticeMarket, SellerIsPaidAfterLongAbsence) {
    Offer(ada, adasRuvo);
    ada.Disconnect();
    Buy(bob, adasRuvo);
    AdvanceClock(60 * day);
    EXPECT_THAT(GetProceeds(ada.Reconnect()), ElementsAre(defaultPrice));
}

TEST_F(PracticeMarket, SaleEarnsPointInContest) {
    StartSalesContest();
    Offer(ada, adasRuvo);
    Buy(bob, adasRuvo);

    const auto contests = *ada.GetProfile().rankingHistory;
    ASSERT_EQ(contests.size(), 1u) << "there is one contest at a time";
    EXPECT_EQ(contests[0].value, 1);
}

TEST_F(PracticeMarket, OfferEndsAfterOneDay) {
    Offer(ada, adasRuvo);
    AdvanceClock(day - 1min);
    EXPECT_EQ(SearchMarket(bob).size(), 1u);
    AdvanceClock(1min);
    EXPECT_EQ(SearchMarket(bob).size(), 0u);
}

TEST_F(PracticeMarket, EndedOfferCannotBeBought) {
    Offer(ada, adasRuvo);
    SearchMarket(bob);
    WaitForEndOfOffers();
    EXPECT_EQ(CatchError([&] { Buy(bob, adasRuvo); }), Refused(Sold));
}

TEST_F(PracticeMarket, EndedOfferCanBeWithdrawn) {
    Offer(ada, adasRuvo);
    WaitForEndOfOffers();
    EXPECT_TRUE(Withdraw(ada, adasRuvo).isCancel) << "Ada may not know yet that it has ended";
}

TEST_F(PracticeMarket, BuyerMustHaveSeenCurrentPrice) {
    Offer(ada, adasRuvo, 1);
    SearchMarket(bob);
    // Until then, Ada can't offer the creature again.
    WaitForEndOfOffers();
    Offer(ada, adasRuvo, 2);
    EXPECT_EQ(CatchError([&] { Buy(bob, adasRuvo); }), Refused(Sold));

    SearchMarket(bob);
    EXPECT_NO_THROW(Buy(bob, adasRuvo));
}

/// A fixture with a resident who buys creatures that no player wants.
struct MarketWithResidents : PracticeMarket {
    MarketWithResidents() {
        RestartWithResidents();
        ada.Reconnect();
    }

    /// The coins that the resident can spend each day.
    static constexpr int32_t dailyCoins = 600;
};

TEST_F(MarketWithResidents, ResidentStartsWithHighestPrice) {
    Offer(ada, adasRuvo, 1);
    Offer(ada, adasOtherRuvo, dailyCoins);
    WaitForEndOfOffers();
    EXPECT_THAT(GetProceeds(ada.GetProfile()), ElementsAre(dailyCoins))
        << "no coins should be left for the other creature";
}

TEST_F(MarketWithResidents, ResidentBuysOnlyEndedOffers) {
    Offer(ada, adasRuvo, 1);
    AdvanceClock(day - 1h);
    const MPProfile seller = ada.GetProfile();
    EXPECT_THAT(GetProceeds(seller), ElementsAre());
    EXPECT_EQ(seller.myAuctionItems->size(), 1u);
}

TEST_F(MarketWithResidents, RestartDoesNotRefillResidentsCoins) {
    Offer(ada, adasRuvo, dailyCoins);
    AdvanceClock(1h);
    Offer(ada, adasOtherRuvo, 1);
    AdvanceClock(day - 1h);
    EXPECT_THAT(GetProceeds(ada.GetProfile()), ElementsAre(dailyCoins));

    RestartWithResidents();
    AdvanceClock(1h);
    const MPProfile seller = ada.Reconnect();
    EXPECT_TRUE(seller.myAuctionItems->empty()) << "the other offer should have ended, too";
    EXPECT_THAT(GetProceeds(seller), ElementsAre(dailyCoins));
}

TEST_F(MarketWithResidents, ResidentHasNewCoinsEachDay) {
    Offer(ada, adasRuvo, dailyCoins);
    AdvanceClock(day - 1h);
    Offer(ada, adasOtherRuvo, dailyCoins);
    // No request arrives until both offers have ended, on different days.
    AdvanceClock(day + 1h);
    EXPECT_THAT(GetProceeds(ada.GetProfile()), ElementsAre(dailyCoins, dailyCoins));
}

TEST_F(MarketWithResidents, ResidentsOfferOnlyDefinedSpecies) {
    ReplaceStaticData(GetStaticDataWithTwoSpecies());
    // Replaces the offers.
    RestartWithResidents();
    ada.Reconnect();
    std::vector<int32_t> species;
    for (const auto& offer : SearchMarket(ada)) species.push_back(offer.snapshot->id);
    EXPECT_THAT(species, AllOf(Not(IsEmpty()), Each(AnyOf(1, 2))));
}

}  // namespace
}  // namespace ruvo
