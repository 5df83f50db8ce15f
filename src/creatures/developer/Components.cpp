#include "creatures/developer/Components.h"

#include "base/Services.h"
#include "creatures/developer/PreviewMgr.h"
#include "creatures/developer/PreviewRotate.h"
#include "creatures/developer/PreviewUI.h"
#include "host/objects/ComponentRegistry.h"

namespace ruvo {

void RegisterPreviewComponents() {
    Service<host::ComponentRegistry>().Register<PreviewMgr, PreviewUI, PreviewRotate, PreviewKey>();
}

}  // namespace ruvo
