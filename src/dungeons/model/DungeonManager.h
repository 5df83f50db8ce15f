#pragma once

#include "creatures/model/Ruvo.h"
#include "definitions/rows/Dungeons.h"

/// Functions that check whether a team can enter a dungeon. `members` has one entry per team slot,
/// which is null if the slot is empty.
namespace ruvo::DungeonManager {

bool TeamFulfillsCondition(const EnterDungeonConditionSetting& setting, const RuvoList& members);
/// Returns true if the team can enter the level. If not, shows a message with the reason.
bool CanEnterDungeon(const DungeonLevelData& level, const RuvoList& members);

}  // namespace ruvo::DungeonManager
