#include "battle/rules/flow/RivalMonitor.h"

#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"

namespace ruvo {

RivalMonitor::RivalMonitor() {
    subscription = NotificationHelper::Instance().On(
        NotificationDef::kEventBattlePlayerBecomeDisconnect, [this] {
            hasLeft = true;
            OnRivalLeft();
        });
}

}  // namespace ruvo
