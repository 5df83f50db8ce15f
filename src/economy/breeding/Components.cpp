#include "ui/Components.h"

namespace ruvo {

void RegisterBreedingComponents() {}

}  // namespace ruvo
