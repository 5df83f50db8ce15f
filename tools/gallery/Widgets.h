#pragma once

#include "host/objects/Node.h"

namespace ruvo {

/// Fills the gallery's page of widgets with the teams of a player. A tap on a member shows it in
/// all the others.
void StartWidgets(host::Node& page);

}  // namespace ruvo
