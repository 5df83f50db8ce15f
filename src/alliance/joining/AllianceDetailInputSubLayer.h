#pragma once

#include "alliance/coat/AllianceCoatObject.h"
#include "alliance/joining/AllianceModeSelection.h"
#include "host/ui/InputField.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The form for creating an alliance or editing the player's own alliance.
class AllianceDetailInputSubLayer : public UIBaseView {
public:
    /// Key for the alliance to edit. To create a new alliance, pass an object with an empty UID.
    static constexpr DataKey<std::shared_ptr<SimpleAllianceInfo>> kSourceAllianceInfo{
        "kSourceAllianceInfo"};
    /// Key for the edited coat of arms. If only this key is set, all other form fields are left
    /// unchanged.
    static constexpr DataKey<CoatOfArms> kEditedCoat{"kEditedCoat"};

    void OnCreated() override;
    void OnEnabled() override;
    void SetData(const Dictionary& data) override;
    void Show() override;

private:
    void OpenCoatEditor();
    void OnClickApply();
    void CreateAlliance(int32_t cost);
    void UpdateCoat() { coat->SetView(currentCoatData, tfallianceName->GetText()); }

    host::Part<host::RectTransform> coatAnchor{this,
                                               "DetailInput/AllianceIcon/AllianceLogoLocator"};
    host::Part<UIButton> btnCoatEdit{this, "DetailInput/AllianceIcon/btnCoatEdit"};
    host::Part<host::InputField> tfallianceName{this, "DetailInput/AllianceName/InputField"};
    host::Part<host::InputField> tfallianceIntro{this, "DetailInput/AllianceIntro/InputField"};
    host::Part<AllianceModeSelection> inviteModeSelector{this,
                                                         "DetailInput/AlliancesStatus/Selection"};
    host::Part<UIButton> btnApply{this, "DetailInput/BtnApply"};
    host::Part<host::Node> txtCreateTitle{this, "DetailInput/TxtFeeTitle"};
    host::Part<host::Node> feeGroup{this, "DetailInput/TxtFee"};
    host::Part<UIText> txtCreatCost{this, "DetailInput/TxtFee/UIText (1)"};
    host::Ref<AllianceCoatObject> coat;
    std::shared_ptr<SimpleAllianceInfo> sourceInfo;
    CoatOfArms currentCoatData{};
    bool isEditMode = false;
    /// True while a save request is pending.
    bool isSaving = false;
};

}  // namespace ruvo
