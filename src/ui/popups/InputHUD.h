#pragma once

#include "host/ui/InputField.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A popup with two required text fields.
class InputHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::InputHUD;

    void OnCreated() override;
    /// Shows the popup and focuses the first field.
    void Show() override;

    /// Raised when the player confirms. Receives the contents of both fields.
    Event<HUD&, const std::array<std::string, 2>&> OnInputChangeDelegate;

private:
    void Confirm();

    host::Part<host::InputField> inputUUid{this, "Bg/Content/txtPlayerUUID/InputField"};
    host::Part<host::InputField> inputName{this, "Bg/Content/txtPlayerName/InputField"};
    host::Part<UIButton> btnConfirm{this, "Bg/Buttons/BtnConfirm"};
};

}  // namespace ruvo
