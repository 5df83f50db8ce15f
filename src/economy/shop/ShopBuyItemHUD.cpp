#include "economy/shop/ShopBuyItemHUD.h"

#include <algorithm>

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/rows/Items.h"
#include "economy/Purchases.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void ShopBuyItemHUD::OnCreated() {
    HUD::OnCreated();
    Listen(decreaseButton->Clicked, [this] { ChangeCount(-1); });
    Listen(increaseButton->Clicked, [this] { ChangeCount(1); });
    Listen(btnBuy->Clicked, [this] { Buy(); });
    Listen(btnCancel->Clicked, [this] { Dismiss(); });
}

void ShopBuyItemHUD::setData(const Dictionary& data) {
    offer = data.Get(kShopData).value_or(nullptr);
}

void ShopBuyItemHUD::Show() {
    HUD::Show();
    if (!offer) return Dismiss();
    const int32_t item = offer->items.empty() ? 0 : offer->items.front().id;
    icon->SetSprite(offer->spriteName.empty()
                        ? Def::GetItemIcon(item)
                        : Service<CCSpriteController>().getSpriteByName(offer->spriteName));
    txtTitle->SetText(Def::GetItemName(item));
    txtCurrent->SetText(Format(LanguageMgr::getText("shop/buyPopup/current"),
                               Me().GetQuantity(item), Def::GetItemDescription(item)));
    ChangeCount(0);
}

bool ShopBuyItemHUD::CanPay() const {
    return Me().CanPay(static_cast<float>(requireCost), offer->costType);
}

void ShopBuyItemHUD::ChangeCount(int32_t change) {
    constexpr int32_t maxCount = 99;
    constexpr host::Color affordableColor{0.89411765f, 0.8117647f, 0.41568628f, 1};
    requireCount = std::clamp(requireCount + change, 1, maxCount);
    requireCost = int64_t{requireCount} * Truncate(offer->cost);
    txtCount->SetText(std::to_string(requireCount));
    cost->SetCost(offer->costType, requireCost);
    cost->SetColor(CanPay() ? affordableColor : Def::warningColor);
    btnBuy->SetInteractable(CanPay());
}

void ShopBuyItemHUD::Buy() {
    if (!offer || !CanPay()) return;
    Def::BuyOffer(*offer, requireCount);
    Dismiss();
}

}  // namespace ruvo
