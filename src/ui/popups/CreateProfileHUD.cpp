#include "ui/popups/CreateProfileHUD.h"

#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"

namespace ruvo {

void CreateProfileHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnConfirm->Clicked, [this] { Confirm(); });
    Listen(btnClose->Clicked, [] {
        NotificationHelper::Instance().notice(NotificationDef::kEventPlayerProfileCancel);
    });
}

void CreateProfileHUD::Show() {
    HUD::Show();
    tfField->Focus();
}

}  // namespace ruvo
