#pragma once

#include "host/objects/Part.h"

namespace ruvo {

/// Shows or hides a badge. Does nothing if the template has no badge.
void SetBadgeVisible(const host::Part<host::Node>& badge, bool isOn);

}  // namespace ruvo
