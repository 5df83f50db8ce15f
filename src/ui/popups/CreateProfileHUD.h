#pragma once

#include "host/ui/InputField.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A popup that prompts new players for their name. It stays open after confirmation, because the
/// server may reject the name.
class CreateProfileHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::CreateProfileHUD;

    void OnCreated() override;
    /// Shows the popup and focuses the name field.
    void Show() override;
    /// Submits the entered name.
    void Confirm() { OnCreateProfileDelegate(tfField->GetText(), ""); }

    /// Raised when the player confirms. Receives the entered name and an invitation code, which is
    /// always empty.
    Event<const std::string&, const std::string&> OnCreateProfileDelegate;

private:
    host::Part<host::InputField> tfField{this, "Bg/Content/txtPlayerName/InputField"};
    host::Part<UIButton> btnClose{this, "Bg/BtnCloseHUD"};
    host::Part<UIButton> btnConfirm{this, "Bg/BtnConfirm"};
};

}  // namespace ruvo
