#include "ui/Components.h"

#include "base/Services.h"
#include "host/objects/ComponentTypes.h"
#include "ui/OutlinePlus.h"
#include "ui/SkewUIImage.h"

namespace ruvo {

void RegisterUiComponents() {
    Service<host::ComponentTypes>().Register<UIExtension::OutlinePlus, SkewUIImage>();
}

}  // namespace ruvo
