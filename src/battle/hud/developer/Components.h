#pragma once

namespace ruvo {

/// Gives the developers' components their names for templates.
void RegisterDeveloperComponents();

}  // namespace ruvo
