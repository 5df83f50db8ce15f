#include "economy/items/InventoryBoostItemPage.h"
#include "economy/items/ShieldHUD.h"
#include "economy/items/UseItemHUD.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/AtHome.h"
#include "ui/lists/GridView.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

constexpr int32_t smallShield = 55;

struct Items : AtHome {
    static std::string TextAt(const std::string& path) {
        return Service<host::Scenes>().FindPath(path)->Get<host::Text>()->GetText();
    }
};

TEST_F(Items, AShieldIsUsedAtOnceAndCountsDown) {
    Enter([](practice::Account& account) {
        account.Take(practice::MakeItem(smallShield, 1, account.Id()));
    });
    OpenPopup<UseItemHUD>({{UseItemHUD::kItemId, smallShield}});
    EXPECT_TRUE(IsThere("UseItemHUD/Bg/Buttons/BtnConfirm")) << "the last one can be used";
    finger.Tap("UseItemHUD/Bg/BtnCloseHUD");
    auto& bag = Open<InventoryBoostItemPage>("GameInventoryLayer_Item");
    EXPECT_EQ(bag.numberOfItems(*bag.GetNode().GetBelow<GridView>()),
              std::ssize(Me().Inventory().GetAll()))
        << "it is in the bag, too";
    OpenPopup<ShieldHUD>();
    app.PlayFor(1);
    const host::Node& none = *Service<host::Scenes>().FindPath("ShieldHUD/Bg/Shield/None");
    EXPECT_TRUE(none.IsActive());
    Shoot("shield-none");
    auto& grid = *Service<host::Scenes>().FindPath("ShieldHUD/Bg/UI_GridView")->Get<GridView>();
    EXPECT_EQ(grid.GetCell(0)->GetComp<UIText>("Detail/btnWithGlass/Label")->GetText(),
              LanguageMgr::getText("common/useItem"));
    finger.Tap(*grid.GetCell(0)->GetNode().Find("Detail/btnWithGlass"));
    PlayUntil([] { return Me().ShieldTimeStamp() > 0; });
    app.PlayFor(0.5);
    Shoot("shield");
    EXPECT_FALSE(none.IsActive());
    EXPECT_NE(TextAt("ShieldHUD/Bg/Shield/Left/Image/Text"), "");
    EXPECT_EQ(Me().QuantityOf(smallShield), 0);
    // There is none left, so the same button leads to the shop.
    finger.Tap(*grid.GetCell(0)->GetNode().Find("Detail/btnWithGlass"));
    app.PlayFor(2);
    EXPECT_EQ(HUDController::Instance().findHUD<ShieldHUD>(), nullptr);
    EXPECT_TRUE(Service<host::Scenes>()
                    .FindPath("UIHolder/ShopLayer/Container/TabBar/ToggleItems")
                    ->Get<host::Toggle>()
                    ->IsOn());
}

}  // namespace
}  // namespace ruvo
