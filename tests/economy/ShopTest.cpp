#include <gmock/gmock.h>

#include "creatures/items/GotItemHUD.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Icons.h"
#include "definitions/rows/Items.h"
#include "economy/shop/ShopBuyItemHUD.h"
#include "economy/shop/ShopLayer.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "tests/screens/OfflineGame.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

constexpr int32_t honey = Def::LpPotion;
/// An upgrade that makes room for more creatures.
constexpr int32_t castle = 43;
constexpr int32_t purpleEgg = 6, creature = 20, partner = 33;

/// A fixture that displays single offers.
struct ShopOffers : OfflineGame {
    /// Returns an offer priced in gems.
    static ShopData MakeOffer(Def::ShopContentType type, std::vector<ShopItem> items,
                              float cost = 30) {
        ShopData offer;
        offer.itemType = type;
        offer.items = std::move(items);
        offer.cost = cost;
        offer.costType = Def::CurrencyType::Gem;
        return offer;
    }
    static const host::Node& Show(const ShopData& offer) {
        const host::Node& cell = host::CreateFromTemplate("Prefab/Cell/ShopItemGridViewItem");
        cell.Get<ShopItemGridViewItem>()->SetData(offer);
        return cell;
    }
    static const host::Node& ShowBundle(const ShopData& offer) {
        const host::Node& cell = host::CreateFromTemplate("Prefab/Cell/ShopPackageGridViewItem");
        cell.Get<ShopPackageGridViewItem>()->SetData(offer);
        return cell;
    }
    static std::string GetText(const host::Node& cell, std::string_view path) {
        return cell.Find(path)->Get<host::Text>()->GetText();
    }
    static std::vector<std::string> GetItemCounts(const host::Node& bundle) {
        std::vector<std::string> counts;
        for (const auto* const item : bundle.GetAllInChildren<ShopPackageItemIcon>()) {
            counts.push_back(GetText(item->GetNode(), "Count/UIText"));
        }
        return counts;
    }
    static bool IsShown(const host::Node& cell, std::string_view path) {
        return cell.Find(path)->IsActive();
    }
};

TEST_F(ShopOffers, BonusIsShownSeparately) {
    constexpr int32_t amount = 1000, bonus = 50;
    ShopData coins = MakeOffer(Def::ShopContentType::Coins, {{Def::CoinItemId, amount + bonus}});
    coins.discountContent = bonus;
    const host::Node& cell = Show(coins);
    EXPECT_EQ(GetText(cell, "txtCount"), "x1,000");
    EXPECT_EQ(GetText(cell, "DiscountGroup/SaleCount/UIText"), "+50");
    EXPECT_TRUE(IsShown(cell, "DiscountGroup/Sale"));
}

TEST_F(ShopOffers, OffersWithoutBonusHaveNoBadge) {
    const ShopData coins = MakeOffer(Def::ShopContentType::Coins, {{Def::CoinItemId, 1000}});
    EXPECT_FALSE(IsShown(Show(coins), "DiscountGroup/Sale"));
}

TEST_F(ShopOffers, PriceIsRoundedDown) {
    const ShopData offer = MakeOffer(Def::ShopContentType::Item, {{honey, 1}}, 99.9f);
    EXPECT_EQ(GetText(Show(offer), "Cost/txtCost"), "99");
}

TEST_F(ShopOffers, UpgradeShowsByHowMuchItRaisesLimit) {
    ASSERT_EQ(Service<StaticDataContainer>().GetItemData()[castle].amount, 5);
    const ShopData upgrade = MakeOffer(Def::ShopContentType::Item, {{castle, 1}});
    EXPECT_EQ(GetText(Show(upgrade), "txtCount"), "+5");
}

TEST_F(ShopOffers, OnlyStackableItemsAreSoldInBulk) {
    const struct {
        const char* name;
        int32_t id;
        bool isSoldInBulk;
    } items[] = {{"honey", honey, true},
                 {"castle upgrade", castle, false},
                 {"egg", purpleEgg, false},
                 {"creature", creature, false},
                 {"partner", partner, false}};
    for (const auto& [name, id, isSoldInBulk] : items) {
        const ShopData offer = MakeOffer(Def::ShopContentType::Item, {{id, 1}});
        EXPECT_EQ(IsShown(Show(offer), "btnSeveral"), isSoldInBulk) << name;
    }
}

TEST_F(ShopOffers, BundleShowsOnlyItsFirstFourItems) {
    const ShopData bundle = MakeOffer(Def::ShopContentType::Package, {{Def::LpPotion, 1},
                                                                      {Def::LpPotionLarge, 2},
                                                                      {Def::CoinItemId, 3},
                                                                      {Def::GemItemId, 4},
                                                                      {Def::DNAStone, 5}});
    EXPECT_THAT(GetItemCounts(ShowBundle(bundle)), testing::ElementsAre("x1", "x2", "x3", "x4"));
}

