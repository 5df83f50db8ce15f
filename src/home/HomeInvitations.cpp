#include "home/HomeInvitations.h"

#include <algorithm>

#include "definitions/UIExtraData.h"
#include "social/lobby/PVPTeamSelectHUD.h"
#include "social/model/LobbyController.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

using PvpBattleMode = PVPTeamSelectHUD::PvpBattleMode;

void Accept(const std::shared_ptr<Friend>& rival) {
    auto& lobby = Service<LobbyController>();
    const std::string& uid = rival->UniqueIdentitifer();
    if (!Def::HasTeamForPvp(false)) return lobby.RejectInvitation(uid);
    if (lobby.HasInvitation(uid)) Def::PopPvpRequest(rival, PvpBattleMode::Friend, {uid}, true);
}

}  // namespace

void HomeInvitations::OnCreated() {
    auto& lobby = Service<LobbyController>();
    Listen(lobby.OnLobbyReceivedInvitation, [this](const NetLobbyInvitation* invitation) {
        invitation ? ShowInvitation(*invitation) : CloseWithdrawnInvitations();
    });
    Listen(lobby.OnLobbyReceivedBroadcast, [this] { OnReceivedBoardcastBattle(); });
}

void HomeInvitations::OnStarted() {
    // Shows the invitations that arrived during a battle.
    for (const NetLobbyInvitation& invitation : Service<LobbyController>().invitations()) {
        ShowInvitation(invitation);
    }
}

void HomeInvitations::OnFrame() {
    const auto& lobby = Service<LobbyController>();
    if (postponedFriendUids.empty() || lobby.isShowingRival) return;
    const std::set<std::string> friends = std::exchange(postponedFriendUids, {});
    for (const NetLobbyInvitation& invitation : lobby.invitations()) {
        if (friends.contains(invitation.rival->UniqueIdentitifer())) ShowInvitation(invitation);
    }
}

void HomeInvitations::CloseWithdrawnInvitations() {
    for (const InvitationPopup& entry : invitationPopups) {
        const bool isOver = !Service<LobbyController>().HasInvitation(entry.uuid);
        if (isOver && entry.popup) entry.popup->Dismiss();
    }
}

void HomeInvitations::ShowInvitation(const NetLobbyInvitation& invitation) {
    const std::shared_ptr<Friend> rival = invitation.rival;
    auto& lobby = Service<LobbyController>();
    // Rejects invitations during tutorials, to avoid interrupting them. The friend is notified.
    if (IsInTutorial()) return lobby.RejectInvitation(rival->UniqueIdentitifer());
    if (lobby.isShowingRival) return postponedFriendUids.insert(rival->UniqueIdentitifer()), void();
    lobby.setCurrentInvitation(invitation);
    HUD* const popup = ShowConfirmation(
        *this, "pvp/invitationFd/receive/title",
        Def::AppendDuelStakes(
            Format(LanguageMgr::getText("pvp/invitationFd/receive/disc"), rival->Alias())),
        [rival] { Accept(rival); },
        [&lobby, rival] { lobby.RejectInvitation(rival->UniqueIdentitifer()); });
    std::erase_if(invitationPopups, [](const InvitationPopup& entry) { return !entry.popup; });
    invitationPopups.push_back({rival->UniqueIdentitifer(), popup});
}

void HomeInvitations::OnReceivedBoardcastBattle() const {
    auto& lobby = Service<LobbyController>();
    const UIBaseView* const screen = SceneManager::Instance().getScene()->GetUIHolder().Current();
    const auto& busyScreens = Service<UIExtraData>().IgnoreGlobalInvite();
    const bool isBusy =
        screen && std::ranges::find(busyScreens, screen->GetNode().Name()) != busyScreens.end();
    if (isBusy || lobby.isShowingGlobalInviteHUD) return;
    auto* const popup = OpenPopup<PVPRealtimeInviteHUD>(
        {}, LanguageMgr::getText("pvp/realtime/receive/title"),
        Def::AppendDuelStakes(LanguageMgr::getText("pvp/realtime/receive/disc")));
    if (!popup) return;
    lobby.isShowingGlobalInviteHUD = true;
    popup->Listen(popup->OnAlertButtonDidClickEvent, [](HUD&, int32_t button) {
        if (button != HUD::kBtnTrue || !Def::HasTeamForPvp()) return;
        Def::PopPvpRequest(nullptr, PvpBattleMode::Global, {}, true);
    });
}

}  // namespace ruvo
