#pragma once

#include "player/model/PublicProfile.h"

namespace ruvo {

struct MPResqueRivalData;

/// The profile of a player who is holding a captured creature. Doesn't contain their UID.
class RescueProfile : public PublicProfile {
public:
    explicit RescueProfile(const MPResqueRivalData& record);

    // Details of the captured creature.

    const std::string& KidnappedAlias() const { return kidnappedAlias; }
    int32_t KidnappedPetId() const { return kidnappedPetId; }
    const std::string& KidnappedRuvouid() const { return kidnappedRuvouid; }
    /// Returns the time at which the creature is released automatically, as a Unix timestamp in
    /// seconds.
    int64_t Kidnappedendtime() const { return kidnappedendtime; }

private:
    std::string kidnappedAlias, kidnappedRuvouid;
    int32_t kidnappedPetId;
    int64_t kidnappedendtime;
};

}  // namespace ruvo
