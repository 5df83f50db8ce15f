#include "alliance/joining/AllianceDetailInputSubLayer.h"

#include <algorithm>

#include "alliance/AlliancePage.h"
#include "alliance/AlliancePopups.h"
#include "alliance/coat/AllianceCoatEditLayer.h"
#include "alliance/joining/AllianceCreateConfirmHUD.h"
#include "alliance/joining/AllianceDetailSubLayer.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/Formulas.h"
#include "definitions/def/Screens.h"
#include "economy/Purchases.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/RequirmentChecker.h"

namespace ruvo {

void AllianceDetailInputSubLayer::OnCreated() {
    UIBaseView::OnCreated();
    coat = &AllianceCoatObject::Create(*coatAnchor);
    Listen(btnCoatEdit->Clicked, [this] { OpenCoatEditor(); });
    Listen(btnApply->Clicked, [this] { OnClickApply(); });
    Listen(tfallianceName->ValueChanged, [this](const std::string&) { UpdateCoat(); });
}

void AllianceDetailInputSubLayer::OnEnabled() {
    ListenWhileEnabled(
        MyAlliance().OnAllianceInfoChanged, [this](const AllianceManager::InfoChange& change) {
            if (change.status != AllianceManager::InfoUpdate::Detail || !isSaving) return;
            isSaving = false;
            Holder()->PushWhenIdle(
                Def::AllianceDetailSubLayer,
                {{AllianceDetailSubLayer::kAllianceData, MyAlliance().CurrentAlliance()},
                 {AllianceDetailSubLayer::kCanEdit, MyAlliance().MyAgent().CanChangeIcon()}});
        });
}

void AllianceDetailInputSubLayer::SetData(const Dictionary& data) {
    if (const auto source = data.Get(kSourceAllianceInfo); source && *source) {
        sourceInfo = *source;
        isEditMode = !sourceInfo->uid.empty();
        isSaving = false;
        currentCoatData = sourceInfo->icon;
        tfallianceName->SetText(sourceInfo->alias);
        tfallianceIntro->SetText(sourceInfo->intro);
        inviteModeSelector->SelectMode(sourceInfo->inviteMode);
    }
    currentCoatData = data.Get(kEditedCoat).value_or(currentCoatData);
    if (std::ranges::count(currentCoatData, -1) > 0) currentCoatData.fill(0);
}

void AllianceDetailInputSubLayer::Show() {
    UIBaseView::Show();
    SetAllianceTitle(isEditMode ? "alliance/home/title" : "alliance/create/title");
    UpdateCoat();
    tfallianceName->SetInteractable(!isEditMode);
    txtCreateTitle->SetActive(!isEditMode);
    feeGroup->SetActive(!isEditMode);
    btnApply->Text()->SetTextKey(isEditMode ? "alliance/change/apply" : "alliance/create/create");
    txtCreatCost->SetText(LanguageMgr::GetNumberString(Def::GetAllianceFoundingCost()));
    // Without keyboard focus, typing "q" would trigger the back shortcut and discard the input.
    (isEditMode ? tfallianceIntro : tfallianceName)->Focus();
}

void AllianceDetailInputSubLayer::OpenCoatEditor() {
    Holder()->Push(Def::AllianceCoatEditLayer,
                   {{AllianceCoatEditLayer::kInitCoatData, currentCoatData},
                    {AllianceCoatEditLayer::kPreviousUi, GetNode().Name()}});
}

void AllianceDetailInputSubLayer::OnClickApply() {
    if (isEditMode) {
        isSaving = MyAlliance().ChangeAllianceInfoUpdate(
            tfallianceIntro->GetText(), currentCoatData, inviteModeSelector->Mode(),
            [self = host::Ref(this)](const RequestFailure&) {
                if (self) self->isSaving = false;
            });
        return;
    }
    CreateAlliance(Def::GetAllianceFoundingCost());
}

void AllianceDetailInputSubLayer::CreateAlliance(int32_t cost) {
    using enum RequirmentCheckerSetting;
    constexpr CoatOfArms emptyCoat = {-1, -1, -1, -1, -1, -1};
    const std::string name = tfallianceName->GetText(), intro = tfallianceIntro->GetText();
    if (!Def::CanPay(Def::CurrencyType::Coins, cost) ||
        !RequirmentChecker::Check(name, REQ_EMPTY) || !RequirmentChecker::Check(intro, REQ_EMPTY) ||
        MyAlliance().AllianceRole() != AllianceRole::kAUnknown ||
        !RequirmentChecker::Check(currentCoatData, REQ_VALUE, emptyCoat,
                                  LanguageMgr::getText("alliance/coat/empty"))) {
        return;
    }
    Service<PopupPresenter>().show(
        {.kind = PopupRequest::Kind::Question,
         .title = LanguageMgr::getText("alliance/createdPopup/title"),
         .templateName = std::string(Def::AllianceCreateConfirmHUD),
         .data = {{AllianceCreateConfirmHUD::kAllianceName, name},
                  {AllianceCreateConfirmHUD::kAllianceCoat, currentCoatData}},
         .onYes = [name, intro, mode = inviteModeSelector->Mode(), badge = currentCoatData] {
             MyAlliance().CreateAlliance(name, intro, mode, badge);
         }});
}

}  // namespace ruvo
