#pragma once

namespace ruvo {

/// Gives the parts of the preview their names for templates.
void RegisterPreviewComponents();

}  // namespace ruvo
