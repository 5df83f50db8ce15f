#include "ui/Components.h"

namespace ruvo {

void RegisterShopComponents() {}

}  // namespace ruvo
