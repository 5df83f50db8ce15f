#pragma once

#include <limits>

#include "alliance/AlliancePopups.h"
#include "host/ui/InputField.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Asks how many coins the player gives for a skill.
class AllianceSkillDonationHUD : public MembersPopup<HUD> {
public:
    static constexpr auto kTemplate = Def::AllianceSkillDonationHUD;

    void OnCreated() override;
    /// One can type at once.
    void Show() override;

    /// Which skill it is, and what its next level takes.
    void SetHint(std::string_view value) { txtHint->SetText(value); }
    /// The field takes no more than this.
    void SetMostCoins(int32_t value) { mostCoins = value; }

    /// With an amount that the player has.
    Event<int32_t> OnConfirm;

private:
    void LimitInput();
    void OnClickConfirm();

    int32_t mostCoins = std::numeric_limits<int32_t>::max();

    host::Part<UIText> txtHint{this, "bg/Content/Hint"};
    host::Part<host::Image> imgCurrency{this, "bg/Content/Input/Image"};
    host::Part<host::InputField> inputDonation{this, "bg/Content/Input/InputField"};
    host::Part<UIButton> btnConfirm{this, "bg/Content/btnConfirm"};
};

}  // namespace ruvo
