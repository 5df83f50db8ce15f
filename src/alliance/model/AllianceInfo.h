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

/// A coat of arms, indexed by `Def::CoatIndex`. All values are -1 until one has been chosen.
using AllianceBadge = std::array<int32_t, static_cast<std::size_t>(Def::CoatIndex::TOTAL)>;

/// An alliance summary, as shown in lists. Screens share this object with the model, so they always
/// see the latest values.
struct SimpleAllianceInfo {
    std::string uid, alias;
    /// The leader's name.
    std::string owner;
    int32_t trophies = 0;
    /// 0 if unranked.
    int32_t rank = 0;
    AllianceInviteMode enrollMode{};
    int32_t axp = 0;
    int32_t membercount = 0;
    AllianceBadge icon{-1, -1, -1, -1, -1, -1};
    std::string intro;

    virtual ~SimpleAllianceInfo() = default;
    virtual int32_t MemberCount() const { return membercount; }

    /// Returns the level, clamped to the range in the game data.
    int32_t Level() const;
    /// Returns the limits that apply at the alliance's level, such as the maximum number of
    /// members.
    const AllianceData& LevelData() const;
    /// Returns the experience needed to reach the next level, or 0 at the maximum level.
    int32_t ExpToNextLevel() const;
};

/// A member of an alliance, or an applicant.
class AllianceProfile : public PublicProfile {
public:
    AllianceProfile(ProfileValues values, AllianceRole role, int32_t totalDonate)
        : PublicProfile(std::move(values)), role(role), totalDonate(totalDonate) {}

    AllianceRole Role() const { return role; }
    void SetRole(AllianceRole value) { role = value; }
    /// Returns the total number of coins donated to the alliance's skills.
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
    /// The author's UID.
    std::string speaker;
};

/// The full data of the player's own alliance.
struct AllianceInfo : SimpleAllianceInfo {
    using Profiles = OrderedMap<std::string, std::shared_ptr<AllianceProfile>>;

    /// The applicants and the members, keyed by UID.
    Profiles invitations, member;
    /// Oldest first.
    std::vector<AllianceBoardComment> comments;
    /// Keyed by ID. Contains every skill in the game data.
    OrderedMap<int32_t, AllianceSkill> skills;
    /// The eggs in the alliance's hatchery.
    RuvoList eggs;

    int32_t MemberCount() const override { return static_cast<int32_t>(member.Count()); }
    /// Returns null if the egg isn't in the hatchery.
    std::shared_ptr<Ruvo> GetEgg(std::string_view eggUid) const;
    bool HasEggs(std::string_view eggUid) const { return GetEgg(eggUid) != nullptr; }
};

}  // namespace ruvo
