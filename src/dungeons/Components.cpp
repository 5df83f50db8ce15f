#include "ui/Components.h"

namespace ruvo {

void RegisterDungeonComponents() {}

}  // namespace ruvo
