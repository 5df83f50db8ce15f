#include "alliance/members/AllianceManageHUD.h"

#include "alliance/AlliancePage.h"
#include "alliance/AlliancePopups.h"
#include "app/model/LocalDataMgr.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/TimeTexts.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupLink.h"

namespace ruvo {

namespace {

/// The one who is managed, also while the questions about them are asked.
const std::shared_ptr<AllianceProfile>& Managed() {
    return LocalDataMgr::Instance().TempSelectedAllianceMember;
}

void AskAboutMember(const std::string& theme, std::function<void()> onYes) {
    AskAlliance(AllianceText(theme, Managed()->Alias()), std::move(onYes),
                {{AllianceCommonHUD::kImagePath, "UI_Allience_Icon_Warning"},
                 {PopupRequest::kIsDanger, true}});
}

}  // namespace

void AllianceManageHUD::OnCreated() {
    HUD::OnCreated();
    const host::Node* const card =
        Def::CreateGameCell("Prefab/Cell/AllianceMemberGridViewItem", *locator);
    playerDetail = card ? card->Get<AllianceMemberGridViewItem>() : nullptr;
    Listen(btnUpgrade->Clicked, [this] {
        Dismiss();
        ChangeRole();
    });
    Listen(btnExile->Clicked, [this] {
        Dismiss();
        AskAboutMember("confirmExile", [] { MyAlliance().ExileMember(*Managed()); });
    });
    Listen(btnPass->Clicked, [this] {
        Dismiss();
        AskAboutMember("demiseLeader",
                       [] { MyAlliance().UpgradeMember(*Managed(), AllianceRole::kALeader); });
    });
}

void AllianceManageHUD::OnEnabled() {
    ListenWhileEnabled(MyAlliance().OnAllianceStatusChanged,
                       [this](AllianceStatus, AllianceRole) { Follow(); });
    ListenWhileEnabled(MyAlliance().OnAllianceMemberRoleChanged,
                       [this](const AllianceProfile&) { Follow(); });
}

void AllianceManageHUD::setData(const Dictionary& data) {
    const auto member = data.Get(kAllianceMember);
    if (member) LocalDataMgr::Instance().TempSelectedAllianceMember = *member;
}

void AllianceManageHUD::Show() {
    HUD::Show();
    if (Managed()) InitView();
}

void AllianceManageHUD::Follow() {
    const auto alliance = MyAlliance().FullInfo();
    const auto* const member =
        alliance && Managed() ? alliance->member.Find(Managed()->UniqueIdentitifer()) : nullptr;
    if (!member) return Dismiss();
    LocalDataMgr::Instance().TempSelectedAllianceMember = *member;
    InitView();
}

void AllianceManageHUD::InitView() {
    playerDetail->Init(Managed(), false);
    const AllianceAgent &mine = MyAlliance().MyAgent(),
                        theirs = GetAllianceAgent(Managed()->Role());
    const bool isMe = Managed()->UniqueIdentitifer() == Me().UniqueIdentitifer();
    btnUpgrade->GetNode().SetActive(!isMe && mine.CanUpgradeMember(theirs));
    btnExile->GetNode().SetActive(!isMe && mine.CanKickMember(theirs));
    btnPass->GetNode().SetActive(!isMe && mine.CanChangeLeader(theirs));
    txtUpgrade->SetLangKey(Managed()->Role() == AllianceRole::kACoLeader
                               ? "alliance/member/downgrade"
                               : "alliance/member/upgrade");
}

void AllianceManageHUD::ChangeRole() {
    if (Managed()->Role() == AllianceRole::kACoLeader) {
        MyAlliance().DowngradeMember(*Managed(), AllianceRole::kAMember);
    } else {
        MyAlliance().UpgradeMember(*Managed(), AllianceRole::kACoLeader);
    }
}

}  // namespace ruvo
