#pragma once

#include "alliance/coat/AllianceCoatObject.h"
#include "alliance/joining/AllianceModeSelection.h"
#include "host/ui/InputField.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The form for creating an alliance, or for editing the player's own.
class AllianceDetailInputSubLayer : public UIBaseView {
public:
    /// The alliance to edit. To create a new alliance, pass one without a UID.
    static constexpr DataKey<std::shared_ptr<SimpleAllianceInfo>> kSourceAllianceInfo{
        "kSourceAllianceInfo"};
    /// The coat of arms from the editor. If only this key is set, the form keeps its other values.
    static constexpr DataKey<AllianceBadge> kEditedCoat{"kEditedCoat"};

    void OnCreated() override;
    void OnEnabled() override;
    void SetData(const Dictionary& data) override;
    void Show() override;

private:
    void OpenCoatEditor();
    void OnClickApply();
    void CreateAlliance(int32_t cost);
    void ShowCoat() { coat->SetView(currentCoatData, tfallianceName->GetText()); }

    host::Part<host::RectTransform> logoLocator{this,
                                                "DetailInput/AllianceIcon/AllianceLogoLocator"};
    host::Part<UIButton> btnCoatEdit{this, "DetailInput/AllianceIcon/btnCoatEdit"};
    host::Part<host::InputField> tfallianceName{this, "DetailInput/AllianceName/InputField"};
    host::Part<host::InputField> tfallianceIntro{this, "DetailInput/AllianceIntro/InputField"};
    host::Part<AllianceModeSelection> modeSelection{this, "DetailInput/AlliancesStatus/Selection"};
    host::Part<UIButton> btnApply{this, "DetailInput/BtnApply"};
    host::Part<host::Node> txtCreateTitle{this, "DetailInput/TxtFeeTitle"};
    host::Part<host::Node> feeGroup{this, "DetailInput/TxtFee"};
    host::Part<UIText> txtCreatCost{this, "DetailInput/TxtFee/UIText (1)"};
    host::Ref<AllianceCoatObject> coat;
    std::shared_ptr<SimpleAllianceInfo> sourceInfo;
    AllianceBadge currentCoatData{};
    bool isEditMode = false;
    /// True while a request to save the changes is pending.
    bool isSaving = false;
};

}  // namespace ruvo
