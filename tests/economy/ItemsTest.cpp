#include <gmock/gmock.h>

#include "definitions/ServerTime.h"
#include "economy/items/InventoryBoostItemPage.h"
#include "economy/items/ShieldHUD.h"
#include "economy/items/UseItemHUD.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "tests/screens/OfflineGame.h"
#include "ui/lists/GridView.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

constexpr int32_t smallShield = 55;

/// Returns the button in the shield popup that uses the first shield, or buys one.
const host::Node& FindFirstShieldButton() {
    const host::Node& list = *Service<host::Scenes>().FindNodeByPath("ShieldHUD/Bg/UI_GridView");
    return *list.Get<GridView>()->GetCell(0)->GetNode().Find("Detail/btnWithGlass");
}

struct Shields : OfflineGame {
    static void AddShield() { Me().UpdateItems({{smallShield, Def::ItemCategory::Shield, 1}}); }
    void OpenShieldPopup() {
        OpenPopup<ShieldHUD>();
        app.RunFor(1);
    }
    static std::string GetButtonText() {
        return FindFirstShieldButton().Find("Label")->Get<UIText>()->GetText();
    }
};

TEST_F(Shields, LastOneCanStillBeUsed) {
    AddShield();
    OpenPopup<UseItemHUD>({{UseItemHUD::kItemId, smallShield}});
    EXPECT_TRUE(ObjectExists("UseItemHUD/Bg/Buttons/BtnConfirm")) << "there should be a use button";
}

TEST_F(Shields, LastOneIsInBag) {
    AddShield();
    auto& bag = Open<InventoryBoostItemPage>("GameInventoryLayer_Item");
    EXPECT_EQ(bag.numberOfItems(*bag.GetNode().GetInChildren<GridView>()), 1);
}

TEST_F(Shields, PopupOffersToUseOwnedShield) {
    OpenShieldPopup();
    EXPECT_EQ(GetButtonText(), LanguageMgr::getText("shop/buy"));
    AddShield();
    app.AdvanceFrame();
    EXPECT_EQ(GetButtonText(), LanguageMgr::getText("common/useItem"));
}

TEST_F(Shields, PopupShowsRemainingProtection) {
    const std::string unprotected = "ShieldHUD/Bg/Shield/None",
                      remainingTime = "ShieldHUD/Bg/Shield/Left/Image/Text";
    OpenShieldPopup();
    EXPECT_TRUE(ObjectExists(unprotected));
    EXPECT_FALSE(ObjectExists(remainingTime));

    constexpr int64_t hour = 3600;
    Me().updateShieldTimeStamp(Service<ServerTime>().NowTicks() + 2 * hour);
    EXPECT_FALSE(ObjectExists(unprotected));
    EXPECT_THAT(GetTextAt(remainingTime), testing::StartsWith("2"));
}

TEST_F(Shields, PlayerWithoutShieldsIsSentToShop) {
    OpenShieldPopup();
    finger.Tap(FindFirstShieldButton());
    constexpr double transitionTime = 2;
    app.RunFor(transitionTime);
    EXPECT_EQ(HUDController::Instance().findHUD<ShieldHUD>(), nullptr);
    EXPECT_TRUE(ObjectExists("UIHolder/ShopLayer"));
    EXPECT_TRUE(FindInScreen("Container/TabBar/ToggleItems").Get<host::Toggle>()->IsOn());
}

struct ShieldProtection : GameWithServer {};

TEST_F(ShieldProtection, StartsWhenShieldIsUsed) {
    StartGameWithoutTown([](practice::Account& account) {
        account.AddItem(practice::MakeItem(smallShield, 1, account.Id()));
    });
    EXPECT_EQ(Me().ShieldTimeStamp(), 0);
    OpenPopup<ShieldHUD>();
    app.RunFor(1);
    finger.Tap(FindFirstShieldButton());
    RunUntil([] { return Me().GetQuantity(smallShield) == 0; });
    EXPECT_GT(Me().ShieldTimeStamp(), Service<ServerTime>().NowTicks());
}

}  // namespace
}  // namespace ruvo
