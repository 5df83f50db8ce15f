#include "creatures/items/GotItemHUD.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/rows/Items.h"
#include "economy/shop/ShopBuyItemHUD.h"
#include "economy/shop/ShopLayer.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

struct ShopItems {
    static constexpr int32_t honey = Def::LpPotion;
    /// An upgrade that makes room for more creatures.
    static constexpr int32_t castle = 43;
    static constexpr int32_t purpleEgg = 6, creature = 20, partner = 33;
};

/// A fixture that displays single offers without a server.
struct ShopOffers : GameWithData, ShopItems {
    ShopOffers() { SignIn(); }

    /// Returns an offer priced in gems.
    static ShopData MakeOffer(Def::ShopContentType type, std::vector<ShopItem> items, float cost) {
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
    static std::string GetText(const host::Node& node, std::string_view path) {
        return node.Find(path)->Get<host::Text>()->GetText();
    }
    static bool IsPartActive(const host::Node& node, std::string_view path) {
        return node.Find(path)->IsActive();
    }
};

TEST_F(ShopOffers, ShowAmountAndPrice) {
    // A bonus is shown separately.
    ShopData coins = MakeOffer(Def::ShopContentType::Coins, {{Def::CoinItemId, 1001}}, 99.9f);
    coins.discountContent = 1;
    const host::Node& cell = Show(coins);
    EXPECT_EQ(GetText(cell, "txtCount"), "x1,000");
    EXPECT_EQ(GetText(cell, "DiscountGroup/SaleCount/UIText"), "+1");
    EXPECT_TRUE(IsPartActive(cell, "DiscountGroup/Sale"));
    EXPECT_EQ(GetText(cell, "Cost/txtCost"), "99") << "fractions are ignored";
    coins.discountContent = 0;
    EXPECT_FALSE(IsPartActive(Show(coins), "DiscountGroup/Sale"));

    // Upgrades show by how much they raise the limit.
    ASSERT_EQ(Service<StaticDataContainer>().GetItemData()[castle].amount, 5);
    const ShopData upgrade = MakeOffer(Def::ShopContentType::Item, {{castle, 1}}, 30);
    EXPECT_EQ(GetText(Show(upgrade), "txtCount"), "+5");
}

TEST_F(ShopOffers, AllowBulkPurchaseOnlyOfStackableItems) {
    const auto isSoldInBulk = [](int32_t item) {
        const ShopData offer = MakeOffer(Def::ShopContentType::Item, {{item, 1}}, 30);
        return IsPartActive(Show(offer), "btnSeveral");
    };
    EXPECT_TRUE(isSoldInBulk(honey));
    for (const int32_t item : {castle, purpleEgg, creature, partner}) {
        EXPECT_FALSE(isSoldInBulk(item)) << "item " << item;
    }
}

TEST_F(ShopOffers, BundlesShowFourItemsAndBadges) {
    ShopData offer = MakeOffer(Def::ShopContentType::Package,
                               {{Def::LpPotion, 1},
                                {Def::LpPotionLarge, 2},
                                {Def::CoinItemId, 3},
                                {Def::GemItemId, 4},
                                {Def::DNAStone, 5}},
                               60);
    const host::Node& cell = host::CreateFromTemplate("Prefab/Cell/ShopPackageGridViewItem");
    auto& view = *cell.Get<ShopPackageGridViewItem>();
    view.SetData(offer);
    EXPECT_EQ(GetText(cell, "Content/ItemGroup/IconItem/item (3)/Count/UIText"), "x4");
    EXPECT_FALSE(IsPartActive(cell, "Content/NoAdverts"));

    // The list reuses its cells, so the badges of the previous offer must disappear.
    offer.removeAds = true;
    offer.special = "shop/popular";
    view.SetData(offer);
    EXPECT_TRUE(IsPartActive(cell, "Content/NoAdverts"));
    EXPECT_TRUE(IsPartActive(cell, "DiscountGroup/Hot"));
    EXPECT_FALSE(IsPartActive(cell, "DiscountGroup/Best"));
    offer.special = "shop/specialoffer";
    view.SetData(offer);
    EXPECT_FALSE(IsPartActive(cell, "DiscountGroup/Hot"));
    EXPECT_TRUE(IsPartActive(cell, "DiscountGroup/Best"));
}

struct Shop : GameWithServer, ShopItems {
    static std::string GetPopupText() {
        const host::Node* const text =
            Service<host::Scenes>().FindNodeByPath("TroviHUD/Bg/ContentContainer/Container/Text");
        return text ? text->Get<host::Text>()->GetText() : "no popup is open";
    }
    static bool IsOn(const std::string& tab) {
        return Service<host::Scenes>()
            .FindNodeByPath("UIHolder/ShopLayer/Container/TabBar/" + tab)
            ->Get<host::Toggle>()
            ->IsOn();
    }

