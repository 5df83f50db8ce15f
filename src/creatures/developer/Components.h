#pragma once

namespace ruvo {

/// Registers the preview's components for use in templates.
void RegisterPreviewComponents();

}  // namespace ruvo
