#pragma once

#include <array>

#include "base/Numbers.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/rows/Items.h"
#include "host/ui/Image.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Displays the price of a shop offer.
class ShopGridViewItemCostGroup : public host::Component {
public:
    void SetCurrency(const ShopData& offer) { SetCost(offer.costType, Truncate(offer.cost)); }
    void SetCost(Def::CurrencyType currency, int64_t cost);
    void SetColor(host::Color color) { txtCost->SetColor(color); }

private:
    host::Part<host::Image> imgCurrency{this, "imgCurrency"};
    host::Part<host::Node> currencyLabel{this, "txtCurrency"};
    host::Part<UIText> txtCost{this, "txtCost"};
};

/// Displays the badges of a shop offer, e.g. "popular" or the bonus amount.
class ShopGridViewItemDiscountGroup : public host::Component {
public:
    void Init(const ShopData& offer);

private:
    host::Part<host::Node> bonusBadge{this, "Sale"};
    host::Part<host::Node> bonusAmountBadge{this, "SaleCount"};
    host::Part<UIText> bonusAmountText{this, "SaleCount/UIText"};
    host::Part<host::Node> popularBadge{this, "Hot"};
    host::Part<host::Node> best{this, "Best"};
};

/// A list item for a coin pack, a gem pack or a single-item offer.
class ShopItemGridViewItem : public GridViewItem {
public:
    void OnCreated() override;
    void SetData(const ShopData& offer);

private:
    const ShopData* offer = nullptr;
    host::Ref<GameCharacterGridViewItemCell> item;
    host::Part<host::RectTransform> icon{this, "Icon"};
    /// The image of a coin or gem pack, such as a bag or a chest.
    host::Part<host::Image> productImage{this, "Picture"};
    host::Part<UIText> txtName{this, "Name/UIText"};
    host::Part<UIText> txtCount{this, "txtCount"};
    host::Part<ShopGridViewItemCostGroup> cost{this, "Cost"};
    host::Part<ShopGridViewItemDiscountGroup> badges{this, "DiscountGroup"};
    host::Part<UIButton> btnBuy{this, "btnBuy"};
    /// The button for buying multiple units at once. Only visible for stackable items.
    host::Part<UIButton> buyMultipleButton{this, "btnSeveral"};
};

/// Base class for components that display an item in a bundle.
class ShopPackageItemBase : public host::Component {
public:
    virtual void SetData(int32_t itemId, int32_t count) = 0;
};

/// Displays the icon of an item in a bundle.
class ShopPackageItemIcon : public ShopPackageItemBase {
public:
    void OnCreated() override;
    void SetData(int32_t itemId, int32_t count) override;

private:
    host::Ref<GameCharacterGridViewItemCell> item;
    host::Part<host::RectTransform> locator{this, "IconLocator"};
    host::Part<UIText> txtCount{this, "Count/UIText"};
};

/// Displays the first four items in a bundle.
class ShopPackageGridViewItemItemGroup : public host::Component {
public:
    void SetData(const ShopData& offer);

private:
    std::array<host::Part<ShopPackageItemBase>, 4> item{{{this, "IconItem/item (0)"},
                                                         {this, "IconItem/item (1)"},
                                                         {this, "IconItem/item (2)"},
                                                         {this, "IconItem/item (3)"}}};
};

/// A list item for a bundle in the shop.
class ShopPackageGridViewItem : public GridViewItem {
public:
    void OnCreated() override;
    void SetData(const ShopData& offer);

private:
    const ShopData* offer = nullptr;
    host::Part<host::Image> bannerImage{this, "Content/Banner"};
    host::Part<UIText> txtName{this, "Content/Name"};
    host::Part<host::Node> adsRemovalBadge{this, "Content/NoAdverts"};
    host::Part<ShopPackageGridViewItemItemGroup> items{this, "Content/ItemGroup"};
    host::Part<ShopGridViewItemCostGroup> cost{this, "Cost"};
    host::Part<ShopGridViewItemDiscountGroup> badges{this, "DiscountGroup"};
    host::Part<UIButton> btnBuy{this, "Cost/btnBuy"};
};

}  // namespace ruvo
