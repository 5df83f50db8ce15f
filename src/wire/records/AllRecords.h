#pragma once

#include <tuple>

#include "wire/records/AccountRecords.h"
#include "wire/records/ChatRecords.h"
#include "wire/records/ClientRecords.h"

namespace ruvo {

/// All server records, grouped by topic. To add a topic, create a header that ends with a list of
/// its types, and a source file that instantiates their formatters. Then add the list here.
using AllRecords =
    std::tuple<AccountRecords, AllianceRecords, BattleRecords, ChatRecords, ClientRecords,
               CreatureRecords, DungeonRecords, ItemRecords, ProgressRecords, SocialRecords>;

}  // namespace ruvo
