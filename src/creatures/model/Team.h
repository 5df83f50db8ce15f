#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"
#include "definitions/def/Creatures.h"

namespace ruvo {

/// A team of up to three creatures. Empty slots contain an empty UID.
class Team {
public:
    using Members = std::array<std::string, Def::MaxTeamMemberCount>;

    explicit Team(int32_t index);

    int32_t Index() const { return teamIdx; }
    const std::string& TeamName() const { return teamName; }
    void SetTeamName(std::string name) { teamName = std::move(name); }

    const Members& GetMembers() const { return members; }
    const std::string& GetMember(int32_t slot) const {
        return members.at(static_cast<std::size_t>(slot));
    }
    int32_t GetMembersCount() const;
    bool Contains(std::string_view uid) const;
    void UpdateMember(int32_t slot, std::string uid) {
        members.at(static_cast<std::size_t>(slot)) = std::move(uid);
    }
    /// Assigns the UIDs to the slots in order. Leaves any remaining slots unchanged and ignores
    /// extra UIDs.
    void UpdateMember(const std::vector<std::string>& uids);

private:
    std::string teamName;
    int32_t teamIdx;
    Members members;
};

/// Manages the player's teams. The first member of the first team is the leader.
class TeamManager {
public:
    /// Replaces all teams. Clears any teams missing from `list` and ignores extra ones.
    void SetTeam(const std::vector<Team>& list);
    /// Returns the team at the given index, or null if the index is out of range.
    const Team* GetTeam(int32_t index) const;
    const std::vector<Team>& GetAllTeam() const { return teams; }
    void UpdateTeamMember(int32_t teamIndex, int32_t slot, std::string uid);
    /// Sets a team member without raising `OnTeamsChanged`.
    void SetTeamMember(int32_t teamIndex, int32_t slot, std::string uid);
    bool HasMember(std::string_view uid) const;
    bool HasMember(int32_t teamIndex, std::string_view uid) const;

    /// Returns the index of the team selected for battle. The selection is saved on the device.
    int32_t LastSelectedTeam() const;
    void SetLastSelectedTeam(int32_t index);
    const Team* GetSelectedTeam() const { return GetTeam(LastSelectedTeam()); }

    Event<const Team&> OnTeamsChanged;

private:
    std::vector<Team> teams;
};

}  // namespace ruvo
