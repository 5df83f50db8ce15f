#pragma once

namespace ruvo {

/// Creates the singletons that must start receiving server messages before any screen uses them.
void StartModels();

}  // namespace ruvo
