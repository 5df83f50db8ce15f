#include "ui/Components.h"

namespace ruvo {

void RegisterInvasionComponents() {}

}  // namespace ruvo
