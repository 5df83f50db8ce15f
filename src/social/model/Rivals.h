#pragma once

#include "social/model/Friend.h"

/// PvP opponent data received from the server.
namespace ruvo {

/// A lobby message about another player: a duel invitation, a rejection, or an opponent found by
/// matchmaking.
struct NetLobbyInvitation {
    /// The other player. For invitations and rejections, null if the sender isn't on the friends
    /// list.
    std::shared_ptr<Friend> rival;
};

/// A player who can be invaded.
struct AggressiveData {
    std::string uuid, alias;
    int32_t petid = 0, teamscore = 0, trophies = 0;
    /// The name of the player's alliance.
    std::string guild;
    int32_t playerTitle = 0;
};

}  // namespace ruvo
