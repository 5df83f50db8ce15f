#include "battle/hud/developer/Components.h"

#include "base/Services.h"
#include "battle/hud/developer/DebugBattleMgr.h"
#include "battle/hud/developer/DebugLogDetail.h"
#include "host/objects/ComponentTypes.h"

namespace ruvo {

void RegisterDeveloperComponents() {
    Service<host::ComponentTypes>()
        .Register<DebugBattleMgr, DebugLogDetail, DebugLogDetailGridViewItem>();
}

}  // namespace ruvo
