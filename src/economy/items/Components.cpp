#include "ui/Components.h"

namespace ruvo {

void RegisterItemComponents() {}

}  // namespace ruvo
