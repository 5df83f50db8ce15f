#include "economy/Purchases.h"

#include <algorithm>

#include "app/model/AnalyticsRecords.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Formulas.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "economy/model/AdsRemoval.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "wire/messages/MarketRequests.h"

namespace ruvo::Def {

namespace {

std::string GetPurchaseConfirmationText(const ShopData& data) {
    std::string offer = GetShopItemName(data.id);
    for (const ShopItem& item : data.items) {
        if (data.itemType == ShopContentType::Item) {
            // The name describes the item's effect, with a placeholder for the amount.
            offer = Format(offer, Service<StaticDataContainer>().GetItemData()[item.id].amount);
        } else {
            offer += Format("\n{0} x{1:N0}", GetItemName(item.id), item.amount);
        }
    }
    return Format(LanguageMgr::getText("shop/buyPopup/disc"), offer,
                  LanguageMgr::GetNumberString(data.cost), GetCurrencyName(data.costType)) +
           "\n" + GetBalanceText(data.costType);
}

}  // namespace

bool IsInventoryFull(InventoryType type, bool showHUD) {
    const auto isFull = [&] {
        switch (type) {
            case InventoryType::Couple:
                return Me().OnceRuvos().Count() >= Me().MaxCoupleCapacity();
            case InventoryType::Ruvo:
                return Me().Ruvos().GetCount() >= Me().MaxCharacterCapacity();
        }
        return false;
    };
    if (!isFull()) return false;
    if (showHUD) PushInventoryFullPopup(type);
    return true;
}

bool EnsureRoomFor(int32_t itemId) {
    const auto inventoryType =
        FindInventoryType(Service<StaticDataContainer>().GetItemData()[itemId].category);
    return !inventoryType || !IsInventoryFull(*inventoryType, true);
}

bool IsAlreadyMax(ItemCategory type) {
    const struct {
        ItemCategory type;
        int32_t current;
        std::string_view text;
    } limits[] = {
        {ItemCategory::RecoverPvP, Me().AggressionCount(), "shop/invasion_alreadymax"},
        {ItemCategory::RuvoCapacity, Me().MaxCharacterCapacity(), "shop/castle_alreadymax"},
        {ItemCategory::RuvoSnapshotCapacity, Me().MaxCoupleCapacity(), "shop/house_alreadymax"},
    };
    for (const auto& limit : limits) {
        if (limit.type != type || limit.current < FindMaxAmount(type)) continue;
        ShowMessage("shop/buyPopup/title", LanguageMgr::getText(limit.text));
        return true;
    }
    return false;
}

void SendBuyItemRequest(const ShopData& data) {
    const auto& rows = Service<StaticDataContainer>().GetItemData();
    const auto canReceive = [&](const ShopItem& item) {
        return !IsAlreadyMax(rows[item.id].category) && EnsureRoomFor(item.id);
    };
    if (!std::ranges::all_of(data.items, canReceive)) return;
    if (!CanPay(data.costType, Truncate(data.cost))) return;
    HUD* const hud =
        HUDController::createHUD(LanguageMgr::getText("shop/buyPopup/title"),
                                 GetPurchaseConfirmationText(data), HUD::HUDType::kTrueFalseClose);
    if (!hud) return;
    hud->push(true);
    hud->Listen(hud->OnAlertButtonDidClickEvent, [offer = data](HUD&, int32_t button) {
        if (button == HUD::kBtnTrue) BuyOffer(offer, 1);
    });
}

void BuyOffer(const ShopData& offer, int32_t count) {
    if (!Service<ServerLink>().send(C2SBuyItem::Build(offer.id, count))) return;
    EngineAnalyticsManager::Instance().GetRecordingEvent<ShopAnalytics>().AddBuyItem(offer.id,
                                                                                     count);
    Service<AdsRemoval>().OnPurchaseRequested(offer, count);
}

}  // namespace ruvo::Def
