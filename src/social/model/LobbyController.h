#pragma once

#include <vector>

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "social/model/Rivals.h"

namespace ruvo {

/// A singleton that handles PvP matchmaking and battle invitations.
class LobbyController {
public:
    /// The values are part of the server protocol.
    enum class LobbyMode : int32_t { Random = 0, Friend = 1, Guild = 2 };

    LobbyController();

    /// Starts matchmaking. In `Friend` mode, `filters` contains the friend's UID. `accept` is true
    /// if the player is accepting an invitation.
    void EnterLobby(LobbyMode mode, const std::vector<std::string>& filters, bool accept);
    void QuitLobby();
    bool IsInLobby() const { return isInLobby; }
    /// True if the player is waiting in the lobby for this friend. If `uuid` is empty, true if the
    /// player is in the lobby but isn't waiting for a particular friend.
    bool IsWaitingFor(std::string_view uuid) const { return isInLobby && awaitedFriend == uuid; }
    /// Marks the player as no longer in the lobby, without notifying the server. Called when the
    /// battle starts.
    void ResetInLobbyStatus() { isInLobby = false; }
    /// Returns the UID of the last rival found, or an empty string if there was none.
    const std::string& RivalUuid() const { return rivalUuid; }
    /// Requests a list of players to invade. If `refresh` is true, this costs gems.
    void Search(bool refresh) const;

    // Pending invitations, at most one per friend. They are removed when declined or withdrawn, and
    // once a rival has been found. Invitations from players who aren't on the friends list are
    // ignored.

    void addInvitation(const NetLobbyInvitation& invitation);
    void removeInvitation(const NetLobbyInvitation& invitation);
    void RejectInvitation(const std::string& uuid);
    std::vector<NetLobbyInvitation> invitations() const;
    bool HasInvitation(std::string_view uuid) const { return lobbyInvitation.Contains(uuid); }
    /// Returns the last invitation received or shown to the player.
    const NetLobbyInvitation& currentInvite() const { return currentInvitation; }
    void setCurrentInvitation(const NetLobbyInvitation& invitation);

    /// True if the player receives invitations that are broadcast to everyone.
    bool IsGlobalInviteOn() const { return isGlobalInviteOn; }
    void SetIsGlobalInviteOn(bool value) { isGlobalInviteOn = value; }

    // True while the corresponding popup is open.
    bool isShowingGlobalInviteHUD = false;
    bool isShowingPvpTeamSelectHUD = false;
    /// True while the team selection shows a rival, or a message that the rival has left.
    /// Invitations from friends are postponed in the meantime.
    bool isShowingRival = false;

    /// Raised with a new invitation, or with null when invitations are removed.
    Event<const NetLobbyInvitation*> OnLobbyReceivedInvitation;
    /// Raised when a rival is found.
    Event<const std::shared_ptr<Friend>&> OnLobbyReceivedRival;
    Event<> OnLobbyFriendOnlineStatusChange;
    Event<const std::vector<AggressiveData>&> OnLobbyReceivedAggressive;
    /// Raised when another player invites everyone to a battle.
    Event<> OnLobbyBoardcastBattleReceived;

private:
    /// Stops waiting for a friend and removes the friend's invitation.
    void StopWaitingFor(const std::string& uuid);
    /// Rejects all invitations except the one from the current rival.
    void RejectOtherInvitations();

    NetLobbyInvitation currentInvitation;
    OrderedMap<std::string, NetLobbyInvitation> lobbyInvitation;
    std::string rivalUuid, awaitedFriend;
    bool isInLobby = false;
    bool isGlobalInviteOn;
    std::vector<Subscription> subscriptions;
};

}  // namespace ruvo
