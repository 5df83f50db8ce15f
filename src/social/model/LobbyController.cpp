#include "social/model/LobbyController.h"

#include <utility>

#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "host/device/Preferences.h"
#include "player/model/ProfileManager.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo {

LobbyController::LobbyController()
    : isGlobalInviteOn(Service<host::Preferences>().GetInt("IsGlobalInviteOn", 1) != 0) {
    const auto subscribe = [this](auto event, auto action) {
        subscriptions.push_back(NotificationHelper::Instance().On(event, std::move(action)));
    };
    subscribe(NotificationDef::kEventReceivedLobbyRivalPlayer,
              [this](const NetLobbyInvitation& invitation) {
                  if (!invitation.rival) return;
                  opponentUuid = invitation.rival->UniqueIdentitifer();
                  awaitedFriendUuid.clear();
                  OnLobbyReceivedRival(invitation.rival);
                  RejectOtherInvitations();
              });
    subscribe(NotificationDef::kEventFriendOnlineStatusChange,
              [this] { OnLobbyFriendOnlineStatusChange(); });
    subscribe(
        NotificationDef::kEventReceivedLobbyAggressionData,
        [this](const std::vector<AggressiveData>& rivals) { OnLobbyReceivedAggressive(rivals); });
    subscribe(NotificationDef::kEventBoardcastBattlePush, [this] {
        const bool isBusy = isShowingRival || (isInLobby && isShowingPvpTeamSelectHUD);
        if (!isBusy) OnLobbyReceivedBroadcast();
    });
    subscriptions.push_back(
        Service<ProfileManager>().OnSignedIn.Subscribe([this](Player&, const NetProfile&) {
            isInLobby = false;
            lobbyInvitation.Clear();
        }));
}

void LobbyController::EnterLobby(LobbyMode mode, const std::vector<std::string>& filters,
                                 bool accept) {
    isInLobby = true;
    awaitedFriendUuid = mode == LobbyMode::Friend && !filters.empty() ? filters.front() : "";
    const auto request =
        C2SLobbyEnter::Build(static_cast<int32_t>(mode), {filters.begin(), filters.end()}, accept);
    Service<ServerLink>().send(request, [this, uuid = awaitedFriendUuid](const RequestFailure&) {
        // If a rival has already been found, the error belongs to a later request.
        if (isShowingRival) return;
        isInLobby = false;
        // If the player was accepting an invitation, rejects it, so that the friend doesn't keep
        // waiting.
        RejectInvitation(uuid);
        StopWaitingForFriend(uuid);
    });
}

void LobbyController::QuitLobby() {
    isInLobby = false;
    // Removes an accepted invitation, so that the friend can send another one.
    lobbyInvitation.Remove(std::exchange(awaitedFriendUuid, {}));
    Service<ServerLink>().send(C2SLobbyQuit::Build());
}

void LobbyController::Search(bool refresh) const {
    constexpr int32_t region = 1;
    Service<ServerLink>().send(C2SLobbySearchAggressionRequest::Build(region, refresh));
}

void LobbyController::addInvitation(const NetLobbyInvitation& invitation) {
    if (!invitation.rival) return;
    if (lobbyInvitation.Add(invitation.rival->UniqueIdentitifer(), invitation)) {
        OnLobbyReceivedInvitation(&invitation);
    }
}

void LobbyController::removeInvitation(const NetLobbyInvitation& invitation) {
    if (invitation.rival) StopWaitingForFriend(invitation.rival->UniqueIdentitifer());
}

void LobbyController::StopWaitingForFriend(const std::string& uuid) {
    lobbyInvitation.Remove(uuid);
    if (awaitedFriendUuid == uuid) awaitedFriendUuid.clear();
    OnLobbyReceivedInvitation(nullptr);
}

void LobbyController::RejectInvitation(const std::string& uuid) {
    if (!lobbyInvitation.Remove(uuid)) return;
    Service<ServerLink>().send(C2SLobbyInvitationReject::Build(uuid));
}

void LobbyController::RejectOtherInvitations() {
    if (lobbyInvitation.IsEmpty()) return;
    lobbyInvitation.Remove(opponentUuid);
    for (const NetLobbyInvitation& other : invitations()) {
        RejectInvitation(other.rival->UniqueIdentitifer());
    }
    OnLobbyReceivedInvitation(nullptr);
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
