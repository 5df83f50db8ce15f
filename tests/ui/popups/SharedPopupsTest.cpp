#include <gmock/gmock.h>

#include "connection/model/ServerLink.h"
#include "creatures/items/GotItemHUD.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/teams/TeamEditUILayer.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Items.h"
#include "economy/Purchases.h"
#include "economy/shop/ShopLayer.h"
#include "host/objects/ComponentRegistry.h"
#include "tests/ui/Game.h"
#include "tests/ui/widgets/Fixture.h"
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

/// A fixture with a scene, in which popups can open other screens.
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
    /// Returns the text of the open message or question, or an empty string if there is none.
    static std::string GetMessage() {
        const auto* const popup = HUDController::Instance().findHUD<CommonHUD>();
        return popup ? GetText(*popup, "Bg/ContentContainer/Container/Text") : "";
    }
    /// Answers the open question, and waits for the screen that this may open.
    void Answer(const std::string& button) {
        host::Finger().Tap("TroviHUD/Bg/Buttons/" + button);
        app.RunFor(1.1);
    }
    DataScreen* GetScreen() {
        return dynamic_cast<DataScreen*>(
            SceneManager::Instance().getScene()->GetUIHolder().Current());
    }
    std::optional<Def::ShopContentType> GetOpenShopTab() {
        return GetScreen() ? GetScreen()->data.Get(ShopLayer::kContentType) : std::nullopt;
    }
    void SetRuvoCapacity(int32_t capacity) {
        constexpr int32_t capacityItem = 43;
        player.UpdateItems({{capacityItem, Def::ItemCategory::RuvoCapacity, capacity}});
    }
    /// Returns an offer of a battle horn, which allows one more invasion.
    static ShopData MakeOffer(float gems) {
        constexpr int32_t battleHorn = 12, invasion = 46;
        ShopData offer;
        offer.id = battleHorn;
        offer.items = {{invasion, 1}};
        offer.cost = gems;
        offer.costType = Def::CurrencyType::Gem;
        return offer;
    }

    static constexpr auto yes = "BtnYes", no = "BtnNo";
    /// Arguments for `Def::IsInventoryFull`.
    static constexpr bool withMessage = true, silently = false;
    Player& player = SignIn();
    const int32_t ruvoCount = static_cast<int32_t>(player.Ruvos().GetAllRuvo().size());
    std::vector<InnerGamePacketType> sentRequests;
};

TEST_F(SharedPopups, UnaffordableCostIsExplained) {
    player.SetGems(30);
    EXPECT_TRUE(Def::CanPay(Def::CurrencyType::Gem, 30));
    EXPECT_EQ(GetMessage(), "");
    EXPECT_FALSE(Def::CanPay(Def::CurrencyType::Gem, 50));
    EXPECT_EQ(GetMessage(),
              "Not enough gems: you need 20 more. Earn some from missions and new adventures.");
}

TEST_F(SharedPopups, MissingCoinsCanBePassedAsNegativeBalance) {
    Def::PushNotEnoughMoney(-20);
    EXPECT_EQ(GetMessage(),
              "Not enough coins: you need 20 more. Earn some in battles and missions.");
}

TEST_F(SharedPopups, OwnedItemsReduceMissingQuantity) {
    player.UpdateItems({{Def::LpPotion, Def::ItemCategory::LpPotion, 1}});
    constexpr int32_t neededQuantity = 3;
    Def::PushNotEnoughItem(Def::LpPotion, neededQuantity);
    EXPECT_EQ(GetMessage(), "You still need: Honey drop × 2");
}

TEST_F(SharedPopups, ShopOpensOnlyIfPlayerAgrees) {
    Def::PushNotEnoughGem(1);
    Answer(no);
    EXPECT_EQ(GetOpenShopTab(), std::nullopt);
    Def::PushNotEnoughGem(1);
    Answer(yes);
    EXPECT_NE(GetOpenShopTab(), std::nullopt);
}

