#include "alliance/joining/AllianceInfoEditHUD.h"

#include "alliance/AlliancePage.h"
#include "ui/popups/RequirmentChecker.h"

namespace ruvo {

void AllianceInfoEditHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnQuit->Clicked, [this] { Dismiss(); });
    Listen(btnEdit->Clicked, [this] { isEditMode ? Save() : UpdateUI(true); });
    Listen(btnCoat->Clicked, [this] {
        Dismiss();
        OnCoatTouched();
    });
}

void AllianceInfoEditHUD::setData(const Dictionary& data) {
    const auto shown = data.Get(kAllianceData);
    if (!shown || !*shown) return;
    currentAllianceInfo = *shown;
    facts->ShowAlliance(**shown, false);
    btnQuit->ShowAction(*shown);
}

void AllianceInfoEditHUD::Show() {
    HUD::Show();
    UpdateUI(false);
}

void AllianceInfoEditHUD::UpdateUI(bool isEdit) {
    isEditMode = isEdit;
    const bool isLeader = MyAlliance().AllianceRole() == AllianceRole::kALeader;
    facts->SetEditable(isEdit);
    btnCoat->GetNode().SetActive(isLeader && !isEdit);
    btnEdit->GetNode().SetActive(isLeader);
    btnEdit->Text()->SetLangKey(isEdit ? "common/confirm" : "alliance/create/edit");
    btnQuit->GetNode().SetActive(!isEdit);
}

void AllianceInfoEditHUD::Save() {
    if (!RequirmentChecker::Check(facts->Introduction(), RequirmentCheckerSetting::REQ_EMPTY)) {
        return;
    }
    MyAlliance().ChangeAllianceInfoUpdate(facts->Introduction(), currentAllianceInfo->icon,
                                          facts->Mode());
    UpdateUI(false);
}

}  // namespace ruvo
