#pragma once

#include <vector>

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "social/model/Rivals.h"

namespace ruvo {

/// A singleton that handles PvP matchmaking and battle invitations.
class LobbyController {
public:
    /// Determines which players can be matched. The values are part of the server protocol.
    enum class LobbyMode : int32_t { Random = 0, Friend = 1, Guild = 2 };

    LobbyController();

    /// Starts matchmaking. In `Friend` mode, `filters` contains the friend's UID. `accept` is true
    /// when accepting an invitation.
    void EnterLobby(LobbyMode mode, const std::vector<std::string>& filters, bool accept);
    void QuitLobby();
    bool IsInLobby() const { return isInLobby; }
    /// Returns true if the player is waiting in the lobby for the given friend. If `uuid` is empty,
    /// returns true if the player is in the lobby without waiting for a friend.
    bool IsWaitingForFriend(std::string_view uuid) const {
        return isInLobby && awaitedFriendUuid == uuid;
    }
    /// Marks the player as having left the lobby, without notifying the server.
    void ResetInLobbyStatus() { isInLobby = false; }
    /// Returns the UID of the last opponent found, or an empty string if there was none.
    const std::string& OpponentUuid() const { return opponentUuid; }
    /// Requests a list of players to invade. If `refresh` is true, requests different players,
    /// which costs gems.
    void Search(bool refresh) const;

    // Pending invitations, at most one per friend. They are removed when declined or withdrawn, and
    // once an opponent has been found. Invitations from players who aren't on the friends list are
    // ignored.

    void addInvitation(const NetLobbyInvitation& invitation);
    void removeInvitation(const NetLobbyInvitation& invitation);
    void RejectInvitation(const std::string& uuid);
    std::vector<NetLobbyInvitation> invitations() const;
    bool HasInvitation(std::string_view uuid) const { return lobbyInvitation.Contains(uuid); }
    /// Returns the invitation most recently received or shown.
    const NetLobbyInvitation& currentInvite() const { return currentInvitation; }
    void setCurrentInvitation(const NetLobbyInvitation& invitation);

    /// Returns true unless the player has opted out of invitations broadcast to all players.
    bool IsGlobalInviteOn() const { return isGlobalInviteOn; }
    void SetIsGlobalInviteOn(bool value) { isGlobalInviteOn = value; }

    // Whether the broadcast invitation popup and the team selection popup are open.
    bool isShowingGlobalInviteHUD = false;
    bool isShowingPvpTeamSelectHUD = false;
    /// Whether the team selection popup displays an opponent, or a message that the opponent has
    /// left. While true, invitations from friends are postponed.
    bool isShowingRival = false;

    /// Raised with a received invitation, or with null when invitations may have ended, including
    /// the player's own. Not raised if the player declines an invitation.
    Event<const NetLobbyInvitation*> OnLobbyReceivedInvitation;
    /// Raised when an opponent is found.
    Event<const std::shared_ptr<Friend>&> OnLobbyReceivedRival;
    Event<> OnLobbyFriendOnlineStatusChange;
    Event<const std::vector<AggressiveData>&> OnLobbyReceivedAggressive;
    /// Raised when another player broadcasts a battle invitation, unless the player is waiting for
    /// an opponent or choosing a team.
    Event<> OnLobbyReceivedBroadcast;

private:
    /// Stops waiting for a friend and removes the friend's invitation, if any.
    void StopWaitingForFriend(const std::string& uuid);
    /// Rejects all invitations except the current opponent's.
    void RejectOtherInvitations();

    NetLobbyInvitation currentInvitation;
    OrderedMap<std::string, NetLobbyInvitation> lobbyInvitation;
    std::string opponentUuid, awaitedFriendUuid;
    bool isInLobby = false;
    bool isGlobalInviteOn;
    std::vector<Subscription> subscriptions;
};

}  // namespace ruvo
