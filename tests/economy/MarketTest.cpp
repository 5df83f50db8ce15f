#include "creatures/model/RuvoManager.h"
#include "economy/model/AuctionSortingManager.h"
#include "economy/model/waiting/AuctionSellerSortingRuleNature.h"
#include "tests/connection/SignedInFixture.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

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
    AuctionManager& market = Service<AuctionManager>();
};

TEST_F(Market, RequestsOffersAtMostEveryTenSeconds) {
    SignIn();
    market.Search({}, 0);
    AdvanceTime(10);
    market.Search({}, 0);
    EXPECT_EQ(TakeSentRequests().size(), 1u);
    market.AddRange({MakeOffer("x", 1), MakeOffer("y", 2), MakeOffer("x", 3)});
    EXPECT_EQ(market.GetSellerList().size(), 2u);
    EXPECT_EQ(market.Get("x")->price, 1);
    market.ForceUpdateSellerList();
    EXPECT_THAT(market.GetSellerList(), IsEmpty());
    AdvanceTime(10);
    market.Search({}, 0);
    EXPECT_EQ(TakeSentRequests().size(), 1u);
    AdvanceTime(1);
    market.Search({}, 2);
    EXPECT_THAT(TakeSentRequests(), ElementsAre(HasSubstr(R"("offset":2)")));
    bool hasReachedEnd = false;
    const auto subscription = market.OnNoMoreResults.Subscribe([&] { hasReachedEnd = true; });
    for (int i = 0; i < 2; ++i) market.AddRange({MakeOffer("z", 1)});
    EXPECT_FALSE(hasReachedEnd) << "the same response arrived twice";
}

TEST_F(Market, ReloadsOffersIfPurchaseFailsBecauseOfferIsSold) {
    SignIn();
    FailOldestRequest("702");
    EXPECT_THAT(TakeSentRequests(), IsEmpty()) << "no purchase was pending";
    market.Buy(MakeOffer("x", 1));
    FailOldestRequest("1");
    FailOldestRequest("702");
    EXPECT_EQ(TakeSentRequests().size(), 1u);
    market.Buy(MakeOffer("x", 1));
    FailOldestRequest("702");
    EXPECT_EQ(TakeSentRequests().size(), 2u);
}

TEST_F(Market, ListsOnlyPlayersCurrentOffers) {
    SignIn();
    Player& player = SignIn();
    EXPECT_THAT(GetOwnOfferIds(), ElementsAre("a", "b"));
    player.Ruvos().updateRuvos({MakeCreature("a")});
    EXPECT_THAT(GetOwnOfferIds(), ElementsAre("b"));
    market.AddRangeMySellList(AuctionBuyer{MakeCreature("a", 1, onMarket), 5});
    EXPECT_EQ(popups.size(), 1u);
    EXPECT_EQ(market.GetMySellList().Find("a")->ruvo, player.Ruvos().getRuvo("a"));
    market.ForceUpdateBuyerList();
    EXPECT_THAT(GetOwnOfferIds(), ElementsAre("b")) << "a is not on the market";
    AdvanceTime(60);
    market.ForceUpdateBuyerList();
    EXPECT_THAT(GetOwnOfferIds(), IsEmpty());
}

TEST_F(Market, SortsOffersBySelectedOption) {
    SignIn();
    RuvoValues values = MakeCreature("x", 2)->Values();
    values.exp = 10;
    const AuctionSeller strongOffer{std::make_shared<RuvoSnapshot>("x", values), 1, {}};
    market.AddRange({MakeOffer("a", 1), strongOffer, MakeOffer("b", 1)});
    const auto order = [](const auto& offers) {
        std::string uids;
        for (const auto& offer : offers) uids += offer->snapshot->UID();
        return uids;
    };
    EXPECT_EQ(order(Service<AuctionSortingManager>().GetSortedOffers()), "axb")
        << "no sort order has been chosen yet";
    constexpr auto level = static_cast<int32_t>(Def::SortingOptions::Level);
    EXPECT_EQ(order(market.sort(level, false)), "abx");
    constexpr auto hp = static_cast<int32_t>(Def::SortingOptions::HP);
    EXPECT_EQ(order(market.sort(hp, true)), "xab");
    EXPECT_EQ(order(market.sort(hp, false)), "abx");
    EXPECT_EQ(order(market.sort(9, true)), "axb") << "unknown options are ignored";
    EXPECT_EQ(order(AuctionSellerSortingRuleNature().Execute(market.GetSellerList(), false, {})),
              "xab");
}

TEST_F(Market, PersistsSearchFilter) {
    using enum AuctionFilterType;
    market.SaveCondition({{kAuctionFilterPetHPRange, 1, 2}, {kAuctionFilterPetNature, 3, 0}});
    market.SaveCondition({{kAuctionFilterPetID, 5, 9}, {kAuctionFilterPetNature, 15, 0}});
    const AuctionManager reloadedManager;
    ASSERT_EQ(reloadedManager.GetLastCondition().size(), 1u);
    EXPECT_EQ(reloadedManager.GetLastCondition()[0].type, kAuctionFilterPetNature);
    EXPECT_EQ(reloadedManager.GetLastCondition()[0].min, 15);
}

}  // namespace
}  // namespace ruvo
