#pragma once

namespace ruvo {

/// Creates the services that have to receive server messages even before a screen uses them.
void StartModels();

}  // namespace ruvo
