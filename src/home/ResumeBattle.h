#pragma once

#include <functional>

namespace ruvo {

/// Asks the player whether to go on with an interrupted battle, if there is one. `onLeave` is
/// called when the player goes back into it. False when there is nothing to ask.
bool AskToResumeBattle(std::function<void()> onLeave);

}  // namespace ruvo