TEST_F(SharedPopups, EachShortageLeadsToItsShopTab) {
    Def::PushNotEnoughGem(1);
    Answer(yes);
    EXPECT_EQ(GetOpenShopTab(), Def::ShopContentType::Gem);

    Def::PushNotEnoughMoney(1);
    Answer(yes);
    EXPECT_EQ(GetOpenShopTab(), Def::ShopContentType::Coins);

    Def::PushNotEnoughItem(Def::LpPotion, 1);
    Answer(yes);
    EXPECT_EQ(GetOpenShopTab(), Def::ShopContentType::Item);
}

TEST_F(SharedPopups, FullInventoryIsExplained) {
    SetRuvoCapacity(ruvoCount + 1);
    EXPECT_FALSE(Def::IsInventoryFull(Def::InventoryType::Ruvo, withMessage));
    EXPECT_EQ(GetMessage(), "");
    SetRuvoCapacity(ruvoCount);
    EXPECT_TRUE(Def::IsInventoryFull(Def::InventoryType::Ruvo, withMessage));
    EXPECT_EQ(GetMessage(), "Your castle is full. Release a Ruvo, or buy more room in the shop.");
}

TEST_F(SharedPopups, InventoryCanBeCheckedSilently) {
    SetRuvoCapacity(ruvoCount);
    EXPECT_TRUE(Def::IsInventoryFull(Def::InventoryType::Ruvo, silently));
    EXPECT_EQ(GetMessage(), "");
}

TEST(UnknownInventory, IsNeverFull) {
    constexpr auto unknownInventory = static_cast<Def::InventoryType>(2);
    EXPECT_FALSE(Def::IsInventoryFull(unknownInventory, SharedPopups::withMessage));
}

TEST_F(SharedPopups, FullInventoryMessageOffersMoreRoomOnlyBelowLimit) {
    const int32_t maxCapacity = *Def::FindMaxAmount(Def::ItemCategory::RuvoCapacity);
    SetRuvoCapacity(maxCapacity - 1);
    Def::PushInventoryFullPopup(Def::InventoryType::Ruvo);
    EXPECT_EQ(GetMessage(), "Your castle is full. Release a Ruvo, or buy more room in the shop.");
    Answer(no);

    SetRuvoCapacity(maxCapacity);
    Def::PushInventoryFullPopup(Def::InventoryType::Ruvo);
    EXPECT_EQ(GetMessage(), "Your castle is full and can't grow any further. Release a Ruvo.");
}

TEST_F(SharedPopups, WarningAboutCapturedMemberLeadsToTeam) {
    constexpr int32_t team = 3;
    constexpr bool canEditTeam = true;
    Def::PushHaveKidnappedRuvo("common/warning", team, canEditTeam);
    Answer(yes);
    ASSERT_NE(GetScreen(), nullptr);
    EXPECT_EQ(GetScreen()->data.Get(TeamEditUILayer::kTeamIdx), team);
}

TEST_F(SharedPopups, PurchaseIsDescribedBeforeConfirmation) {
    player.SetGems(30);
    Def::SendBuyItemRequest(MakeOffer(30));
    EXPECT_THAT(GetMessage(), StartsWith("Battle horn: one more invasion today."));
}

TEST_F(SharedPopups, PurchaseIsSentOnlyAfterConfirmation) {
    player.SetGems(30);
    Def::SendBuyItemRequest(MakeOffer(30));
    Answer(no);
    EXPECT_THAT(sentRequests, IsEmpty());

    Def::SendBuyItemRequest(MakeOffer(30));
    Answer(yes);
    EXPECT_THAT(sentRequests, ElementsAre(InnerGamePacketType::kShopBuyItem));
}

TEST_F(SharedPopups, UnaffordablePurchaseIsExplained) {
    player.SetGems(30);
    Def::SendBuyItemRequest(MakeOffer(31));
    EXPECT_EQ(GetMessage(),
              "Not enough gems: you need 1 more. Earn some from missions and new adventures.");
}

TEST_F(SharedPopups, ReachedLimitIsExplainedInsteadOfMissingGems) {
    player.SetGems(0);
    constexpr int32_t tooManyInvasions = 1000;
    player.SetAggressionCount(tooManyInvasions);
    Def::SendBuyItemRequest(MakeOffer(30));
    EXPECT_EQ(GetMessage(), "You can't save up any more invasions.");
}

