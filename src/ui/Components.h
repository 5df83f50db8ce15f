#pragma once

namespace ruvo {

/// Gives this folder's components their names for templates.
void RegisterUiComponents();

}  // namespace ruvo
