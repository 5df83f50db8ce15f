#include "alliance/joining/AllianceInfoEditHUD.h"

#include "alliance/AlliancePage.h"
#include "ui/popups/RequirmentChecker.h"

namespace ruvo {

void AllianceInfoEditHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnQuit->Clicked, [this] { Dismiss(); });
    Listen(btnEdit->Clicked, [this] { isEditMode ? Save() : UpdateUI(true); });
    Listen(editCoatButton->Clicked, [this] {
        Dismiss();
        OnEditCoatClicked();
    });
}

void AllianceInfoEditHUD::setData(const Dictionary& data) {
    const auto allianceInfo = data.Get(kAllianceData);
    if (!allianceInfo || !*allianceInfo) return;
    currentAllianceInfo = *allianceInfo;
    allianceDetails->ShowAlliance(**allianceInfo, false);
    btnQuit->SetAlliance(*allianceInfo);
}

void AllianceInfoEditHUD::Show() {
    HUD::Show();
    UpdateUI(false);
}

void AllianceInfoEditHUD::UpdateUI(bool isEdit) {
    isEditMode = isEdit;
    const bool isLeader = MyAlliance().AllianceRole() == AllianceRole::kALeader;
    allianceDetails->SetEditable(isEdit);
    editCoatButton->GetNode().SetActive(isLeader && !isEdit);
    btnEdit->GetNode().SetActive(isLeader);
    btnEdit->Text()->SetTextKey(isEdit ? "common/confirm" : "alliance/create/edit");
    btnQuit->GetNode().SetActive(!isEdit);
}

void AllianceInfoEditHUD::Save() {
    if (!RequirmentChecker::Check(allianceDetails->Introduction(),
                                  RequirmentCheckerSetting::REQ_EMPTY)) {
        return;
    }
    MyAlliance().ChangeAllianceInfoUpdate(allianceDetails->Introduction(),
                                          currentAllianceInfo->icon, allianceDetails->Mode());
    UpdateUI(false);
}

}  // namespace ruvo
