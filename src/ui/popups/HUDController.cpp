#include "ui/popups/HUDController.h"

#include <algorithm>

#include "base/Log.h"
#include "definitions/def/Screens.h"
#include "host/objects/Scenes.h"
#include "host/time/Clock.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

HUD* HUDController::createHUD(std::string_view title, std::string_view desc,
                              std::string_view templateName, HUD::HUDType type,
                              const Dictionary& data) {
    return Instance().Create(title, desc, templateName, type, data);
}

HUD* HUDController::createHUD(std::string_view title, std::string_view desc, HUD::HUDType type,
                              const Dictionary& data) {
    return createHUD(title, desc, Def::TroviHUD, type, data);
}

HUD* HUDController::createLoadingHUD() {
    auto& popup = Instance().loadingHud;
    if (!popup) popup = createHUD("", "", Def::LoadingHUD, HUD::HUDType::kConfirm);
    return popup.Get();
}

void HUDController::DismissLoadingHUD() {
    const host::Ref<HUD> popup = std::exchange(Instance().loadingHud, nullptr);
    if (popup) popup->Dismiss();
}

HUD* HUDController::Create(std::string_view title, std::string_view desc,
                           std::string_view templateName, HUD::HUDType type,
                           const Dictionary& data) {
    const HUD* const asset =
        GetAssetsUtils::GetAsset<HUD>("Prefab/HUD/" + std::string(templateName));
    if (!asset) return nullptr;
    HUD& hud = Clone(*asset);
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

HUD* HUDController::pushHUD(std::string_view templateName, bool show) {
    HUD* const hud = createHUD("", "", templateName, HUD::HUDType::kCustom);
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
    const bool wasVisible =
        hud.GetNode().IsActiveInHierarchy() && hud.GetAlphaComponent().Alpha() > 0;
    if (wasVisible) lastCloseFrame = Service<host::Clock>().FrameCount();
    onHUDDestroyed(hud);
    hud.GetNode().Destroy();
    showHUD();
}

void HUDController::onHUDDestroyed(HUD& hud) {
    std::erase(alerts, &hud);
    std::erase(alertQueue, &hud);
}

}  // namespace ruvo
