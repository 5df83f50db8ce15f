#include "battle/rules/flow/RivalWatch.h"

#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"

namespace ruvo {

RivalWatch::RivalWatch() {
    NotificationHelper::Instance().register_(NotificationDef::kEventBattlePlayerBecomeDisconnect,
                                             subscription, [this](const AnyRef&) {
                                                 hasLeft = true;
                                                 OnLeft();
                                             });
}

}  // namespace ruvo
