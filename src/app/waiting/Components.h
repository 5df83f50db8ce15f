#pragma once

namespace ruvo {

/// Lets templates use the components in folders named `waiting`, and adds the templates that come
/// with them.
void RegisterWaitingComponents();

}  // namespace ruvo
