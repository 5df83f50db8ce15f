#include "ui/Components.h"

namespace ruvo {

void RegisterHatchingComponents() {}

}  // namespace ruvo
