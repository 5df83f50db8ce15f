#include "home/Ways.h"

#include "host/motion/Animator.h"
#include "ui/popups/HUDController.h"
#include "ui/resources/GetAssetsUtils.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

bool IsScreenReady(std::string_view name) {
    const host::Node* const screen = GetAssetsUtils::GetTemplate("UILayer/" + std::string(name));
    return screen && screen->Peek<UIBaseView>();
}

bool OpenOrExcuse(UIHolder& holder, std::string_view name, const Dictionary& data) {
    if (!IsScreenReady(name)) {
        TellStillToCome();
        return false;
    }
    holder.Push(name, data);
    return true;
}

void TellStillToCome() {
    HUD* const hud =
        HUDController::createHUD(LanguageMgr::getText("home/soon/title"),
                                 LanguageMgr::getText("home/soon/text"), HUD::HUDType::kConfirm);
    if (hud) hud->push(true);
}

void ShowBadge(host::Node& badge, bool isOn) {
    badge.SetActive(isOn);
    if (!isOn) return;
    if (auto* const animator = badge.Get<host::Animator>()) animator->Set("Count", 1);
}

}  // namespace ruvo
