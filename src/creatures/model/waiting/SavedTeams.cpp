#include "creatures/model/waiting/SavedTeams.h"

#include "base/Services.h"
#include "base/Text.h"
#include "host/device/Preferences.h"

namespace ruvo::SavedTeams {

std::string MemberKey(int32_t team, int32_t slot) {
    return Format("team{0}m{1}", team, slot);
}

void SaveAllTeam(const TeamManager& teams) {
    auto& preferences = Service<host::Preferences>();
    for (const Team& team : teams.GetAllTeam()) {
        for (int32_t slot = 0; slot < Def::MaxTeamMemberCount; ++slot) {
            preferences.SetString(MemberKey(team.Index(), slot), team.GetMember(slot));
        }
    }
    preferences.Save();
}

void LoadAllTeam(TeamManager& teams) {
    const auto& preferences = Service<host::Preferences>();
    for (int32_t team = 0; team < static_cast<int32_t>(teams.GetAllTeam().size()); ++team) {
        for (int32_t slot = 0; slot < Def::MaxTeamMemberCount; ++slot) {
            teams.UpdateTeamMember(team, slot, preferences.GetString(MemberKey(team, slot)));
        }
    }
}

}  // namespace ruvo::SavedTeams
