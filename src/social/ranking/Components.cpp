#include "ui/Components.h"

namespace ruvo {

void RegisterRankingComponents() {}

}  // namespace ruvo
