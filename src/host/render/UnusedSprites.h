#pragma once

namespace ruvo::host {

/// Sprites are remembered; this forgets those that nobody holds.
void ForgetUnusedSprites();

}  // namespace ruvo::host
