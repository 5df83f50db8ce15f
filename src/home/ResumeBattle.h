#pragma once

#include <functional>

#include "host/objects/Component.h"

namespace ruvo {

/// Asks the player whether to go on with an interrupted battle, if there is one. `onLeave` is
/// called when the player goes back into it. False when there is nothing to ask.
bool AskToResumeBattle(host::Component& asker, std::function<void()> onLeave);

}  // namespace ruvo
