#pragma once

#include "host/objects/Part.h"

namespace ruvo {

/// A badge hops as long as it can be seen. A template of other designers may lack it.
void ShowBadge(const host::Part<host::Node>& badge, bool isOn);

}  // namespace ruvo
