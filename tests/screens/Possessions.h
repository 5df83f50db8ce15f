#pragma once

#include <map>
#include <set>
#include <string>

#include "practice-server/Account.h"

namespace ruvo {

// Snapshots of a player's possessions, for comparing the client with the account on the server.

/// Returns a description of each creature, breeding partner and market offer that the player owns.
/// For creatures, the description includes the status and the experience.
std::set<std::string> GetCreaturesAndOffers();
std::set<std::string> GetCreaturesAndOffers(const practice::Account& account);

/// Returns how many of each countable item the player has, keyed by item ID.
std::map<int32_t, int32_t> GetItemQuantities();
std::map<int32_t, int32_t> GetItemQuantities(const practice::Account& account);

}  // namespace ruvo
