#include "alliance/joining/AllianceDetailSubLayer.h"

#include "alliance/AlliancePage.h"
#include "alliance/AlliancePopups.h"
#include "alliance/joining/AllianceDetailInputSubLayer.h"
#include "definitions/def/Screens.h"

namespace ruvo {

void AllianceDetailSubLayer::OnCreated() {
    UIBaseView::OnCreated();
    facts->SetEditable(false);
    Listen(btnEdit->Clicked, [this] {
        Holder()->Push(Def::AllianceDetailInputSubLayer,
                       {{AllianceDetailInputSubLayer::kSourceAllianceInfo, currentAlliance}});
    });
}

void AllianceDetailSubLayer::OnEnabled() {
    ListenWhileEnabled(
        MyAlliance().OnAllianceStatusChanged, [this](AllianceStatus now, AllianceRole) {
            // Then the page goes, and does so as it is.
            if (now == AllianceStatus::kAllianceStatusQuit ||
                now == AllianceStatus::kAllianceStatusRejected) {
                return;
            }
            const bool hasAsked = now == AllianceStatus::kAllianceStatusEnrolled &&
                                  MyAlliance().AllianceRole() == AllianceRole::kAInReivew;
            if (hasAsked && !MyAlliance().CurrentAlliance() && currentAlliance) {
                TellAlliance(AllianceText("joinRequestSent", currentAlliance->alias));
                MyAlliance().SetAlliance(currentAlliance);
            }
            UpdateContent();
        });
}

void AllianceDetailSubLayer::SetData(const Dictionary& data) {
    currentAlliance = data.Get(kAllianceData).value_or(currentAlliance);
    canEdit = data.Get(kCanEdit).value_or(canEdit);
}

void AllianceDetailSubLayer::Show() {
    UIBaseView::Show();
    UpdateContent();
}

void AllianceDetailSubLayer::UpdateContent() {
    if (!currentAlliance) return;
    facts->ShowAlliance(*currentAlliance, true);
    btnEdit->GetNode().SetActive(canEdit);
    btnFunction->ShowAction(currentAlliance);
    if (MyAlliance().AllianceRole() == AllianceRole::kAInReivew) {
        ShowAllianceTitle("alliance/home/title");
    }
}

}  // namespace ruvo
