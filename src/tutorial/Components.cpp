#include "ui/Components.h"

#include "base/Services.h"
#include "host/objects/ComponentTypes.h"
#include "tutorial/GameTipHUD.h"
#include "tutorial/GameTipParts.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUiHolderHandler.h"

namespace ruvo {

void RegisterTutorialComponents() {
    // clang-format off
    Service<host::ComponentTypes>().Register<
        GameTipHUD,
        GameTipHUDContent,
        GameTipHUDContentBlock,
        GameTipHUDEggGroup,
        GameTipHUDStatusCell,
        TutorialGate,
        TutorialUiHolderHandler
    >();
    // clang-format on
}

}  // namespace ruvo
