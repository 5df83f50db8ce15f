#include "ui/Components.h"

namespace ruvo {

void RegisterFriendComponents() {}

}  // namespace ruvo
