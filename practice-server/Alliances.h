#pragma once

#include <map>

#include "definitions/AllianceRole.h"
#include "practice-server/Records.h"
#include "wire/records/AllianceRecords.h"

namespace ruvo::practice {

/// An alliance, as stored by the server. The eggs in its nests are part of their owners' accounts.
struct Alliance {
    struct Person {
        int32_t role = 0, donated = 0;

        static constexpr auto fields =
            Fields(Field("role", &Person::role), Field("donated", &Person::donated));
    };

    std::string id, name, intro;
    AllianceInviteMode mode{};
    int32_t exp = 0;
    std::vector<int32_t> badge;
    /// The members and applicants, keyed by the player's ID.
    std::map<std::string, Person> people;
    std::vector<MPAllianceBoardCommentStruct> comments;
    /// The skills that have received donations.
    std::vector<MPAllianceSkillStruct> skills;

    const std::string& Id() const { return id; }
    AllianceRole RoleOf(const std::string& player) const;
    std::vector<std::string> Members() const;
    /// Returns the leader's ID. Every stored alliance has a leader.
    std::string Leader() const;

    static constexpr auto fields =
        Fields(Field("id", &Alliance::id), Field("name", &Alliance::name),
               Field("intro", &Alliance::intro), Field("mode", &Alliance::mode),
               Field("exp", &Alliance::exp), Field("badge", &Alliance::badge),
               Field("people", &Alliance::people), Field("comments", &Alliance::comments),
               Field("skills", &Alliance::skills));
};

class Alliances : public Records<Alliance> {
public:
    using Records::Records;

    /// Returns the alliance that the player is in or has applied to, or null.
    const Alliance* FindByPlayer(const std::string& player) const;
    /// Like `FindByPlayer`, but returns null for applicants.
    const Alliance* FindByMember(const std::string& player) const;
    /// Returns the alliance skills that strengthen the player's creatures in battle.
    std::vector<MPAllianceSkillStruct> SkillsOf(const std::string& player) const;
};

}  // namespace ruvo::practice
