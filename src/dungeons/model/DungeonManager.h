#pragma once

#include "creatures/model/Ruvo.h"
#include "definitions/rows/Dungeons.h"

/// Who may enter a dungeon. The list has the three slots of a team, none for a free one.
namespace ruvo::DungeonManager {

bool Fulfills(const EnterDungeonConditionSetting& setting, const RuvoList& members);
/// False, and the player reads why, when the event is over or the team doesn't fulfil a condition.
bool CheckEnterDungeon(const DungeonLevelData& level, const RuvoList& members);

}  // namespace ruvo::DungeonManager
