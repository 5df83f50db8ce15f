#pragma once

#include "creatures/model/Team.h"

/// Teams saved on the device. The game uses the teams from the server instead.
namespace ruvo::SavedTeams {

/// Returns the preference key for a slot's creature.
std::string MemberKey(int32_t team, int32_t slot);

void SaveAllTeam(const TeamManager& teams);
/// Slots that were never saved become free.
void LoadAllTeam(TeamManager& teams);

}  // namespace ruvo::SavedTeams
