#include "practice-server/Alliances.h"

namespace ruvo::practice {

AllianceRole Alliance::RoleOf(const std::string& player) const {
    const auto found = people.find(player);
    return found == people.end() ? AllianceRole::kAUnknown : AllianceRole{found->second.role};
}

std::vector<std::string> Alliance::Members() const {
    std::vector<std::string> members;
    for (const auto& [id, person] : people) {
        if (RoleOf(id) >= AllianceRole::kAMember) members.push_back(id);
    }
    return members;
}

std::string Alliance::Leader() const {
    for (const auto& [id, person] : people) {
        if (RoleOf(id) == AllianceRole::kALeader) return id;
    }
    return {};
}

const Alliance* Alliances::FindByPlayer(const std::string& player) const {
    for (const Alliance& alliance : All()) {
        if (alliance.people.contains(player)) return &alliance;
    }
    return nullptr;
}

const Alliance* Alliances::FindByMember(const std::string& player) const {
    const Alliance* const alliance = FindByPlayer(player);
    return alliance && alliance->RoleOf(player) >= AllianceRole::kAMember ? alliance : nullptr;
}

std::vector<MPAllianceSkillStruct> Alliances::SkillsOf(const std::string& player) const {
    const Alliance* const alliance = FindByMember(player);
    return alliance ? alliance->skills : std::vector<MPAllianceSkillStruct>();
}

}  // namespace ruvo::practice
