#pragma once

#include "social/model/Friend.h"

/// Whom the player can fight.
namespace ruvo {

/// A player who would like to play, or no longer would.
struct NetLobbyInvitation {
    /// None for somebody who is no friend.
    std::shared_ptr<Friend> rival;
};

/// A player who can be invaded.
struct AggressiveData {
    std::string uuid, alias;
    int32_t petid = 0, teamscore = 0, trophies = 0;
    /// The name of the alliance.
    std::string guild;
    int32_t playerTitle = 0;
};

}  // namespace ruvo
