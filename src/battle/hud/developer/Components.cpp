#include "battle/hud/developer/Components.h"

#include "base/Services.h"
#include "battle/hud/developer/DebugBattleMgr.h"
#include "battle/hud/developer/DebugLogDetail.h"
#include "host/objects/ComponentRegistry.h"

namespace ruvo {

void RegisterDeveloperComponents() {
    Service<host::ComponentRegistry>()
        .Register<DebugBattleMgr, DebugLogDetail, DebugLogDetailGridViewItem>();
}

}  // namespace ruvo
