#include "practice-server/Alliances.h"

namespace ruvo::practice {

AllianceRole Alliance::GetRole(const std::string& player) const {
    const auto found = memberships.find(player);
    return found == memberships.end() ? AllianceRole::kAUnknown : AllianceRole{found->second.role};
}

std::vector<std::string> Alliance::Members() const {
    std::vector<std::string> members;
    for (const auto& [id, person] : memberships) {
        if (GetRole(id) >= AllianceRole::kAMember) members.push_back(id);
    }
    return members;
}

std::string Alliance::GetLeaderId() const {
    for (const auto& [id, person] : memberships) {
        if (GetRole(id) == AllianceRole::kALeader) return id;
    }
    return {};
}

const Alliance* Alliances::FindByPlayer(const std::string& player) const {
    for (const Alliance& alliance : All()) {
        if (alliance.memberships.contains(player)) return &alliance;
    }
    return nullptr;
}

const Alliance* Alliances::FindByMember(const std::string& player) const {
    const Alliance* const alliance = FindByPlayer(player);
    return alliance && alliance->GetRole(player) >= AllianceRole::kAMember ? alliance : nullptr;
}

std::vector<MPAllianceSkillStruct> Alliances::GetMemberSkills(const std::string& player) const {
    const Alliance* const alliance = FindByMember(player);
    return alliance ? alliance->skills : std::vector<MPAllianceSkillStruct>();
}

}  // namespace ruvo::practice
