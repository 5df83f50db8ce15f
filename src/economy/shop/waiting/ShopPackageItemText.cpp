#include "economy/shop/waiting/ShopPackageItemText.h"

#include "base/Text.h"
#include "definitions/Names.h"

namespace ruvo {

void ShopPackageItemText::SetData(int32_t itemId, int32_t count) {
    txtName->SetText(Def::GetItemName(itemId));
    txtCount->SetText(Format("x{0}", count));
}

}  // namespace ruvo
