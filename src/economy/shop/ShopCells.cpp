#include "economy/shop/ShopCells.h"

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Formulas.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "economy/Purchases.h"
#include "economy/shop/ShopBuyItemHUD.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

void ShopGridViewItemCostGroup::SetCost(Def::CurrencyType currency, int64_t cost) {
    imgCurrency->SetSprite(Def::GetCurrencyIcon(currency));
    currencyLabel->SetActive(false);
    txtCost->SetText(LanguageMgr::GetNumberString(cost));
}

void ShopGridViewItemDiscountGroup::Init(const ShopData& offer) {
    const bool hasBonus = offer.discountContent > 0;
    bonusBadge->SetActive(hasBonus);
    bonusAmountBadge->SetActive(hasBonus);
    bonusAmountText->SetText(Format("+{0}", LanguageMgr::GetNumberString(offer.discountContent)));
    popularBadge->SetActive(offer.special == "shop/popular");
    best->SetActive(offer.special == "shop/specialoffer");
}

void ShopItemGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    item = &Def::CreateGameCharacterGridViewItemCell(*icon);
    Listen(btnBuy->Clicked, [this] {
        if (offer) Def::SendBuyItemRequest(*offer);
    });
    Listen(buyMultipleButton->Clicked,
           [this] { OpenPopup<ShopBuyItemHUD>({{ShopBuyItemHUD::kShopData, offer}}); });
}

void ShopItemGridViewItem::SetData(const ShopData& data) {
    offer = &data;
    const ShopItem content = data.items.empty() ? ShopItem{} : data.items.front();
    item->SetItemData(content.id, false);
    const host::SpritePtr sprite =
        Service<CCSpriteController>().getSpriteByName_Lang(data.spriteName);
    productImage->SetSprite(sprite);
    productImage->GetNode().SetActive(sprite != nullptr);
    icon->GetNode().SetActive(!sprite);
    txtName->SetText(Def::GetItemName(content.id));
    // Hides the name if there is a bonus, whose badge takes its place.
    txtName->GetNode().SetActive(data.discountContent <= 0);
    cost->SetCurrency(data);
    badges->Init(data);

    const ItemData& row = Service<StaticDataContainer>().GetItemData()[content.id];
    const bool isItem = data.itemType == Def::ShopContentType::Item;
    const bool hasLimit = isItem && Def::FindMaxAmount(row.category).has_value();
    // The bonus on coins and gems is shown separately, on the badge.
    const int32_t count = isItem ? content.amount : content.amount - data.discountContent;
    txtCount->SetText(hasLimit ? Format("+{0}", row.amount)
                               : Format("x{0}", LanguageMgr::GetNumberString(count)));
    btnBuy->OverrideClickSound(hasLimit ? Def::SoundID::Use_Item : Def::SoundID::UI_Sell);
    buyMultipleButton->GetNode().SetActive(isItem && !hasLimit &&
                                           !Def::FindInventoryType(row.category));
}

void ShopPackageItemIcon::OnCreated() {
    item = &Def::CreateGameCharacterGridViewItemCell(*locator);
}

void ShopPackageItemIcon::SetData(int32_t itemId, int32_t count) {
    // Hides the item's name, which would be too small to read.
    item->SetItemData(itemId, false);
    txtCount->SetText(Format("x{0:N0}", count));
}

void ShopPackageGridViewItemItemGroup::SetData(const ShopData& offer) {
    for (std::size_t i = 0; i < item.size(); ++i) {
        const bool isFilled = i < offer.items.size();
        item[i]->GetNode().SetActive(isFilled);
        if (isFilled) item[i]->SetData(offer.items[i].id, offer.items[i].amount);
    }
}

void ShopPackageGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    Listen(btnBuy->Clicked, [this] {
        if (offer) Def::SendBuyItemRequest(*offer);
    });
}

void ShopPackageGridViewItem::SetData(const ShopData& data) {
    offer = &data;
    bannerImage->SetSprite(Service<CCSpriteController>().getSpriteByName_Lang(data.spriteName));
    txtName->SetText(Def::GetShopItemName(data.id));
    adsRemovalBadge->SetActive(data.removeAds);
    badges->Init(data);
    items->SetData(data);
    cost->SetCurrency(data);
}

}  // namespace ruvo
