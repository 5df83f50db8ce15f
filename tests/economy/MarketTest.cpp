#include "creatures/model/RuvoManager.h"
#include "economy/model/AuctionSortingManager.h"
#include "economy/model/waiting/AuctionSellerSortingRuleNature.h"
#include "tests/connection/SignedIn.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Market : SignedIn {
    Market()
        : SignedIn(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "nature": 4}, {"id": 2, "exp": 1, "nature": 1, "baseHp": 50}],
            "exp1": [0, 10], "kxp": [0],
            "gmSettings": [{"key": "TradePostingDuration", "value": 60}]
        })") {
        profile.ruvos = {Creature("a", 1, onMarket), Creature("b", 1, onMarket), Creature("c")};
        profile.myAuctionItems = {{"a", 10}, {"b", 20}, {"sold", 30}};
    }

    static AuctionSeller Offer(const std::string& uid, int32_t price) {
        return {std::make_shared<RuvoSnapshot>(uid, Creature(uid)->Values()), price, {}};
    }
    std::vector<std::string> Own() const {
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
    Wait(10);
    market.Search({}, 0);
    EXPECT_EQ(Sent().size(), 1u);
    market.AddRange({Offer("x", 1), Offer("y", 2), Offer("x", 3)});
    EXPECT_EQ(market.GetSellerList().size(), 2u);
    EXPECT_EQ(market.Get("x")->price, 1);
    market.ForceUpdateSellerList();
    EXPECT_THAT(market.GetSellerList(), IsEmpty());
    Wait(10);
    market.Search({}, 0);
    EXPECT_EQ(Sent().size(), 1u);
    Wait(1);
    market.Search({}, 2);
    EXPECT_THAT(Sent(), ElementsAre(HasSubstr(R"("offset":2)")));
    bool isOver = false;
    const auto over = market.OnNoMoreResults.Subscribe([&] { isOver = true; });
    for (int told = 0; told < 2; ++told) market.AddRange({Offer("z", 1)});
    EXPECT_FALSE(isOver) << "the same response arrived twice";
}

TEST_F(Market, ReloadsIfOfferWasAlreadySold) {
    SignIn();
    ServerError("702");
    EXPECT_THAT(Sent(), IsEmpty()) << "no purchase was pending";
    market.Buy(Offer("x", 1));
    ServerError("1");
    ServerError("702");
    EXPECT_EQ(Sent().size(), 1u);
    market.Buy(Offer("x", 1));
    ServerError("702");
    EXPECT_EQ(Sent().size(), 2u);
}

TEST_F(Market, ListsThePlayersOwnOffers) {
    SignIn();
    Player& player = SignIn();
    EXPECT_THAT(Own(), ElementsAre("a", "b"));
    player.Ruvos().updateRuvos({Creature("a")});
    EXPECT_THAT(Own(), ElementsAre("b"));
    market.AddRangeMySellList(AuctionBuyer{Creature("a", 1, onMarket), 5});
    EXPECT_EQ(popups.size(), 1u);
    EXPECT_EQ(market.GetMySellList().Find("a")->ruvo, player.Ruvos().getRuvo("a"));
    market.ForceUpdateBuyerList();
    EXPECT_THAT(Own(), ElementsAre("b")) << "a is not on the market";
    Wait(60);
    market.ForceUpdateBuyerList();
    EXPECT_THAT(Own(), IsEmpty());
}

TEST_F(Market, SortsOffersByTheChosenOption) {
    SignIn();
    RuvoValues values = Creature("x", 2)->Values();
    values.exp = 10;
    const AuctionSeller strong{std::make_shared<RuvoSnapshot>("x", values), 1, {}};
    market.AddRange({Offer("a", 1), strong, Offer("b", 1)});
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

TEST_F(Market, RemembersTheFilter) {
    using enum AuctionFilterType;
    market.SaveCondition({{kAuctionFilterPetHPRange, 1, 2}, {kAuctionFilterPetNature, 3, 0}});
    market.SaveCondition({{kAuctionFilterPetID, 5, 9}, {kAuctionFilterPetNature, 15, 0}});
    const AuctionManager nextStart;
    ASSERT_EQ(nextStart.GetLastCondition().size(), 1u);
    EXPECT_EQ(nextStart.GetLastCondition()[0].type, kAuctionFilterPetNature);
    EXPECT_EQ(nextStart.GetLastCondition()[0].min, 15);
}

}  // namespace
}  // namespace ruvo
