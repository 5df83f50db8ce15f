#include "ui/popups/SharedPopups.h"

#include <cstdlib>

#include "base/Text.h"
#include "definitions/Formulas.h"
#include "definitions/Names.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo::Def {

namespace {

std::string Text(std::string_view key) {
    return LanguageMgr::getText(key);
}

void OfferToOpenShop(const std::string& text, ShopContentType tab) {
    ShowConfirmation("common/warning", text, [tab] { OpenShop(tab); },
                     {{CommonHUD::kYesText, Text("setting/button/shop")},
                      {CommonHUD::kNoText, Text("common/cancel")}});
}

int32_t GetBalance(CurrencyType type) {
    const Player& me = Me();
    return type == CurrencyType::Gem ? me.Gems() : me.Money();
}

std::string FormatMissingAmount(int32_t count) {
    return LanguageMgr::GetNumberString(std::abs(int64_t{count}));
}

}  // namespace

void RunInNextScene(std::function<void()> action) {
    auto& scenes = SceneManager::Instance();
    scenes.Start([](std::string startScene, std::function<void()> callback) -> host::Coroutine {
        co_await host::Until([&startScene] {
            const auto& sceneManager = SceneManager::Instance();
            return !sceneManager.IsInTransition() &&
                   sceneManager.getCurrentSceneName() != startScene &&
                   !HUDController::Instance().AnyAlert();
        });
        callback();
    }(scenes.getCurrentSceneName(), std::move(action)));
}

void ShowMessageInNextScene(const std::string& titleKey, const std::string& text) {
    RunInNextScene([=] { ShowMessage(titleKey, text); });
}

void PushNotEnoughMoney(int32_t count) {
    OfferToOpenShop(Format(Text("common/notEnough/money"), FormatMissingAmount(count)),
                    ShopContentType::Coins);
}

void PushNotEnoughGem(int32_t count) {
    OfferToOpenShop(Format(Text("common/notEnough/gem"), FormatMissingAmount(count)),
                    ShopContentType::Gem);
}

void PushNotEnoughPvpPoint() {
    OfferToOpenShop(Text("common/notEnough/pvpPoint"), ShopContentType::Item);
}

void PushNotEnoughItem(int32_t itemID, int32_t count) {
    const int64_t missing = int64_t{count} - Me().GetQuantity(itemID);
    OfferToOpenShop(Format(Text("common/notEnough/item"), GetItemName(itemID), missing),
                    ShopContentType::Item);
}

void PushInventoryFullPopup(InventoryType type) {
    const std::string key =
        type == InventoryType::Ruvo ? "common/inventoryFull" : "pvp/coupleCamp/full";
    if (CanBuyInventorySpace(type)) return OfferToOpenShop(Text(key), ShopContentType::Item);
    ShowMessage("common/warning", Text(key + "/largest"));
}

bool CanBuyInventorySpace(InventoryType type) {
    return type == InventoryType::Ruvo
               ? Me().MaxCharacterCapacity() < FindMaxAmount(ItemCategory::RuvoCapacity)
               : Me().MaxCoupleCapacity() < FindMaxAmount(ItemCategory::RuvoSnapshotCapacity);
}

std::string GetBalanceText(CurrencyType type) {
    return Format(Text("popup/currency_now"), LanguageMgr::GetNumberString(GetBalance(type)),
                  GetCurrencyName(type));
}

bool CanPay(CurrencyType type, int32_t cost) {
    if (type != CurrencyType::Gem && type != CurrencyType::Coins) return true;
    if (GetBalance(type) >= cost) return true;
    const int32_t missing = cost - GetBalance(type);
    if (type == CurrencyType::Gem) {
        PushNotEnoughGem(missing);
    } else {
        PushNotEnoughMoney(missing);
    }
    return false;
}

}  // namespace ruvo::Def
