#include <gmock/gmock.h>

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

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

/// A screen that records its data.
struct DataScreen : UIBaseView {
    void SetData(const Dictionary& value) override { data = value; }
    Dictionary data;
};

/// A fixture with a signed-in player who has 30 gems and 12 creatures.
struct SharedPopups : GameWithData {
    SharedPopups() {
        Service<host::ComponentRegistry>().Register<DataScreen, WufScene>();
        for (const char* screen : {"ShopLayer", "TeamEditLayer"}) {
            Write("UILayer/" + std::string(screen) + ".json", R"({"DataScreen": {}})");
        }
        Write("Scenes/Room.json", R"({"WufScene": {}})");
        SceneManager::Instance().replaceScene("Room");
        app.RunFor(2);
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType type, const MessageBody&) {
            sentRequests.push_back(type);
        };
    }
    static std::string GetText(const host::Component& parent, std::string_view path) {
        return parent.GetNode().Find(path)->Get<UIText>()->GetText();
    }
    /// Presses a button of the message popup, and returns the message. Returns an empty string if
    /// no popup is open.
    std::string PressPopupButton(HUD::HUDButtonType button) {
        auto* const hud = HUDController::Instance().findHUD<CommonHUD>();
        if (!hud) return "";
        const std::string text = GetText(*hud, "Bg/ContentContainer/Container/Text");
        hud->OnAlertButtonDidClickEvent(*hud, button);
        app.RunFor(1.1);
        return text;
    }
    DataScreen* GetScreen() {
        return dynamic_cast<DataScreen*>(
            SceneManager::Instance().getScene()->GetUIHolder().Current());
    }
    void SetCreatureCapacity(int32_t capacity) {
        constexpr int32_t capacityItem = 43;
        player.UpdateItems({{capacityItem, Def::ItemCategory::RuvoCapacity, capacity}});
    }
    std::optional<Def::ShopContentType> GetOpenShopTab() {
        return GetScreen() ? GetScreen()->data.Get(ShopLayer::kContentType) : std::nullopt;
    }
    /// Returns an offer of one additional invasion. Its ID belongs to an offer named "A few gems".
    static ShopData MakeOffer(float gems) {
        constexpr int32_t invasion = 46;
        ShopData offer;
        offer.id = 7;
        offer.items = {{invasion, 1}};
        offer.cost = gems;
        offer.costType = Def::CurrencyType::Gem;
        return offer;
    }

    Player& player = SignIn();
    std::vector<InnerGamePacketType> sentRequests;
};

TEST_F(SharedPopups, MissingGemsAreExplained) {
    EXPECT_TRUE(Def::CanPay(Def::CurrencyType::Gem, 30));
    EXPECT_FALSE(Def::CanPay(Def::CurrencyType::Gem, 50));
    EXPECT_EQ(PressPopupButton(HUD::kBtnFalse),
              "Not enough gems: you need 20 more. Earn some from missions and new adventures.");
    EXPECT_EQ(GetScreen(), nullptr) << "the player has declined to open the shop";
}

TEST_F(SharedPopups, ShortagesLeadToTheirShopTab) {
    Def::PushNotEnoughGem(20);
    PressPopupButton(HUD::kBtnTrue);
    EXPECT_EQ(GetOpenShopTab(), Def::ShopContentType::Gem);

    // The missing amount may also be negative.
    Def::PushNotEnoughMoney(-20);
    EXPECT_EQ(PressPopupButton(HUD::kBtnTrue),
              "Not enough coins: you need 20 more. Earn some in battles and missions.");
    EXPECT_EQ(GetOpenShopTab(), Def::ShopContentType::Coins);

    player.UpdateItems({{Def::LpPotion, Def::ItemCategory::LpPotion, 1}});
    Def::PushNotEnoughItem(Def::LpPotion, 3);
    EXPECT_EQ(PressPopupButton(HUD::kBtnTrue), "You still need: Honey drop × 2");
    EXPECT_EQ(GetOpenShopTab(), Def::ShopContentType::Item);
}

