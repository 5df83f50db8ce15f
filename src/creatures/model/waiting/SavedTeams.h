#pragma once

#include "creatures/model/Team.h"

/// Teams that the device keeps. The game uses those that the server tells.
namespace ruvo::SavedTeams {

/// Under which a slot's creature is stored.
std::string MemberKey(int32_t team, int32_t slot);

void SaveAllTeam(const TeamManager& teams);
/// What was never saved is a free slot.
void LoadAllTeam(TeamManager& teams);

}  // namespace ruvo::SavedTeams
