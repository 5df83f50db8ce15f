#pragma once

#include <map>

#include "definitions/AllianceRole.h"
#include "practice-server/Records.h"
#include "wire/records/AllianceRecords.h"

namespace ruvo::practice {

/// What the server knows of an alliance. Its eggs lie with their owners' accounts.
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
    /// Members, and players who would like to be.
    std::map<std::string, Person> people;
    std::vector<MPAllianceBoardCommentStruct> comments;
    /// Those that somebody has donated for.
    std::vector<MPAllianceSkillStruct> skills;

    const std::string& Id() const { return id; }
    AllianceRole RoleOf(const std::string& player) const;
    std::vector<std::string> Members() const;
    /// Every alliance that is stored has one.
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

    /// The alliance of which a player is a member or would like to be.
    const Alliance* FindOf(const std::string& player) const;
    /// None for who would only like to be.
    const Alliance* FindOfMember(const std::string& player) const;
    /// What strengthens a player's creatures in battle.
    std::vector<MPAllianceSkillStruct> SkillsOf(const std::string& player) const;
};

}  // namespace ruvo::practice
