#pragma once

#include <cstdint>

namespace ruvo::practice {

/// The reasons why the server rejects requests. Throwing one rolls back the request's changes. The
/// client shows the text whose localisation key is "error/code/" followed by the number.
enum class RequestError : int32_t {
    NotLoggedIn = 101,
    /// The account doesn't exist, or belongs to another device.
    UnknownAccount = 102,
    WrongPassword = 103,
    BadName = 104,
    BadTeam = 105,
    UnknownPlayer = 106,
    TooManyFriends = 107,
    /// The practice server doesn't support the request, or the game never sends it in this form.
    NotPossibleHere = 108,
    /// The player doesn't have enough coins, gems or items.
    TooPoor = 109,
    /// The requested object belongs to another player, or no longer exists.
    NotYours = 110,
    /// The request isn't possible now, but may be later.
    NotNow = 111,
    WrongPrice = 112,
    NoRoom = 113,
    /// The player's role in the alliance doesn't permit the request.
    NotAllowed = 114,
    /// The account has logged in on another device, so this one is disconnected.
    SignedInElsewhere = 115,
    /// The server couldn't store the data, e.g. because its disk is full.
    NotStored = 116,
    /// The clients of a duel were out of sync.
    DifferentBattles = 117,
    /// The player isn't, or is no longer, in an alliance.
    NoMember = 118,
    /// The other player has just left the alliance, or withdrawn the application.
    HasLeft = 119,
    /// The alliance has been dissolved, or doesn't accept members. The client then removes it from
    /// its list.
    NotOpen = 120,
    /// The other player isn't, or is no longer, a friend.
    NoFriend = 121,
    /// The player has the maximum number of invasions, so the reward can't be claimed yet.
    EnoughInvasions = 122,
    /// The map already shows all players who can be invaded, so a new search would waste the
    /// player's gems.
    NobodyElse = 123,
    /// The other player has activated a shield since the map was loaded.
    Shielded = 124,
    /// The creature no longer needs to be rescued.
    AlreadyFree = 125,
    /// The friend has been invited too often in the last minute.
    EnoughInvitations = 126,
    /// Another player has bought the creature, or the offer has ended or changed. The client then
    /// refreshes the market.
    Sold = 702
};

}  // namespace ruvo::practice
