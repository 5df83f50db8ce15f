#pragma once

#include "definitions/def/Screens.h"
#include "economy/shop/ShopCells.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// A popup for buying multiple units of a shop offer.
class ShopBuyItemHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::kShopBuyItemHUD;
    static constexpr DataKey<const ShopData*> kShopData{"kShopData"};

    void OnCreated() override;
    void setData(const Dictionary& data) override;
    void Show() override;

private:
    bool CanPay() const;
    void ChangeCount(int32_t change);
    void Buy();

    const ShopData* offer = nullptr;
    int32_t requireCount = 1;
    int64_t requireCost = 0;

    host::Part<host::Image> icon{this, "Bg/Icon/Image"};
    host::Part<UIText> txtTitle{this, "Bg/Title"};
    host::Part<UIText> txtCurrent{this, "Bg/txtCurrent"};
    host::Part<UIText> txtCount{this, "Bg/Count/Text"};
    host::Part<ShopGridViewItemCostGroup> cost{this, "Bg/Cost"};
    host::Part<UIButton> decreaseButton{this, "Bg/btnLess"};
    host::Part<UIButton> increaseButton{this, "Bg/btnMore"};
    host::Part<UIButton> btnBuy{this, "Bg/Buttons/BtnBuy"};
    host::Part<UIButton> btnCancel{this, "Bg/Buttons/BtnCancel"};
};

}  // namespace ruvo
