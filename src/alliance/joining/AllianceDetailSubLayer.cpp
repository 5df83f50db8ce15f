#include "alliance/joining/AllianceDetailSubLayer.h"

#include "alliance/AlliancePage.h"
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
    ListenWhileEnabled(MyAlliance().OnAllianceInfoChanged,
                       [this](const AllianceManager::InfoChange&) { UpdateContent(); });
    ListenWhileEnabled(MyAlliance().OnAllianceStatusChanged,
                       [this](AllianceStatus now, AllianceRole) {
                           // Doesn't update the page if it is about to close.
                           const bool isOver = now == AllianceStatus::kAllianceStatusQuit ||
                                               now == AllianceStatus::kAllianceStatusRejected;
                           if (!isOver) UpdateContent();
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
    const auto& own = MyAlliance().CurrentAlliance();
    if (own && own->uid == currentAlliance->uid) currentAlliance = own;
    facts->ShowAlliance(*currentAlliance, true);
    btnEdit->GetNode().SetActive(canEdit);
    btnFunction->ShowAction(currentAlliance);
    if (MyAlliance().AllianceRole() == AllianceRole::kAInReivew) {
        ShowAllianceTitle("alliance/home/title");
    }
}

}  // namespace ruvo
