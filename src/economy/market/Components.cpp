#include "ui/Components.h"

namespace ruvo {

void RegisterMarketComponents() {}

}  // namespace ruvo
