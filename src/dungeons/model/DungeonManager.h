#pragma once

#include "creatures/model/Ruvo.h"
#include "definitions/rows/Dungeons.h"

/// Checks whether a team may enter a dungeon. `members` contains the team's three slots. Empty
/// slots are null.
namespace ruvo::DungeonManager {

bool TeamFulfillsCondition(const EnterDungeonConditionSetting& setting, const RuvoList& members);
/// Returns whether the team may enter. If not, shows the reason, such as an unfulfilled condition
/// or the end of the event.
bool CheckEnterDungeon(const DungeonLevelData& level, const RuvoList& members);

}  // namespace ruvo::DungeonManager
