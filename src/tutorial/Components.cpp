#include "ui/Components.h"

#include "base/Services.h"
#include "host/objects/ComponentTypes.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUiHolderHandler.h"

namespace ruvo {

void RegisterTutorialComponents() {
    // clang-format off
    Service<host::ComponentTypes>().Register<
        TutorialGate,
        TutorialUiHolderHandler
    >();
    // clang-format on
}

}  // namespace ruvo
