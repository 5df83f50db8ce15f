#include "ui/Components.h"

#include "base/Services.h"
#include "host/objects/ComponentRegistry.h"
#include "social/lobby/GameInvitationLayer.h"
#include "social/lobby/PVPTeamSelectHUD.h"

namespace ruvo {

void RegisterLobbyComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        GameInvitationLayer,
        PVPTeamSelectHUD,
        PVPRealtimeInviteHUD,
        PVPBattlePairGridViewItem
    >();
    // clang-format on
}

}  // namespace ruvo
