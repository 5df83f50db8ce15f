#pragma once

namespace ruvo::host {

/// Lets animators move, turn, scale, fade and colour objects of the interface, and move cameras and
/// other things in the world.
void RegisterAnimatedValues();

}  // namespace ruvo::host
