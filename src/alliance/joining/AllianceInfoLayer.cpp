#include "alliance/joining/AllianceInfoLayer.h"

#include "alliance/AlliancePage.h"
#include "alliance/joining/AllianceDetailInputSubLayer.h"
#include "alliance/joining/AllianceDetailSubLayer.h"
#include "definitions/def/Screens.h"

namespace ruvo {

void AllianceInfoLayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(btnCustomClose->Clicked, [this] { subHolder->Back(); });
}

void AllianceInfoLayer::SetData(const Dictionary& data) {
    currentSubUi = data.Get(kSubUI).value_or(std::string(Def::AllianceDetailSubLayer));
    tempCoat = data.Get(kAppliedCoat);
    InitView();
}

void AllianceInfoLayer::Show() {
    UIBaseView::Show();
    NestHolder(*subHolder, Holder());
    SetAllianceTitle("alliance/home/title");
}

void AllianceInfoLayer::InitView() {
    const auto& info = MyAlliance().CurrentAlliance();
    // Opens the details first, so that going back from the form leads there.
    subHolder->Push(Def::AllianceDetailSubLayer,
                    {{AllianceDetailSubLayer::kAllianceData, info},
                     {AllianceDetailSubLayer::kCanEdit, MyAlliance().MyAgent().CanChangeIcon()}},
                    UIManagerTransition::kAniNone);
    if (currentSubUi == Def::AllianceDetailSubLayer) return;
    Dictionary formData = {{AllianceDetailInputSubLayer::kSourceAllianceInfo, info}};
    if (tempCoat) formData.Set(AllianceDetailInputSubLayer::kEditedCoat, *tempCoat);
    subHolder->Push(currentSubUi, formData, UIManagerTransition::kAniNone);
}

}  // namespace ruvo
