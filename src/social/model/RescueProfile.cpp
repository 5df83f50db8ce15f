#include "social/model/RescueProfile.h"

#include "base/OneLine.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "wire/records/DungeonRecords.h"

namespace ruvo {

namespace {

ProfileValues ToProfileValues(const MPResqueRivalData& record) {
    ProfileValues card;
    card.alias = record.kidnapperalias.value_or("");
    card.defaultPetId = record.petid;
    card.exp = record.exp;
    card.lv = Service<StaticDataContainer>().GetLevel(record.exp, Def::ExpType::Player);
    card.lastLoginTimeStamp = record.lastlogintimestamp;
    card.teamscore = record.teamscore;
    card.trophies = record.trophies;
    return card;
}

}  // namespace

RescueProfile::RescueProfile(const MPResqueRivalData& record)
    : PublicProfile(ToProfileValues(record)),
      kidnappedAlias(ToOneLine(record.kidnappedalias.value_or(""))),
      kidnappedRuvouid(record.kidnappedruvoid.value_or("")),
      kidnappedPetId(record.kidnappedpetid),
      kidnappedendtime(record.kidnappedendtime) {}

}  // namespace ruvo
