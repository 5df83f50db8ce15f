#pragma once

#include "alliance/AlliancePopups.h"
#include "alliance/joining/AllianceFacts.h"

namespace ruvo {

/// The popup that shows an alliance's details. The alliance's leader can also edit them.
class AllianceInfoEditHUD : public MembershipBoundPopup<HUD> {
public:
    static constexpr auto kTemplate = Def::AllianceInfoEditHUD;
    static constexpr DataKey<std::shared_ptr<SimpleAllianceInfo>> kAllianceData{"kAllianceData"};

    void OnCreated() override;
    void setData(const Dictionary& data) override;
    void Show() override;

    /// Raised when the leader clicks the button to edit the coat of arms.
    Event<> OnEditCoatClicked;

private:
    void UpdateUI(bool isEdit);
    void Save();

    host::Part<AllianceFacts> allianceDetails{this, "Bg/Container"};
    host::Part<UIButton> editCoatButton{this, "Bg/Container/btnEdit"};
    host::Part<UIButton> btnEdit{this, "Bg/Buttons/BtnEdit"};
    host::Part<AllianceActionButton> btnQuit{this, "Bg/Buttons/BtnConfirm"};
    std::shared_ptr<SimpleAllianceInfo> currentAllianceInfo;
    bool isEditMode = false;
};

}  // namespace ruvo
