#pragma once

namespace ruvo::host {

/// Registers the object properties that can be animated, e.g. position, colour and field of view.
void RegisterAnimatableProperties();

}  // namespace ruvo::host
