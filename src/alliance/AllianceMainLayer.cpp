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
    ListenWhileEnabled(
        MyAlliance().OnAllianceStatusChanged,
        [this](AllianceStatus now, AllianceRole before) { OnAllianceStatusChanged(now, before); });
    KeepWhileEnabled(NotificationHelper::Instance().On(
        innerPageChanged, [this](const AllianceUISetting& setting) { ApplySetting(setting); }));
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

void AllianceMainLayer::OnAllianceStatusChanged(AllianceStatus now, AllianceRole before) {
    const auto showRole = [](const char* theme) {
        ShowAllianceMessage(
            AlliancePopupText(theme, Def::GetAllianceRole(MyAlliance().AllianceRole())));
    };
    switch (now) {
        case AllianceStatus::kAllianceStatusJoined:
            return OnJoined(before == kAUnknown);
        case AllianceStatus::kAllianceStatusEnrolled:
            return OnApplied();
        case AllianceStatus::kAllianceStatusKicked:
            if (before < kAMember) return;
            ShowAllianceMessage(AlliancePopupText("hasBeenKicked"));
            return ReturnToHome();
        case AllianceStatus::kAllianceStatusQuit:
            if (before != kAInReivew) {
                ShowAllianceMessage(AlliancePopupText("alreadyQuit"), Def::AllianceCommonHUD);
            }
            return ReturnToHome();
        case AllianceStatus::kAllianceStatusDismiss:
            ShowAllianceMessage(AlliancePopupText("alreadyDimiss"));
            return ReturnToHome();
        case AllianceStatus::kAllianceStatusJobUpgrade:
            return showRole("upgrade");
        case AllianceStatus::kAllianceStatusJobDowngrade:
            return showRole("downgrade");
        default:
            return;
    }
}

void AllianceMainLayer::OnApplied() {
    const auto& alliance = MyAlliance().CurrentAlliance();
    if (alliance) ShowAllianceMessage(AlliancePopupText("joinRequestSent", alliance->alias));
}

void AllianceMainLayer::OnJoined(bool isNew) {
    if (!isNew) return;
    AllianceManager& alliance = MyAlliance();
    alliance.AcknowledgeWelcome();
    // Removes the non-member pages from back navigation.
    if (!std::exchange(isShowingMemberPages, true)) subHolder->PopAll();
    subHolder->PushWhenIdle(Def::AllianceHomeLayer);
    const SimpleAllianceInfo& info = *alliance.CurrentAlliance();
    if (alliance.AllianceRole() != kALeader) {
        return ShowAllianceMessage(AlliancePopupText("enrolledPopup", info.alias));
    }
    Service<PopupPresenter>().show(
        {.title = LanguageMgr::getText("alliance/createdPopup/title"),
         .rsc = std::string(Def::AllianceCreateConfirmHUD),
         .data = {{AllianceCreateConfirmHUD::kAllianceName, info.alias},
                  {AllianceCreateConfirmHUD::kAllianceCoat, info.icon}}});
}

void AllianceMainLayer::GoBack() {
    UIHolder* innermost = nullptr;
    for (UIHolder* holder = Holder(); holder; holder = holder->Child()) {
        if (!holder->isLast() && holder->GetNode().IsActiveInHierarchy()) innermost = holder;
    }
    if (innermost) innermost->Back();
}

void AllianceMainLayer::ReturnToHome() {
    MyAlliance().AcknowledgeMembershipEnd();
    subHolder->PopAll();
    Holder()->PushWhenIdle(Def::HomeDefaultLayer);
    Service<GlobalAllianceManager>().Clear();
}

}  // namespace ruvo
