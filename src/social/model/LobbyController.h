#pragma once

#include <vector>

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "social/model/Rivals.h"

namespace ruvo {

/// The lobby where players find rivals for battles in real time. Exists once.
class LobbyController {
public:
    /// The numbers travel.
    enum class LobbyMode : int32_t { Random = 0, Friend = 1, Guild = 2 };

    LobbyController();

    /// The filters name the rival for a battle with a friend. `accept` tells that the player
    /// answers somebody's call.
    void EnterLobby(LobbyMode mode, const std::vector<std::string>& filters, bool accept);
    void QuitLobby();
    bool IsInLobby() const { return isInLobby; }
    /// Whether the player is in the lobby and this friend is still awaited. With "", whether no
    /// friend is awaited there, as after a rival was found.
    bool IsWaitingFor(std::string_view uuid) const { return isInLobby && awaitedFriend == uuid; }
    /// The battle begins: the player is no longer in the lobby without having left it.
    void ResetInLobbyStatus() { isInLobby = false; }
    /// The account of the last rival who was found; empty before the first.
    const std::string& RivalUuid() const { return rivalUuid; }
    /// Looks for somebody to invade.
    void Search(bool refresh) const;

    // Friends who would like to play, each at most once. What names nobody is dropped. They wait
    // until the player has answered or found a rival.

    void addInvitation(const NetLobbyInvitation& invitation);
    void removeInvitation(const NetLobbyInvitation& invitation);
    void RejectInvitation(const std::string& uuid);
    std::vector<NetLobbyInvitation> invitations() const;
    bool HasInvitation(std::string_view uuid) const { return lobbyInvitation.Contains(uuid); }
    /// The one that the player is asked about.
    const NetLobbyInvitation& currentInvite() const { return currentInvitation; }
    void setCurrentInvitation(const NetLobbyInvitation& invitation);

    /// Whether the player wants to hear calls to everybody.
    bool IsGlobalInviteOn() const { return isGlobalInviteOn; }
    void SetIsGlobalInviteOn(bool value) { isGlobalInviteOn = value; }

    // What can be seen of it.
    bool isShowingGlobalInviteHUD = false;
    bool isShowingPvpTeamSelectHUD = false;
    /// The player chooses a team against somebody, or still reads why they have gone. Nobody else
    /// is asked about meanwhile.
    bool isShowingRival = false;

    /// A new invitation, or null when some are gone.
    Event<const NetLobbyInvitation*> OnLobbyReceivedInvitation;
    /// There is a rival.
    Event<const std::shared_ptr<Friend>&> OnLobbyReceivedRival;
    Event<> OnLobbyFriendOnlineStatusChange;
    Event<const std::vector<AggressiveData>&> OnLobbyReceivedAggressive;
    /// Somebody calls everybody.
    Event<> OnLobbyBoardcastBattleReceived;

private:
    /// Who doesn't come is no longer waited for.
    void ForgetFriend(const std::string& uuid);
    /// Nobody waits for a player who has found a rival.
    void DeclineOthers();

    NetLobbyInvitation currentInvitation;
    OrderedMap<std::string, NetLobbyInvitation> lobbyInvitation;
    std::string rivalUuid, awaitedFriend;
    bool isInLobby = false;
    bool isGlobalInviteOn;
    std::vector<Subscription> listening;
};

}  // namespace ruvo
