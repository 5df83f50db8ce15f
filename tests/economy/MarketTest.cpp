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

    /// Searches for offers after those that have been loaded.
    void LoadMore() {
        AdvanceTime(searchInterval);
        market.Search({}, market.Count());
    }

    static constexpr RuvoStatus onMarket = RuvoStatus::kLocateAuctions;
    static constexpr int32_t postingDuration = 60, searchInterval = 11;
    // Error codes
    static constexpr const char* alreadySold = "702";
    static constexpr const char* otherError = "1";

    AuctionManager& market = Service<AuctionManager>();
};

TEST_F(Market, SecondSearchIsDelayedForElevenSeconds) {
    market.Search({}, 0);
    AdvanceTime(10);
    market.Search({}, 0);
    market.SendDelayedSearch();
    EXPECT_THAT(TakeSentRequests(), SizeIs(1)) << "only the first search should have been sent";
    AdvanceTime(1);
    market.SendDelayedSearch();
    EXPECT_THAT(TakeSentRequests(), SizeIs(1));
}

TEST_F(Market, LoadingMoreDoesNotReplaceDelayedNewSearch) {
    constexpr int32_t loadedOffers = 2;
    constexpr bool loadMore = true;
    // This search delays the next one.
    market.ForceUpdateSellerList();
    TakeSentRequests();
    market.Search({}, 0);
    market.Search({}, loadedOffers, loadMore);
    AdvanceTime(searchInterval);
    market.SendDelayedSearch();
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("offset":0)")));
}

TEST_F(Market, ForcedUpdateSearchesWithoutDelay) {
    market.Search({}, 0);
    EXPECT_THAT(TakeSentRequests(), SizeIs(1));
    market.ForceUpdateSellerList();
    EXPECT_THAT(TakeSentRequests(), SizeIs(1));
}

TEST_F(Market, ForcedUpdateDelaysNextSearch) {
    market.ForceUpdateSellerList();
    EXPECT_THAT(TakeSentRequests(), SizeIs(1));
    AdvanceTime(10);
    market.Search({}, 0);
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
}

TEST_F(Market, ForcedUpdateRemovesOldOffers) {
    market.AddRange({MakeOffer("x", 1)});
    EXPECT_THAT(market.GetSellerList(), SizeIs(1));
    market.ForceUpdateSellerList();
    EXPECT_THAT(market.GetSellerList(), IsEmpty());
}

TEST_F(Market, DuplicateOffersAreIgnored) {
    market.AddRange({MakeOffer("x", 1), MakeOffer("y", 2), MakeOffer("x", 3)});
    EXPECT_THAT(market.GetSellerList(), SizeIs(2));
    EXPECT_EQ(market.Get("x")->price, 1);
}

TEST_F(Market, DuplicateResponseDoesNotMeanEndOfOffers) {
    bool hasReachedEnd = false;
    const auto subscription = market.OnNoMoreResults.Subscribe([&] { hasReachedEnd = true; });
    market.AddRange({MakeOffer("x", 1)});
    LoadMore();
    market.AddRange({MakeOffer("y", 1)});
    market.AddRange({MakeOffer("y", 1)});
    EXPECT_FALSE(hasReachedEnd);

    LoadMore();
    market.AddRange({});
    EXPECT_TRUE(hasReachedEnd);
}

TEST_F(Market, ReloadsOffersIfPurchasedOneIsAlreadySold) {
    market.Buy(MakeOffer("x", 1));
    FailOldestRequest(alreadySold);
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr("auctionItemID"), HasSubstr("offset")));
}

TEST_F(Market, OtherPurchaseErrorsDoNotReloadOffers) {
    market.Buy(MakeOffer("x", 1));
    FailOldestRequest(otherError);
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr("auctionItemID")));
}

TEST_F(Market, ErrorsAfterPurchaseDoNotReloadOffers) {
    market.Buy(MakeOffer("x", 1));
    FailOldestRequest(otherError);
    TakeSentRequests();
    // No purchase is pending any more.
    FailOldestRequest(alreadySold);
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
}

