#include "creatures/model/RuvoManager.h"
#include "economy/model/AuctionSortingManager.h"
#include "economy/model/waiting/AuctionSellerSortingRuleNature.h"
#include "tests/connection/SignedInFixture.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::FieldsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

/// A fixture in which the creatures "a" and "b" are on the market, and "c" is at home.
struct Market : SignedInFixture {
    Market()
        : SignedInFixture(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "nature": 4}, {"id": 2, "exp": 1, "nature": 1, "baseHp": 50}],
            "exp1": [0, 10], "kxp": [0],
            "gmSettings": [{"key": "TradePostingDuration", "value": 60}]
        })") {
        profile.ruvos = {MakeCreature("a", 1, onMarket), MakeCreature("b", 1, onMarket),
                         MakeCreature("c")};
        profile.myAuctionItems = {{"a", 10}, {"b", 20}, {"sold", 30}};
        SignIn();
    }

    static AuctionSeller MakeOffer(const std::string& uid, int32_t price) {
        return {std::make_shared<RuvoSnapshot>(uid, MakeCreature(uid)->Values()), price, {}};
    }
    std::vector<std::string> GetOwnOfferIds() const {
        std::vector<std::string> uids;
        for (const auto& [uid, offer] : market.GetMySellList()) uids.push_back(uid);
        return uids;
    }

    static constexpr RuvoStatus onMarket = RuvoStatus::kLocateAuctions;
    static constexpr int32_t postingDuration = 60;
    // Error codes
    static constexpr const char* alreadySold = "702";
    static constexpr const char* otherError = "1";

    AuctionManager& market = Service<AuctionManager>();
};

TEST_F(Market, SearchesAreMoreThanTenSecondsApart) {
    market.Search({}, 0);
    AdvanceTime(10);
    market.Search({}, 0);
    EXPECT_THAT(TakeSentRequests(), SizeIs(1)) << "the second search has to wait";

    AdvanceTime(1);
    constexpr int32_t loadedOffers = 2;
    market.Search({}, loadedOffers);
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("offset":2)")));
}

TEST_F(Market, ForcedUpdateSearchesImmediately) {
    market.Search({}, 0);
    market.AddRange({MakeOffer("x", 1)});
    AdvanceTime(10);
    TakeSentRequests();

    market.ForceUpdateSellerList();

    EXPECT_THAT(market.GetSellerList(), IsEmpty());
    EXPECT_THAT(TakeSentRequests(), SizeIs(1));

    AdvanceTime(10);
    market.Search({}, 0);
    EXPECT_THAT(TakeSentRequests(), IsEmpty()) << "the next search has to wait again";
}

TEST_F(Market, DuplicateOffersAreIgnored) {
    market.AddRange({MakeOffer("x", 1), MakeOffer("y", 2), MakeOffer("x", 3)});
    EXPECT_THAT(market.GetSellerList(), SizeIs(2));
    EXPECT_EQ(market.Get("x")->price, 1);
}

TEST_F(Market, DuplicateResponseDoesNotMeanEndOfOffers) {
    bool hasReachedEnd = false;
    const auto subscription = market.OnNoMoreResults.Subscribe([&] { hasReachedEnd = true; });
    constexpr int32_t loadedOffers = 2;
    market.Search({}, loadedOffers);
    const AuctionSeller lastOffer = MakeOffer("z", 1);
    market.AddRange({lastOffer});
    market.AddRange({lastOffer});
    EXPECT_FALSE(hasReachedEnd);
}

TEST_F(Market, ReloadsOffersIfPurchasedOneIsAlreadySold) {
    market.Buy(MakeOffer("x", 1));
    FailOldestRequest(alreadySold);
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr("auctionItemID"), HasSubstr("offset")));
}

TEST_F(Market, OtherErrorsDoNotReloadOffers) {
    FailOldestRequest(alreadySold);
    EXPECT_THAT(TakeSentRequests(), IsEmpty()) << "no purchase was pending";

    market.Buy(MakeOffer("x", 1));
    FailOldestRequest(otherError);
    FailOldestRequest(alreadySold);
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr("auctionItemID")))
        << "the purchase failed for another reason";
}

