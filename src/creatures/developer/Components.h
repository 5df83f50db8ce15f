#pragma once

namespace ruvo {

/// Registers the creature preview's components for use in templates.
void RegisterPreviewComponents();

}  // namespace ruvo
