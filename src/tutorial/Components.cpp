#include "ui/Components.h"

#include "base/Services.h"
#include "host/objects/ComponentRegistry.h"
#include "tutorial/GameTipHUD.h"
#include "tutorial/GameTipParts.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUi.h"
#include "tutorial/TutorialUiHolderHandler.h"

namespace ruvo {

void RegisterTutorialComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        TutorialBubble,
        TutorialButton,
        TutorialButton3D,
        TutorialDrag,
        GameTipHUD,
        GameTipHUDContent,
        GameTipHUDContentBlock,
        GameTipHUDEggGroup,
        GameTipHUDStatusCell,
        TutorialGate,
        TutorialHand,
        TutorialImage,
        TutorialRuvo,
        TutorialTapHold,
        TutorialTextBubble,
        TutorialUi,
        TutorialUiHolderHandler
    >();
    // clang-format on
}

}  // namespace ruvo
