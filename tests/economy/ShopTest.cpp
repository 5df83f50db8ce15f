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

struct Shop : GameWithServer {
    /// Returns an offer priced in gems.
    static ShopData MakeOffer(Def::ShopContentType type, std::vector<ShopItem> items, float cost) {
        ShopData offer;
        offer.itemType = type;
        offer.items = std::move(items);
        offer.cost = cost;
        offer.costType = Def::CurrencyType::Gem;
        return offer;
    }
    static std::string GetText(host::Node& node, std::string_view path) {
        return node.Find(path)->Get<host::Text>()->GetText();
    }
    static bool IsPartActive(host::Node& node, std::string_view path) {
        return node.Find(path)->IsActive();
    }
    static bool IsOn(const std::string& tab) {
        return Service<host::Scenes>()
            .FindNodeByPath("UIHolder/ShopLayer/Container/TabBar/" + tab)
            ->Get<host::Toggle>()
            ->IsOn();
    }
};

TEST_F(Shop, ShowsContentsAndPriceOfOffers) {
    StartGame();
    const auto& data = Service<StaticDataContainer>();
    const auto cell = [](const ShopData& offer) -> host::Node& {
        auto& cellNode = host::CreateFromTemplate("Prefab/Cell/ShopItemGridViewItem");
        cellNode.Get<ShopItemGridViewItem>()->SetData(offer);
        return cellNode;
    };
    ShopData coins = MakeOffer(Def::ShopContentType::Coins, {{Def::CoinItemId, 1001}}, 99.9f);
    coins.discountContent = 1;
    host::Node& bonusCell = cell(coins);
    EXPECT_EQ(GetText(bonusCell, "txtCount"), "x1,000");
    EXPECT_EQ(GetText(bonusCell, "DiscountGroup/SaleCount/UIText"), "+1");
    EXPECT_TRUE(IsPartActive(bonusCell, "DiscountGroup/Sale"));
    EXPECT_EQ(GetText(bonusCell, "Cost/txtCost"), "99");
    coins.discountContent = 0;
    EXPECT_FALSE(IsPartActive(cell(coins), "DiscountGroup/Sale"));

    constexpr int32_t castle = 43;
    ASSERT_EQ(data.GetItemData()[castle].amount, 5);
    const ShopData castleOffer = MakeOffer(Def::ShopContentType::Item, {{castle, 1}}, 30);
    EXPECT_EQ(GetText(cell(castleOffer), "txtCount"), "+5");

    auto& bundle = host::CreateFromTemplate("Prefab/Cell/ShopPackageGridViewItem");
    bundle.Get<ShopPackageGridViewItem>()->SetData(
        MakeOffer(Def::ShopContentType::Package, {{61, 1}, {62, 2}, {1, 3}, {2, 4}, {55, 5}}, 60));
    EXPECT_EQ(GetText(bundle, "Content/ItemGroup/IconItem/item (3)/Count/UIText"), "x4");
    EXPECT_FALSE(IsPartActive(bundle, "Content/NoAdverts"));

    coins.removeAds = true;
    for (const bool isPopular : {false, true}) {
        coins.special = isPopular ? "shop/popular" : "shop/specialoffer";
        bundle.Get<ShopPackageGridViewItem>()->SetData(coins);
        EXPECT_EQ(IsPartActive(bundle, "DiscountGroup/Hot"), isPopular);
        EXPECT_EQ(IsPartActive(bundle, "DiscountGroup/Best"), !isPopular);
        EXPECT_TRUE(IsPartActive(bundle, "Content/NoAdverts"));
    }
}

TEST_F(Shop, PurchaseKeepsScrollPosition) {
    StartGame();
    auto& screen =
        Open<ShopLayer>("ShopLayer", {{ShopLayer::kContentType, Def::ShopContentType::Item}});
    SaveScreenshot("shop-items");
    GridView& grid = *screen.GetNode().Find("Container/ShopItemLayer")->GetInChildren<GridView>();
    grid.ScrollToBottom();
    app.RunFor(0.5);
    const Vector2 scrollOffset = grid.ContentOffset();
    ASSERT_GT(scrollOffset.y, 0);
    const auto offers = Service<StaticDataContainer>().GetShopData(Def::ShopContentType::Item);
    const int32_t last = static_cast<int32_t>(offers.size()) - 1;
    const int32_t item = offers[last]->items[0].id, gems = Me().Gems(),
                  initialQuantity = Me().GetQuantity(item);
    finger.Tap(*grid.GetCell(last)->GetNode().Find("btnBuy"));
    app.RunFor(1);
    SaveScreenshot("shop-buy");
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    RunUntil([&] { return Me().GetQuantity(item) == initialQuantity + 1; });
    EXPECT_EQ(Me().Gems(), gems - Truncate(offers[last]->cost));
    app.RunFor(1);
    EXPECT_EQ(grid.ContentOffset(), scrollOffset);
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.RunFor(1);
    finger.Tap("UIHolder/ShopLayer/Container/TabBar/TogglePackage");
    app.RunFor(1);
    SaveScreenshot("shop-packages");
}

TEST_F(Shop, OpensRequestedTabAndRestoresItLater) {
    StartGame();
    Open<ShopLayer>("ShopLayer");
    EXPECT_TRUE(IsOn("TogglePackage"));
    finger.Tap("UIHolder/ShopLayer/AnimatedTitle/Currencies/Gem");
    app.RunFor(1);
    EXPECT_TRUE(IsOn("ToggleGem"));
    SaveScreenshot("shop-gems");
    finger.Tap("UIHolder/ShopLayer/AnimatedTitle/BtnClose");
    app.RunFor(2);
    Open<ShopLayer>("ShopLayer");
    EXPECT_TRUE(IsOn("ToggleGem"));
}

