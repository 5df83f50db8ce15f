#pragma once

#include <limits>

#include "alliance/AlliancePopups.h"
#include "host/ui/InputField.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The popup for donating coins to a skill.
class AllianceSkillDonationHUD : public MembershipBoundPopup<HUD> {
public:
    static constexpr auto kTemplate = Def::AllianceSkillDonationHUD;

    void OnCreated() override;
    /// Shows the popup and focuses the input field.
    void Show() override;

    /// Sets the text above the input field, such as the skill's name and the cost of its next
    /// level.
    void SetHint(std::string_view value) { hintText->SetText(value); }
    /// Sets the maximum amount that can be entered.
    void SetMaxCoins(int32_t value) { maxCoins = value; }

    /// Raised with the entered amount when the player confirms an affordable donation.
    Event<int32_t> OnConfirm;

private:
    void ClampInput();
    void OnClickConfirm();

    int32_t maxCoins = std::numeric_limits<int32_t>::max();

    host::Part<UIText> hintText{this, "bg/Content/Hint"};
    host::Part<host::Image> imgCurrency{this, "bg/Content/Input/Image"};
    host::Part<host::InputField> inputDonation{this, "bg/Content/Input/InputField"};
    host::Part<UIButton> btnConfirm{this, "bg/Content/btnConfirm"};
};

}  // namespace ruvo
