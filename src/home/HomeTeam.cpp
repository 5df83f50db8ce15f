#include "home/HomeTeam.h"

#include "base/Services.h"
#include "creatures/body/CreatureModels.h"
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void HomeTeam::OnCreated() {
    const Player& me = Service<ProfileManager>().Me();
    const Team* const team = me.Teams().GetSelectedTeam();
    if (!team) return;
    int place = 0;
    for (const auto& ruvo : Def::ToRuvos(me.Ruvos(), team->GetMembers())) {
        if (place == GetNode().ChildCount()) return;
        host::Node& parent = GetNode().Child(place++);
        if (ruvo) Def::GetRuvo3DModelInstance(ruvo->RuvoData().src, &parent);
    }
}

}  // namespace ruvo
