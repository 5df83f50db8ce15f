#pragma once

#include "host/ui/InputField.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Asks a new player for a name. It stays open, so that a refused one can be changed.
class CreateProfileHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::CreateProfileHUD;

    void OnCreated() override;
    /// One can type at once.
    void Show() override;
    /// Takes the name that stands there, as the button does.
    void Confirm() { OnCreateProfileDelegate(tfField->GetText(), ""); }

    /// With the name and the code of an invitation, which is empty.
    Event<const std::string&, const std::string&> OnCreateProfileDelegate;

private:
    host::Part<host::InputField> tfField{this, "Bg/Content/txtPlayerName/InputField"};
    host::Part<UIButton> btnClose{this, "Bg/BtnCloseHUD"};
    host::Part<UIButton> btnConfirm{this, "Bg/BtnConfirm"};
};

}  // namespace ruvo
