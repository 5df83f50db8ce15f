#include "economy/items/InventoryBoostItemPage.h"
#include "economy/items/ShieldHUD.h"
#include "economy/items/UseItemHUD.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "ui/lists/GridView.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

constexpr int32_t smallShieldId = 55;

struct Items : GameWithServer {
    static std::string GetTextAt(const std::string& path) {
        return Service<host::Scenes>().FindNodeByPath(path)->Get<host::Text>()->GetText();
    }
};

TEST_F(Items, ShieldActivatesAndCountsDown) {
    StartGame([](practice::Account& account) {
        account.AddItem(practice::MakeItem(smallShieldId, 1, account.Id()));
    });
    OpenPopup<UseItemHUD>({{UseItemHUD::kItemId, smallShieldId}});
    EXPECT_TRUE(ObjectExists("UseItemHUD/Bg/Buttons/BtnConfirm")) << "the last item can be used";
    finger.Tap("UseItemHUD/Bg/BtnCloseHUD");
    auto& itemPage = Open<InventoryBoostItemPage>("GameInventoryLayer_Item");
    EXPECT_EQ(itemPage.numberOfItems(*itemPage.GetNode().GetInChildren<GridView>()),
              std::ssize(Me().Inventory().GetAll()))
        << "the bag also contains the item";
    OpenPopup<ShieldHUD>();
    app.RunFor(1);
    const host::Node& none = *Service<host::Scenes>().FindNodeByPath("ShieldHUD/Bg/Shield/None");
    EXPECT_TRUE(none.IsActive());
    SaveScreenshot("shield-none");
    auto& grid =
        *Service<host::Scenes>().FindNodeByPath("ShieldHUD/Bg/UI_GridView")->Get<GridView>();
    EXPECT_EQ(grid.GetCell(0)->GetComp<UIText>("Detail/btnWithGlass/Label")->GetText(),
              LanguageMgr::getText("common/useItem"));
    finger.Tap(*grid.GetCell(0)->GetNode().Find("Detail/btnWithGlass"));
    RunUntil([] { return Me().ShieldTimeStamp() > 0; });
    app.RunFor(0.5);
    SaveScreenshot("shield");
    EXPECT_FALSE(none.IsActive());
    EXPECT_NE(GetTextAt("ShieldHUD/Bg/Shield/Left/Image/Text"), "");
    EXPECT_EQ(Me().GetQuantity(smallShieldId), 0);
    // No shield is left, so the same button opens the shop.
    finger.Tap(*grid.GetCell(0)->GetNode().Find("Detail/btnWithGlass"));
    app.RunFor(2);
    EXPECT_EQ(HUDController::Instance().findHUD<ShieldHUD>(), nullptr);
    EXPECT_TRUE(Service<host::Scenes>()
                    .FindNodeByPath("UIHolder/ShopLayer/Container/TabBar/ToggleItems")
                    ->Get<host::Toggle>()
                    ->IsOn());
}

}  // namespace
}  // namespace ruvo
