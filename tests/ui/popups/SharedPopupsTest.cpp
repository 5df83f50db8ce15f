#include "connection/model/ServerLink.h"
#include "creatures/items/GotItemHUD.h"
#include "creatures/teams/TeamEditUILayer.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Items.h"
#include "economy/Purchases.h"
#include "economy/shop/ShopLayer.h"
#include "host/objects/ComponentRegistry.h"
#include "tests/ui/Game.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/InnerGamePacketType.h"

namespace ruvo {
namespace {

/// A screen that records its data.
struct Told : UIBaseView {
    void SetData(const Dictionary& value) override { data = value; }
    Dictionary data;
};

struct SharedPopups : GameWithData {
    SharedPopups() {
        Service<host::ComponentRegistry>().Register<Told, WufScene>();
        for (const char* screen : {"ShopLayer", "TeamEditLayer"}) {
            Write("UILayer/" + std::string(screen) + ".json", R"({"Told": {}})");
        }
        Write("Scenes/Room.json", R"({"WufScene": {}})");
        SceneManager::Instance().replaceScene("Room");
        app.RunFor(2);
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType type, const MessageBody&) {
            sent.push_back(type);
        };
    }
    /// Presses a button of the message popup, and returns the message. Returns an empty string if
    /// no popup is open.
    std::string PressPopupButton(HUD::HUDButtonType button) {
        auto* const hud = HUDController::Instance().findHUD<CommonHUD>();
        if (!hud) return "";
        const std::string text =
            hud->GetNode().Find("Bg/ContentContainer/Container/Text")->Get<UIText>()->GetText();
        hud->OnAlertButtonDidClickEvent(*hud, button);
        app.RunFor(1.1);
        return text;
    }
    Told* GetScreen() {
        return dynamic_cast<Told*>(SceneManager::Instance().getScene()->GetUIHolder().Current());
    }
    std::optional<Def::ShopContentType> GetOpenShopTab() {
        return GetScreen() ? GetScreen()->data.Get(ShopLayer::kContentType) : std::nullopt;
    }

    Player& player = SignIn();
    std::vector<InnerGamePacketType> sent;
};

TEST_F(SharedPopups, ShortagesLeadToTheShop) {
    EXPECT_TRUE(Def::CanPay(Def::CurrencyType::Gem, 30));
    EXPECT_FALSE(Def::CanPay(Def::CurrencyType::Gem, 50));
    EXPECT_EQ(PressPopupButton(HUD::kBtnFalse),
              "Not enough gems: you need 20 more. Earn some from missions and new adventures.");
    EXPECT_EQ(GetScreen(), nullptr);
    EXPECT_FALSE(Def::CanPay(Def::CurrencyType::Gem, 50));
    PressPopupButton(HUD::kBtnTrue);
    EXPECT_EQ(GetOpenShopTab(), Def::ShopContentType::Gem);
    Def::PushNotEnoughMoney(-20);
    EXPECT_EQ(PressPopupButton(HUD::kBtnTrue),
              "Not enough coins: you need 20 more. Earn some in battles and missions.");
    EXPECT_EQ(GetOpenShopTab(), Def::ShopContentType::Coins);
    player.UpdateItems({{61, Def::ItemCategory::LpPotion, 1}});
    Def::PushNotEnoughItem(61, 3);
    EXPECT_EQ(PressPopupButton(HUD::kBtnTrue), "You still need: Honey drop × 2");
    EXPECT_EQ(GetOpenShopTab(), Def::ShopContentType::Item);
    EXPECT_FALSE(Def::IsInventoryFull(Def::InventoryType::Ruvo, true));
    EXPECT_EQ(PressPopupButton(HUD::kBtnTrue), "");
    player.UpdateItems({{43, Def::ItemCategory::RuvoCapacity, 12}});
    EXPECT_TRUE(Def::IsInventoryFull(Def::InventoryType::Ruvo, false));
    EXPECT_EQ(PressPopupButton(HUD::kBtnTrue), "");
    EXPECT_FALSE(Def::IsInventoryFull(static_cast<Def::InventoryType>(2), true));
    const int32_t maxCapacity = *Def::FindMaxAmount(Def::ItemCategory::RuvoCapacity);
    for (const int32_t capacity : {maxCapacity - 1, maxCapacity}) {
        player.UpdateItems({{43, Def::ItemCategory::RuvoCapacity, capacity}});
        Def::PushInventoryFullPopup(Def::InventoryType::Ruvo);
        EXPECT_EQ(PressPopupButton(HUD::kBtnTrue),
                  LanguageMgr::getText(capacity < maxCapacity ? "common/inventoryFull"
                                                              : "common/inventoryFull/largest"));
    }
}

TEST_F(SharedPopups, CapturedMemberLeadsToItsTeam) {
    Def::PushHaveKidnappedRuvo("common/warning", 3, true);
    PressPopupButton(HUD::kBtnTrue);
    EXPECT_EQ(GetScreen()->data.Get(TeamEditUILayer::kTeamIdx), 3);
}

TEST_F(SharedPopups, PurchaseIsSentOnlyAfterConfirmation) {
    ShopData offer;
    offer.id = 7;
    offer.items = {{46, 1}};
    offer.cost = 30;
    offer.costType = Def::CurrencyType::Gem;
    Def::SendBuyItemRequest(offer);
    EXPECT_TRUE(PressPopupButton(HUD::kBtnClose).starts_with("A few gems\n"));
    EXPECT_TRUE(sent.empty());
    Def::SendBuyItemRequest(offer);
    PressPopupButton(HUD::kBtnTrue);
    EXPECT_EQ(sent, std::vector{InnerGamePacketType::kShopBuyItem});
    offer.cost = 31;
    Def::SendBuyItemRequest(offer);
    EXPECT_EQ(PressPopupButton(HUD::kBtnFalse),
              "Not enough gems: you need 1 more. Earn some from missions and new adventures.");
    // The message that a purchase would have no effect takes precedence over the one about missing
    // gems.
    player.SetAggressionCount(1000);
    Def::SendBuyItemRequest(offer);
    EXPECT_EQ(PressPopupButton(HUD::kBtnConfirm), "You can't save up any more invasions.");
    EXPECT_EQ(sent.size(), 1u);
}

TEST_F(SharedPopups, SingleReceivedItemIsShownLarge) {
    using enum Def::ItemCategory;
    const auto egg = CreateRuvo("e", 1, RuvoStatus::kLocateEgg);
    auto& hud = *Def::PushGotItemHUD(
        {{3, Egg, 1, egg}},
        {{GotItemHUD::kLeftBtn, "Keep it"}, {GotItemHUD::kRightBtn, "Hatch now"}},
        "popup/reroll/created/title");
    const auto& findNode = [&](std::string_view path) -> host::Node& {
        return *hud.GetNode().Find(path);
    };
    EXPECT_EQ(findNode("Bg/Title").Get<UIText>()->GetText(), "Your new egg");
    EXPECT_EQ(findNode("Bg/Content/Count").Get<UIText>()->GetText(), "Plain egg x1");
    EXPECT_TRUE(findNode("Bg/Content").IsActive() && !findNode("Bg/ListContent").IsActive());
    EXPECT_FALSE(findNode("Bg/Buttons/BtnConfirm").IsActive());
    int pressedButton = -1;
    hud.Listen(hud.OnAlertButtonDidClickEvent,
               [&](HUD&, int32_t button) { pressedButton = button; });
    app.RunFor(0.4);
    host::Finger().Tap("GotItemHUD/Bg/Buttons/BtnLeft");
    EXPECT_EQ(pressedButton, HUD::kBtnTrue);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());

