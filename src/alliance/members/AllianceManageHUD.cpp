#include "alliance/members/AllianceManageHUD.h"

#include "alliance/AlliancePage.h"
#include "alliance/AlliancePopups.h"
#include "app/model/LocalDataMgr.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/TimeTexts.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupPresenter.h"

namespace ruvo {

namespace {

/// Returns the member being managed. Remains available after the popup has closed, since
/// confirmation popups still need it.
const std::shared_ptr<AllianceProfile>& GetManagedMember() {
    return LocalDataMgr::Instance().TempSelectedAllianceMember;
}

void ShowMemberConfirmation(const std::string& messageKey, std::function<void()> onYes) {
    ShowAllianceConfirmation(AlliancePopupText(messageKey, GetManagedMember()->Alias()),
                             std::move(onYes),
                             {{AllianceCommonHUD::kImagePath, "UI_Allience_Icon_Warning"},
                              {PopupRequest::kIsDestructive, true}});
}

}  // namespace

void AllianceManageHUD::OnCreated() {
    HUD::OnCreated();
    const host::Node* const card =
        Def::CreateGameCell("Prefab/Cell/AllianceMemberGridViewItem", *locator);
    playerDetail = card ? card->Get<AllianceMemberGridViewItem>() : nullptr;
    Listen(btnUpgrade->Clicked, [this] {
        Dismiss();
        ToggleCoLeaderRole();
    });
    Listen(btnExile->Clicked, [this] {
        Dismiss();
        ShowMemberConfirmation("confirmExile",
                               [] { MyAlliance().ExileMember(*GetManagedMember()); });
    });
    Listen(btnPass->Clicked, [this] {
        Dismiss();
        ShowMemberConfirmation("demiseLeader", [] {
            MyAlliance().UpgradeMember(*GetManagedMember(), AllianceRole::kALeader);
        });
    });
}

void AllianceManageHUD::OnEnabled() {
    ListenWhileEnabled(MyAlliance().OnAllianceStatusChanged,
                       [this](AllianceStatus, AllianceRole) { UpdateMember(); });
    ListenWhileEnabled(MyAlliance().OnAllianceMemberRoleChanged,
                       [this](const AllianceProfile&) { UpdateMember(); });
}

void AllianceManageHUD::setData(const Dictionary& data) {
    const auto member = data.Get(kAllianceMember);
    if (member) LocalDataMgr::Instance().TempSelectedAllianceMember = *member;
}

void AllianceManageHUD::Show() {
    HUD::Show();
    if (GetManagedMember()) InitView();
}

void AllianceManageHUD::UpdateMember() {
    const auto alliance = MyAlliance().GetFullInfo();
    const auto* const member = alliance && GetManagedMember()
                                   ? alliance->member.Find(GetManagedMember()->UniqueIdentitifer())
                                   : nullptr;
    if (!member) return Dismiss();
    LocalDataMgr::Instance().TempSelectedAllianceMember = *member;
    InitView();
}

void AllianceManageHUD::InitView() {
    playerDetail->Init(GetManagedMember(), false);
    const AllianceAgent &ownPermissions = MyAlliance().MyAgent(),
                        memberPermissions = GetAllianceAgent(GetManagedMember()->Role());
    const bool isMe = GetManagedMember()->UniqueIdentitifer() == Me().UniqueIdentitifer();
    btnUpgrade->GetNode().SetActive(!isMe && ownPermissions.CanUpgradeMember(memberPermissions));
    btnExile->GetNode().SetActive(!isMe && ownPermissions.CanKickMember(memberPermissions));
    btnPass->GetNode().SetActive(!isMe && ownPermissions.CanChangeLeader(memberPermissions));
    txtUpgrade->SetTextKey(GetManagedMember()->Role() == AllianceRole::kACoLeader
                               ? "alliance/member/downgrade"
                               : "alliance/member/upgrade");
}

void AllianceManageHUD::ToggleCoLeaderRole() {
    if (GetManagedMember()->Role() == AllianceRole::kACoLeader) {
        MyAlliance().DowngradeMember(*GetManagedMember(), AllianceRole::kAMember);
    } else {
        MyAlliance().UpgradeMember(*GetManagedMember(), AllianceRole::kACoLeader);
    }
}

}  // namespace ruvo