TEST_F(SharedPopups, InventoryIsFullAtItsCapacity) {
    using enum Def::InventoryType;
    constexpr bool withMessage = true;
    constexpr bool withoutMessage = false;
    EXPECT_FALSE(Def::IsInventoryFull(Ruvo, withMessage));
    SetCreatureCapacity(12);
    EXPECT_TRUE(Def::IsInventoryFull(Ruvo, withoutMessage));
    constexpr auto unknownInventory = static_cast<Def::InventoryType>(2);
    EXPECT_FALSE(Def::IsInventoryFull(unknownInventory, withMessage));
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(SharedPopups, FullInventoryCanBeExtendedUpToItsLimit) {
    const int32_t maxCapacity = *Def::FindMaxAmount(Def::ItemCategory::RuvoCapacity);
    SetCreatureCapacity(maxCapacity - 1);
    Def::PushInventoryFullPopup(Def::InventoryType::Ruvo);
    EXPECT_EQ(PressPopupButton(HUD::kBtnTrue), LanguageMgr::getText("common/inventoryFull"));
    SetCreatureCapacity(maxCapacity);
    Def::PushInventoryFullPopup(Def::InventoryType::Ruvo);
    EXPECT_EQ(PressPopupButton(HUD::kBtnTrue),
              LanguageMgr::getText("common/inventoryFull/largest"));
}

TEST_F(SharedPopups, CapturedMemberLeadsToItsTeam) {
    constexpr int32_t team = 3;
    constexpr bool canEditTeam = true;
    Def::PushHaveKidnappedRuvo("common/warning", team, canEditTeam);
    PressPopupButton(HUD::kBtnTrue);
    EXPECT_EQ(GetScreen()->data.Get(TeamEditUILayer::kTeamIdx), team);
}

TEST_F(SharedPopups, PurchaseIsSentOnlyAfterConfirmation) {
    Def::SendBuyItemRequest(MakeOffer(30));
    EXPECT_THAT(PressPopupButton(HUD::kBtnClose), StartsWith("A few gems\n"));
    EXPECT_THAT(sentRequests, IsEmpty());

    Def::SendBuyItemRequest(MakeOffer(30));
    PressPopupButton(HUD::kBtnTrue);
    EXPECT_THAT(sentRequests, ElementsAre(InnerGamePacketType::kShopBuyItem));
}

TEST_F(SharedPopups, ImpossiblePurchaseIsExplained) {
    Def::SendBuyItemRequest(MakeOffer(31));
    EXPECT_EQ(PressPopupButton(HUD::kBtnFalse),
              "Not enough gems: you need 1 more. Earn some from missions and new adventures.");

    // This message takes precedence, because more gems wouldn't help.
    player.SetAggressionCount(1000);
    Def::SendBuyItemRequest(MakeOffer(31));
    EXPECT_EQ(PressPopupButton(HUD::kBtnConfirm), "You can't save up any more invasions.");
    EXPECT_THAT(sentRequests, IsEmpty());
}

/// Items that the player has received.
struct ReceivedItems : SharedPopups {
    static constexpr int32_t coins = 1, cindleEgg = 3, cindle = 11, toastoise = 12, unknown = 4000;

    static std::shared_ptr<Ruvo> CreateEgg(int32_t species) {
        return CreateRuvo("e", species, RuvoStatus::kLocateEgg);
    }
    static bool IsShown(const HUD& hud, std::string_view path) {
        return hud.GetNode().Find(path)->IsActive();
    }
};

TEST_F(ReceivedItems, SingleItemIsShownLarge) {
    auto& hud = *Def::PushGotItemHUD({{cindleEgg, Def::ItemCategory::Egg, 1, CreateEgg(1)}}, {},
                                     "popup/reroll/created/title");
    EXPECT_EQ(GetText(hud, "Bg/Title"), "Your new egg");
    EXPECT_EQ(GetText(hud, "Bg/Content/Count"), "Plain egg x1");
    EXPECT_TRUE(IsShown(hud, "Bg/Content"));
    EXPECT_FALSE(IsShown(hud, "Bg/ListContent"));
    EXPECT_TRUE(IsShown(hud, "Bg/Buttons/BtnConfirm"));
}

TEST_F(ReceivedItems, PopupCanOfferTwoAnswers) {
    auto& hud = *Def::PushGotItemHUD(
        {{cindleEgg, Def::ItemCategory::Egg, 1, CreateEgg(1)}},
        {{GotItemHUD::kLeftBtn, "Keep it"}, {GotItemHUD::kRightBtn, "Hatch now"}},
        "popup/reroll/created/title");
    EXPECT_FALSE(IsShown(hud, "Bg/Buttons/BtnConfirm"));
    int pressedButton = -1;
    hud.Listen(hud.OnAlertButtonDidClickEvent,
               [&](HUD&, int32_t button) { pressedButton = button; });
    host::Finger().Tap("GotItemHUD/Bg/Buttons/BtnLeft");
    EXPECT_EQ(pressedButton, HUD::kBtnTrue);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(ReceivedItems, ItemsAreShownWithNameAndQuantity) {
    const auto getDisplayedText = [&](const ItemInstance& item) {
        auto& popup = *Def::PushGotItemHUD({item}, {}, "common/received");
        const std::string text = GetText(popup, "Bg/Content/Count");
        popup.Dismiss();
        return text;
    };
    EXPECT_EQ(getDisplayedText({coins, Def::ItemCategory::Coins, 150}), "Coins x150");
    EXPECT_EQ(getDisplayedText({toastoise, Def::ItemCategory::Ruvo, 1, CreateRuvo("a", 2)}),
              "Toastoise x1");
    // The server has omitted the creature, or sent an item that this client doesn't know.
    EXPECT_EQ(getDisplayedText({toastoise, Def::ItemCategory::Ruvo, 1}), "Toastoise x1");
    const Log::Capture log;
    EXPECT_EQ(getDisplayedText({unknown, Def::ItemCategory::Coins, 2}), " x2");
}

TEST_F(ReceivedItems, OnlyIdenticalItemsAreGrouped) {
    using enum Def::ItemCategory;
    const ItemList items = {
        {coins, Coins, 100},
        {cindleEgg, Egg, 1, CreateRuvo("hatched", 1)},
        {cindleEgg, Egg, 1, CreateEgg(1)},
        {coins, Coins, 50},
        {cindleEgg, Egg, 1, CreateEgg(2)},
        {cindleEgg, Egg, 1, CreateEgg(1)},
        {cindle, Def::ItemCategory::Ruvo, 1, CreateRuvo("a", 1)},
        {cindle, Def::ItemCategory::Ruvo, 1, CreateRuvo("b", 1)},
    };
    std::vector<std::string> rows;
    for (const GotItemData& row : GotItemListContent::GroupList(items)) {
        rows.push_back(GotItemListContent::GetItemName(row) + " x" + std::to_string(row.Count));
    }
    // Eggs are grouped by species. Hatched creatures are never grouped.
    EXPECT_THAT(rows, ElementsAre("Coins x150", "Cindle x1", "Plain egg x2", "Plain egg x1",
                                  "Cindle x1", "Cindle x1"));
}

TEST_F(ReceivedItems, LargeQuantitiesAreAddedCorrectly) {
    constexpr int32_t maxQuantity = std::numeric_limits<int32_t>::max();
    const ItemInstance manyCoins{coins, Def::ItemCategory::Coins, maxQuantity};
    const auto& hud = *Def::PushGotItemHUD({manyCoins, manyCoins}, {}, "common/received");
    app.RunFor(0.4);
    const auto* const row =
        hud.GetNode().Find("Bg/ListContent")->GetInChildren<GotItemGridViewItem>();
    ASSERT_NE(row, nullptr);
    EXPECT_EQ(GetText(*row, "txtCount"), "x4,294,967,294");
}

TEST_F(ReceivedItems, EmptyListShowsNoItems) {
    const auto& hud = *Def::PushGotItemHUD({}, {}, "common/received");
    EXPECT_FALSE(IsShown(hud, "Bg/Content"));
    EXPECT_FALSE(IsShown(hud, "Bg/ListContent"));
}

}  // namespace
}  // namespace ruvo
