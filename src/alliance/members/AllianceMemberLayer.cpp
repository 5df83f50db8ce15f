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
                       [this](const AllianceProfile& who, AllianceManager::MemberUpdate update) {
                           if (update == AllianceManager::MemberUpdate::Exile) {
                               ShowAllianceMessage(AlliancePopupText("alreadyExile", who.Alias()),
                                                   Def::AllianceCommonHUD);
                           }
                           Redraw();
                       });
    ListenWhileEnabled(MyAlliance().OnAllianceMemberRoleChanged,
                       [this](const AllianceProfile&) { Redraw(); });
    ListenWhileEnabled(
        Service<AllianceMemberManager>().NewListener(),
        [this](const AllianceMemberManager::ProfileList& profiles) { ShowProfiles(profiles); });
}

void AllianceMemberLayer::Show() {
    isInvitationMode = false;
    AlliancePage::Show();
    uiGridview->ScrollToTop();
}

void AllianceMemberLayer::Redraw() {
    // Keeps the scroll position, since other players can cause updates at any time.
    const Vector2 place = uiGridview->ContentOffset();
    OnInvitationToggleChanged(isInvitationMode);
    uiGridview->containner->SetAnchoredPosition(place);
}

void AllianceMemberLayer::OnInvitationToggleChanged(bool isInvitation) {
    isInvitationMode = isInvitation;
    auto& sorter = Service<AllianceMemberManager>();
    if (isInvitation) {
        MyAlliance().SetReadInvitation();
        AllianceMemberManager::ProfileList asking;
        if (const auto info = MyAlliance().FullInfo()) {
            for (const auto& [uid, profile] : info->invitations) asking.push_back(profile);
        }
        ShowProfiles(std::move(asking));
    } else {
        sorter.SetSortMode(Def::AllianceMemeberSortingMode::kMember);
        sorter.SetSorting(sorter.LastOption(), sorter.LastIsDescending());
    }
    SetBadgeVisible(imgHasInvitation, MyAlliance().HasNewInvitation());
    RefreshLayout();
}

void AllianceMemberLayer::ShowProfiles(AllianceMemberManager::ProfileList profiles) {
    const auto& sorter = Service<AllianceMemberManager>();
    data = std::move(profiles);
    uiGridview->reloadData(true);
    sortDisplay->Refresh(sorter.LastOption(), sorter.LastIsDescending());
}

void AllianceMemberLayer::RefreshLayout() {
    countGroup->SetActive(!isInvitationMode);
    btnSort->GetNode().SetActive(!isInvitationMode);
    btnInvitation->GetNode().SetActive(MyAlliance().MyAgent().CanAcceptEnroll());
    if (isInvitationMode) return;
    txtCount->SetText(Format("{0} {1}/{2}", LanguageMgr::getText("alliance/home/member"),
                             data.size(), MyAlliance().GetMaxMember()));
}

GridViewItem& AllianceMemberLayer::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell =
        grid.TakeCell<AllianceMemberGridViewItem>("Prefab/Cell/AllianceMemberGridViewItem");
    if (idx < numberOfItems(grid)) cell.Init(data[idx], isInvitationMode);
    return cell;
}

void AllianceMemberLayer::gridViewItemDidClick(GridView& grid, GridViewItem&, int idx, Vector2) {
    const Permissions mine = MyAlliance().MyAgent().MemberManagmentPermission();
    if (isInvitationMode || idx >= numberOfItems(grid) || !HasPermission(mine, Permissions::Edit))
        return;
    if (data[idx]->UniqueIdentitifer() == Me().UniqueIdentitifer()) {
        return;
    }
    OpenPopup<AllianceManageHUD>({{AllianceManageHUD::kAllianceMember, data[idx]}});
}

}  // namespace ruvo
