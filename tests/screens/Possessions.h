#pragma once

#include <map>
#include <set>
#include <string>

#include "practice-server/Account.h"

namespace ruvo {

// What a player has, as the client knows it and as the server has stored it.

/// Creatures with their states, partners and own offers on the market.
std::set<std::string> Things();
std::set<std::string> Things(const practice::Account& account);

/// How much there is of everything that can be counted, by the ids of the items.
std::map<int32_t, int32_t> Amounts();
std::map<int32_t, int32_t> Amounts(const practice::Account& account);

}  // namespace ruvo
