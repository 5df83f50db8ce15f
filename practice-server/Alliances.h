#pragma once

#include <map>

#include "definitions/AllianceRole.h"
#include "practice-server/Records.h"
#include "wire/records/AllianceRecords.h"

namespace ruvo::practice {

/// An alliance, as stored by the server. Its eggs are stored in their owners' accounts.
struct Alliance {
    struct Membership {
        int32_t role = 0, donatedCoins = 0;

        static constexpr auto fields =
            Fields(Field("role", &Membership::role), Field("donated", &Membership::donatedCoins));
    };

    std::string id, name, intro;
    AllianceInviteMode mode{};
    int32_t exp = 0;
    std::vector<int32_t> badge;
    /// The members and applicants, keyed by player ID.
    std::map<std::string, Membership> memberships;
    std::vector<MPAllianceBoardCommentStruct> comments;
    /// The skills that have received donations.
    std::vector<MPAllianceSkillStruct> skills;

    const std::string& Id() const { return id; }
    AllianceRole GetRole(const std::string& player) const;
    std::vector<std::string> Members() const;
    /// Returns the leader's player ID. Every stored alliance has a leader.
    std::string GetLeaderId() const;

    static constexpr auto fields =
        Fields(Field("id", &Alliance::id), Field("name", &Alliance::name),
               Field("intro", &Alliance::intro), Field("mode", &Alliance::mode),
               Field("exp", &Alliance::exp), Field("badge", &Alliance::badge),
               Field("people", &Alliance::memberships), Field("comments", &Alliance::comments),
               Field("skills", &Alliance::skills));
};

class Alliances : public Records<Alliance> {
public:
    using Records::Records;

    /// Returns the alliance that the player is a member of or has applied to join, or null if there
    /// is none.
    const Alliance* FindByPlayer(const std::string& player) const;
    /// Returns the alliance that the player is a member of, or null if there is none. Ignores
    /// pending applications.
    const Alliance* FindByMember(const std::string& player) const;
    /// Returns the skills of the player's alliance, or an empty list if the player isn't a member
    /// of one.
    std::vector<MPAllianceSkillStruct> GetMemberSkills(const std::string& player) const;
};

}  // namespace ruvo::practice
