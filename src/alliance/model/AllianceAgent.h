#pragma once

#include "definitions/AllianceRole.h"

namespace ruvo {

/// A set of what can be done.
enum class Permissions : int32_t { View = 1, Edit = 2, Delete = 4, Use = 8 };
constexpr Permissions operator|(Permissions a, Permissions b) {
    return static_cast<Permissions>(static_cast<int32_t>(a) | static_cast<int32_t>(b));
}
constexpr bool Has(Permissions set, Permissions member) {
    return (static_cast<int32_t>(set) & static_cast<int32_t>(member)) != 0;
}

/// What a member may do. The one acted on is given by his own set.
class AllianceAgent {
public:
    AllianceRole Role() const { return role; }
    Permissions MemberManagmentPermission() const { return memberPermission; }

    bool CanTriggerSkill() const { return Has(generalPermission, Permissions::Use); }
    bool CanHatch() const { return Has(generalPermission, Permissions::Use); }
    bool CanDonate() const { return Has(generalPermission, Permissions::Use); }
    bool CanComment() const { return Has(generalPermission, Permissions::Use); }
    bool CanQuitAlliance() const { return Has(generalPermission, Permissions::Use); }

    bool CanUpgradeMember(const AllianceAgent& agent) const {
        return role >= agent.role && Has(memberPermission, Permissions::Edit);
    }
    bool CanDowngradeMember(const AllianceAgent& agent) const { return CanUpgradeMember(agent); }
    bool CanAcceptEnroll() const { return Has(memberPermission, Permissions::Edit); }
    bool CanChangeInviteMode() const { return Has(memberPermission, Permissions::Edit); }

    bool CanChangeIcon() const { return Has(alliancePermission, Permissions::Edit); }
    bool CanChangeIntro() const { return Has(alliancePermission, Permissions::Edit); }
    bool CanChangeName() const { return Has(alliancePermission, Permissions::Edit); }
    bool CanChangeLeader(const AllianceAgent& agent) const {
        return role > agent.role && Has(alliancePermission, Permissions::Edit);
    }
    bool CanKickMember(const AllianceAgent& agent) const { return CanChangeLeader(agent); }
    bool CanDimissAlliance() const { return Has(alliancePermission, Permissions::Delete); }

private:
    friend constexpr AllianceAgent GetAllianceAgent(AllianceRole role);

    constexpr AllianceAgent(AllianceRole role, Permissions member, Permissions alliance)
        : role(role), memberPermission(member), alliancePermission(alliance) {}

    AllianceRole role;
    /// For members and those who would like to be one, for the alliance itself, and for every day.
    Permissions memberPermission, alliancePermission;
    Permissions generalPermission = Permissions::View | Permissions::Use;
};

/// Who is in no alliance holds a member's set.
constexpr AllianceAgent GetAllianceAgent(AllianceRole role) {
    using enum Permissions;
    switch (role) {
        case AllianceRole::kACoLeader:
            return {role, View | Edit, View};
        case AllianceRole::kALeader:
            return {role, View | Edit, View | Edit | Delete};
        default:
            return {AllianceRole::kAMember, View, View};
    }
}

}  // namespace ruvo
