#pragma once

#include "host/objects/Node.h"

namespace ruvo {

/// A badge hops as long as it can be seen.
void ShowBadge(host::Node& badge, bool isOn);

}  // namespace ruvo
