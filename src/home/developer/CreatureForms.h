#pragma once

#include "host/ui/Dropdown.h"
#include "host/ui/InputField.h"
#include "ui/lists/ValueSlider.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A developer screen for simulating creature transfers from the previous game.
class GameTransferLayer final : public UIBaseView {
public:
    void OnCreated() override;
    void OnViewDidShow() override;

private:
    void RequestTransfer() const;

    host::Part<UIButton> btnTransfer{this, "Container/Transfer/BtnTransfer"};
    host::Part<UIButton> btnGetAllPet{this, "Container/Transfer/BtnGetAll"};
    host::Part<UIButton> btnGetDebugRuvo{this, "Container/Transfer/BtnGetDebugRuvo"};
    host::Part<host::InputField> inputPID{this, "Container/GameObject (5)/InputField"};
    std::vector<ValueSlider*> sliders;
};

/// A developer screen for levelling up creatures with coins.
class GameLevelUpLayer final : public UIBaseView {
public:
    void OnCreated() override;

private:
    void Send() const;

    host::Part<UIButton> btnSend{this, "Container/Transfer/BtnTransfer"};
    host::Part<host::Dropdown> dropdown{this, "Container/Top/Dropdown1"};
    host::Part<ValueSlider> coins{this, "Container/Coins"};
};

}  // namespace ruvo