TEST_F(ShopOffers, OnlyBundleThatRemovesAdvertsSaysSo) {
    ShopData bundle = MakeOffer(Def::ShopContentType::Package, {{honey, 1}});
    EXPECT_FALSE(IsShown(ShowBundle(bundle), "Content/NoAdverts"));
    bundle.removeAds = true;
    EXPECT_TRUE(IsShown(ShowBundle(bundle), "Content/NoAdverts"));
}

// Lists reuse their cells for other offers.
TEST_F(ShopOffers, ReusedCellShowsOnlyBadgeOfNewOffer) {
    ShopData offer = MakeOffer(Def::ShopContentType::Package, {{honey, 1}});
    offer.special = "shop/popular";
    const host::Node& cell = ShowBundle(offer);
    EXPECT_TRUE(IsShown(cell, "DiscountGroup/Hot"));
    EXPECT_FALSE(IsShown(cell, "DiscountGroup/Best"));

    offer.special = "shop/specialoffer";
    cell.Get<ShopPackageGridViewItem>()->SetData(offer);
    EXPECT_FALSE(IsShown(cell, "DiscountGroup/Hot"));
    EXPECT_TRUE(IsShown(cell, "DiscountGroup/Best"));
}

GridView& GetItemGrid() {
    return *FindInScreen("Container/ShopItemLayer").GetInChildren<GridView>();
}
/// Taps a button of the offer for an item, in the tab with single items.
void TapOfferButton(int32_t itemId, std::string_view button) {
    const auto offers = Service<StaticDataContainer>().GetShopData(Def::ShopContentType::Item);
    const auto offer = std::ranges::find(
        offers, itemId, [](const ShopData* candidate) { return candidate->items.front().id; });
    const GridViewItem* const cell =
        GetItemGrid().GetCell(static_cast<int>(offer - offers.begin()));
    if (!cell) throw std::runtime_error(Format("The shop doesn't offer item {0}", itemId));
    host::Finger().Tap(*cell->GetNode().Find(button));
    host::Application::Current().RunFor(1);
}
const Dictionary itemTab{{ShopLayer::kContentType, Def::ShopContentType::Item}};

/// Replaces the shop's first items with an egg, a creature and a partner.
void SellCreaturesInShop() {
    Json tables = ReadStaticData();
    std::size_t firstItemOffer = 10;
    for (const int32_t item : {purpleEgg, creature, partner}) {
        tables["shopData"][firstItemOffer++]["items"] = {{{"id", item}, {"amount", 1}}};
    }
    Service<StaticDataContainer>().Replace(tables);
}

/// A fixture that shows the shop without a server.
struct ShopScreen : OfflineGame {
    static bool IsOn(const std::string& tab) {
        return FindInScreen("Container/TabBar/" + tab).Get<host::Toggle>()->IsOn();
    }
};

TEST_F(ShopScreen, CurrencyButtonOpensItsTab) {
    Open("ShopLayer");
    EXPECT_TRUE(IsOn("TogglePackage"));
    TapInScreen("AnimatedTitle/Currencies/Gem");
    EXPECT_TRUE(IsOn("ToggleGem"));
}

TEST_F(ShopScreen, RemembersSelectedTab) {
    Open("ShopLayer");
    TapInScreen("Container/TabBar/ToggleGem");
    Open("TradeLayer");
    Open("ShopLayer");
    EXPECT_TRUE(IsOn("ToggleGem"));
}

TEST_F(ShopScreen, ReceivedItemKeepsScrollPosition) {
    Open("ShopLayer", itemTab);
    GetItemGrid().ScrollToBottom();
    app.RunFor(0.5);
    const Vector2 scrollOffset = GetItemGrid().ContentOffset();
    ASSERT_GT(scrollOffset.y, 0);

    Me().UpdateItems({{honey, Def::ItemCategory::LpPotion, 1}});
    app.RunFor(0.5);
    EXPECT_EQ(GetItemGrid().ContentOffset(), scrollOffset);
}

TEST_F(ShopScreen, UpgradeCannotExceedItsLimit) {
    constexpr int32_t maxCapacity = 200;
    Open("ShopLayer", itemTab);
    Me().Ruvos().SetCapacity(maxCapacity);
    TapOfferButton(castle, "btnBuy");
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("shop/castle_alreadymax"));
}

TEST_F(ShopScreen, FullCastleHasRoomOnlyForPartners) {
    SellCreaturesInShop();
    Open("ShopLayer", itemTab);
    Me().Ruvos().SetCapacity(Me().Ruvos().GetCount());
    for (const int32_t item : {purpleEgg, creature}) {
        TapOfferButton(item, "btnBuy");
        EXPECT_EQ(GetPopupText(), LanguageMgr::getText("common/inventoryFull")) << item;
        TapPopupButton("BtnNo");
    }

    // Partners live in the camp.
    TapOfferButton(partner, "btnBuy");
    TapPopupButton("BtnYes");
    EXPECT_THAT(sentRequests, testing::ElementsAre("C2SBuyItem"));
}

