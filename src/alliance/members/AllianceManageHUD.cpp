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
const std::shared_ptr<AllianceProfile>& ManagedMember() {
    return LocalDataMgr::Instance().TempSelectedAllianceMember;
}

void ShowMemberConfirmation(const std::string& theme, std::function<void()> onYes) {
    ShowAllianceConfirmation(AlliancePopupText(theme, ManagedMember()->Alias()), std::move(onYes),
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
        ShowMemberConfirmation("confirmExile", [] { MyAlliance().ExileMember(*ManagedMember()); });
    });
    Listen(btnPass->Clicked, [this] {
        Dismiss();
        ShowMemberConfirmation("demiseLeader", [] {
            MyAlliance().UpgradeMember(*ManagedMember(), AllianceRole::kALeader);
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
    if (ManagedMember()) InitView();
}

void AllianceManageHUD::UpdateMember() {
    const auto alliance = MyAlliance().FullInfo();
    const auto* const member = alliance && ManagedMember()
                                   ? alliance->member.Find(ManagedMember()->UniqueIdentitifer())
                                   : nullptr;
    if (!member) return Dismiss();
    LocalDataMgr::Instance().TempSelectedAllianceMember = *member;
    InitView();
}

void AllianceManageHUD::InitView() {
    playerDetail->Init(ManagedMember(), false);
    const AllianceAgent &mine = MyAlliance().MyAgent(),
                        theirs = GetAllianceAgent(ManagedMember()->Role());
    const bool isMe = ManagedMember()->UniqueIdentitifer() == Me().UniqueIdentitifer();
    btnUpgrade->GetNode().SetActive(!isMe && mine.CanUpgradeMember(theirs));
    btnExile->GetNode().SetActive(!isMe && mine.CanKickMember(theirs));
    btnPass->GetNode().SetActive(!isMe && mine.CanChangeLeader(theirs));
    txtUpgrade->SetLangKey(ManagedMember()->Role() == AllianceRole::kACoLeader
                               ? "alliance/member/downgrade"
                               : "alliance/member/upgrade");
}

void AllianceManageHUD::ChangeRole() {
    if (ManagedMember()->Role() == AllianceRole::kACoLeader) {
        MyAlliance().DowngradeMember(*ManagedMember(), AllianceRole::kAMember);
    } else {
        MyAlliance().UpgradeMember(*ManagedMember(), AllianceRole::kACoLeader);
    }
}

}  // namespace ruvo
