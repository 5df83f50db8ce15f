#include "ui/popups/SharedPopups.h"

#include <algorithm>
#include <cstdlib>

#include "base/Text.h"
#include "definitions/Names.h"
#include "definitions/def/Screens.h"
#include "host/objects/Scenes.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupLink.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo::Def {

namespace {

std::string Text(std::string_view key) {
    return LanguageMgr::getText(key);
}

/// `wayKey` names where a yes leads.
void AskToGo(const std::string& text, std::string_view wayKey, std::function<void()> onYes) {
    Ask("common/warning", text, std::move(onYes),
        {{"yesText", Text(wayKey)}, {"noText", Text("common/cancel")}});
}

void OfferShop(const std::string& text, ShopContentType tab) {
    AskToGo(text, "setting/button/shop", [tab] { OpenShop(tab); });
}

/// One film after the other, and none while scenes change.
bool CanFilmBegin() {
    constexpr std::string_view films[] = {kGamePrisonCarCutScene, GameCoupleCutScene,
                                          GameEggHatchScene, GameGetNewCharacterCutScene};
    const auto& open = Service<host::Scenes>();
    return !SceneManager::Instance().IsOnTheWay() &&
           std::ranges::none_of(films, [&](auto film) { return open.Find(film) != nullptr; });
}

int32_t BalanceOf(CurrencyType type) {
    const Player& me = Service<ProfileManager>().Me();
    return type == CurrencyType::Gem ? me.Gems() : me.Money();
}

int64_t Distance(int32_t count) {
    return std::abs(int64_t{count});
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
    const int64_t missing = int64_t{count} - Service<ProfileManager>().Me().QuantityOf(itemID);
    OfferShop(Format(Text("common/notEnough/item"), GetItemName(itemID), missing),
              ShopContentType::Item);
}

void PushInventoryFullPopup(InventoryType type) {
    const bool isCastle = type == InventoryType::Ruvo;
    OfferShop(Text(isCastle ? "common/inventoryFull" : "pvp/coupleCamp/full"),
              ShopContentType::Item);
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

void PushHaveKidnappedRuvo(std::string_view langKey, int32_t teamIdx, bool canGoTeamEdit) {
    if (!canGoTeamEdit) return Tell("common/warning", Text(langKey));
    AskToGo(Text(langKey), "teamedit/title", [teamIdx] {
        OpenScreen(TeamEditLayer, teamIdx == -1 ? Dictionary() : Dictionary{{"kTeamIdx", teamIdx}});
    });
}

void PushTipPopup(GameTipContent type) {
    HUD* const hud = HUDController::createHUD("", "", kGameTipHUD, HUD::HUDType::kCustom,
                                              {{"kContentType", type}});
    if (hud) hud->push(true);
}

void PushCharacterInfoLayer(UIHolder& ui, std::shared_ptr<Ruvo> current, const RuvoList& sortList,
                            bool ispreview) {
    Dictionary data{{SetDataSelectRuvo, std::move(current)}, {SetPreviewZoomable, ispreview}};
    if (!sortList.empty()) data.Set(SetDataSortedList, sortList);
    ui.Push(GameCharacterInfoLayer, data);
}

void PushPrisonCutScene(int32_t ruvoID) {
    auto& scenes = SceneManager::Instance();
    scenes.Start([](int32_t captive) -> host::Routine {
        co_await host::Until(CanFilmBegin);
        if (!Service<ProfileManager>().IsSignedIn()) co_return;
        const auto onLoaded = [captive](bool isOpen) {
            // It has given way to a change of scene, and comes after that.
            if (!isOpen && SceneManager::Instance().IsLoading()) PushPrisonCutScene(captive);
        };
        SceneManager::Instance().pushCutScene(
            kGamePrisonCarCutScene, {{"kKidnappedRuvoID", std::vector{captive}}}, onLoaded);
    }(ruvoID));
}

}  // namespace ruvo::Def
