#include "social/model/LobbyController.h"

#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "host/device/Preferences.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo {

LobbyController::LobbyController()
    : isGlobalInviteOn(Service<host::Preferences>().GetInt("IsGlobalInviteOn", 1) != 0) {
    const auto listen = [this](std::string_view event, NotificationHelper::Listener action) {
        NotificationHelper::Instance().register_(event, listening.emplace_back(),
                                                 std::move(action));
    };
    listen(NotificationDef::kEventReceivedLobbyRivalPlayer, [this](const AnyRef& data) {
        const auto* room = data.As<NetLobbyInvitation>();
        if (!room || !room->rival) return;
        rivalUuid = room->rival->UniqueIdentitifer();
        OnLobbyReceivedRival(room->rival);
        lobbyInvitation.Clear();
    });
    listen(NotificationDef::kEventFriendOnlineStatusChange,
           [this](const AnyRef&) { OnLobbyFriendOnlineStatusChange(); });
    listen(NotificationDef::kEventReceivedLobbyAggressionData, [this](const AnyRef& data) {
        if (const auto* rivals = data.As<std::vector<AggressiveData>>()) {
            OnLobbyReceivedAggressive(*rivals);
        }
    });
    listen(NotificationDef::kEventBoardcastBattlePush, [this](const AnyRef&) {
        if (!(isInLobby && isShowingPvpTeamSelectHUD)) OnLobbyBoardcastBattleReceived();
    });
}

void LobbyController::EnterLobby(LobbyMode mode, const std::vector<std::string>& filters,
                                 bool accept) {
    isInLobby = true;
    Service<ServerLink>().send(
        C2SLobbyEnter::Build(static_cast<int32_t>(mode), {filters.begin(), filters.end()}, accept));
}

void LobbyController::QuitLobby() {
    isInLobby = false;
    lobbyInvitation.Clear();
    Service<ServerLink>().send(C2SLobbyQuit::Build());
}

void LobbyController::Search(int32_t region, bool refresh) const {
    Service<ServerLink>().send(C2SLobbySearchAggressionRequest::Build(region, refresh));
}

void LobbyController::addInvitation(const NetLobbyInvitation& invitation) {
    if (!invitation.rival) return;
    if (lobbyInvitation.Add(invitation.rival->UniqueIdentitifer(), invitation)) {
        OnLobbyReceivedInvitation(&invitation);
    }
}

void LobbyController::removeInvitation(const NetLobbyInvitation& invitation) {
    if (!invitation.rival) return;
    lobbyInvitation.Remove(invitation.rival->UniqueIdentitifer());
    OnLobbyReceivedInvitation(nullptr);
}

void LobbyController::RejectInvitation(const std::string& uuid) const {
    if (HasInvitation(uuid)) {
        Service<ServerLink>().send(C2SLobbyInvitationReject::Build(uuid));
    }
}

std::vector<NetLobbyInvitation> LobbyController::invitations() const {
    std::vector<NetLobbyInvitation> all;
    for (const auto& [uuid, invitation] : lobbyInvitation) all.push_back(invitation);
    return all;
}

void LobbyController::setCurrentInvitation(const NetLobbyInvitation& invitation) {
    if (invitation.rival) currentInvitation = invitation;
}

}  // namespace ruvo
