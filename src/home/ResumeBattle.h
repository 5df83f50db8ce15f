#pragma once

#include <functional>

#include "host/objects/Component.h"

namespace ruvo {

/// Asks the player whether to resume or forfeit an interrupted battle. Returns false if there is
/// none. `onLeave` is called just before the battle is resumed.
bool ShowResumeBattleConfirmation(host::Component& owner, std::function<void()> onLeave);

}  // namespace ruvo
