#include "ui/Components.h"

#include "base/Services.h"
#include "dungeons/DailyLoginBonusHUD.h"
#include "host/objects/ComponentTypes.h"

namespace ruvo {

void RegisterDungeonComponents() {
    // clang-format off
    Service<host::ComponentTypes>().Register<
        DailyLoginBonusHUD
    >();
    // clang-format on
}

}  // namespace ruvo