/// Creates items that the player has received.
struct ReceivedItemFactory {
    static ItemInstance MakeCoins(int32_t quantity) {
        constexpr int32_t coins = 1;
        return {coins, Def::ItemCategory::Coins, quantity};
    }
    static ItemInstance MakeEgg(int32_t species) {
        return {eggItem, Def::ItemCategory::Egg, 1,
                CreateRuvo("e", species, RuvoStatus::kLocateEgg)};
    }
    static ItemInstance MakeHatchedEgg(int32_t species) {
        return {eggItem, Def::ItemCategory::Egg, 1, CreateRuvo("h", species)};
    }
    static ItemInstance MakeToastoise() {
        constexpr int32_t toastoiseItem = 12;
        return {toastoiseItem, Def::ItemCategory::Ruvo, 1, CreateRuvo("t", toastoise)};
    }

    static constexpr int32_t eggItem = 3;
    /// Species IDs.
    static constexpr int32_t cindle = 1, toastoise = 2;
};

/// A fixture that groups received items into the rows of a list.
struct GroupedItems : testing::Test, ReceivedItemFactory {
    GroupedItems() { LoadStaticData(); }
    /// Returns the quantity in each row.
    static std::vector<int64_t> GetQuantities(const ItemList& items) {
        std::vector<int64_t> quantities;
        for (const GotItemData& row : GotItemListContent::GroupList(items)) {
            quantities.push_back(row.Count);
        }
        return quantities;
    }
    host::Application app;
};

TEST_F(GroupedItems, QuantitiesOfSameItemAreAdded) {
    EXPECT_THAT(GetQuantities({MakeCoins(100), MakeEgg(cindle), MakeCoins(50)}),
                ElementsAre(150, 1));
}

TEST_F(GroupedItems, EggsAreGroupedBySpecies) {
    EXPECT_THAT(GetQuantities({MakeEgg(cindle), MakeEgg(toastoise), MakeEgg(cindle)}),
                ElementsAre(2, 1));
}

TEST_F(GroupedItems, CreaturesAreNeverGrouped) {
    EXPECT_THAT(GetQuantities({MakeToastoise(), MakeToastoise()}), ElementsAre(1, 1));
}

TEST_F(GroupedItems, HatchedEggsAreNeverGrouped) {
    EXPECT_THAT(GetQuantities({MakeHatchedEgg(cindle), MakeEgg(cindle), MakeHatchedEgg(cindle)}),
                ElementsAre(1, 1, 1));
}

/// A fixture with the popup that shows received items.
struct ReceivedItems : WidgetFixture, ReceivedItemFactory {
    static std::string GetText(const host::Component& parent, std::string_view path) {
        return SharedPopups::GetText(parent, path);
    }
    static GotItemHUD& Show(const ItemList& items) {
        return *Def::PushGotItemHUD(items, {}, "common/received");
    }
    static GotItemHUD& AskAboutEgg() {
        return *Def::PushGotItemHUD(
            {MakeEgg(cindle)},
            {{GotItemHUD::kLeftBtn, "Keep it"}, {GotItemHUD::kRightBtn, "Hatch now"}},
            "popup/reroll/created/title");
    }
    static void TapLeftButton() { host::Finger().Tap("GotItemHUD/Bg/Buttons/BtnLeft"); }
    /// Shows a single item, and returns the text below it.
    static std::string ShowWithCaption(const ItemInstance& item) {
        return GetText(Show({item}), "Bg/Content/Count");
    }
    /// Shows several items, and returns the text of each row.
    std::vector<std::string> ShowList(const ItemList& items) {
        const auto& popup = Show(items);
        app.AdvanceFrame();
        std::vector<std::string> rows;
        for (const auto* const row : popup.GetNode().GetAllInChildren<GotItemGridViewItem>()) {
            rows.push_back(GetText(*row, "txtName") + " " + GetText(*row, "txtCount"));
        }
        return rows;
    }
    static bool IsPartVisible(const GotItemHUD& popup, std::string_view path) {
        return popup.GetNode().Find(path)->IsActive();
    }
    static bool HasSingleItem(const GotItemHUD& popup) {
        return IsPartVisible(popup, "Bg/Content");
    }
    static bool HasList(const GotItemHUD& popup) { return IsPartVisible(popup, "Bg/ListContent"); }
    static bool HasConfirmButton(const GotItemHUD& popup) {
        return IsPartVisible(popup, "Bg/Buttons/BtnConfirm");
    }
};

