#pragma once

#include "definitions/AllianceRole.h"

namespace ruvo {

/// Permission flags that can be combined with the `|` operator.
enum class Permissions : int32_t { View = 1, Edit = 2, Delete = 4, Use = 8 };
constexpr Permissions operator|(Permissions a, Permissions b) {
    return static_cast<Permissions>(static_cast<int32_t>(a) | static_cast<int32_t>(b));
}
constexpr bool HasPermission(Permissions permissions, Permissions member) {
    return (static_cast<int32_t>(permissions) & static_cast<int32_t>(member)) != 0;
}

/// The permissions of an alliance member.
class AllianceAgent {
public:
    AllianceRole Role() const { return role; }
    Permissions MemberManagmentPermission() const { return memberPermission; }

    bool CanTriggerSkill() const { return HasPermission(generalPermission, Permissions::Use); }
    bool CanHatch() const { return HasPermission(generalPermission, Permissions::Use); }
    bool CanDonate() const { return HasPermission(generalPermission, Permissions::Use); }
    bool CanComment() const { return HasPermission(generalPermission, Permissions::Use); }
    bool CanQuitAlliance() const { return HasPermission(generalPermission, Permissions::Use); }

    bool CanUpgradeMember(const AllianceAgent& agent) const {
        return role >= agent.role && HasPermission(memberPermission, Permissions::Edit);
    }
    bool CanDowngradeMember(const AllianceAgent& agent) const { return CanUpgradeMember(agent); }
    bool CanAcceptEnroll() const { return HasPermission(memberPermission, Permissions::Edit); }
    bool CanChangeInviteMode() const { return HasPermission(memberPermission, Permissions::Edit); }

    bool CanChangeIcon() const { return HasPermission(alliancePermission, Permissions::Edit); }
    bool CanChangeIntro() const { return HasPermission(alliancePermission, Permissions::Edit); }
    bool CanChangeName() const { return HasPermission(alliancePermission, Permissions::Edit); }
    bool CanChangeLeader(const AllianceAgent& agent) const {
        return role > agent.role && HasPermission(alliancePermission, Permissions::Edit);
    }
    bool CanKickMember(const AllianceAgent& agent) const { return CanChangeLeader(agent); }
    bool CanDimissAlliance() const {
        return HasPermission(alliancePermission, Permissions::Delete);
    }

private:
    friend constexpr AllianceAgent GetAllianceAgent(AllianceRole role);

    constexpr AllianceAgent(AllianceRole role, Permissions member, Permissions alliance)
        : role(role), memberPermission(member), alliancePermission(alliance) {}

    AllianceRole role;
    /// Permissions for actions open to co-leaders, and for those reserved for the leader.
    Permissions memberPermission, alliancePermission;
    /// Permissions for everyday actions such as donating.
    Permissions generalPermission = Permissions::View | Permissions::Use;
};

/// Returns the permissions of a role. Players without an alliance have the same permissions as
/// members.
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
