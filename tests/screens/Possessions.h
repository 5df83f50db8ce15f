#pragma once

#include <map>
#include <set>
#include <string>

#include "practice-server/Account.h"

namespace ruvo {

// A player's possessions, according to the client or to an account on the server.

/// Returns the creatures with their status and experience, the partners and the market offers.
std::set<std::string> CreaturesAndOffers();
std::set<std::string> CreaturesAndOffers(const practice::Account& account);

/// Returns the player's quantity of each countable item, keyed by item ID.
std::map<int32_t, int32_t> ItemQuantities();
std::map<int32_t, int32_t> ItemQuantities(const practice::Account& account);

}  // namespace ruvo
