#pragma once

#include <set>
#include <string>

#include "host/objects/Node.h"

namespace ruvo {

/// The controls below an object that players can't see and touch as a whole, with what is wrong:
/// covered, cut off, outside the screen or behind a notch. Lists may be scrolled.
std::set<std::string> ControlsOutOfReach(const host::Node& top);

/// The texts of which something hides a part.
std::set<std::string> CoveredTexts(const host::Node& top);

/// The plain texts that hardly differ from the frame on which they stand.
std::set<std::string> FaintTexts(const host::Node& top);

/// Whether something is drawn along all edges of the screen.
bool CoversScreen();

}  // namespace ruvo
