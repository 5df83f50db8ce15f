#include "ui/Components.h"

#include "base/Services.h"
#include "economy/items/InventoryBoostItemPage.h"
#include "economy/items/ShieldHUD.h"
#include "economy/items/UseItemHUD.h"
#include "host/objects/ComponentRegistry.h"

namespace ruvo {

void RegisterItemComponents() {
    Service<host::ComponentRegistry>()
        .Register<ShieldHUD, ShieldGridViewItem, UseItemHUD, InventoryBoostItemPage, BagItemCell>();
}

}  // namespace ruvo
