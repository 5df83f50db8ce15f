#pragma once

#include <functional>

#include "host/objects/Component.h"

namespace ruvo {

/// Asks the player whether to resume an interrupted battle, and calls `onLeave` if they accept.
/// Returns false if no battle was interrupted.
bool ShowResumeBattleConfirmation(host::Component& owner, std::function<void()> onLeave);

}  // namespace ruvo