TEST_F(Market, ListsOwnOffersOfOwnedCreaturesAtLogin) {
    // The profile also contains an offer of "sold", which the player no longer owns.
    EXPECT_THAT(GetOwnOfferIds(), ElementsAre("a", "b"));
}

TEST_F(Market, ReturnedCreatureIsNoLongerOffered) {
    // The market observes the creatures of the player who signed in last.
    Player& player = SignIn();
    const auto returnedCreature = MakeCreature("a");
    player.Ruvos().updateRuvos({returnedCreature});
    EXPECT_THAT(GetOwnOfferIds(), ElementsAre("b"));
}

TEST_F(Market, NewOfferIsConfirmed) {
    market.AddRangeMySellList(AuctionBuyer{MakeCreature("c", 1, onMarket), 5});
    EXPECT_THAT(popups, SizeIs(1));
}

TEST_F(Market, NewOfferRefersToPlayersOwnCreature) {
    const auto copyInResponse = MakeCreature("c", 1, onMarket);
    market.AddRangeMySellList(AuctionBuyer{copyInResponse, 5});
    ASSERT_THAT(GetOwnOfferIds(), ElementsAre("a", "b", "c"));
    EXPECT_EQ(market.GetMySellList().Find("c")->ruvo, Me().Ruvos().getRuvo("c"));
}

TEST_F(Market, UpdateRemovesOffersOfCreaturesAtHome) {
    const auto creatureAtHome = Me().Ruvos().getRuvo("c");
    market.AddRangeMySellList(AuctionBuyer{creatureAtHome, 5});
    EXPECT_THAT(GetOwnOfferIds(), ElementsAre("a", "b", "c"));
    market.ForceUpdateBuyerList();
    EXPECT_THAT(GetOwnOfferIds(), ElementsAre("a", "b"));
}

TEST_F(Market, OwnOffersExpire) {
    AdvanceTime(postingDuration - 1);
    market.ForceUpdateBuyerList();
    EXPECT_THAT(GetOwnOfferIds(), ElementsAre("a", "b"));
    AdvanceTime(1);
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
    EXPECT_THAT(Sort(Level, ascending), ElementsAre("a", "b", "strong"));
    EXPECT_THAT(Sort(HP, descending), ElementsAre("strong", "a", "b"));
    EXPECT_THAT(Sort(HP, ascending), ElementsAre("a", "b", "strong"));
}

TEST_F(MarketSorting, UnknownOptionKeepsOrder) {
    constexpr Def::SortingOptions unknownOption{9};
    EXPECT_THAT(Sort(unknownOption, descending), ElementsAre("a", "strong", "b"));
}

TEST_F(MarketSorting, NatureRuleComparesSpecies) {
    EXPECT_THAT(
        GetUids(AuctionSellerSortingRuleNature().Execute(market.GetSellerList(), ascending, {})),
        ElementsAre("strong", "a", "b"));
}

/// Returns the search filter that the game uses after a restart.
std::vector<AuctionFilterCondition> LoadFilter() {
    return AuctionManager().GetLastCondition();
}

TEST_F(Market, RemembersLastSearchFilterAfterRestart) {
    using enum AuctionFilterType;
    market.SaveCondition({{kAuctionFilterPetHPRange, 1, 2}, {kAuctionFilterPetNature, 3, 0}});
    market.SaveCondition({{kAuctionFilterPetNature, 15, 0}});
    EXPECT_THAT(LoadFilter(), ElementsAre(FieldsAre(kAuctionFilterPetNature, 15, 0)));
}

TEST_F(Market, ForgetsSpeciesFilterAfterRestart) {
    using enum AuctionFilterType;
    market.SaveCondition({{kAuctionFilterPetID, 5, 9}, {kAuctionFilterPetHPRange, 1, 2}});
    EXPECT_THAT(LoadFilter(), ElementsAre(FieldsAre(kAuctionFilterPetHPRange, 1, 2)));
}

}  // namespace
}  // namespace ruvo
