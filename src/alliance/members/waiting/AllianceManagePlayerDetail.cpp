#include "alliance/members/waiting/AllianceManagePlayerDetail.h"

#include "base/Services.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/TimeTexts.h"

namespace ruvo {

void AllianceManagePlayerDetail::SetDisplay(const AllianceProfile& member) {
    txtPos->SetText(Def::GetAllianceRole(member.Role()));
    SetData(member.DefaultPetID(), member.Alias(), std::to_string(member.TeamScore()),
            Def::GetLastLoginString(member.LastLoginTimestamp()),
            std::to_string(member.TotalDonate()),
            Service<StaticDataContainer>().GetLevel(member.Exp(), Def::ExpType::Player));
}

}  // namespace ruvo