/// A fixture with the popup for buying several pots of honey.
struct BulkPurchase : ShopScreen {
    BulkPurchase() {
        Open("ShopLayer", itemTab);
        TapOfferButton(honey, "btnSeveral");
    }
    void Hold(std::string_view button) {
        finger.Press(button);
        constexpr double longEnoughForAllNumbers = 8;
        app.RunFor(longEnoughForAllNumbers);
        finger.Release();
    }

    static constexpr int32_t price = 300;
    static constexpr const char *more = "ShopBuyItemHUD/Bg/btnMore",
                                *less = "ShopBuyItemHUD/Bg/btnLess",
                                *count = "ShopBuyItemHUD/Bg/Count/Text",
                                *cost = "ShopBuyItemHUD/Bg/Cost/txtCost",
                                *buy = "ShopBuyItemHUD/Bg/Buttons/BtnBuy";
};

TEST_F(BulkPurchase, PlayerCanChooseFromOneTo99) {
    Hold(more);
    EXPECT_EQ(GetTextAt(count), "99");
    Hold(less);
    EXPECT_EQ(GetTextAt(count), "1");
}

TEST_F(BulkPurchase, PlayerCanSpendLastCoin) {
    Me().SetMoney(2 * price);
    finger.Tap(more);
    EXPECT_EQ(GetTextAt(cost), "600");
    finger.Tap(buy);
    EXPECT_THAT(sentRequests, testing::ElementsAre("C2SBuyItem"));
}

TEST_F(BulkPurchase, IsImpossibleIfCoinIsMissing) {
    Me().SetMoney(2 * price - 1);
    finger.Tap(more);
    EXPECT_EQ(Service<host::Scenes>().FindNodeByPath(cost)->Get<host::Text>()->GetColor(),
              Def::warningColor);
    finger.Tap(buy);
    EXPECT_THAT(sentRequests, testing::IsEmpty());
}

/// A fixture for purchases with a server.
struct Shop : GameWithServer {
    /// Buys a creature or an egg, and closes the popup that presents it.
    void BuyCreature(int32_t item) {
        TapOfferButton(item, "btnBuy");
        TapPopupButton("BtnYes");
        RunUntil([] { return HUDController::Instance().findHUD<GotItemHUD>() != nullptr; });
        app.RunFor(1);
        TapAndWait("GotItemHUD/Bg/Buttons/BtnConfirm");
    }
};

TEST_F(Shop, PurchaseIsPaidForAndConfirmed) {
    StartGameWithoutTown(AddWeeksOfProgress);
    Open<ShopLayer>("ShopLayer", itemTab);
    constexpr int32_t price = 300;
    const int32_t coins = Me().Money(), quantity = Me().GetQuantity(honey);
    TapOfferButton(honey, "btnBuy");
    TapPopupButton("BtnYes");
    RunUntil([&] { return Me().GetQuantity(honey) == quantity + 1; });
    app.RunFor(1);
    EXPECT_EQ(Me().Money(), coins - price);
    EXPECT_TRUE(ObjectExists("TroviHUD/Bg/Buttons/BtnConfirm"))
        << "a message should confirm the purchase";
}

TEST_F(Shop, PlayerPaysForEachItemBoughtInBulk) {
    constexpr int32_t price = 300;
    StartGameWithoutTown([](practice::Account& account) { account.profile.money = 3 * price; });
    Open<ShopLayer>("ShopLayer", itemTab);
    const int32_t quantity = Me().GetQuantity(honey);
    TapOfferButton(honey, "btnSeveral");
    for (int i = 0; i < 2; ++i) finger.Tap(BulkPurchase::more);
    finger.Tap(BulkPurchase::buy);
    RunUntil([&] { return Me().GetQuantity(honey) == quantity + 3; });
    EXPECT_EQ(Me().Money(), 0);
}

TEST_F(Shop, BoughtCreaturesMoveIntoCastleAndCamp) {
    SellCreaturesInShop();
    StartGameWithoutTown([](practice::Account& account) { account.profile.money = 100'000; });
    Open<ShopLayer>("ShopLayer", itemTab);
    const int32_t castleCount = Me().Ruvos().GetCount();
    BuyCreature(purpleEgg);
    BuyCreature(creature);
    EXPECT_EQ(Me().Ruvos().GetCount(), castleCount + 2);

    EXPECT_EQ(Me().OnceRuvos().Count(), 0);
    BuyCreature(partner);
    EXPECT_EQ(Me().OnceRuvos().Count(), 1);
}

}  // namespace
}  // namespace ruvo
