#include "creatures/model/Team.h"

#include <algorithm>

#include "app/model/LocalDataMgr.h"
#include "base/Text.h"

namespace ruvo {

Team::Team(int32_t index) : teamName(Format("team {0}", index + 1)), teamIdx(index) {}

int32_t Team::GetMembersCount() const {
    return static_cast<int32_t>(
        std::ranges::count_if(members, [](const std::string& uid) { return !uid.empty(); }));
}

bool Team::Contains(std::string_view uid) const {
    return std::ranges::find(members, uid) != members.end();
}

void Team::UpdateMember(const std::vector<std::string>& uids) {
    std::copy_n(uids.begin(), std::min(uids.size(), members.size()), members.begin());
}

void TeamManager::SetTeam(const std::vector<Team>& list) {
    teams.assign(list.begin(),
                 list.begin() + std::min<std::ptrdiff_t>(std::ssize(list), Def::MaxTeamCount));
    while (std::ssize(teams) < Def::MaxTeamCount) {
        teams.emplace_back(static_cast<int32_t>(teams.size()));
    }
}

const Team* TeamManager::GetTeam(int32_t index) const {
    return index >= 0 && index < std::ssize(teams) ? &teams[static_cast<std::size_t>(index)]
                                                   : nullptr;
}

void TeamManager::UpdateTeamMember(int32_t teamIndex, int32_t slot, std::string uid) {
    if (!GetTeam(teamIndex)) return;
    SetTeamMember(teamIndex, slot, std::move(uid));
    OnTeamsChanged(*GetTeam(teamIndex));
}

void TeamManager::SetTeamMember(int32_t teamIndex, int32_t slot, std::string uid) {
    if (GetTeam(teamIndex)) {
        teams[static_cast<std::size_t>(teamIndex)].UpdateMember(slot, std::move(uid));
    }
}

bool TeamManager::HasMember(std::string_view uid) const {
    return std::ranges::any_of(teams, [&](const Team& team) { return team.Contains(uid); });
}

bool TeamManager::HasMember(int32_t teamIndex, std::string_view uid) const {
    const Team* team = GetTeam(teamIndex);
    return team && team->Contains(uid);
}

int32_t TeamManager::LastSelectedTeam() const {
    return LocalDataMgr::Instance().LastSelectedTeam;
}

void TeamManager::SetLastSelectedTeam(int32_t index) {
    LocalDataMgr::Instance().LastSelectedTeam = index;
}

}  // namespace ruvo
