#pragma once

#include <tuple>

#include "wire/records/AccountRecords.h"
#include "wire/records/ChatRecords.h"
#include "wire/records/ClientRecords.h"

namespace ruvo {

/// Every server record by theme. A new theme is a header that ends with its list of types, a source
/// file that instantiates their formatters, and its place here.
using AllRecords =
    std::tuple<AccountRecords, AllianceRecords, BattleRecords, ChatRecords, ClientRecords,
               CreatureRecords, DungeonRecords, ItemRecords, ProgressRecords, SocialRecords>;

}  // namespace ruvo
