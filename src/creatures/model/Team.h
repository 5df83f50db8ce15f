#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"
#include "definitions/def/Creatures.h"

namespace ruvo {

/// Three slots for creatures. A free slot is the empty uid.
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
    /// From the first slot on. What finds no slot is left out, and slots that get nothing keep what
    /// they have.
    void UpdateMember(const std::vector<std::string>& uids);

private:
    std::string teamName;
    int32_t teamIdx;
    Members members;
};

/// The player's teams. The creature on the first slot of the first one leads.
class TeamManager {
public:
    /// Teams that the list lacks are empty; those beyond the last are ignored.
    void SetTeam(const std::vector<Team>& list);
    /// None for an index without a team.
    const Team* GetTeam(int32_t index) const;
    const std::vector<Team>& GetAllTeam() const { return teams; }
    void UpdateTeamMember(int32_t teamIndex, int32_t slot, std::string uid);
    /// The same without telling anyone.
    void SetTeamMember(int32_t teamIndex, int32_t slot, std::string uid);
    bool HasMember(std::string_view uid) const;
    bool HasMember(int32_t teamIndex, std::string_view uid) const;

    /// The team with which battles are entered. The device remembers it.
    int32_t LastSelectedTeam() const;
    void SetLastSelectedTeam(int32_t index);
    const Team* GetSelectedTeam() const { return GetTeam(LastSelectedTeam()); }

    Event<const Team&> OnTeamsChanged;

private:
    std::vector<Team> teams;
};

}  // namespace ruvo
