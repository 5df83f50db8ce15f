#include "battle/rules/flow/RivalWatch.h"

#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"

namespace ruvo {

RivalWatch::RivalWatch() {
    subscription = NotificationHelper::Instance().On(
        NotificationDef::kEventBattlePlayerBecomeDisconnect, [this] {
            hasLeft = true;
            OnLeft();
        });
}

}  // namespace ruvo
