#include "alliance/members/AllianceMemberLayer.h"

#include "alliance/AlliancePopups.h"
#include "alliance/members/AllianceManageHUD.h"
#include "alliance/members/AllianceMemberGridViewItem.h"
#include "alliance/members/AllianceMemberSortingHUD.h"
#include "definitions/def/Screens.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/HUDController.h"
#include "ui/widgets/Badge.h"

namespace ruvo {

void AllianceMemberLayer::OnCreated() {
    AlliancePage::OnCreated();
    uiGridview->SetDelegates(*this);
    Listen(btnMember->Clicked, [this] { OnInvitationToggleChanged(false); });
    Listen(btnInvitation->Clicked, [this] { OnInvitationToggleChanged(true); });
    Listen(btnSort->Clicked, [] { OpenPopup<AllianceMemberSortingHUD>(); });
}

void AllianceMemberLayer::OnEnabled() {
    AlliancePage::OnEnabled();
    ListenWhileEnabled(MyAlliance().OnAllianceMemberChanged,
                       [this](const AllianceProfile& member, AllianceManager::MemberUpdate update) {
                           if (update == AllianceManager::MemberUpdate::Exile) {
                               ShowAllianceMessage(
                                   AlliancePopupText("alreadyExile", member.Alias()),
                                   Def::AllianceCommonHUD);
                           }
                           UpdateContent();
                       });
    ListenWhileEnabled(MyAlliance().OnAllianceMemberRoleChanged,
                       [this](const AllianceProfile&) { UpdateContent(); });
    ListenWhileEnabled(
        Service<AllianceMemberManager>().CreateProfilesSortedEvent(),
        [this](const AllianceMemberManager::ProfileList& profiles) { ShowProfiles(profiles); });
}

void AllianceMemberLayer::Show() {
    isInvitationMode = false;
    AlliancePage::Show();
    uiGridview->ScrollToTop();
}

void AllianceMemberLayer::UpdateContent() {
    const bool mayShowApplicants = MyAlliance().MyAgent().CanAcceptEnroll();
    if (isInvitationMode && !mayShowApplicants) return OnInvitationToggleChanged(false);
    // Keeps the scroll position, since other players can cause updates at any time.
    const Vector2 scrollOffset = uiGridview->ContentOffset();
    OnInvitationToggleChanged(isInvitationMode);
    uiGridview->containner->SetAnchoredPosition(scrollOffset);
}

void AllianceMemberLayer::OnInvitationToggleChanged(bool isOn) {
    isInvitationMode = isOn;
    auto& memberManager = Service<AllianceMemberManager>();
    if (isOn) {
        MyAlliance().SetReadInvitation();
        AllianceMemberManager::ProfileList applicants;
        if (const auto info = MyAlliance().GetFullInfo()) {
            for (const auto& [uid, profile] : info->invitations) applicants.push_back(profile);
        }
        ShowProfiles(std::move(applicants));
    } else {
        memberManager.SetSortMode(Def::AllianceMemeberSortingMode::kMember);
        memberManager.SetSorting(memberManager.LastOption(), memberManager.LastIsDescending());
    }
    SetBadgeVisible(imgHasInvitation, MyAlliance().HasNewInvitation());
    RefreshLayout();
}

void AllianceMemberLayer::ShowProfiles(AllianceMemberManager::ProfileList profiles) {
    const auto& memberManager = Service<AllianceMemberManager>();
    data = std::move(profiles);
    uiGridview->reloadData(true);
    sortButtonDisplay->Refresh(memberManager.LastOption(), memberManager.LastIsDescending());
}

void AllianceMemberLayer::RefreshLayout() {
    memberCountGroup->SetActive(!isInvitationMode);
    btnSort->GetNode().SetActive(!isInvitationMode);
    btnInvitation->GetNode().SetActive(MyAlliance().MyAgent().CanAcceptEnroll());
    if (isInvitationMode) return;
    txtCount->SetText(Format("{0} {1}/{2}", LanguageMgr::getText("alliance/home/member"),
                             data.size(), MyAlliance().GetMaxMember()));
}

GridViewItem& AllianceMemberLayer::gridViewDidCreateItem(GridView& grid, int index) {
    auto& cell =
        grid.AcquireCell<AllianceMemberGridViewItem>("Prefab/Cell/AllianceMemberGridViewItem");
    if (index < numberOfItems(grid)) cell.Init(data[index], isInvitationMode);
    return cell;
}

void AllianceMemberLayer::gridViewItemDidClick(GridView& grid, GridViewItem&, int index, Vector2) {
    const Permissions ownPermissions = MyAlliance().MyAgent().MemberManagmentPermission();
    if (isInvitationMode || index >= numberOfItems(grid) ||
        !HasPermission(ownPermissions, Permissions::Edit))
        return;
    if (data[index]->UniqueIdentitifer() == Me().UniqueIdentitifer()) {
        return;
    }
    OpenPopup<AllianceManageHUD>({{AllianceManageHUD::kAllianceMember, data[index]}});
}

}  // namespace ruvo
