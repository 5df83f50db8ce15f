#include "creatures/ZeroLpHUD.h"

#include "ui/popups/HUDController.h"

namespace ruvo {

void ZeroLpHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnLeft->Clicked, [this] { Dismiss(); });
    Listen(detailsButton->Clicked, [this] { OnAlertButtonDidClickEvent(*this, Details); });
    Listen(btnRight->Clicked, [this] { OnAlertButtonDidClickEvent(*this, Continue); });
}

void Def::PushHaveZeroLpRuvo(std::function<void()> onContinue, std::function<void()> onGotoEdit) {
    auto* const hud = OpenPopup<ZeroLpHUD>();
    if (!hud) return;
    hud->InitData(onGotoEdit ? ZeroLpHUD::Mode::Normal : ZeroLpHUD::Mode::NoDetail);
    hud->Listen(hud->OnAlertButtonDidClickEvent, [=](HUD&, int32_t button) {
        if (button == ZeroLpHUD::Continue && onContinue) onContinue();
        if (button == ZeroLpHUD::Details && onGotoEdit) onGotoEdit();
    });
}

}  // namespace ruvo
