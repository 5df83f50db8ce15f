#pragma once

#include "host/objects/Part.h"

namespace ruvo {

/// Shows or hides a badge, which bounces while visible. Does nothing if the template has none.
void SetBadgeVisible(const host::Part<host::Node>& badge, bool isOn);

}  // namespace ruvo
