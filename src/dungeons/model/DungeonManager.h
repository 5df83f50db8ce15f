#pragma once

#include "creatures/model/Ruvo.h"
#include "definitions/rows/Dungeons.h"

/// Who may enter a dungeon. The list has the three slots of a team, none for a free one.
namespace ruvo::DungeonManager {

bool Fulfills(const EnterDungeonConditionSetting& setting, const RuvoList& members);
/// Tells the player about the first condition that the team doesn't fulfil.
bool CheckEnterDungeon(const DungeonLevelData& level, const RuvoList& members);

}  // namespace ruvo::DungeonManager
