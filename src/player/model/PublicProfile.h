#pragma once

#include <cstdint>
#include <string>

namespace ruvo {

/// A player's public data.
struct ProfileValues {
    std::string uniqueID, alias;
    int32_t lv = 0, kxp = 0;
    /// The species shown as the player's avatar.
    int32_t defaultPetId = 1;
    int32_t teamscore = 0, trophies = 0;
    /// 0 if the player isn't ranked.
    int32_t rank = 0;
    int32_t playerTitle = 0;
    /// In Unix seconds.
    int64_t lastLoginTimeStamp = 0;
};

/// A player's public profile, as shown in lists and rankings.
class PublicProfile {
public:
    PublicProfile() = default;
    explicit PublicProfile(ProfileValues values);
    virtual ~PublicProfile() = default;

    const std::string& UniqueIdentitifer() const { return values.uniqueID; }
    const std::string& Alias() const { return values.alias; }
    int32_t Level() const { return values.lv; }
    int32_t KXP() const { return values.kxp; }
    int32_t Trophies() const { return values.trophies; }
    int32_t PlayerRank() const { return values.rank; }
    int32_t PlayerTitle() const { return values.playerTitle; }
    /// Returns an empty string if the player has no title.
    std::string GetPlayerTitleString() const;
    int64_t LastLoginTimestamp() const { return values.lastLoginTimeStamp; }

    virtual int32_t DefaultPetID() const { return values.defaultPetId; }
    virtual int32_t TeamScore() const { return values.teamscore; }

protected:
    ProfileValues values;
};

}  // namespace ruvo
