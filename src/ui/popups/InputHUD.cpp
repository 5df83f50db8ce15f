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
        // Checks the trimmed text, because passwords are sent trimmed. An empty password would be
        // accepted on the account's own device.
        if (!RequirmentChecker::Check(Trim(value), RequirmentCheckerSetting::REQ_EMPTY)) return;
    }
    OnInputChangeDelegate(*this, values);
    Dismiss();
}

}  // namespace ruvo
