#pragma once

namespace ruvo::host {

/// Removes unused sprites from the cache.
void RemoveUnusedSprites();

}  // namespace ruvo::host
