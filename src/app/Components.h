#pragma once

namespace ruvo {

/// Gives all of the game's components their names for templates.
void RegisterComponents();

}  // namespace ruvo
