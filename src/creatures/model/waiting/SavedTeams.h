#pragma once

#include "creatures/model/Team.h"

/// Functions for saving teams on the device. The game doesn't use them, because teams are stored on
/// the server.
namespace ruvo::SavedTeams {

/// Returns the preference key for the creature in a team slot.
std::string MemberKey(int32_t team, int32_t slot);

void SaveAllTeam(const TeamManager& teams);
/// Loads all teams. Slots that were never saved are cleared.
void LoadAllTeam(TeamManager& teams);

}  // namespace ruvo::SavedTeams
