#include "ui/popups/ModelPopups.h"

#include "definitions/def/Screens.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

namespace {

constexpr HUD::HUDType GetHUDType(PopupRequest::Kind kind) {
    switch (kind) {
        case PopupRequest::Kind::Message:
            return HUD::HUDType::kConfirm;
        case PopupRequest::Kind::Question:
            return HUD::HUDType::kTrueFalse;
        case PopupRequest::Kind::Custom:
            break;
    }
    return HUD::HUDType::kCustom;
}

HUD* Show(const PopupRequest& popup) {
    HUD* const hud = HUDController::createHUD(
        popup.title, popup.text, popup.templateName.empty() ? Def::TroviHUD : popup.templateName,
        GetHUDType(popup.kind), popup.data);
    if (!hud) return nullptr;
    hud->push(true);
    hud->Listen(hud->OnAlertButtonDidClickEvent,
                [onYes = popup.onYes, onNo = popup.onNo](HUD&, int32_t button) {
                    const bool isYes = button == HUD::kBtnTrue || button == HUD::kBtnConfirm;
                    if (const auto& callback = isYes ? onYes : onNo) callback();
                });
    return hud;
}

}  // namespace

void ConnectModelsToPopups() {
    Service<PopupPresenter>().show = Show;
}

}  // namespace ruvo