TEST_F(Market, OwnOffersFollowPlayersCreatures) {
    // After another login, the list depends on the new player's creatures.
    Player& player = SignIn();
    EXPECT_THAT(GetOwnOfferIds(), ElementsAre("a", "b"));

    const auto returnedCreature = MakeCreature("a");
    player.Ruvos().updateRuvos({returnedCreature});
    EXPECT_THAT(GetOwnOfferIds(), ElementsAre("b"));
}

TEST_F(Market, NewOfferRefersToPlayersOwnCreature) {
    const auto copyInResponse = MakeCreature("c", 1, onMarket);
    market.AddRangeMySellList(AuctionBuyer{copyInResponse, 5});
    EXPECT_EQ(popups.size(), 1u) << "a message confirms the offer";
    EXPECT_EQ(market.GetMySellList().Find("c")->ruvo, Me().Ruvos().getRuvo("c"));

    market.ForceUpdateBuyerList();
    EXPECT_THAT(GetOwnOfferIds(), ElementsAre("a", "b")) << "\"c\" is still at home";
}

TEST_F(Market, OwnOffersExpire) {
    AdvanceTime(postingDuration);
    market.ForceUpdateBuyerList();
    EXPECT_THAT(GetOwnOfferIds(), IsEmpty());
}

/// A fixture with two equal offers, "a" and "b". Between them is a creature of another species with
/// a higher level and more HP.
struct MarketSorting : Market {
    MarketSorting() {
        constexpr int32_t levelUpExp = 10, otherSpecies = 2;
        RuvoValues values = MakeCreature("strong", otherSpecies)->Values();
        values.exp = levelUpExp;
        const AuctionSeller strongOffer{std::make_shared<RuvoSnapshot>("strong", values), 1, {}};
        market.AddRange({MakeOffer("a", 1), strongOffer, MakeOffer("b", 1)});
    }
    static std::vector<std::string> GetUids(
        const std::vector<std::shared_ptr<AuctionSeller>>& offers) {
        std::vector<std::string> uids;
        for (const auto& offer : offers) uids.push_back(offer->snapshot->UID());
        return uids;
    }
    std::vector<std::string> Sort(Def::SortingOptions option, bool isDescending) {
        return GetUids(market.sort(static_cast<int32_t>(option), isDescending));
    }

    static constexpr bool ascending = false, descending = true;
};

TEST_F(MarketSorting, KeepsOrderUntilOptionIsSelected) {
    EXPECT_THAT(GetUids(Service<AuctionSortingManager>().GetSortedOffers()),
                ElementsAre("a", "strong", "b"));
}

TEST_F(MarketSorting, FollowsSelectedOption) {
    using enum Def::SortingOptions;
    constexpr Def::SortingOptions unknownOption{9};
    EXPECT_THAT(Sort(Level, ascending), ElementsAre("a", "b", "strong"));
    EXPECT_THAT(Sort(HP, descending), ElementsAre("strong", "a", "b"));
    EXPECT_THAT(Sort(HP, ascending), ElementsAre("a", "b", "strong"));
    EXPECT_THAT(Sort(unknownOption, descending), ElementsAre("a", "strong", "b"));
}

TEST_F(MarketSorting, NatureRuleComparesSpecies) {
    EXPECT_THAT(
        GetUids(AuctionSellerSortingRuleNature().Execute(market.GetSellerList(), ascending, {})),
        ElementsAre("strong", "a", "b"));
}

TEST_F(Market, PersistsSearchFilter) {
    using enum AuctionFilterType;
    market.SaveCondition({{kAuctionFilterPetHPRange, 1, 2}, {kAuctionFilterPetNature, 3, 0}});
    // This replaces both conditions. Conditions on the species aren't saved.
    constexpr int32_t allNatures = 15;
    market.SaveCondition({{kAuctionFilterPetID, 5, 9}, {kAuctionFilterPetNature, allNatures, 0}});

    EXPECT_THAT(AuctionManager().GetLastCondition(),
                ElementsAre(FieldsAre(kAuctionFilterPetNature, allNatures, 0)));
}

}  // namespace
}  // namespace ruvo
