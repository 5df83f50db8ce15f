#pragma once

#include "alliance/coat/AllianceCoatObject.h"
#include "alliance/joining/AllianceModeSelection.h"
#include "host/ui/InputField.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The form for a new alliance, and for changes of the own one.
class AllianceDetailInputSubLayer : public UIBaseView {
public:
    /// Without a uid for a new one.
    static constexpr DataKey<std::shared_ptr<SimpleAllianceInfo>> kSourceAllianceInfo{
        "kSourceAllianceInfo"};
    /// What comes back from the editor. What the player has entered stays then.
    static constexpr DataKey<AllianceBadge> kEditedCoat{"kEditedCoat"};

    void OnCreated() override;
    void OnEnabled() override;
    void SetData(const Dictionary& data) override;
    void Show() override;

private:
    void EditCoat();
    void OnClickApply();
    void Found(int32_t cost);
    void ShowCoat() { coat->SetView(currentCoatData, tfallianceName->GetText()); }

    host::Part<host::RectTransform> logoLocator{this,
                                                "DetailInput/AllianceIcon/AllianceLogoLocator"};
    host::Part<UIButton> btnCoatEdit{this, "DetailInput/AllianceIcon/btnCoatEdit"};
    host::Part<host::InputField> tfallianceName{this, "DetailInput/AllianceName/InputField"};
    host::Part<host::InputField> tfallianceIntro{this, "DetailInput/AllianceIntro/InputField"};
    host::Part<AllianceModeSelection> selection{this, "DetailInput/AlliancesStatus/Selection"};
    host::Part<UIButton> btnApply{this, "DetailInput/BtnApply"};
    host::Part<host::Node> txtCreateTitle{this, "DetailInput/TxtFeeTitle"};
    host::Part<host::Node> feeGroup{this, "DetailInput/TxtFee"};
    host::Part<UIText> txtCreatCost{this, "DetailInput/TxtFee/UIText (1)"};
    host::Ref<AllianceCoatObject> coat;
    std::shared_ptr<SimpleAllianceInfo> sourceInfo;
    AllianceBadge currentCoatData{};
    bool isEditMode = false;
    /// Until the server tells the alliance's new details.
    bool isSaving = false;
};

}  // namespace ruvo
