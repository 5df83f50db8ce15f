#include "battle/rules/flow/OpponentMonitor.h"

#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"

namespace ruvo {

OpponentMonitor::OpponentMonitor() {
    subscription = NotificationHelper::Instance().On(
        NotificationDef::kEventBattlePlayerBecomeDisconnect, [this] {
            hasLeft = true;
            OnOpponentLeft();
        });
}

}  // namespace ruvo
