#pragma once

#include "host/ui/InputField.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Asks for two texts, neither of which may be empty.
class InputHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::InputHUD;

    void OnCreated() override;
    /// One can type at once.
    void Show() override;

    /// With the first and the second text, when the player has confirmed them.
    Event<HUD&, const std::array<std::string, 2>&> OnInputChangeDelegate;

private:
    void Confirm();

    host::Part<host::InputField> inputUUid{this, "Bg/Content/txtPlayerUUID/InputField"};
    host::Part<host::InputField> inputName{this, "Bg/Content/txtPlayerName/InputField"};
    host::Part<UIButton> btnConfirm{this, "Bg/Buttons/BtnConfirm"};
};

}  // namespace ruvo
