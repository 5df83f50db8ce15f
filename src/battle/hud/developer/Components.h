#pragma once

namespace ruvo {

/// Registers the developer components so that templates can use them.
void RegisterDeveloperComponents();

}  // namespace ruvo
