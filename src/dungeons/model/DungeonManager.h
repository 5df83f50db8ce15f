#pragma once

#include "creatures/model/Ruvo.h"
#include "definitions/rows/Dungeons.h"

/// Functions that check whether a team can enter a dungeon. `members` has one entry per team slot,
/// with null for empty slots.
namespace ruvo::DungeonManager {

bool TeamFulfillsCondition(const EnterDungeonConditionSetting& setting, const RuvoList& members);
/// Returns true if the chapter is open and the team meets the level's entry conditions. Otherwise,
/// shows a message explaining why not.
bool EnsureCanEnterDungeon(const DungeonLevelData& level, const RuvoList& members);

}  // namespace ruvo::DungeonManager
