#pragma once

#include <set>
#include <string>

#include "host/objects/Node.h"

namespace ruvo {

/// Returns all controls in the hierarchy that aren't fully visible and touchable, with the reason:
/// covered, cut off, off-screen or behind a notch. Ignores controls that can be scrolled into view.
std::set<std::string> FindUnreachableControls(const host::Node& root);

/// Returns all texts in the hierarchy that are partly covered by other objects.
std::set<std::string> FindCoveredTexts(const host::Node& root);

/// Returns all texts in the hierarchy that have too little contrast with their background.
std::set<std::string> FindLowContrastTexts(const host::Node& root);

/// Returns true if graphics cover the whole screen, including its edges.
bool IsScreenCovered();

}  // namespace ruvo
