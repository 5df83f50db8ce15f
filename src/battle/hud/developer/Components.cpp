#include "battle/hud/developer/Components.h"

#include "base/Services.h"
#include "battle/hud/developer/DebugBattleMgr.h"
#include "battle/hud/developer/DebugLogDetail.h"
#include "battle/hud/developer/TestScripts.h"
#include "host/objects/ComponentTypes.h"

namespace ruvo {

void RegisterDeveloperComponents() {
    Service<host::ComponentTypes>()
        .Register<DebugBattleMgr, DebugLogDetail, DebugLogDetailGridViewItem, TestCamMgr,
                  TestCrossAppDataScene, TestRuntimeLookAt, testsizescipt>();
}

}  // namespace ruvo
