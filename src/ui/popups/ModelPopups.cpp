#include "ui/popups/ModelPopups.h"

#include "ui/model/PopupLink.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

namespace {

constexpr HUD::HUDType TypeOf(PopupRequest::Kind kind) {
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

void Show(const PopupRequest& popup) {
    const HUD::HUDType type = TypeOf(popup.kind);
    HUD* const hud =
        popup.rsc.empty()
            ? HUDController::createHUD(popup.title, popup.text, type, popup.data)
            : HUDController::createHUD(popup.title, popup.text, popup.rsc, type, popup.data);
    if (!hud) return;
    hud->push(true);
    if (!popup.onYes) return;
    hud->Listen(hud->OnAlertButtonDidClickEvent, [onYes = popup.onYes](HUD&, int32_t button) {
        if (button == HUD::kBtnTrue || button == HUD::kBtnConfirm) onYes();
    });
}

}  // namespace

void ConnectModelsToPopups() {
    Service<PopupLink>().show = Show;
}

}  // namespace ruvo
