#include "ui/Components.h"

namespace ruvo {

void RegisterAllianceComponents() {}

}  // namespace ruvo