    const auto getDisplayedText = [&](const ItemInstance& item) {
        auto& popup = *Def::PushGotItemHUD({item}, {}, "common/received");
        EXPECT_TRUE(popup.GetNode().Find("Bg/Buttons/BtnConfirm")->IsActive());
        const std::string text = popup.GetNode().Find("Bg/Content/Count")->Get<UIText>()->GetText();
        popup.Dismiss();
        return text;
    };
    EXPECT_EQ(getDisplayedText({1, Coins, 150}), "Coins x150");
    EXPECT_EQ(getDisplayedText({12, Def::ItemCategory::Ruvo, 1, CreateRuvo("a", 2)}),
              "Toastoise x1");
    // The server has omitted the creature, or sent an item that this client doesn't know.
    EXPECT_EQ(getDisplayedText({12, Def::ItemCategory::Ruvo, 1}), "Toastoise x1");
    const Log::Capture log;
    EXPECT_EQ(getDisplayedText({4000, Coins, 2}), " x2");
}

TEST_F(SharedPopups, IdenticalItemsAreGrouped) {
    using enum Def::ItemCategory;
    const auto egg = [](int32_t species) {
        return CreateRuvo("e", species, RuvoStatus::kLocateEgg);
    };
    constexpr int32_t maxQuantity = std::numeric_limits<int32_t>::max();
    const ItemList items = {{1, Coins, maxQuantity},
                            {3, Egg, 1, CreateRuvo("hatched", 1)},
                            {3, Egg, 1, egg(1)},
                            {1, Coins, maxQuantity},
                            {3, Egg, 1, egg(2)},
                            {3, Egg, 1, egg(1)},
                            {11, Def::ItemCategory::Ruvo, 1, CreateRuvo("a", 1)},
                            {11, Def::ItemCategory::Ruvo, 1, CreateRuvo("b", 1)}};
    std::vector<int64_t> counts;
    for (const GotItemData& row : GotItemListContent::GroupList(items)) counts.push_back(row.Count);
    EXPECT_EQ(counts, (std::vector<int64_t>{int64_t{maxQuantity} * 2, 1, 2, 1, 1, 1}));

    auto& hud = *Def::PushGotItemHUD(items, {}, "common/received");
    app.RunFor(0.4);
    const auto* row = hud.GetNode().Find("Bg/ListContent")->GetInChildren<GotItemGridViewItem>();
    ASSERT_NE(row, nullptr);
    EXPECT_EQ(row->GetNode().Find("txtCount")->Get<UIText>()->GetText(), "x4,294,967,294");
    auto& empty = *Def::PushGotItemHUD({}, {}, "common/received");
    EXPECT_FALSE(empty.GetNode().Find("Bg/Content")->IsActive());
    EXPECT_FALSE(empty.GetNode().Find("Bg/ListContent")->IsActive());
}

}  // namespace
}  // namespace ruvo
