#pragma once

#include <functional>

namespace ruvo {

/// Opens a small demo game that uses the whole UI toolkit. `onLeave` is called when the player goes
/// back from its first screen.
void ShowTour(std::function<void()> onLeave = {});

}  // namespace ruvo