TEST_F(ReceivedItems, SingleItemNeedsNoList) {
    const GotItemHUD& popup = Show({MakeCoins(1)});
    EXPECT_TRUE(HasSingleItem(popup));
    EXPECT_FALSE(HasList(popup));
}

TEST_F(ReceivedItems, SeveralItemsAreListed) {
    const GotItemHUD& popup = Show({MakeCoins(1), MakeEgg(cindle)});
    EXPECT_FALSE(HasSingleItem(popup));
    EXPECT_TRUE(HasList(popup));
}

TEST_F(ReceivedItems, PopupIsEmptyWithoutItems) {
    const GotItemHUD& popup = Show({});
    EXPECT_FALSE(HasSingleItem(popup));
    EXPECT_FALSE(HasList(popup));
}

TEST_F(ReceivedItems, CaptionStatesNameAndQuantity) {
    EXPECT_EQ(ShowWithCaption(MakeCoins(150)), "Coins x150");
    EXPECT_EQ(ShowWithCaption(MakeToastoise()), "Toastoise x1");
}

TEST_F(ReceivedItems, CreatureInEggIsNamedOnlyOnceItHasHatched) {
    EXPECT_EQ(ShowWithCaption(MakeEgg(cindle)), "Plain egg x1");
    EXPECT_EQ(ShowWithCaption(MakeHatchedEgg(cindle)), "Cindle x1");
}

TEST_F(ReceivedItems, CreatureIsNamedEvenIfServerOmitsItsDetails) {
    ItemInstance item = MakeToastoise();
    item.extra = nullptr;
    EXPECT_EQ(ShowWithCaption(item), "Toastoise x1");
}

TEST_F(ReceivedItems, UnknownItemIsShownWithoutName) {
    constexpr int32_t unknownItem = 4000;
    EXPECT_EQ(ShowWithCaption({unknownItem, Def::ItemCategory::Coins, 2}), " x2");
}

TEST_F(ReceivedItems, ListStatesNamesAndQuantities) {
    EXPECT_THAT(ShowList({MakeCoins(150), MakeEgg(cindle), MakeHatchedEgg(cindle)}),
                ElementsAre("Coins x150", "Plain egg x1", "Cindle x1"));
}

TEST_F(ReceivedItems, SumOfLargeQuantitiesIsCorrect) {
    constexpr int32_t twoBillion = 2'000'000'000;
    EXPECT_THAT(ShowList({MakeCoins(twoBillion), MakeCoins(twoBillion)}),
                ElementsAre("Coins x4,000,000,000"));
}

TEST_F(ReceivedItems, AnswersReplaceConfirmButton) {
    EXPECT_TRUE(HasConfirmButton(Show({MakeEgg(cindle)})));
    EXPECT_FALSE(HasConfirmButton(AskAboutEgg()));
}

TEST_F(ReceivedItems, PopupHasGivenTitle) {
    EXPECT_EQ(GetText(AskAboutEgg(), "Bg/Title"), "Your new egg");
}

TEST_F(ReceivedItems, AnswerClosesPopup) {
    AskAboutEgg();
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
    TapLeftButton();
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(ReceivedItems, AnswerIsReported) {
    std::optional<int> answer;
    const auto subscription = AskAboutEgg().OnAlertButtonDidClickEvent.Subscribe(
        [&](HUD&, int32_t button) { answer = button; });
    TapLeftButton();
    EXPECT_EQ(answer, HUD::kBtnTrue);
}

}  // namespace
}  // namespace ruvo
