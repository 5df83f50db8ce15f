#pragma once

#include <tuple>

#include "wire/messages/AccountRequests.h"
#include "wire/messages/AllianceRequests.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/CreatureRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/messages/MarketRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {

/// Every request by theme. A new theme is a header that ends with its list of types, a source file
/// like CreatureRequests.cpp, and its place here.
using AllRequests = std::tuple<AccountRequests, AllianceRequests, BattleRequests, CreatureRequests,
                               LobbyRequests, MarketRequests, SocialRequests>;

}  // namespace ruvo
