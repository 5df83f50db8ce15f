#include "alliance/AllianceMainLayer.h"

#include "alliance/AlliancePopups.h"
#include "alliance/joining/AllianceCreateConfirmHUD.h"
#include "alliance/model/GlobalAllianceManager.h"
#include "app/model/AnalyticsRecords.h"
#include "core/NotificationHelper.h"
#include "definitions/Names.h"
#include "definitions/def/Screens.h"
#include "ui/model/PopupLink.h"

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
    // The player may have joined or left while this screen was not seen.
    if (isMember != showsMembership) subHolder->PopAll();
    showsMembership = isMember;
    if (isMember) {
        MyAlliance().RequestAllianceInfo();
    } else if (MyAlliance().SetParted()) {
        TellAlliance(AllianceText("hasBeenKicked"));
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
    const auto tellRole = [](const char* theme) {
        TellAlliance(AllianceText(theme, Def::GetAllianceRole(MyAlliance().AllianceRole())));
    };
    switch (now) {
        case AllianceStatus::kAllianceStatusJoined:
            return OnJoined(before == kAUnknown);
        case AllianceStatus::kAllianceStatusEnrolled:
            return OnAsked();
        case AllianceStatus::kAllianceStatusKicked:
            if (before < kAMember) return;
            TellAlliance(AllianceText("hasBeenKicked"));
            return Leave();
        case AllianceStatus::kAllianceStatusQuit:
            if (before != kAInReivew) {
                TellAlliance(AllianceText("alreadyQuit"), Def::AllianceCommonHUD);
            }
            return Leave();
        case AllianceStatus::kAllianceStatusDismiss:
            TellAlliance(AllianceText("alreadyDimiss"));
            return Leave();
        case AllianceStatus::kAllianceStatusJobUpgrade:
            return tellRole("upgrade");
        case AllianceStatus::kAllianceStatusJobDowngrade:
            return tellRole("downgrade");
        default:
            return;
    }
}

void AllianceMainLayer::OnAsked() {
    const auto& alliance = MyAlliance().CurrentAlliance();
    if (alliance) TellAlliance(AllianceText("joinRequestSent", alliance->alias));
}

void AllianceMainLayer::OnJoined(bool isNew) {
    if (!isNew) return;
    AllianceManager& alliance = MyAlliance();
    alliance.SetWelcomed();
    // No way back leads to the pages by which the player came here.
    if (!std::exchange(showsMembership, true)) subHolder->PopAll();
    subHolder->PushWhenIdle(Def::AllianceHomeLayer);
    const SimpleAllianceInfo& info = *alliance.CurrentAlliance();
    if (alliance.AllianceRole() != kALeader) {
        return TellAlliance(AllianceText("enrolledPopup", info.alias));
    }
    Service<PopupLink>().show({.title = LanguageMgr::getText("alliance/createdPopup/title"),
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

void AllianceMainLayer::Leave() {
    MyAlliance().SetParted();
    subHolder->PopAll();
    Holder()->PushWhenIdle(Def::HomeDefaultLayer);
    Service<GlobalAllianceManager>().Clear();
}

}  // namespace ruvo
