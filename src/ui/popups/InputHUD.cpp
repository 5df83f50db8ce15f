#include "ui/popups/InputHUD.h"

#include "base/Text.h"
#include "ui/popups/RequirmentChecker.h"

namespace ruvo {

void InputHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnConfirm->Clicked, [this] { Confirm(); });
}

void InputHUD::Show() {
    HUD::Show();
    inputUUid->Focus();
}

void InputHUD::Confirm() {
    const std::array values = {inputUUid->GetText(), inputName->GetText()};
    for (const std::string& value : values) {
        // Blanks around a password don't count, and without one the account's own device gets in.
        if (!RequirmentChecker::Check(Trim(value), RequirmentCheckerSetting::REQ_EMPTY)) return;
    }
    OnInputChangeDelegate(*this, values);
    Dismiss();
}

}  // namespace ruvo
