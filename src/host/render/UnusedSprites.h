#pragma once

namespace ruvo::host {

/// Evicts all unused sprites from the sprite cache.
void RemoveUnusedSprites();

}  // namespace ruvo::host
