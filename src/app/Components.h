#pragma once

namespace ruvo {

/// Registers the game's component classes by name so that templates can refer to them.
void RegisterComponents();

}  // namespace ruvo
