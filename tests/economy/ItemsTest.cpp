#include "economy/items/InventoryBoostItemPage.h"
#include "economy/items/ShieldHUD.h"
#include "economy/items/UseItemHUD.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "ui/lists/GridView.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

struct Items : GameWithServer {
    static const host::Node& FindNode(std::string_view path) {
        return *Service<host::Scenes>().FindNodeByPath(path);
    }
    /// Returns the button that uses the first shield in the shield popup, or buys one.
    static const host::Node& FindFirstShieldButton() {
        const GridViewItem& cell =
            *FindNode("ShieldHUD/Bg/UI_GridView").Get<GridView>()->GetCell(0);
        return *cell.GetNode().Find("Detail/btnWithGlass");
    }
};

TEST_F(Items, LastShieldCanBeUsed) {
    constexpr int32_t smallShield = 55;
    StartGame([](practice::Account& account) {
        account.AddItem(practice::MakeItem(smallShield, 1, account.Id()));
    });
    OpenPopup<UseItemHUD>({{UseItemHUD::kItemId, smallShield}});
    EXPECT_TRUE(ObjectExists("UseItemHUD/Bg/Buttons/BtnConfirm")) << "the use button is missing";
    finger.Tap("UseItemHUD/Bg/BtnCloseHUD");

    auto& bag = Open<InventoryBoostItemPage>("GameInventoryLayer_Item");
    EXPECT_EQ(bag.numberOfItems(*bag.GetNode().GetInChildren<GridView>()),
              std::ssize(Me().Inventory().GetAll()))
        << "the bag also contains the shield";

    OpenPopup<ShieldHUD>();
    app.RunFor(1);
    const host::Node& unprotectedPanel = FindNode("ShieldHUD/Bg/Shield/None");
    EXPECT_TRUE(unprotectedPanel.IsActive());
    EXPECT_EQ(FindFirstShieldButton().Find("Label")->Get<UIText>()->GetText(),
              LanguageMgr::getText("common/useItem"));
    finger.Tap(FindFirstShieldButton());
    RunUntil([] { return Me().ShieldTimeStamp() > 0 && Me().GetQuantity(smallShield) == 0; });
    app.RunFor(0.5);
    EXPECT_FALSE(unprotectedPanel.IsActive());
    EXPECT_NE(FindNode("ShieldHUD/Bg/Shield/Left/Image/Text").Get<UIText>()->GetText(), "")
        << "the remaining time is shown";

    // No shield is left, so the same button opens the shop.
    finger.Tap(FindFirstShieldButton());
    constexpr double transitionTime = 2;
    app.RunFor(transitionTime);
    EXPECT_EQ(HUDController::Instance().findHUD<ShieldHUD>(), nullptr);
    EXPECT_TRUE(
        FindNode("UIHolder/ShopLayer/Container/TabBar/ToggleItems").Get<host::Toggle>()->IsOn());
}

}  // namespace
}  // namespace ruvo
