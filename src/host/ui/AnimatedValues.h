#pragma once

namespace ruvo::host {

/// Registers the properties that animators can change, e.g. position, colour and field of view.
void RegisterAnimatedValues();

}  // namespace ruvo::host
