#pragma once

#include <array>

#include "alliance/model/AllianceSkill.h"
#include "base/OrderedMap.h"
#include "creatures/model/Ruvo.h"
#include "definitions/AllianceRole.h"
#include "definitions/def/Social.h"
#include "player/model/PublicProfile.h"

namespace ruvo {

struct AllianceData;

/// A coat of arms by `Def::CoatIndex`. Six times -1 is one that nobody has chosen yet.
using AllianceBadge = std::array<int32_t, static_cast<std::size_t>(Def::CoatIndex::TOTAL)>;

/// An alliance as lists show it. Screens hold the model's own object, and so see its changes.
struct SimpleAllianceInfo {
    std::string uid, alias;
    /// The leader's name.
    std::string owner;
    int32_t trophies = 0;
    /// 0 without a place in the ranking.
    int32_t rank = 0;
    AllianceInviteMode enrollMode{};
    int32_t axp = 0;
    int32_t membercount = 0;
    AllianceBadge icon{-1, -1, -1, -1, -1, -1};
    std::string intro;

    virtual ~SimpleAllianceInfo() = default;
    virtual int32_t MemberCount() const { return membercount; }

    /// Within the table, whatever the experience.
    int32_t Level() const;
    /// What the alliance may have at its level.
    const AllianceData& LevelRow() const;
    /// The experience that the next level still takes; 0 at the top.
    int32_t ExpToNextLevel() const;
};

/// A member, or a player who would like to be one.
class AllianceProfile : public PublicProfile {
public:
    AllianceProfile(ProfileValues values, AllianceRole role, int32_t totalDonate)
        : PublicProfile(std::move(values)), role(role), totalDonate(totalDonate) {}

    AllianceRole Role() const { return role; }
    void SetRole(AllianceRole value) { role = value; }
    /// The coins given for the alliance's skills.
    int32_t TotalDonate() const { return totalDonate; }
    void SetTotalDonate(int32_t value) { totalDonate = value; }

private:
    AllianceRole role;
    int32_t totalDonate;
};

struct AllianceBoardComment {
    /// In Unix seconds.
    int32_t timestamp = 0;
    std::string content;
    /// The uid of the player who wrote it.
    std::string speaker;
};

/// The player's own alliance.
struct AllianceInfo : SimpleAllianceInfo {
    using Profiles = OrderedMap<std::string, std::shared_ptr<AllianceProfile>>;

    /// By the players' uids.
    Profiles invitations, member;
    /// The oldest first.
    std::vector<AllianceBoardComment> comments;
    /// By id; there is one for every row of the static data.
    OrderedMap<int32_t, AllianceSkill> skills;
    /// Those that lie in the alliance's hatchery.
    RuvoList eggs;

    int32_t MemberCount() const override { return static_cast<int32_t>(member.Count()); }
    /// The egg, or none.
    std::shared_ptr<Ruvo> GetEgg(std::string_view eggUid) const;
    bool HasEggs(std::string_view eggUid) const { return GetEgg(eggUid) != nullptr; }
};

}  // namespace ruvo
