#pragma once

#include <cstdint>

namespace ruvo::practice {

/// Why a request is refused; the player sees the text "error/code/" and the number. Throwing one
/// undoes what the request has changed.
enum class Refusal : int32_t {
    NotLoggedIn = 101,
    /// No such account, or one of another device.
    UnknownAccount = 102,
    WrongPassword = 103,
    BadName = 104,
    BadTeam = 105,
    UnknownPlayer = 106,
    TooManyFriends = 107,
    /// The practice server doesn't know the request, or the game never sends it like this.
    NotPossibleHere = 108,
    /// Not enough coins, gems or items.
    TooPoor = 109,
    /// It belongs to somebody else, or is gone.
    NotYours = 110,
    /// It may be possible at another time, or when more has been done.
    NotNow = 111,
    WrongPrice = 112,
    NoRoom = 113,
    /// Other players may, by their role in the alliance.
    NotAllowed = 114,
    /// The account has logged in on another device; this one's connection ends.
    SignedInElsewhere = 115,
    /// The server's disk is full or out of order.
    NotStored = 116,
    /// The devices of a duel don't agree on how it went.
    DifferentBattles = 117,
    /// The player is in no alliance, perhaps since a moment ago.
    NoMember = 118,
    /// The other one has just left the alliance, or has taken the request to join back.
    HasLeft = 119,
    /// The alliance has been dissolved, or takes nobody in. It then leaves the player's list.
    NotOpen = 120,
    /// The other one may have been until a moment ago.
    NoFriend = 121,
    /// One more would be lost, so the reward waits.
    EnoughInvasions = 122,
    /// Whoever could be invaded is on the player's map already, so that a search would be paid for
    /// in vain.
    NobodyElse = 123,
    /// Since the player has seen the base.
    Shielded = 124,
    /// Nobody has to rescue it any more.
    AlreadyFree = 125,
    /// The friend is left in peace for the rest of the minute.
    EnoughInvitations = 126,
    /// Somebody else has bought it, or the offer has ended. The market then looks again.
    Sold = 702
};

}  // namespace ruvo::practice
