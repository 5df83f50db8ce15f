#pragma once

#include "social/model/Friend.h"

/// PvP opponents.
namespace ruvo {

/// The sender of an invitation or rejection, or the rival found by matchmaking.
struct NetLobbyInvitation {
    /// Null if the sender isn't on the friends list.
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
