#include "ui/Components.h"

namespace ruvo {

void RegisterLobbyComponents() {}

}  // namespace ruvo
