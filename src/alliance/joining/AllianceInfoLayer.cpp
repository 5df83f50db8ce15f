#include "alliance/joining/AllianceInfoLayer.h"

#include "alliance/AlliancePage.h"
#include "definitions/def/Screens.h"

namespace ruvo {

void AllianceInfoLayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(btnCustomClose->Clicked, [this] { subHolder->Back(); });
}

void AllianceInfoLayer::SetData(const Dictionary& data) {
    currentSubUi =
        data.Get<std::string>("kSubUI").value_or(std::string(Def::AllianceDetailSubLayer));
    tempCoat = data.Get<AllianceBadge>("kAppliedCoat");
    InitView();
}

void AllianceInfoLayer::Show() {
    UIBaseView::Show();
    NestHolder(*subHolder, Holder());
    ShowAllianceTitle("alliance/home/title");
}

void AllianceInfoLayer::InitView() {
    const auto& info = MyAlliance().CurrentAlliance();
    // The way back from the form leads over the details.
    subHolder->Push(Def::AllianceDetailSubLayer,
                    {{"kAllianceData", info}, {"kCanEdit", MyAlliance().MyAgent().CanChangeIcon()}},
                    UIManagerTransition::kAniNone);
    if (currentSubUi == Def::AllianceDetailSubLayer) return;
    Dictionary form = {{"kSourceAllianceInfo", info}};
    if (tempCoat) form.Set("kEditedCoat", *tempCoat);
    subHolder->Push(currentSubUi, form, UIManagerTransition::kAniNone);
}

}  // namespace ruvo
