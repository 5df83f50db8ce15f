#pragma once

#include <cstdint>

namespace ruvo::practice {

/// Error codes for rejected requests. If a request handler throws one, all uncommitted changes are
/// rolled back and the client receives the code. The client displays the message with the
/// localisation key "error/code/<number>".
enum class RequestError : int32_t {
    NotLoggedIn = 101,
    /// The account doesn't exist or belongs to another device.
    UnknownAccount = 102,
    WrongPassword = 103,
    InvalidText = 104,
    InvalidTeam = 105,
    UnknownPlayer = 106,
    TooManyFriends = 107,
    /// The request is invalid or isn't supported by the practice server.
    UnsupportedRequest = 108,
    /// The player doesn't have enough coins, gems, items or invasions.
    InsufficientFunds = 109,
    /// The requested object belongs to another player or no longer exists.
    UnknownObject = 110,
    /// The request is invalid, or isn't possible in the current state.
    InvalidState = 111,
    WrongPrice = 112,
    CapacityReached = 113,
    /// The player's alliance role doesn't permit the request.
    PermissionDenied = 114,
    /// The player has signed in on another device, so this one is disconnected or can't reconnect.
    SignedInElsewhere = 115,
    /// The server couldn't store the data, for example because its disk is full.
    StorageFailure = 116,
    /// The two clients in a duel are out of sync.
    OutOfSync = 117,
    /// The player isn't, or is no longer, in an alliance.
    NotInAlliance = 118,
    /// The other player has left the alliance or withdrawn their application.
    PlayerHasLeft = 119,
    /// The alliance has been disbanded or isn't accepting new members. The client removes it from
    /// the search results.
    AllianceClosed = 120,
    /// The other player isn't, or is no longer, a friend.
    NotAFriend = 121,
    /// The reward would exceed the maximum number of invasions, so it can't be claimed yet.
    InvasionLimitReached = 122,
    /// The map already shows all players who can be invaded.
    NoNewTargets = 123,
    /// The other player has activated a shield since the map was loaded.
    TargetShielded = 124,
    /// The creature is no longer held captive, so it can't be rescued.
    AlreadyFree = 125,
    /// The friend has been invited too many times in the last minute.
    TooManyInvitations = 126,
    /// The creature is no longer on the market at the displayed price. The client refreshes the
    /// market.
    Sold = 702
};

}  // namespace ruvo::practice
