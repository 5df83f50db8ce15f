#pragma once

#include <set>
#include <string>

#include "host/objects/Node.h"

namespace ruvo {

/// Returns the controls below `top` that aren't fully visible and touchable, with the reason:
/// covered, cut off, outside the screen or behind a notch. Controls that can be scrolled into view
/// are fine.
std::set<std::string> UnreachableControls(const host::Node& top);

/// Returns the texts below `top` that are partly covered.
std::set<std::string> CoveredTexts(const host::Node& top);

/// Returns the texts below `top` that have too little contrast with their background.
std::set<std::string> LowContrastTexts(const host::Node& top);

/// Whether graphics cover the screen up to all its edges.
bool IsScreenCovered();

}  // namespace ruvo
