#pragma once

#include <functional>

namespace ruvo {

/// Opens a small demo game that uses many parts of the UI toolkit. `onExit` is called when the
/// player navigates back from the first screen.
void ShowTour(std::function<void()> onExit = {});

}  // namespace ruvo
