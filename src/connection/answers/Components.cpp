#include "ui/Components.h"

#include "base/Services.h"
#include "connection/answers/MainGameControl.h"
#include "host/objects/ComponentRegistry.h"

namespace ruvo {

void RegisterConnectionComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        MainGameControl
    >();
    // clang-format on
}

}  // namespace ruvo
