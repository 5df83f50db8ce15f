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

/// All request types, grouped by topic. To add a topic, create a header that ends with a list of
/// its types, and a source file like CreatureRequests.cpp. Then add the list here.
using AllRequests = std::tuple<AccountRequests, AllianceRequests, BattleRequests, CreatureRequests,
                               LobbyRequests, MarketRequests, SocialRequests>;

}  // namespace ruvo