TEST_F(Shop, StackableItemsCanBeBoughtInBulk) {
    StartGame([](practice::Account& account) {
        account.profile.money = 900;
        account.profile.ruvoCapacity = 200;
    });
    auto& screen =
        Open<ShopLayer>("ShopLayer", {{ShopLayer::kContentType, Def::ShopContentType::Item}});
    GridView& grid = *screen.GetNode().Find("Container/ShopItemLayer")->GetInChildren<GridView>();
    const auto offers = Service<StaticDataContainer>().GetShopData(Def::ShopContentType::Item);
    const auto cellOf = [&](int32_t item) -> host::Node& {
        const auto offer = std::ranges::find_if(
            offers, [=](const ShopData* candidate) { return candidate->items.front().id == item; });
        return grid.GetCell(static_cast<int>(offer - offers.begin()))->GetNode();
    };
    constexpr int32_t honey = 61, castle = 43;
    EXPECT_FALSE(IsPartActive(cellOf(castle), "btnSeveral"))
        << "limited items can only be bought one at a time";
    finger.Tap(*cellOf(castle).Find("btnBuy"));
    app.RunFor(1);
    EXPECT_EQ(GetText(HUDController::Instance().findHUD<CommonHUD>()->GetNode(),
                      "Bg/ContentContainer/Container/Text"),
              LanguageMgr::getText("shop/castle_alreadymax"));
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.RunFor(1);
    const int32_t initialQuantity = Me().GetQuantity(honey);
    finger.Tap(*cellOf(honey).Find("btnSeveral"));
    app.RunFor(1);
    const auto& popup = HUDController::Instance().findHUD<ShopBuyItemHUD>()->GetNode();
    const auto* const cost = popup.Find("Bg/Cost/txtCost")->Get<host::Text>();
    const host::Color affordableColor = cost->GetColor();
    const auto* const count = popup.Find("Bg/Count/Text")->Get<host::Text>();
    finger.Press("ShopBuyItemHUD/Bg/btnMore");
    app.RunFor(8);
    EXPECT_EQ(count->GetText(), "99");
    finger.Release();
    finger.Press("ShopBuyItemHUD/Bg/btnLess");
    app.RunFor(8);
    finger.Release();
    EXPECT_EQ(count->GetText(), "1");
    Me().SetMoney(1199);
    for (int i = 0; i < 3; ++i) finger.Tap("ShopBuyItemHUD/Bg/btnMore");
    SaveScreenshot("shop-several");
    EXPECT_EQ(cost->GetText(), "1,200");
    EXPECT_LT(cost->GetColor().g, affordableColor.g)
        << "prices that the player can't afford are red";
    finger.Tap("ShopBuyItemHUD/Bg/Buttons/BtnBuy");
    EXPECT_TRUE(popup.IsActive()) << "nothing was bought";
    Me().SetMoney(900);
    finger.Tap("ShopBuyItemHUD/Bg/btnLess");
    finger.Tap("ShopBuyItemHUD/Bg/Buttons/BtnBuy");
    RunUntil([&] { return Me().GetQuantity(honey) == initialQuantity + 3; });
    EXPECT_EQ(Me().Money(), 0);
}

TEST_F(Shop, EggsAndCreaturesRequireFreeCapacity) {
    constexpr int32_t goldenEgg = 6, creature = 20, partner = 33;
    Json tables = ReadStaticData();
    int32_t offer = 10;
    for (const int32_t item : {goldenEgg, creature, partner}) {
        tables["shopData"][offer++]["items"] = {{{"id", item}, {"amount", 1}}};
    }
    Service<StaticDataContainer>().Replace(tables);
    StartGame([](practice::Account& account) {
        account.profile.money = 100'000;
        account.profile.ruvoCapacity = static_cast<int32_t>(account.profile.ruvos->size()) + 2;
    });
    auto& screen =
        Open<ShopLayer>("ShopLayer", {{ShopLayer::kContentType, Def::ShopContentType::Item}});
    SaveScreenshot("shop-creatures");
    GridView& grid = *screen.GetNode().Find("Container/ShopItemLayer")->GetInChildren<GridView>();
    const auto buyOffer = [&](int cell) {
        EXPECT_FALSE(IsPartActive(grid.GetCell(cell)->GetNode(), "btnSeveral"));
        finger.Tap(*grid.GetCell(cell)->GetNode().Find("btnBuy"));
        app.RunFor(1);
        finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
        RunUntil([] { return HUDController::Instance().findHUD<GotItemHUD>() != nullptr; });
        app.RunFor(1);
        SaveScreenshot("shop-creature-" + std::to_string(cell));
        finger.Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
        app.RunFor(1);
    };
    const int32_t initialCount = Me().Ruvos().GetCount();
    buyOffer(0);
    buyOffer(1);
    EXPECT_EQ(Me().Ruvos().GetCount(), initialCount + 2);
    buyOffer(2);
    EXPECT_EQ(Me().OnceRuvos().Count(), 1);
    const int32_t money = Me().Money();
    finger.Tap(*grid.GetCell(0)->GetNode().Find("btnBuy"));
    app.RunFor(1);
    SaveScreenshot("shop-full");
    EXPECT_EQ(GetText(HUDController::Instance().findHUD<CommonHUD>()->GetNode(),
                      "Bg/ContentContainer/Container/Text"),
              LanguageMgr::getText("common/inventoryFull"));
    EXPECT_EQ(Me().Money(), money);
}

}  // namespace
}  // namespace ruvo
