#include "ui/popups/SharedPopups.h"

#include <cstdlib>

#include "base/Text.h"
#include "definitions/Formulas.h"
#include "definitions/Names.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupLink.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo::Def {

namespace {

std::string Text(std::string_view key) {
    return LanguageMgr::getText(key);
}

void OfferShop(const std::string& text, ShopContentType tab) {
    Ask("common/warning", text, [tab] { OpenShop(tab); },
        {{CommonHUD::kYesText, Text("setting/button/shop")},
         {CommonHUD::kNoText, Text("common/cancel")}});
}

int32_t BalanceOf(CurrencyType type) {
    const Player& me = Me();
    return type == CurrencyType::Gem ? me.Gems() : me.Money();
}

std::string Distance(int32_t count) {
    return LanguageMgr::GetNumberString(std::abs(int64_t{count}));
}

}  // namespace

void DoInNextScene(std::function<void()> action) {
    auto& scenes = SceneManager::Instance();
    scenes.Start([](std::string now, std::function<void()> act) -> host::Routine {
        co_await host::Until([&now] {
            const auto& all = SceneManager::Instance();
            return !all.IsOnTheWay() && all.getCurrentSceneName() != now &&
                   !HUDController::Instance().AnyAlert();
        });
        act();
    }(scenes.getCurrentSceneName(), std::move(action)));
}

void TellInNextScene(const std::string& titleKey, const std::string& text) {
    DoInNextScene([=] { Tell(titleKey, text); });
}

void PushNotEnoughMoney(int32_t count) {
    OfferShop(Format(Text("common/notEnough/money"), Distance(count)), ShopContentType::Coins);
}

void PushNotEnoughGem(int32_t count) {
    OfferShop(Format(Text("common/notEnough/gem"), Distance(count)), ShopContentType::Gem);
}

void PushNotEnoughPvpPoint() {
    OfferShop(Text("common/notEnough/pvpPoint"), ShopContentType::Item);
}

void PushNotEnoughItem(int32_t itemID, int32_t count) {
    const int64_t missing = int64_t{count} - Me().QuantityOf(itemID);
    OfferShop(Format(Text("common/notEnough/item"), GetItemName(itemID), missing),
              ShopContentType::Item);
}

void PushInventoryFullPopup(InventoryType type) {
    const std::string key =
        type == InventoryType::Ruvo ? "common/inventoryFull" : "pvp/coupleCamp/full";
    if (CanGrow(type)) return OfferShop(Text(key), ShopContentType::Item);
    Tell("common/warning", Text(key + "/largest"));
}

bool CanGrow(InventoryType type) {
    return type == InventoryType::Ruvo
               ? Me().MaxCharacterCapacity() < FindLargestAmount(ItemCategory::RuvoCapacity)
               : Me().MaxCoupleCapacity() < FindLargestAmount(ItemCategory::RuvoSnapshotCapacity);
}

std::string GetBalanceText(CurrencyType type) {
    return Format(Text("popup/currency_now"), LanguageMgr::GetNumberString(BalanceOf(type)),
                  GetCurrencyName(type));
}

bool CanPay(CurrencyType type, int32_t cost) {
    if (type != CurrencyType::Gem && type != CurrencyType::Coins) return true;
    if (BalanceOf(type) >= cost) return true;
    const int32_t missing = cost - BalanceOf(type);
    if (type == CurrencyType::Gem) {
        PushNotEnoughGem(missing);
    } else {
        PushNotEnoughMoney(missing);
    }
    return false;
}

}  // namespace ruvo::Def
