#include "creatures/developer/Components.h"

#include "base/Services.h"
#include "creatures/developer/PreviewMgr.h"
#include "creatures/developer/PreviewRotate.h"
#include "creatures/developer/PreviewUI.h"
#include "host/objects/ComponentTypes.h"

namespace ruvo {

void RegisterPreviewComponents() {
    Service<host::ComponentTypes>().Register<PreviewMgr, PreviewUI, PreviewRotate, PreviewKey>();
}

}  // namespace ruvo
