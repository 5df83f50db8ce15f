#pragma once

#include "creatures/model/Team.h"

/// Teams that the device keeps. The game uses those that the server tells.
namespace ruvo::SavedTeams {

/// The preference that holds a slot's creature.
std::string MemberKey(int32_t team, int32_t slot);

void SaveAllTeam(const TeamManager& teams);
/// What was never saved is a free slot.
void LoadAllTeam(TeamManager& teams);

}  // namespace ruvo::SavedTeams
