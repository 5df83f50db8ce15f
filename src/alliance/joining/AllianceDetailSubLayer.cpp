#include "alliance/joining/AllianceDetailSubLayer.h"

#include "alliance/AlliancePage.h"
#include "alliance/joining/AllianceDetailInputSubLayer.h"
#include "definitions/def/Screens.h"

namespace ruvo {

void AllianceDetailSubLayer::OnCreated() {
    UIBaseView::OnCreated();
    allianceDetails->SetEditable(false);
    Listen(btnEdit->Clicked, [this] {
        Holder()->Push(Def::AllianceDetailInputSubLayer,
                       {{AllianceDetailInputSubLayer::kSourceAllianceInfo, currentAlliance}});
    });
}

void AllianceDetailSubLayer::OnEnabled() {
    ListenWhileEnabled(MyAlliance().OnAllianceInfoChanged,
                       [this](const AllianceManager::InfoChange&) { UpdateContent(); });
    ListenWhileEnabled(MyAlliance().OnAllianceStatusChanged,
                       [this](AllianceStatus status, AllianceRole) {
                           // Doesn't update the page if it is about to close.
                           const bool isClosing = status == AllianceStatus::kAllianceStatusQuit ||
                                                  status == AllianceStatus::kAllianceStatusRejected;
                           if (!isClosing) UpdateContent();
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
    // Uses the latest object, since the server may have resent the player's own alliance.
    const auto& ownAlliance = MyAlliance().CurrentAlliance();
    if (ownAlliance && ownAlliance->uid == currentAlliance->uid) currentAlliance = ownAlliance;
    allianceDetails->ShowAlliance(*currentAlliance, true);
    btnEdit->GetNode().SetActive(canEdit);
    btnFunction->SetAlliance(currentAlliance);
    if (MyAlliance().AllianceRole() == AllianceRole::kAInReivew) {
        SetAllianceTitle("alliance/home/title");
    }
}

}  // namespace ruvo
