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

/// The image and colour indices of a coat of arms, indexed by `Def::CoatIndex`. All are -1 until a
/// coat of arms is chosen.
using CoatOfArms = std::array<int32_t, static_cast<std::size_t>(Def::CoatIndex::TOTAL)>;

/// A summary of an alliance, as shown in lists. Screens and the model share this object, but the
/// model replaces it if the server resends the alliance.
struct SimpleAllianceInfo {
    std::string uid, alias;
    /// The leader's name.
    std::string owner;
    int32_t trophies = 0;
    /// The alliance's position in the ranking, or 0 if unranked or unknown.
    int32_t rank = 0;
    AllianceInviteMode inviteMode{};
    int32_t exp = 0;
    int32_t membercount = 0;
    CoatOfArms icon{-1, -1, -1, -1, -1, -1};
    std::string intro;

    virtual ~SimpleAllianceInfo() = default;
    virtual int32_t MemberCount() const { return membercount; }

    /// Returns the alliance's level, clamped to the range defined in the game data.
    int32_t Level() const;
    /// Returns the limits for the alliance's level, such as the maximum number of members.
    const AllianceData& GetLevelData() const;
    /// Returns the experience needed to reach the next level, or 0 at the maximum level.
    int32_t GetExpToNextLevel() const;
};

/// An alliance member or applicant.
class AllianceProfile : public PublicProfile {
public:
    AllianceProfile(ProfileValues values, AllianceRole role, int32_t totalDonate)
        : PublicProfile(std::move(values)), role(role), totalDonate(totalDonate) {}

    AllianceRole Role() const { return role; }
    void SetRole(AllianceRole value) { role = value; }
    /// Returns the total number of coins that this member has donated to alliance skills.
    int32_t TotalDonate() const { return totalDonate; }
    void SetTotalDonate(int32_t value) { totalDonate = value; }

private:
    AllianceRole role;
    int32_t totalDonate;
};

struct AllianceBoardComment {
    /// When the comment was posted, as a Unix timestamp in seconds.
    int32_t timestamp = 0;
    std::string content;
    /// The author's UID.
    std::string speaker;
};

/// The full data of the player's own alliance.
struct AllianceInfo : SimpleAllianceInfo {
    using ProfileMap = OrderedMap<std::string, std::shared_ptr<AllianceProfile>>;

    /// Applicants and members, keyed by player UID.
    ProfileMap invitations, member;
    /// Notice board comments, from oldest to newest.
    std::vector<AllianceBoardComment> comments;
    /// The alliance's progress in each skill, keyed by skill ID.
    OrderedMap<int32_t, AllianceSkill> skills;
    /// The eggs in the alliance's hatchery.
    RuvoList eggs;

    int32_t MemberCount() const override { return static_cast<int32_t>(member.Count()); }
    /// Returns the egg with the given UID, or null if it isn't in the hatchery.
    std::shared_ptr<Ruvo> GetEgg(std::string_view eggUid) const;
    bool HasEggs(std::string_view eggUid) const { return GetEgg(eggUid) != nullptr; }
};

}  // namespace ruvo