    /// Opens the tab with single items, and returns its list.
    GridView& OpenItemTab() {
        auto& screen =
            Open<ShopLayer>("ShopLayer", {{ShopLayer::kContentType, Def::ShopContentType::Item}});
        return *screen.GetNode().Find("Container/ShopItemLayer")->GetInChildren<GridView>();
    }
    /// Returns the cell that offers an item in the tab with single items.
    static const host::Node& FindCell(const GridView& grid, int32_t itemId) {
        const auto offers = Service<StaticDataContainer>().GetShopData(Def::ShopContentType::Item);
        const auto offer = std::ranges::find_if(offers, [=](const ShopData* candidate) {
            return candidate->items.front().id == itemId;
        });
        return grid.GetCell(static_cast<int>(offer - offers.begin()))->GetNode();
    }
    void Tap(const host::Node& cell, std::string_view button) {
        finger.Tap(*cell.Find(button));
        app.RunFor(1);
    }
    void Hold(std::string_view button) {
        finger.Press(button);
        constexpr double longEnoughForAllNumbers = 8;
        app.RunFor(longEnoughForAllNumbers);
        finger.Release();
    }
    void Buy(const host::Node& cell) {
        Tap(cell, "btnBuy");
        finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    }
    /// Buys a creature or an egg, and closes the popup that presents it.
    void BuyCreature(const host::Node& cell) {
        Buy(cell);
        RunUntil([] { return HUDController::Instance().findHUD<GotItemHUD>() != nullptr; });
        app.RunFor(1);
        finger.Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
        app.RunFor(1);
    }
};

TEST_F(Shop, PurchaseKeepsScrollPosition) {
    StartGame();
    GridView& grid = OpenItemTab();
    grid.ScrollToBottom();
    app.RunFor(0.5);
    const Vector2 scrollOffset = grid.ContentOffset();
    ASSERT_GT(scrollOffset.y, 0);

    const ShopData& lastOffer =
        *Service<StaticDataContainer>().GetShopData(Def::ShopContentType::Item).back();
    const int32_t item = lastOffer.items[0].id;
    const int32_t initialGems = Me().Gems();
    const int32_t initialQuantity = Me().GetQuantity(item);
    Buy(FindCell(grid, item));
    RunUntil([&] { return Me().GetQuantity(item) == initialQuantity + 1; });
    app.RunFor(1);
    EXPECT_TRUE(ObjectExists("TroviHUD/Bg/Buttons/BtnConfirm"))
        << "no message confirms the purchase";
    EXPECT_EQ(Me().Gems(), initialGems - Truncate(lastOffer.cost));
    EXPECT_EQ(grid.ContentOffset(), scrollOffset);
}

TEST_F(Shop, RemembersSelectedTab) {
    StartGame();
    Open<ShopLayer>("ShopLayer");
    EXPECT_TRUE(IsOn("TogglePackage")) << "the shop opens with its first tab";

    constexpr double transitionTime = 2;
    finger.Tap("UIHolder/ShopLayer/AnimatedTitle/Currencies/Gem");
    app.RunFor(transitionTime);
    EXPECT_TRUE(IsOn("ToggleGem"));
    finger.Tap("UIHolder/ShopLayer/AnimatedTitle/BtnClose");
    app.RunFor(transitionTime);
    Open<ShopLayer>("ShopLayer");
    EXPECT_TRUE(IsOn("ToggleGem"));
}

TEST_F(Shop, UpgradesCannotExceedTheirLimit) {
    StartGame([](practice::Account& account) {
        constexpr int32_t maxCapacity = 200;
        account.profile.ruvoCapacity = maxCapacity;
    });
    Tap(FindCell(OpenItemTab(), castle), "btnBuy");
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("shop/castle_alreadymax"));
}

