#pragma once

#include "player/model/PublicProfile.h"

namespace ruvo {

struct MPResqueRivalData;

/// The player who keeps a captured creature that can be freed.
class RescueProfile : public PublicProfile {
public:
    explicit RescueProfile(const MPResqueRivalData& record);

    // The captured creature.

    const std::string& KidnappedAlias() const { return kidnappedAlias; }
    int32_t KidnappedPetId() const { return kidnappedPetId; }
    const std::string& KidnappedRuvouid() const { return kidnappedRuvouid; }
    /// When it comes free by itself, in Unix seconds.
    int64_t Kidnappedendtime() const { return kidnappedendtime; }

private:
    std::string kidnappedAlias, kidnappedRuvouid;
    int32_t kidnappedPetId;
    int64_t kidnappedendtime;
};

}  // namespace ruvo
