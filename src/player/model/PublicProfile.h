#pragma once

#include <cstdint>
#include <string>

namespace ruvo {

/// The data in a player's public profile.
struct ProfileValues {
    std::string uniqueId, alias;
    int32_t lv = 0, exp = 0;
    /// The species ID of the player's avatar.
    int32_t defaultPetId = 1;
    int32_t teamscore = 0, trophies = 0;
    /// The player's rank, or 0 if unranked.
    int32_t rank = 0;
    int32_t playerTitle = 0;
    /// The time of the last login, as a Unix timestamp in seconds.
    int64_t lastLoginTimeStamp = 0;
};

/// A player's public profile, as shown in lists and rankings.
class PublicProfile {
public:
    PublicProfile() = default;
    explicit PublicProfile(ProfileValues values);
    virtual ~PublicProfile() = default;

    const std::string& UniqueIdentitifer() const { return values.uniqueId; }
    const std::string& Alias() const { return values.alias; }
    /// Returns 0 for friends, alliance members and ranked players. Use `Exp` for them.
    int32_t Level() const { return values.lv; }
    int32_t Exp() const { return values.exp; }
    int32_t Trophies() const { return values.trophies; }
    int32_t PlayerRank() const { return values.rank; }
    int32_t PlayerTitle() const { return values.playerTitle; }
    /// Returns the player's localised title, or an empty string if the player has none.
    std::string GetPlayerTitleString() const;
    int64_t LastLoginTimestamp() const { return values.lastLoginTimeStamp; }

    virtual int32_t DefaultPetID() const { return values.defaultPetId; }
    virtual int32_t TeamScore() const { return values.teamscore; }

protected:
    ProfileValues values;
};

}  // namespace ruvo
