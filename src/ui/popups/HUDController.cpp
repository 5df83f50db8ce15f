#include "ui/popups/HUDController.h"

#include <algorithm>

#include "base/Log.h"
#include "definitions/def/Screens.h"
#include "host/objects/Scenes.h"
#include "host/time/Clock.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

HUD* HUDController::createHUD(std::string_view title, std::string_view desc, std::string_view rsc,
                              HUD::HUDType type, const Dictionary& data) {
    return Instance().Create(title, desc, rsc, type, data);
}

HUD* HUDController::createHUD(std::string_view title, std::string_view desc, HUD::HUDType type,
                              const Dictionary& data) {
    return createHUD(title, desc, Def::TroviHUD, type, data);
}

HUD* HUDController::createLoadingHUD() {
    auto& shown = Instance().loadingHud;
    if (!shown) shown = createHUD("", "", Def::LoadingHUD, HUD::HUDType::kConfirm);
    return shown.Get();
}

void HUDController::DismissLoadingHUD() {
    const host::Ref<HUD> shown = std::exchange(Instance().loadingHud, nullptr);
    if (shown) shown->Dismiss();
}

HUD* HUDController::Create(std::string_view title, std::string_view desc, std::string_view rsc,
                           HUD::HUDType type, const Dictionary& data) {
    const HUD* const original = GetAssetsUtils::GetAsset<HUD>("Prefab/HUD/" + std::string(rsc));
    if (!original) return nullptr;
    HUD& hud = Clone(*original);
    hud.setData(data);
    hud.setContent(title, desc);
    hud.SetType(type);
    // Subscribed first, so that the popup is already closed when other listeners are called.
    hud.Listen(hud.OnAlertButtonDidClickEvent, [](HUD& clicked, int32_t) { clicked.Dismiss(); });
    hud.SetReceiver(this);
    hud.ChangeSortingOrder(++lastOrder);
    return &hud;
}

HUD& HUDController::pushHUD(HUD& hud, bool show) {
    if (hud.IsClosed()) {
        Log::Error("A closed popup can't be shown again: " + hud.GetNode().Name());
        return hud;
    }
    std::erase(alertQueue, &hud);
    alertQueue.push_back(&hud);
    if (show) {
        showHUD();
    } else if (std::ranges::count(alerts, &hud) == 0) {
        hud.GetNode().SetActive(false);
    }
    return hud;
}

HUD* HUDController::pushHUD(std::string_view rsc, bool show) {
    HUD* const hud = createHUD("", "", rsc, HUD::HUDType::kCustom);
    return hud ? &pushHUD(*hud, show) : nullptr;
}

void HUDController::showHUD() {
    HUD* const hud = popHUD();
    if (!hud) return;
    alertQueue.pop_back();
    if (std::erase(alerts, hud) > 0) hud->ChangeSortingOrder(++lastOrder);
    alerts.push_back(hud);
    hud->Show();
}

bool HUDController::AnyAlert() const {
    return Service<host::Scenes>().FindComponent<HUD>() != nullptr;
}

bool HUDController::WasPopupJustClosed() const {
    return alerts.empty() && lastCloseFrame == Service<host::Clock>().FrameCount();
}

void HUDController::onHUDDismiss(HUD& hud) {
    const bool wasSeen = hud.GetNode().IsActiveInHierarchy() && hud.GetAlphaComponent().Alpha() > 0;
    if (wasSeen) lastCloseFrame = Service<host::Clock>().FrameCount();
    onHUDGone(hud);
    hud.GetNode().Destroy();
    showHUD();
}

void HUDController::onHUDGone(HUD& hud) {
    std::erase(alerts, &hud);
    std::erase(alertQueue, &hud);
}

}  // namespace ruvo
