#include "alliance/AllianceMainLayer.h"

#include "alliance/AlliancePopups.h"
#include "alliance/joining/AllianceCreateConfirmHUD.h"
#include "alliance/model/GlobalAllianceManager.h"
#include "app/model/AnalyticsRecords.h"
#include "core/NotificationHelper.h"
#include "definitions/Names.h"
#include "definitions/def/Screens.h"
#include "ui/model/PopupPresenter.h"

namespace ruvo {

using enum AllianceRole;

void AllianceMainLayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(btnClose->Clicked, [this] { GoBack(); });
}

void AllianceMainLayer::OnEnabled() {
    ListenWhileEnabled(MyAlliance().OnAllianceStatusChanged,
                       [this](AllianceStatus status, AllianceRole previousRole) {
                           OnAllianceStatusChanged(status, previousRole);
                       });
    KeepWhileEnabled(NotificationHelper::Instance().On(
        titleBarChanged, [this](const AllianceUISetting& setting) { ApplySetting(setting); }));
}

void AllianceMainLayer::Show() {
    UIBaseView::Show();
    NestHolder(*subHolder, Holder());
    UpdateSubView();
}

void AllianceMainLayer::Hide() {
    EngineAnalyticsManager::Instance().PushRecordingEvent<ClanAnalytics>();
    UIBaseView::Hide();
}

void AllianceMainLayer::UpdateSubView() {
    const bool isMember = MyAlliance().IsMember();
    // The player may have joined or left while this screen was hidden.
    if (isMember != isShowingMemberPages) subHolder->PopAll();
    isShowingMemberPages = isMember;
    if (isMember) {
        MyAlliance().RequestAllianceInfo();
    } else if (MyAlliance().AcknowledgeMembershipEnd()) {
        ShowAllianceMessage(AlliancePopupText("hasBeenKicked"));
    }
    subHolder->Push(isMember ? Def::AllianceHomeLayer : Def::AllianceBrowserLayer);
}

void AllianceMainLayer::ApplySetting(const AllianceUISetting& setting) {
    txtTitle->SetText(setting.title);
    btnClose->GetNode().SetActive(setting.hasBack);
    imgTitleDeco->SetActive(!setting.hideTitleDeco);
    currencyGroup->SetActive(setting.hasCurrency);
}

void AllianceMainLayer::OnAllianceStatusChanged(AllianceStatus status, AllianceRole previousRole) {
    const auto showRoleChange = [](const char* messageKey) {
        ShowAllianceMessage(
            AlliancePopupText(messageKey, Def::GetAllianceRole(MyAlliance().AllianceRole())));
    };
    switch (status) {
        case AllianceStatus::kAllianceStatusJoined:
            return OnJoined(previousRole == kAUnknown);
        case AllianceStatus::kAllianceStatusEnrolled:
            return OnApplicationSent();
        case AllianceStatus::kAllianceStatusKicked:
            if (previousRole < kAMember) return;
            ShowAllianceMessage(AlliancePopupText("hasBeenKicked"));
            return ReturnToHomeScreen();
        case AllianceStatus::kAllianceStatusQuit:
            if (previousRole != kAInReivew) {
                ShowAllianceMessage(AlliancePopupText("alreadyQuit"), Def::AllianceCommonHUD);
            }
            return ReturnToHomeScreen();
        case AllianceStatus::kAllianceStatusDismiss:
            ShowAllianceMessage(AlliancePopupText("alreadyDimiss"));
            return ReturnToHomeScreen();
        case AllianceStatus::kAllianceStatusJobUpgrade:
            return showRoleChange("upgrade");
        case AllianceStatus::kAllianceStatusJobDowngrade:
            return showRoleChange("downgrade");
        default:
            return;
    }
}

void AllianceMainLayer::OnApplicationSent() {
    const auto& alliance = MyAlliance().CurrentAlliance();
    if (alliance) ShowAllianceMessage(AlliancePopupText("joinRequestSent", alliance->alias));
}

void AllianceMainLayer::OnJoined(bool isNewMember) {
    if (!isNewMember) return;
    AllianceManager& alliance = MyAlliance();
    alliance.AcknowledgeWelcomeMessage();
    // Removes the non-member pages from back navigation.
    if (!std::exchange(isShowingMemberPages, true)) subHolder->PopAll();
    subHolder->PushWhenIdle(Def::AllianceHomeLayer);
    const SimpleAllianceInfo& info = *alliance.CurrentAlliance();
    if (alliance.AllianceRole() != kALeader) {
        return ShowAllianceMessage(AlliancePopupText("enrolledPopup", info.alias));
    }
    Service<PopupPresenter>().show(
        {.title = LanguageMgr::getText("alliance/createdPopup/title"),
         .templateName = std::string(Def::AllianceCreateConfirmHUD),
         .data = {{AllianceCreateConfirmHUD::kAllianceName, info.alias},
                  {AllianceCreateConfirmHUD::kAllianceCoat, info.icon}}});
}

void AllianceMainLayer::GoBack() {
    UIHolder* innermostHolder = nullptr;
    for (UIHolder* holder = Holder(); holder; holder = holder->Child()) {
        if (!holder->isLast() && holder->GetNode().IsActiveInHierarchy()) innermostHolder = holder;
    }
    if (innermostHolder) innermostHolder->Back();
}

void AllianceMainLayer::ReturnToHomeScreen() {
    MyAlliance().AcknowledgeMembershipEnd();
    subHolder->PopAll();
    Holder()->PushWhenIdle(Def::HomeDefaultLayer);
    Service<GlobalAllianceManager>().Clear();
}

}  // namespace ruvo
