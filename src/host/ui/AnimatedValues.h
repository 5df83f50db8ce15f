#pragma once

namespace ruvo::host {

/// Lets animators move, turn, scale, fade and colour objects of the interface.
void RegisterAnimatedValues();

}  // namespace ruvo::host
