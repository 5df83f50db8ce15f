#include "ui/Components.h"

namespace ruvo {

void RegisterMailComponents() {}

}  // namespace ruvo
