#include "ui/Components.h"

#include "base/Services.h"
#include "economy/shop/ShopBuyItemHUD.h"
#include "economy/shop/ShopLayer.h"
#include "host/objects/ComponentRegistry.h"

namespace ruvo {

void RegisterShopComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        ShopLayer,
        ShopItemLayer,
        ShopBannerObject,
        ShopItemGridViewItem,
        ShopPackageGridViewItem,
        ShopPackageGridViewItemItemGroup,
        ShopPackageItemIcon,
        ShopGridViewItemCostGroup,
        ShopGridViewItemDiscountGroup,
        ShopBuyItemHUD
    >();
    // clang-format on
}

}  // namespace ruvo
