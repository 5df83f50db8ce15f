#pragma once

#include <string_view>

#include "core/Dictionary.h"
#include "host/objects/Node.h"

namespace ruvo {

class UIHolder;

/// Whether a screen has its class already. All have templates.
bool IsScreenReady(std::string_view name);

/// Shows a screen, or tells the player that it is still to come: then the answer is false.
bool OpenOrExcuse(UIHolder& holder, std::string_view name, const Dictionary& data = {});
void TellStillToCome();

/// A badge hops as long as it can be seen.
void ShowBadge(host::Node& badge, bool isOn);

}  // namespace ruvo
