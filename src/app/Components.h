#pragma once

namespace ruvo {

/// Registers all component classes by name so that templates can refer to them.
void RegisterComponents();

}  // namespace ruvo