TEST_F(Shop, StackableItemsCanBeBoughtInBulk) {
    constexpr int32_t price = 300;
    constexpr const char* more = "ShopBuyItemHUD/Bg/btnMore";
    constexpr const char* less = "ShopBuyItemHUD/Bg/btnLess";
    constexpr const char* buy = "ShopBuyItemHUD/Bg/Buttons/BtnBuy";
    StartGame([](practice::Account& account) { account.profile.money = 3 * price; });
    Tap(FindCell(OpenItemTab(), honey), "btnSeveral");
    const host::Node& popup = HUDController::Instance().findHUD<ShopBuyItemHUD>()->GetNode();
    const auto& count = *popup.Find("Bg/Count/Text")->Get<host::Text>();
    const auto& cost = *popup.Find("Bg/Cost/txtCost")->Get<host::Text>();
    const host::Color affordableColor = cost.GetColor();

    // Players can choose any number from 1 to 99.
    Hold(more);
    EXPECT_EQ(count.GetText(), "99");
    Hold(less);
    EXPECT_EQ(count.GetText(), "1");

    // The player is missing a coin for the fourth item.
    Me().SetMoney(4 * price - 1);
    for (int i = 0; i < 3; ++i) finger.Tap(more);
    EXPECT_EQ(cost.GetText(), "1,200");
    EXPECT_LT(cost.GetColor().g, affordableColor.g) << "the price isn't red";
    finger.Tap(buy);
    ASSERT_NE(HUDController::Instance().findHUD<ShopBuyItemHUD>(), nullptr)
        << "the button isn't disabled";

    // The player has just enough coins for three.
    Me().SetMoney(3 * price);
    finger.Tap(less);
    const int32_t initialQuantity = Me().GetQuantity(honey);
    finger.Tap(buy);
    RunUntil([&] { return Me().GetQuantity(honey) == initialQuantity + 3; });
    EXPECT_EQ(Me().Money(), 0);
}

TEST_F(Shop, EggsAndCreaturesRequireFreeCapacity) {
    // Replaces the first items in the shop.
    Json tables = ReadStaticData();
    std::size_t offer = 10;
    for (const int32_t item : {purpleEgg, creature, partner}) {
        tables["shopData"][offer++]["items"] = {{{"id", item}, {"amount", 1}}};
    }
    Service<StaticDataContainer>().Replace(tables);
    StartGame([](practice::Account& account) {
        account.profile.money = 100'000;
        account.profile.ruvoCapacity = static_cast<int32_t>(account.profile.ruvos->size()) + 2;
    });
    const GridView& grid = OpenItemTab();

    const int32_t initialCount = Me().Ruvos().GetCount();
    BuyCreature(FindCell(grid, purpleEgg));
    BuyCreature(FindCell(grid, creature));
    EXPECT_EQ(Me().Ruvos().GetCount(), initialCount + 2);
    BuyCreature(FindCell(grid, partner));
    EXPECT_EQ(Me().OnceRuvos().Count(), 1) << "partners live in the camp, which has free places";

    const int32_t money = Me().Money();
    Tap(FindCell(grid, purpleEgg), "btnBuy");
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("common/inventoryFull"));
    EXPECT_EQ(Me().Money(), money);
}

}  // namespace
}  // namespace ruvo
