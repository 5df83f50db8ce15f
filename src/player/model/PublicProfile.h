#pragma once

#include <cstdint>
#include <string>

namespace ruvo {

/// What a player shows to others.
struct ProfileValues {
    std::string uniqueID, alias;
    int32_t lv = 0, kxp = 0;
    /// The species of the picture.
    int32_t defaultPetId = 1;
    int32_t teamscore = 0, trophies = 0;
    /// 0 without a place in the ranking.
    int32_t rank = 0;
    int32_t playerTitle = 0;
    /// In Unix seconds.
    int64_t lastLoginTimeStamp = 0;
};

/// Any player's card, as lists and rankings show it.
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
    /// Empty for a player without a title.
    std::string GetPlayerTitleString() const;
    int64_t LastLoginTimestamp() const { return values.lastLoginTimeStamp; }

    virtual int32_t DefaultPetID() const { return values.defaultPetId; }
    virtual int32_t TeamScore() const { return values.teamscore; }

protected:
    ProfileValues values;
};

}  // namespace ruvo
