#include "ui/Components.h"

namespace ruvo {

void RegisterChatComponents() {}

}  // namespace ruvo
