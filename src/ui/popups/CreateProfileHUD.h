#pragma once

#include "host/ui/InputField.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The popup in which new players enter their name. It stays open after confirming, so that the
/// player can change a rejected name.
class CreateProfileHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::CreateProfileHUD;

    void OnCreated() override;
    /// Also focuses the name field.
    void Show() override;
    /// Submits the entered name, like the confirm button.
    void Confirm() { OnCreateProfileDelegate(tfField->GetText(), ""); }

    /// Raised with the name and an invitation code, which is always empty.
    Event<const std::string&, const std::string&> OnCreateProfileDelegate;

private:
    host::Part<host::InputField> tfField{this, "Bg/Content/txtPlayerName/InputField"};
    host::Part<UIButton> btnClose{this, "Bg/BtnCloseHUD"};
    host::Part<UIButton> btnConfirm{this, "Bg/BtnConfirm"};
};

}  // namespace ruvo
