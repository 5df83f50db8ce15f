#pragma once

#include "host/ui/InputField.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Asks how many coins the player gives for a skill.
class AllianceSkillDonationHUD : public HUD {
public:
    void OnCreated() override;

    /// With an amount that the player has.
    Event<int32_t> OnConfirm;

private:
    void OnClickConfirm();

    host::Part<host::Image> imgCurrency{this, "bg/Content/Input/Image"};
    host::Part<host::InputField> inputDonation{this, "bg/Content/Input/InputField"};
    host::Part<UIButton> btnClose{this, "bg/BtnCloseHUD"};
    host::Part<UIButton> btnConfirm{this, "bg/Content/btnConfirm"};
};

}  // namespace ruvo
