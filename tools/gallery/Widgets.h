#pragma once

#include "host/objects/Node.h"

namespace ruvo {

/// Fills the gallery's widget page with a player's teams. Tapping a member shows it in all other
/// widgets.
void InitWidgetsPage(host::Node& page);

}  // namespace ruvo
