#include "ui/Components.h"

#include "base/Services.h"
#include "host/objects/ComponentRegistry.h"
#include "social/invasion/GameAggressionLayer.h"
#include "social/invasion/GameAggressionTeamLayer.h"
#include "social/invasion/GamePrisonCarCutScene.h"

namespace ruvo {

void RegisterInvasionComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        GameAggressionLayer,
        GameDragLayer,
        GameAggressionRivalView,
        GameAggressionTeamLayer,
        GamePrisonCarCutScene
    >();
    // clang-format on
}

}  // namespace ruvo
