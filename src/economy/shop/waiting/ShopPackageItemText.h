#pragma once

#include "economy/shop/ShopCells.h"

namespace ruvo {

/// Displays the name of an item in a bundle.
class ShopPackageItemText : public ShopPackageItemBase {
public:
    void SetData(int32_t itemId, int32_t count) override;

private:
    host::Part<UIText> txtName{this, "txtName"};
    host::Part<UIText> txtCount{this, "txtCount"};
};

}  // namespace ruvo
