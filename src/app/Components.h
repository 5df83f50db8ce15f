#pragma once

namespace ruvo {

/// Registers all of the game's components by name for use in templates.
void RegisterComponents();

}  // namespace ruvo
