#pragma once

#include <functional>

namespace ruvo {

/// Opens a small game that uses the whole interface: a camp with a gift box in the world, five
/// hundred creatures and a nest. The way back from its first screen calls `onLeave`.
void ShowTour(std::function<void()> onLeave = {});

}  // namespace ruvo
